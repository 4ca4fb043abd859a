/*
 * Checks how a chosen period becomes its first and last day, and how it survives the query that
 * one report passes to another.
 */
import { expect, test } from 'vitest'
import {
  boundsOf,
  byDays,
  byYear,
  firstAndLastDay,
  noPeriod,
  type Period,
  periodIn,
  periodOf,
} from './period'

const period = (chosen: Partial<Period>) => ({ ...noPeriod(), ...chosen })

// The stored year is one too low, so "2023" yields 2024. Quarter 4 starts in month 4 * 3 - 2 = 10
// and lasts three months.
test.each<[Partial<Period>, string, string]>([
  [{ startTime: '2024-05-01', endTime: '2024-05-20' }, '', ''],
  [byDays('2024-05-01', ''), '2024-05-01', ''],
  [{ ...byYear(2024), timeTypevalue: '2', selectmonthvalue: '2' }, '2024-02-01', '2024-02-29'],
  [{ ...byYear(2023), timeTypevalue: '2', selectmonthvalue: '02' }, '2023-02-01', '2023-02-28'],
  [{ ...byYear(2023), timeTypevalue: '2', selectmonthvalue: '' }, '', ''],
  [{ ...byYear(2025), timeTypevalue: '3', selectquartervalue: '4' }, '2025-10-01', '2025-12-31'],
  [{ timeTypevalue: '4', selectyearvalue: '2023' }, '2024-01-01', '2024-12-31'],
  [{ timeTypevalue: '4', selectyearvalue: '' }, '', ''],
])('the first and the last day of the period %j are "%s" and "%s"', (chosen, first, last) =>
  expect(firstAndLastDay(period(chosen))).toEqual([first, last]),
)

test('a report opens with the period that another report passes to it, or with a calendar year if only a year is passed', () => {
  // The start day matters here: with it, `periodIn` copies all members unchanged instead of
  // reading the year as a calendar year.
  const sent = period({ ...byDays('2023-05-01', '2023-05-20'), ...byYear(2023), timeTypevalue: '3' })
  expect(periodIn(periodOf(sent))).toEqual(sent)
  // Without a start day, 2021 is stored as "2020", and `firstAndLastDay` adds the 1 again.
  expect(boundsOf(period(periodIn({ timeTypevalue: '4', selectyearvalue: '2021' })))).toEqual({
    startTime: '2021-01-01 00:00:00',
    endTime: '2021-12-31 23:59:59',
  })
  expect(periodIn({ timeTypevalue: '4', selectyearvalue: '' })).toEqual({})
})
