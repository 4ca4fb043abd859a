/*
 * Checks how a trip's duration and requested vehicle types turn into display text, including
 * missing values.
 */
import { expect, test } from 'vitest'
import { requestedTypes, tripHours } from './trip'

// 2 hours 59 minutes is about 2.98, which one decimal shows as "3.0", while whole hours are cut to
// "2.0".
test.each([
  ['2026-03-18 08:00:00', '2026-03-18 10:30:00', '2.5', '2.0'],
  ['2026-03-18 08:00:00', '2026-03-18 10:59:00', '3.0', '2.0'],
  ['2026-03-18 22:00:00', '2026-03-20 00:00:00', '26.0', '26.0'],
  ['', '2026-03-18 10:30:00', '', ''],
])(
  'a trip from "%s" to "%s" takes "%s" hours, or "%s" if rounded down',
  (preusetime, prereturntime, hours, whole) => {
    expect(tripHours({ preusetime, prereturntime })).toBe(hours)
    expect(tripHours({ preusetime, prereturntime }, true)).toBe(whole)
  },
)

// The trailing semicolon in "1,2;" adds no empty entry.
test.each([
  ['1,2;3,1', '轿车,2辆;商务车,1辆;'],
  ['1,2;', '轿车,2辆;'],
  ['', ''],
  [null, ''],
])('the requested vehicle types "%s" are shown as "%s"', (carmodel, text) => {
  const names: Record<string, string> = { 1: '轿车', 3: '商务车' }
  expect(requestedTypes(carmodel, (code) => names[code])).toBe(text)
})
