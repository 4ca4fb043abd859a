/*
 * Tests the pel endpoints for vehicle lists, selection trees, disposals and uploads against a
 * freshly served platform. Most tests go through `lists`, whose `ask` posts a list query as a
 * named user and returns the rows. Expectations compare one endpoint with another where possible,
 * or rely on the names and regions in the sample data.
 */
import { expect, test } from 'vitest'
import type { PelNode } from '../../../src/features/pel/tree.ts'
import type { VehicleRecord } from '../../../src/features/pel/records.ts'
import { servePlatform } from '../../testing.ts'
import { retire } from '../assets/outcomes.ts'
import { vehicles } from '../fleet/vehicles.ts'
import { pelUser } from './users.ts'

async function lists() {
  const { as, platform } = await servePlatform()
  return {
    as,
    platform,
    // Sends the user's own area code, as that doesn't narrow the list, and a page size large
    // enough to get all rows at once. `filter` comes last, so a test can override any of these.
    async ask(name: string, operation: string, filter: object = {}) {
      const { user, post } = as(name)
      const { AREACODE: areaCode } = pelUser(platform, user)
      const { pageInfo } = await post(`/pel/api/VehicleManagement/${operation}`, {
        areaCode,
        pi: 1,
        ps: 999,
        ...filter,
      })
      return pageInfo.list as VehicleRecord[]
    },
  }
}

test('users see only the vehicles of their own units, and can filter them by region', async () => {
  const { ask } = await lists()
  const units = async (name: string, filter?: object) =>
    new Set((await ask(name, 'queryVehicleManagement', filter)).map(({ GROUPNAME }) => GROUPNAME))
  expect(await units('赵磊')).toEqual(new Set(['省财政厅']))
  // The region belongs to a city, and this user sees one provincial unit, so nothing is left.
  expect(await units('赵磊', { subArea: '360700' })).toEqual(new Set())
  expect((await units('郑军')).size).toBeGreaterThan(20)
  expect(await units('郑军', { subArea: '360700' })).toEqual(
    new Set(['赣州市政府办公室', '赣州市公安局', '赣州市农业农村局']),
  )
})

test('the trees for choosing units and vehicles contain those that the user can see in the lists', async () => {
  const { ask, as, platform } = await lists()
  const tree = async (name: string, treeType: string): Promise<PelNode[]> => {
    const { user, post } = as(name)
    const { AREACODE } = pelUser(platform, user)
    return post('/pel/api/getTreeData', { treeType, car: true, group: true, AREACODE })
  }
  // One user sees a single unit, the other units of several regions, so both a narrow and a wide
  // view are compared.
  for (const name of ['赵磊', '冯涛']) {
    const cars = (await tree(name, 'car')).filter(({ NODE_TYPE }) => NODE_TYPE === 'car')
    const listed = await ask(name, 'getCarNoInfo')
    // Both sides are sorted because the tree and the list order their vehicles differently.
    expect(cars.map(({ NAME }) => NAME).sort()).toEqual(listed.map(({ CARNO }) => CARNO).sort())
  }
  const units = async (name: string) => (await tree(name, 'group')).map(({ NAME }) => NAME)
  // The unit above appears too, although the user has no vehicles to see there, because the tree
  // needs it as a parent.
  expect(await units('赵磊')).toEqual(['全省公务用车单位', '省财政厅'])
  expect(await units('冯涛')).toEqual(expect.arrayContaining(['省教育厅', '赣州市公安局']))
})

// A gap between two ranges would make the sum smaller than the full list, and an overlap would
// make it larger. A limit belongs to the lower range: a price of 18 has code 2, and 18.5 has code
// 3.
test('every price and every engine size belongs to exactly one range of the vehicle filter', async () => {
  const { ask } = await lists()
  const sizes = async (filter: string, codes: string[]) =>
    Promise.all(
      codes.map(async (code) => (await ask('郑军', 'queryVehicleManagement', { [filter]: code })).length),
    )
  const total = (numbers: number[]) => numbers.reduce((sum, number) => sum + number)
  const all = await ask('郑军', 'queryVehicleManagement')
  const codes = ['1', '2', '3', '4']
  expect(total(await sizes('price', codes))).toBe(all.length)
  // Vehicles whose engine size is 0 or not a number fall into no range, so they are not counted
  // here.
  const burning = all.filter(({ DISCHARGE }) => parseFloat(DISCHARGE!))
  expect(total(await sizes('discharge', codes))).toBe(burning.length)
})

test('a vehicle that was disposed of moves from the vehicle list to the disposal list', async () => {
  const { ask, platform } = await lists()
  const [{ VIN }] = (await ask('赵磊', 'getCarNoInfo')).slice(-1)
  const { carId, orgId } = vehicles(platform).by('vin', VIN)[0]
  retire(platform, orgId, carId)
  // The two lists name this filter differently: `VIN` here, `vin` in the disposal list.
  expect(await ask('赵磊', 'getCarNoInfo', { VIN })).toEqual([])
  expect(await ask('赵磊', 'queryDisposalManagement', { vin: VIN })).toMatchObject([
    { VIN, MANAGEMENTDATESTR: '2026-03-04' },
  ])
})

test('an uploaded picture can be loaded from the path in the upload response', async () => {
  const { as, ask } = await servePlatform()
  const form = new FormData()
  form.append('file', new File(['picture'], '申请函.png', { type: 'image/png' }))
  const { result, data } = await as('赵磊').post(
    '/pel/api/util/uploadFile?addressUrl=SpecialMissionUrl',
    form,
  )
  expect([result, data.fileUrl]).toEqual([0, expect.stringMatching(/^%2Ffiles%2F/)])
  // The path comes back with its slashes encoded, so they are restored before the request. This
  // `ask` is the one of `servePlatform`, which takes a method and a path.
  expect((await ask('GET', data.fileUrl.replaceAll('%2F', '/'))).body).toBe('picture')
})
