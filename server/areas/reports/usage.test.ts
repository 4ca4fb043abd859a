/*
 * Compares the usage reports with each other and with the lists of single drives behind them. Each
 * test starts its own platform, signs in through `as` and sends requests as that user. Many
 * expected values come from a second endpoint, so a change in how one endpoint selects, assigns or
 * rounds drives shows up as a difference. The other checks cover permissions, a vehicle that
 * changes units and the filter by purpose.
 */
import { expect, test } from 'vitest'
import type {
  DriverUsage,
  MonthlyUsage,
  UnitOuting,
  Usage,
  VehicleUsage,
} from '../../../src/features/reports/usage/api.ts'
import type { VehicleCosts } from '../../../src/features/reports/costs/costTotals.ts'
import { organisations } from '../../core/organisation.ts'
import { transferVehicle } from '../assets/outcomes.ts'
import { servePlatform } from '../../testing.ts'

/**
 * The tests use the length and sums of `data`, which holds only one page, so the page must have
 * room for all rows.
 */
const month = { startTime: '2026-02-01 00:00:00', endTime: '2026-03-04 23:59:59', pageSize: '1000' }
const added = (rows: Usage[], name: keyof Usage) => rows.reduce((sum, row) => sum + Number(row[name]), 0)

test('the figures in the usage reports match the trips in the list that they open', async () => {
  const { as } = await servePlatform()
  for (const name of ['赵磊', '郑军']) {
    const { post } = as(name)
    const sums = async <Row>(path: string, asked: object = {}): Promise<Row[]> =>
      (await post(`/api/${path}`, { ...month, ...asked })).data
    const units = await sums<Usage>('unitCarSummary')
    const cars = await sums<VehicleUsage>('carRunReport')
    for (const unit of units.slice(0, 3)) {
      const outings = await sums<UnitOuting>('deptCarDetail', { unitId: unit.unitId })
      expect(outings).toHaveLength(unit.useCarTotalCount)
      expect(outings.filter(({ bizid }) => !bizid)).toHaveLength(unit.noapplysendcount)
      // A car that is still out has no time in the list and adds 0 hours to the report. Both sides
      // add hours already rounded to 0.1, so only floating-point noise can differ.
      const hours = outings.reduce((sum, { serviceTotalTime = 0 }) => sum + serviceTotalTime, 0)
      expect(hours).toBeCloseTo(unit.serviceTotalTime)
    }
    // The first three rows may have no drives without an order, so the vehicles that do are
    // checked as well.
    const driven = cars.filter(({ noapplysendcount }) => noapplysendcount)
    for (const { unitId, carNo, useCarTotalCount, useCarCount } of [...cars.slice(0, 3), ...driven]) {
      // With a plate, the endpoint lists drives of the unit's own vehicles without leases, as
      // `carRunReport` counts them, instead of drives made for the unit.
      const outings = (orderType: string) => sums<UnitOuting>('deptCarDetail', { unitId, carNo, orderType })
      expect(await outings('')).toHaveLength(useCarTotalCount)
      expect(await outings('1')).toHaveLength(useCarCount)
    }
    // Both reports assign a drive without an order to the unit that held the vehicle. Ordered
    // drives go to the unit driven for in one and to the holder in the other, so their counts need
    // not agree.
    expect(added(units, 'noapplysendcount')).toBe(added(cars, 'noapplysendcount'))
  }
})

