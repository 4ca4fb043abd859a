/*
 * Tests how past trips are entered through two requests, `patchApply` for the trip and `patchSend`
 * for its cars, and how they change the list that `noOrderUses` returns. Each test calls `serve`,
 * which picks the first listed drive and builds a trip and a car that match it. The tests then
 * vary single fields of these and compare the stored trips, the remaining drives or the refusal
 * message.
 */
import { expect, test } from 'vitest'
import {
  emptyPastCar,
  emptyPastTrip,
  type PastCar,
  pastCarDetail,
} from '../../../src/features/dispatch/pastTrip.ts'
import { organisations } from '../../core/organisation.ts'
import { servePlatform } from '../../testing.ts'
import { assignPlate, transferVehicle } from '../assets/outcomes.ts'
import { allCosts } from '../costs/costs.ts'
import { drivers, vehicles } from '../fleet/vehicles.ts'
import { leasingCompanies } from '../lease/companies.ts'
import { instant, mileage } from '../monitoring/movement.ts'
import { noOrderUses } from './noOrderUses.ts'
import { sentBetween } from './outings.ts'
import { sentCars, sentCarsOf, trips } from './trips.ts'

/** Starts a platform. Returns functions that enter a drive without an order (无单用车) as a past trip. */
async function serve() {
  const { platform, as } = await servePlatform()
  const manager = as('赵磊').user
  const [use] = noOrderUses(platform, manager)
  const [vehicle] = vehicles(platform).by('carNo', use.carNo)
  // A driver of the vehicle's own fleet, since `servedBy` refuses one from elsewhere unless the
  // car's leasing company employs them.
  const [{ driverId }] = drivers(platform).by('orgId', vehicle.orgId)
  const car = { ...emptyPastCar, carid: vehicle.carId, carno: use.carNo, driverId }
  const cars = (changes: Partial<PastCar> = {}) => [
    { ...car, returndate: use.end, serviceMileAge: '12km', ...changes },
  ]
  const form = {
    ...emptyPastTrip,
    orgId: manager.orgId,
    username: '钱进',
    preusetime: use.start,
    usereason: '1',
  }
  // `changes` overrides fields of the trip, whereas `rows` holds the cars, converted here to the
  // shape that the first request expects.
  const apply = (rows = cars(), changes = {}, user = '孙丽') =>
    as(user).post('/api/patchApply', { ...form, details: rows.map(pastCarDetail), ...changes })
  const send = (bizid: string, rows = cars(), user = '孙丽') =>
    as(user).post(`/api/patchSend?bizid=${bizid}`, rows)
  // `enterTrip` marks past trips with `ispatchorder` '1', so this finds them whoever entered them.
  const entered = () => trips(platform).by('ispatchorder', '1')
  return { platform, as, manager, use, vehicle, cars, apply, send, entered }
}

test('a past trip is stored only once, even if its requests are sent twice', async () => {
  const { platform, manager, use, vehicle, cars, apply, send, entered } = await serve()
  expect(mileage(platform, vehicle, instant(use.start), instant(use.end))).toBeGreaterThan(0)
  // Ignores the returned `bizid`, as if the response were lost. The next request differs only in
  // `toplace`, one of four `marks`, so it reuses this trip.
  await apply(undefined, { toplace: '写错了' })
  const { bizid } = await apply()
  // A trip without cars covers nothing, because coverage is computed from assigned cars.
  expect(noOrderUses(platform, manager)).toContainEqual(use)
  await send(bizid)
  await apply(undefined, { bizid, toplace: '省医院' })
  // Sending again removes the cars stored before, so that one car remains below.
  await send(bizid)

  expect(entered()).toMatchObject([{ bizid, isapproval: '6', carUseModel: '1', toplace: '省医院' }])
  expect(sentCarsOf(platform, bizid)).toMatchObject([{ totalmileage: 12, returndate: use.end }])
  expect(noOrderUses(platform, manager)).not.toContainEqual(use)
  // The trip has its cars now and no longer counts as a lost attempt. A request without `bizid` is
  // therefore a new trip, which collides with it.
  expect((await apply()).message).toBe(`车辆${use.carNo}在该时段已有订单${bizid}`)
  const other = vehicles(platform)
    .by('orgId', vehicle.orgId)
    .find(({ carId }) => !sentBetween(platform, carId, use.start, use.end).length)!
  // Uses a car that is free at that time, so that the check gets past the vehicle and fails on the
  // driver.
  const elsewhere = await apply(cars({ carid: other.carId, carno: other.carNo }), { username: '别人' })
  expect(elsewhere.message).toMatch(new RegExp(`^驾驶员.+在该时段已有订单${bizid}`))
  expect((await send(bizid, undefined, '吴敏')).message).toBe('没有处理该订单的权限')

  const [next] = noOrderUses(platform, manager)
  // `noOrderUses` skips a drive whose vehicle is no longer found.
  vehicles(platform).remove(vehicles(platform).by('carNo', next.carNo)[0].carId)
  expect(noOrderUses(platform, manager)).not.toContainEqual(next)
})

