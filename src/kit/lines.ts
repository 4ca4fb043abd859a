import { dial } from '@/outside/phone'
import type { Tone } from './status'

/** One thing that a record says. It may lead somewhere, or stand in the colour of a tone. */
export type Line = readonly [label: string, value: unknown, more?: { tap?: () => unknown; tone?: Tone }]
export type Lines = readonly Line[]

/** A tap calls the number. */
export const phoneLine = (label: string, number = ''): Line => [label, number, { tap: () => dial(number) }]

/** The lines that say something; 0 does, `false` does not. */
export const filledLines = (lines: Lines = []) =>
  lines.filter(([, value]) => value !== false && String(value ?? '').trim())

/** Too long to share its row on a phone. A Chinese character is about twice as wide as a digit. */
export function isLong([label, value]: Line) {
  const text = `${label.padEnd(4, '　')}${value}`
  return text.length + text.replace(/[ -~]/g, '').length > 21
}