test('the monthly figures match the report of the unit, and the trip count of a driver matches the trip list', async () => {
  const { as } = await servePlatform()
  const { get, post } = as('赵磊')
  const { unitId } = as('赵磊').user
  const february = { startTime: '2026-02-01 00:00:00', endTime: '2026-02-28 23:59:59' }
  const [unit]: Usage[] = (await post('/api/unitCarSummary', { ...february, unitId })).data
  const costs: VehicleCosts[] = (
    await post('/api/carAnalysis/carAllCost', { ...february, orgId: unitId, pageSize: 1000 })
  ).data
  const months = async (type: number): Promise<MonthlyUsage> =>
    (await get(`/api/getOrgCarUseDividedByMonth?orgId=${unitId}&type=${type}`)).data
  const figures = await Promise.all([1, 2, 3].map(months))
  // The types give kilometres, yuan and drives in this order. The costs come from `carAllCost`
  // because `serviceTotalAmount` of the unit includes the bills of leased cars, which type 2
  // leaves out. Adding whole cents avoids floating-point drift.
  expect(figures.map((figure) => figure['currentYear-2'])).toEqual([
    unit.serviceTotalMile,
    costs.reduce((cents, { totalAmount }) => cents + Math.round(Number(totalAmount) * 100), 0) / 100,
    unit.useCarTotalCount,
  ])
  // Last year's total stops exactly one year before the platform's present, so this end time
  // depends on the clock of the test platform.
  const soFar = { unitId, startTime: '2025-01-01 00:00:00', endTime: '2025-03-04 10:00:00' }
  const [before]: Usage[] = (await post('/api/unitCarSummary', soFar)).data
  expect(figures[2]['lastYear-total']).toBe(before.useCarTotalCount)

  const span = 'useCarStartTime=2026-02-01 00:00:00&useCarEndTime=2026-02-28 23:59:59'
  const drivers: DriverUsage[] = (await get(`/api/getDriverUseCarStatistics?${span}&size=100`)).data
  const days = 'starttime=2026-02-01 00:00:00&endtime=2026-02-28 23:59:59'
  for (const { driverId, count } of drivers.slice(0, 3)) {
    const { totalSize } = await get(`/api/getCarSendDetailsByDriverId?driverId=${driverId}&${days}`)
    expect(totalSize).toBe(count)
  }
})

test('a user whose menu does not contain a report cannot load it', async () => {
  const { as } = await servePlatform()
  // A permitted request returns `data` even if the list is empty, so its absence shows a refusal.
  expect(await as('李明').post('/api/unitCarSummary', {})).not.toHaveProperty('data')
})

test('a fleet manager who requests the reports or vehicles of another unit gets empty lists', async () => {
  const { as } = await servePlatform()
  const { get, post, user } = as('赵磊')
  const rows = async (orgId: string): Promise<number[]> => [
    (await post('/api/carRunReport', { ...month, unitId: orgId })).totalSize,
    (await get(`/api/getDriverUseCarStatistics?departmentId=${orgId}`)).recordsTotal,
    (await get(`/api/getOverStandardList?orgId=${orgId}`)).data.totalSize,
    (await get(`/api/getCarList?isStaffing=1&orgId=${orgId}`)).data.totalSize,
  ]
  const own = await rows(user.unitId)
  // Without this check, the zeros below could also come from requests that never find anything.
  expect(Math.min(...own)).toBeGreaterThan(0)
  for (const name of ['钱勇', '郑军']) expect(await rows(as(name).user.unitId)).toEqual([0, 0, 0, 0])
})

