/*
 * Checks the week numbers around Sunday noon and at both ends of a year.
 */
import { expect, test } from 'vitest'
import { periodAround, weekly } from './analysis'

// 2026 starts on a Thursday (4). On 4 January, 11:00 rounds to 3 days, (3 + 4) / 7 = 1, and 13:00
// to 4 days, which gives week 2.
test.each([
  ['2026-03-15T10:00', 11],
  ['2026-01-04T11:00', 1],
  ['2026-01-04T13:00', 2],
  ['2023-01-01T09:00', 0],
  ['2026-12-31T23:00', 53],
])('%s lies in week %i', (time, week) => expect(periodAround(weekly, new Date(time)).number).toBe(week))
