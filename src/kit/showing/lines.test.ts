import { expect, test } from 'vitest'
import { timesIn } from './lines'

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
