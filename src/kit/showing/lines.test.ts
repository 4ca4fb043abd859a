/*
 * Checks how times are cut out of values, and which phone numbers join the person before them.
 */
import { expect, test } from 'vitest'
import { contactsIn, filledLines, type Lines, phoneLine, timesIn } from './lines'

// Moments are shown eight hours ahead of UTC, so 16:00 on the 17th becomes the 18th, without its
// 00:00. The serial number exceeds 2e12 and is no moment.
test.each([
  ['2026-03-18 09:05:00', '03-18 09:05'],
  [Date.UTC(2026, 2, 18, 1, 5), '03-18 09:05'],
  ['2026-03-18T01:05:00.000Z', '03-18 09:05'],
  [Date.UTC(2026, 2, 17, 16), '03-18'],
  [2026031800012, undefined],
  ['2026-03-18 归还', undefined],
])('the time in the value "%s", without the year, is %s', (told, moment) => {
  expect(timesIn(told)[0]?.[2]).toBe(moment)
})

test.each([
  ['belongs to the person before it', ['甲', '1', '乙', '2'], ['person', 'phone', 'person', 'phone']],
  ['has its own row if the name is missing', ['甲', '1', '', '2'], ['person', 'phone', 'lone-phone']],
  ['is never assigned to a person whose own number is missing', ['甲', '', '', '2'], [false, 'lone-phone']],
])('a phone number %s', (_, [one, first, other, second], contacts) => {
  const lines: Lines = [
    ['用车人', one],
    phoneLine('手机号', first),
    ['联系人', other],
    phoneLine('电话', second),
  ]
  // Lines that aren't phones may yield `undefined`, which becomes `false` here.
  expect(contactsIn(lines, filledLines(lines)).map((contact) => contact || false)).toEqual(contacts)
})