test("all reports on a department count only the department's own trips", async () => {
  const { as, platform } = await servePlatform()
  const { get, post, user } = as('赵磊')
  const [{ orgId: unitId }] = organisations(platform).by('parentId', user.unitId)
  const asked = { ...month, unitId }
  // Type 1 omits leased cars, which `carRunReport` omits too. It also omits drives without an
  // order, so the counts agree only while the department has none.
  const outings: UnitOuting[] = (await post('/api/deptCarDetail', { ...asked, orderType: '1' })).data
  const cars: VehicleUsage[] = (await post('/api/carRunReport', asked)).data
  expect(added(cars, 'useCarTotalCount')).toBe(outings.length)
  expect(new Set(cars.map(({ carNo }) => carNo))).toEqual(new Set(outings.map(({ carNo }) => carNo)))
  for (const { carNo, useCarTotalCount } of cars)
    expect((await post('/api/deptCarDetail', { ...asked, carNo })).totalSize).toBe(useCarTotalCount)

  const days = `useCarStartTime=${month.startTime}&useCarEndTime=${month.endTime}&size=100`
  const drivers: DriverUsage[] = (await get(`/api/getDriverUseCarStatistics?departmentId=${unitId}&${days}`))
    .data
  expect(drivers.reduce((sum, { count }) => sum + count, 0)).toBe(outings.length)
  const [{ driverId, count }] = drivers
  const span = `starttime=${month.startTime}&endtime=${month.endTime}`
  // A driver may also drive for others, so the list needs the same department as the statistics.
  const path = `/api/getCarSendDetailsByDriverId?driverId=${driverId}&departmentId=${unitId}&${span}`
  expect((await get(path)).totalSize).toBe(count)

  const costs = await post('/api/carAnalysis/carAllCost', { ...month, orgId: unitId })
  const paid = costs.data.reduce((sum: number, row: VehicleCosts) => sum + Number(row.totalAmount), 0)
  expect(paid).toBeCloseTo(added(cars, 'serviceTotalAmount'), 5)
})

test('after a vehicle moves to another unit, its earlier trips and costs stay in the reports of the former unit', async () => {
  const { as, platform } = await servePlatform()
  const reports = async (name: string) =>
    Promise.all(
      ['unitCarSummary', 'carRunReport'].map(async (path) => {
        const { data }: { data: Usage[] } = await as(name).post(`/api/${path}`, month)
        return [added(data, 'useCarTotalCount'), Math.round(added(data, 'serviceTotalAmount'))]
      }),
    )
  const before = [await reports('赵磊'), await reports('钱勇')]
  // Rows are sorted by number of drives, so this is the most used vehicle and has a history to
  // lose.
  const [{ carId, carNo }]: VehicleUsage[] = (await as('赵磊').post('/api/carRunReport', month)).data
  transferVehicle(platform, carId, organisations(platform).get(as('钱勇').user.orgId))
  // Each drive takes its vehicle as it was at the start of the drive, so the move does not
  // reassign it. In the new unit, the vehicle adds nothing to the sums.
  expect([await reports('赵磊'), await reports('钱勇')]).toEqual(before)

  // 郑军 sees the former and the new unit of the vehicle, so the report has a row for each.
  const { post } = as('郑军')
  const rows: VehicleUsage[] = (await post('/api/carRunReport', { ...month, carNo })).data
  expect(rows).toHaveLength(2)
  for (const { unitId, useCarTotalCount, serviceTotalAmount } of rows) {
    expect((await post('/api/deptCarDetail', { ...month, carNo, unitId })).totalSize).toBe(useCarTotalCount)
    const costs = await post('/api/carAnalysis/carAllCost', { ...month, carNo, orgId: unitId })
    // A unit in which the vehicle has no costs may get an empty list, which has to match an amount
    // of 0.
    expect(Number(costs.data[0]?.totalAmount ?? 0)).toBe(serviceTotalAmount)
  }
})

test('the report on units can be filtered by the purpose of the vehicles', async () => {
  const { as } = await servePlatform()
  const { post, user } = as('赵磊')
  const asked = { ...month, unitId: user.unitId }
  const [all]: Usage[] = (await post('/api/unitCarSummary', asked)).data
  const [some]: Usage[] = (await post('/api/unitCarSummary', { ...asked, carUseId: '1' })).data
  expect(some.useCarTotalCount).toBeLessThan(all.useCarTotalCount)
  // Costs are filtered separately from drives, so a correct count alone would not prove that the
  // amount follows the filter.
  expect(some.serviceTotalAmount).toBeLessThan(all.serviceTotalAmount)
  const { totalSize } = await post('/api/deptCarDetail', { ...asked, carUseId: '1' })
  expect(totalSize).toBe(some.useCarTotalCount)
})
