/*
 * Checks through the endpoints that the map counters agree with the vehicle lists, and that
 * positions and orders reach just the users who may see them. Each test starts its own platform
 * and sends requests under the names of sample users.
 */
import { expect, test } from 'vitest'
import { servePlatform } from '../../testing.ts'
import { vehicles } from '../fleet/vehicles.ts'

/**
 * The order matters: the position plus 1 is the `carStatus` that the list is asked for.
 */
const counters = ['onlineCount', 'stoponlineCount', 'offlineCount', 'noinstallCount']

test.each([
  ['李明', ''],
  ['郑军', ''],
  ['何婷', '4lease'],
])('for %s, each counter on the map matches the list of vehicles that it opens', async (name, edition) => {
  const user = (await servePlatform()).as(name)
  const summary = await user.post(`/api/getMapDetailInfo${edition}`, {})
  for (const [index, counter] of counters.entries()) {
    const { data } = await user.post(`/api/getOrgByCondition${edition}`, { carStatus: index + 1 })
    // A counter is an object whose key is the number itself, such as { 3: 3 }, so the key is
    // compared as text.
    expect(Object.keys(summary[counter])).toEqual([String(data[0].count)])
  }
})

test('users can follow the moving vehicles of their own unit on the map, but not those of other units', async () => {
  const { platform, clock, as } = await servePlatform()
  const { data } = await as('李明').post('/api/getOrgByCondition', { carStatus: 1 })
  const [{ carId: carid }] = data[0].childOrgList[0].carInfoVOList
  const [before] = await as('李明').post('/api/getCarTrailNew', { carid })
  // Ten seconds are enough for a moving vehicle to change its latitude.
  clock.time = new Date(clock.time.getTime() + 10_000)
  const [after] = await as('李明').post('/api/getCarTrailNew', { carid })
  expect(after.latitude).not.toBe(before.latitude)

  const orderFor = async (name: string) => (await as(name).post('/api/getMapCarsInfo', { carid })).orderinfo
  expect([await orderFor('吴敏'), await orderFor('王芳')]).toEqual([expect.any(Object), undefined])

  const foreign = vehicles(platform).rows[0].carId
  // The endpoints differ in the spelling of the id, so both spellings are sent.
  for (const path of ['/api/getMapCarsInfo', '/api/getCarTrailNew', '/api/queryDriverData']) {
    expect(await as('李明').post(path, { carid: foreign, carId: foreign })).toMatchObject({ code: '403' })
    expect(await as('何婷').post(path, { carid, carId: carid })).toMatchObject({ code: '403' })
  }
})