test('if a past trip covers only the start of a drive without a recorded trip, the rest of the drive stays listed', async () => {
  const { platform, manager, use, cars, apply, send } = await serve()
  // Replaces minutes and seconds: a drive from 20:03 to 23:20 is covered until 20:59:59. The
  // remaining 140 minutes exceed the `slack` of 15, so they stay listed.
  const until = use.start.replace(/..:..$/, '59:59')
  const { bizid } = await apply(cars({ returndate: until }))
  await send(bizid, cars({ returndate: until }))
  // Looks the drive up by its end, because its listed start moves to the end of the trip.
  const rest = () => noOrderUses(platform, manager).find(({ end }) => end === use.end)
  expect(rest()).toMatchObject({ carNo: use.carNo, start: until, bizid })
  // Even if the return of the car is missing, the trip covers the drive only until the end of the trip.
  const [{ carSendId }] = sentCarsOf(platform, bizid)
  // `outUntil` now falls back to `endusetime`, which `enterCars` set to the same time as the
  // return.
  sentCars(platform).change(carSendId, { returndate: undefined })
  expect(rest()).toMatchObject({ start: until })
})

test('a drive without a recorded trip is listed for the fleet that had the vehicle at that time', async () => {
  const { platform, as, manager, use, vehicle, cars, apply, send } = await serve()
  transferVehicle(platform, vehicle.carId, organisations(platform).get(as('钱勇').user.orgId))
  assignPlate(platform, vehicle.carId)
  // The added role gets past the role check, so the empty list results from the fleet at the time
  // of the drive.
  expect(noOrderUses(platform, { ...as('钱勇').user, roles: ['车队管理员'] })).toEqual([])
  expect(noOrderUses(platform, manager)).toContainEqual(use)
  // `cars()` still names the plate listed before the transfer, which the first request has to
  // resolve.
  await send((await apply()).bizid, cars())
  expect(noOrderUses(platform, manager)).not.toContainEqual(use)
})

test('an invalid past trip is refused with the reason, and no trip is stored', async () => {
  const { platform, cars, apply, entered } = await serve()
  const [leased] = vehicles(platform).by('orgId', leasingCompanies(platform)[0].orgId)
  const foreign = vehicles(platform).rows.find(({ areaCode }) => areaCode === '360700')!
  const [stranger] = drivers(platform).by('orgId', leased.orgId)
  // The requests start while this array is built, and the loop only awaits them. Several mileages
  // pass the test for a positive number: `parseFloat` reads '1,200' as 1 and '1e999' as Infinity,
  // so the pattern has to refuse them. '52310' fits the pattern of up to five digits and reaches
  // `checkDriven`.
  for (const [refused, reason] of [
    [apply(cars(), {}, '李明'), '没有该操作的权限'],
    [
      apply(cars(), { orgId: foreign.orgId }),
      `不能为其他单位补单：${organisations(platform).get(foreign.orgId).orgName}`,
    ],
    [apply(cars({ carno: foreign.carNo })), `${foreign.carNo}不是本单位的车辆`],
    [apply([...cars(), ...cars()]), '车辆不能重复'],
    [apply([...cars(), ...cars({ carno: leased.carNo })]), '租赁的车辆须属于同一家租赁公司'],
    [apply(cars({ returndate: '2026-03-05 08:00:00' })), '回场时间不能大于当前时间！'],
    [apply(cars({ serviceMileAge: '约十' })), '服务里程必须大于0！'],
    [apply(cars({ serviceMileAge: '1,200' })), '服务里程不正确'],
    [apply(cars({ serviceMileAge: '1e999' })), '服务里程不正确'],
    [apply(cars({ serviceMileAge: '52310' })), expect.stringContaining('请填写本次行驶的里程')],
    [apply(cars({ driverId: stranger.driverId })), `驾驶员${stranger.name}须属于本单位或车辆的租赁公司`],
  ]) {
    expect((await refused).message).toEqual(reason)
  }
  // Holds because `enterTrip` checks the cars before it adds the trip.
  expect(entered()).toEqual([])
})

test('a past trip with a rental fee becomes a lease, and the fee does not count as a fuel cost', async () => {
  const { platform, as, cars, apply, send } = await serve()
  // Differs from the later trip only in `username`, so `leftWithoutCars` would match it if it
  // still awaited cars.
  const left = await apply(cars(), { username: '别人' })
  expect((await as('孙丽').post(`/api/returnApply?bizid=${left.bizid}`)).code).toBe('200')

  const costs = allCosts(platform).length
  const { bizid } = await apply()
  // The car belongs to the fleet itself; the entered `oilcharge` alone makes the trip a lease.
  // `amount` accepts charges as text or number.
  expect((await send(bizid, cars({ othercharge: '300', oilcharge: 300 }))).carUseModel).toBe('3')
  expect(allCosts(platform)).toHaveLength(costs)
})
