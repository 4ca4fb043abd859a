/*
 * Checks that `withTime` adds midnight to a bare date and turns a missing one into an empty
 * string.
 */
import { expect, test } from 'vitest'
import { withTime } from './vehicleCard'

test.each([
  ['2019-05-01', '2019-05-01 00:00:00'],
  ['2019-05-01 08:30:00', '2019-05-01 08:30:00'],
  ['', ''],
  [undefined, ''],
])('the date "%s" is sent as "%s"', (date, sent) => expect(withTime(date)).toBe(sent))
