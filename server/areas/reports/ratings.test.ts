/*
 * Checks the ratings report for drivers against a recount from the list of returned cars, with and
 * without a period.
 */
import { expect, test } from 'vitest'
import type { Ratings } from '../../../src/features/reports/ratings/api.ts'
import type { RatedOuting } from '../../../src/features/reports/usage/api.ts'
import { servePlatform } from '../../testing.ts'

test('the ratings report counts the ratings that each driver got for trips in the selected period', async () => {
  const { get, post } = (await servePlatform()).as('赵磊')
  // The page is large so that one request returns the outings needed for the recount; a truncated
  // list would make the stars too few.
  const { data: outings } = await get('/api/talOrviCarSendsByStr?page=0&size=5000')
  const [first, last] = ['2026-02-02 00:00:00', '2026-02-20 00:00:00']
  for (const [startTime, endTime] of [
    ['', ''],
    [first, last],
  ]) {
    // Type "3" selects drivers. The three rows are those with the most ratings.
    const asked = { analysisType: '3', startTime, endTime, pageSize: 3 }
    const { data }: { data: Ratings[] } = await post('/api/serviceQuality/query', asked)
    expect(data).toHaveLength(3)
    for (const { companyName, good, veryGood } of data) {
      // Recounts by driver name, as the report does. The end is compared by day only, so trips
      // later on the last day still count.
      const stars = (outings as RatedOuting[])
        .filter(
          ({ driverName, startusetime = '' }) => driverName === companyName && startusetime >= startTime,
        )
        .filter(({ startusetime = '' }) => !endTime || startusetime.slice(0, 10) <= endTime.slice(0, 10))
        .map(({ driverscore }) => driverscore)
      // Four stars are `good` and five are `veryGood`.
      expect([good, veryGood]).toEqual([4, 5].map((level) => stars.filter((given) => given === level).length))
    }
  }
})
