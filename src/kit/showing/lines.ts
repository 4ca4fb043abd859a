import { dial } from '@/outside/phone'
import { publicFun } from '../publicFun'
import type { Tone } from './status'
import { widthOf } from './textWidth'

/** One thing that a record says. It may lead somewhere, or stand in the colour of a tone; an exact time has its seconds. */
export type Line = readonly [
  label: string,
  value: unknown,
  more?: { tap?: () => unknown; tone?: Tone; isExact?: boolean },
]
export type Lines = readonly Line[]

/** What `RecordCard` shows of a row. */
export interface Card {
  lead?: Lines
  status?: string | null
  lines?: Lines
  serial?: Line
  foldsAfter?: number
}

/** A tap calls the number. On the card of a list it would take the tap that opens the record. */
export const phoneLine = (label: string, number = ''): Line => [label, number, { tap: () => dial(number) }]

/** Lines of a card as a form or a detail shows them. */
export const withColons = (lines: Lines): Lines => lines.map(([label, ...rest]) => [`${label}：`, ...rest])

const isMoment = (value: unknown): value is string | number =>
  // No serial number is taken for one: those begin with their year.
  typeof value === 'number'
    ? value >= 1e12 && value < 2e12
    : /^\d{4}-\d\d-\d\dT[\d:.]+(Z|[+-]\d\d:?\d\d)$/.test(String(value))

/** Some servers tell milliseconds, or the time at Greenwich; whatever is no time stays as it is. */
export const asTime = (value: unknown) => (isMoment(value) ? publicFun.renderTime(value) : value)

/** For what is a day as a rule, and then travels with a midnight. */
export const dayOf = (time: unknown) => String(asTime(time) ?? '').replace(/ 00:00(:00)?$/, '')

/** The lines that say something; 0 does, `false` does not. */
export const filledLines = (lines: Lines = []) =>
  lines.filter(([, value]) => value !== false && String(value ?? '').trim())

const time = /(\d{4}-)(\d\d-\d\d(?: \d\d:\d\d)?)(?::\d\d(?:\.\d+)?)?([\s~至-]*)/g

/** Days and times of a text that says nothing else; each with its year, the rest, and what parts it from the next. */
export function timesIn(value: unknown) {
  const text = isMoment(value) ? dayOf(value) : value
  return typeof text !== 'string' || text.replace(time, '') ? [] : [...text.matchAll(time)]
}

/** The room that the labels of a card share, so that their values stand under one another. */
export const labelWidth = (lines: Lines) =>
  Math.max(4, ...lines.map(([label]) => widthOf(label)).filter((width) => width < 7.5))

/** A number that is hard to read when it is broken. */
export const isLongCode = (value: unknown) => /^[\w-]{14,}$/.test(String(value))

/** Where each line stands on a phone's card: two short ones that follow each other share a row. */
export function placesOf(lines: Lines, labels: number) {
  const fits = (line: Line | undefined, least: number, room: number) =>
    line && 0.87 * Math.max(least, widthOf(line[0])) + widthOf(String(line[1])) <= room
  const places: ('alone' | 'left' | 'right')[] = []
  while (places.length < lines.length) {
    const [one, next] = lines.slice(places.length)
    if (fits(one, labels, 8.3) && fits(next, 4, 9.8)) places.push('left', 'right')
    else places.push('alone')
  }
  return places
}
