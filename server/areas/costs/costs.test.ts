/*
 * Tests the costs on one served platform that the tests share, partly by calling the cost
 * functions directly and partly through requests sent as named users. Records come from the
 * platform's own data, and the tests look up suitable ones instead of fixing their ids. Refusals
 * are recognised by the code in the reply, because the requests return it instead of throwing.
 */
import { expect, test } from 'vitest'
import { samplePaper } from '../../core/files.ts'
import { servePlatform } from '../../testing.ts'
import { vehicles } from '../fleet/vehicles.ts'
import { violations } from '../supervision/violations.ts'
import { sentCars } from '../vehicle-use/trips.ts'
import { allCosts, centsOf, enterCost, findCosts } from './costs.ts'

const { platform, as } = await servePlatform()
const [manager, administrator, province] = ['赵磊', '吴敏', '郑军'].map(as)
const [{ carId, carNo }] = vehicles(platform).by('orgId', manager.user.orgId)
/**
 * This has to be a vehicle that the manager may not write to, or the test with another unit's
 * vehicle would see no refusal.
 */
const stranger = vehicles(platform).rows[0]
const repair = { carId, price: '12.345', repairBeginTime: '2020-02-29 08:00:00', maintenanceType: 1 }

// `dayOf` pads "2020-2-01" to "2020-02-01" and turns "-01-01" into "", which sets no lower limit.
// The upper limit gets " 24" appended, so "2020-02-29 24" sorts after "2020-02-29 23:10:00" and
// the whole last day is included. Limits are compared as text, so "2020-02-30" works too.
test.each([
  ['2020-2-01', '2020-2-29'],
  ['2020/2/01', '2020/2/29'],
  ['2020-02-29 00:00:00', '2020-02-29 00:00:00'],
  ['2020-02-29', '2020-02-30'],
  ['-01-01', '2020-12-31 23:59:59'],
])('a search for costs from %s to %s finds a cost of 2020-02-29 23:10', (from, to) => {
  // The fixed ids make each run replace the costs of the run before. With generated ids, the
  // second run would already find 20 cents.
  enterCost(platform, {
    costId: 'A',
    kind: 'oil',
    type: '1',
    carId,
    time: '2020-02-29 23:10:00',
    amount: '0.1',
  })
  enterCost(platform, {
    costId: 'B',
    kind: 'oil',
    type: '1',
    carId,
    time: '2021-01-01 00:00:00',
    amount: '5',
  })
  // 0.1 yuan is 10 cents. If cost B of 2021 slipped in, the sum would be 510.
  expect(centsOf(findCosts(platform, manager.user, { kind: 'oil', carNo, from, to }))).toBe(10)
})

test("a toll entered with a vehicle's return appears in the costs, but can't be deleted there", async () => {
  const { carSendId } = sentCars(platform).rows.find(({ returndate }) => returndate)!
  // With the other fees at 0, `feesAtReturn` makes a single cost, whose id is the `carSendId`
  // followed by "-etc". That is why `own` searches by prefix.
  sentCars(platform).change(carSendId, { etccharge: 20.5, parkingcharge: 0, oilcharge: 0, othercharge: 0 })
  const own = () => allCosts(platform).filter(({ costId }) => costId.startsWith(carSendId))
  expect(own()).toMatchObject([{ kind: 'etc', cents: 2050 }])
  // The message is matched as well as the code, because a refusal for lack of access would also
  // have code 1. This user has to be able to see the vehicle's organisation to get as far as the
  // check of the origin.
  const reply = await province.remove(`/api/deleteETCCostByCarNoAndTime?etcId=${own()[0].costId}`)
  expect(reply).toMatchObject({ code: '1', msg: expect.stringMatching(/^该费用来自车辆回场 YC\d+，不能/) })
})

test("a receipt can be added to a parking fee that was entered with a vehicle's return", async () => {
  const list = async () =>
    (await manager.post('/api/carAnalysis/parkFee/query', { pageNum: 0, pageSize: 100 })).data
  // Among the parking fees, those with an `origin` come from a vehicle's return.
  const fee = (await list()).find(({ origin }: { origin?: string[] }) => origin)
  const withReceipt = { ...fee, annexUrl: samplePaper }
  await manager.post('/api/carAnalysis/parkFee/update', withReceipt)
  expect(await list()).toContainEqual(withReceipt)
})

test('each energy cost appears under exactly one type when the list is filtered by type', async () => {
  const count = async (type = '') =>
    (await manager.get(`/api/getCarEnergyCost?oilType=${type}&pageNum=1&pageSize=1`)).totalSize
  // The counts are read from `totalSize`, so a page of one row is enough.
  const byType = await Promise.all(['1', '2', '3', '4'].map(count))
  // A cost whose type matches no filter would make the sum too small, and one that matches two
  // filters would make it too large.
  expect(byType.reduce((all, one) => all + one)).toBe(await count())
})

test.each([
  ['from a user without permission', as('李明'), repair],
  ["for another unit's vehicle", manager, { ...repair, carId: stranger.carId }],
  ['that rounds to 0 yuan', manager, { ...repair, price: '0.004' }],
  ['with an end before its start', manager, { ...repair, repairEndTime: '2020-02-28 08:00:00' }],
])('a repair cost %s is refused', async (_, phone, body) => {
  expect(await phone.post('/api/insertCarMaintenanceCost', body)).toMatchObject({ code: '1' })
})

test('only the user who entered a repair cost can delete it, and repeating the deletion causes no error', async () => {
  const { data: key } = await manager.post('/api/insertCarMaintenanceCost', repair)
  const found = async (phone = manager) =>
    (await phone.get(`/api/getCarMaintenanceCostList?maintenanceCostNo=${key}`)).data
  // The price 12.345 is kept in whole cents and comes back as 12.35.
  expect(await found()).toMatchObject([{ price: '12.35' }])
  expect(await found(as('钱勇'))).toEqual([])
  const path = `/api/deleteMaintenanceCostByMaintenanceId?BIZId=${key}`
  const codes = []
  // The requests have to run one after another in this order. The administrator must be refused
  // while the cost still exists, since deleting a missing cost succeeds, as the manager's second
  // attempt shows.
  for (const phone of [administrator, manager, manager]) codes.push((await phone.remove(path)).code)
  expect(codes).toEqual(['1', '0', '0'])
  expect(await found()).toEqual([])
})

test('only users who manage fines can add photos to a fine and see them', async () => {
  const { id } = violations(platform).rows.find(({ orgId }) => orgId === manager.user.unitId)!
  const sheet = new FormData()
  sheet.append('fulFile', new File(['photo'], '违章.png', { type: 'image/png' }))
  // Uploads a photo, attaches it to the fine and then lists the fine's photos. Returns the result
  // code of the attaching and the length of the list, which is undefined if the reply has no list.
  const picture = async (name: string) => {
    const { path } = await as(name).post('/LogoUpLoad/UploadLogo', sheet)
    const body = { FileID: id, AttachmentPath: `../files/Photo/${path}` }
    const { resultCode } = await as(name).post('/AttachmentCarManage/AddAttachmentCarManage.aspx', body)
    const { dataList } = await as(name).post('/AttachmentCarManage/GetDocDownLoadList.aspx', body)
    return [resultCode, dataList?.length]
  }
  expect(await picture('冯涛')).toEqual([100, 1])
  // The second photo joins the first on the same fine, so these calls depend on their order.
  expect(await picture('赵磊')).toEqual([100, 2])
  // 孙丽 may read costs but not fines.
  expect(await picture('孙丽')).toEqual([1, undefined])
})
