import { dial } from '@/outside/phone'
import { publicFun } from '../publicFun'
import type { Tone } from './status'
import { widthOf } from './textWidth'

/**
 * A labelled value. `tap` makes it a link, `tone` sets its colour, `isExact` shows the seconds of a time.
 * `isPhone` keeps a phone number beside the line before it, which names the person.
 */
export type Line = readonly [
  label: string,
  value: unknown,
  more?: { tap?: () => unknown; tone?: Tone; isExact?: boolean; isPhone?: boolean },
]
export type Lines = readonly Line[]

/** The props of a `RecordCard`. */
export interface Card {
  lead?: Lines
  status?: string | null
  lines?: Lines
  serial?: Line
  foldsAfter?: number
}

/** A line that calls the number when tapped. Not for the cards of a list, where a tap opens the record. */
export const phoneLine = (label: string, number = ''): Line => [
  label,
  number,
  { tap: () => dial(number), isPhone: true },
]

/** Adds a colon to each label, as forms and detail screens show it. */
export const withColons = (lines: Lines): Lines => lines.map(([label, ...rest]) => [`${label}：`, ...rest])

const isMoment = (value: unknown): value is string | number =>
  // Distinguishes milliseconds since 1970 from serial numbers, which are larger (they begin with the year).
  typeof value === 'number'
    ? value >= 1e12 && value < 2e12
    : /^\d{4}-\d\d-\d\dT[\d:.]+(Z|[+-]\d\d:?\d\d)$/.test(String(value))

/** Converts milliseconds and UTC times, which some servers send, to China's time. Keeps other values. */
export const asTime = (value: unknown) => (isMoment(value) ? publicFun.renderTime(value) : value)

/** Removes a time of 00:00 from a date, because servers often send plain dates in this way. */
export const dayOf = (time: unknown) => String(asTime(time) ?? '').replace(/ 00:00(:00)?$/, '')

/** Returns the lines that have a value. 0 is a value, `false` isn't. */
export const filledLines = (lines: Lines = []) =>
  lines.filter(([, value]) => value !== false && String(value ?? '').trim())

const time = /(\d{4}-)(\d\d-\d\d(?: \d\d:\d\d)?)(?::\d\d(?:\.\d+)?)?([\s~至-]*)/g

/** Splits the times in a value into year, rest and separator. Empty if the value contains other text. */
export function timesIn(value: unknown) {
  const text = isMoment(value) ? dayOf(value) : value
  return typeof text !== 'string' || text.replace(time, '') ? [] : [...text.matchAll(time)]
}

/** Returns the width that all labels of a card share, so that their values are aligned. */
export const labelWidth = (lines: Lines) =>
  Math.max(4, ...lines.map(([label]) => widthOf(label)).filter((width) => width < 7.5))

/** True for a long number or code, which is hard to read if it wraps. */
export const isLongCode = (value: unknown) => /^[\w-]{14,}$/.test(String(value))

/** Finds the phone numbers among the filled lines, and the persons to whom they belong. */
export function contactsIn(all: Lines, filled: Lines) {
  const owns = (person?: Line, phone?: Line) =>
    person && phone?.[2]?.isPhone && !person[2]?.isPhone && all[all.indexOf(person) + 1] === phone
  return filled.map((line, index) => {
    if (owns(line, filled[index + 1])) return 'person'
    return line[2]?.isPhone && (owns(filled[index - 1], line) ? 'phone' : 'lone-phone')
  })
}

/** Returns the column of each line on a card. Two short lines in succession share a row. */
export function placesOf(lines: Lines, labels: number) {
  const fits = (line: Line | undefined, least: number, room: number) =>
    line && 0.87 * Math.max(least, widthOf(line[0])) + widthOf(String(line[1])) <= room
  const places: ('alone' | 'left' | 'right')[] = []
  while (places.length < lines.length) {
    const [one, next, third] = lines.slice(places.length)
    const isTaken = third?.[2]?.isPhone && !next[2]?.isPhone
    if (!isTaken && fits(one, labels, 8.3) && fits(next, 4, 9.8)) places.push('left', 'right')
    else places.push('alone')
  }
  return places
}
