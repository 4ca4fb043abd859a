/*
 * Checks the lists of vehicles beyond the establishment or the standard through the running
 * routes. It compares totals with figures worked out from the tables, then changes the allowance
 * to see that the lists follow.
 */
import { expect, test } from 'vitest'
import { organisation, organisations, unitOf } from '../../core/organisation.ts'
import { servePlatform } from '../../testing.ts'
import { vehicles } from '../fleet/vehicles.ts'

test('if a unit has more vehicles than allowed, the list of excess vehicles contains exactly the difference', async () => {
  const { platform, as } = await servePlatform()
  const { get, user } = as('吴敏')
  const read = async (asked = '', path = 'getCarList') =>
    (await get(`/api/${path}?isStaffing=1&pageNum=1&pageSize=100${asked}`)).data
  // A vehicle can belong to a department, so it is counted for the unit above it.
  const held = vehicles(platform).rows.filter(({ orgId }) => unitOf(platform, orgId).orgId === user.unitId)
  const { unitcarnum } = organisation(platform, user.unitId)
  const { totalSize, carList } = await read()
  expect(totalSize).toBe(held.length - unitcarnum)
  // Without this, a unit with no excess would leave no vehicle to look at below.
  expect(totalSize).toBeGreaterThan(0)
  const [{ carId }] = carList
  expect((await get(`/api/getCarDetail?carId=${carId}`)).data.isstaffing).toBe('0')

  organisations(platform).change(user.unitId, { unitcarnum: unitcarnum + 1 })
  expect((await read()).totalSize).toBe(totalSize - 1)

  const all = as('郑军').get
  for (const path of ['getCarList', 'getOverStandardList']) {
    const of = async (nature: string) =>
      (await all(`/api/${path}?isStaffing=1&pageNum=1&institutionalnature=${nature}`)).data.totalSize
    // The natures must add up to the unfiltered total, so a vehicle missed or counted twice shows
    // up.
    const parts = await Promise.all(['1', '2', '3', '4', '5', '6', '7'].map(of))
    expect(parts.reduce((sum, part) => sum + part)).toBe(await of(''))
  }
})
