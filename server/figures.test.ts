/*
 * Checks that the figures on different screens agree with each other and stay realistic for the
 * sample data. Each test calls `world` for a platform, then reads figures through the API as one
 * or more sample users and compares them with the tables or with a second reading after a change.
 * The exact tests replace or add a few records so that the expected numbers can be worked out by
 * hand, and the last ones only check ranges.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import type { MonthlyCost } from '../src/features/home/api.ts'
import { carUseIds } from '../src/features/reports/analysis/statistics.ts'
import { accounts } from './areas/account/accounts.ts'
import { deliver, retire } from './areas/assets/outcomes.ts'
import { centsOf, type CostKind, findCosts } from './areas/costs/costs.ts'
import { odometer, vehiclesOf } from './areas/fleet/index.ts'
import { litresPer100km, type Vehicle, vehicles, yuanPerLitre } from './areas/fleet/vehicles.ts'
import { insurances } from './areas/insurance/insurances.ts'
import { sentCars } from './areas/vehicle-use/trips.ts'
import { servePlatform } from './testing.ts'

/**
 * `card` and `home` send a new request on each call, so a test can call them before and after a
 * change and compare the answers.
 */
async function world() {
  const { as, platform } = await servePlatform()
  const manager = as('赵磊')
  const own = vehicles(platform).by('orgId', manager.user.orgId)
  const card = async (carId: string) => (await manager.get(`/api/getCarDetail?carId=${carId}`)).data
  const home = async (name = '赵磊') => (await as(name).post('/api/GetCarStatisticsCalcu')).data
  return { as, platform, manager, own, card, home }
}

const total = (rows: Record<string, number>[], name: string) => rows.reduce((all, row) => all + row[name], 0)

// Takes the count at the root of the user's organisation tree as the reference and compares five
// other endpoints with it. On the map, the number is itself the first key of `installCount`. In
// the summary, vehicles in use and vehicles remaining must add up to it.
test('every screen shows a user the same number of vehicles, and all users of a unit get the same figures', async () => {
  const { as, home } = await world()
  for (const { username, unit } of accounts.filter(({ roles }) => !roles.includes('租赁公司用户'))) {
    const { get, post } = as(username)
    const [tree] = (await post('/api/getOrgByCondition', {})).data
    const { items } = (await get('/api/useCarSummary/query')).data
    const counts = [
      Number(Object.keys((await post('/api/getMapDetailInfo', {})).installCount)[0]),
      (await get('/api/getCarList?pageSize=1')).data.totalSize,
      (await get('/api/basicMsg/query')).totalNumOfCars,
      (await get(`/api/system/vornOrgs/${tree.orgId}`)).realcarnum,
      total(items, 'usingCount') + total(items, 'remainCount'),
    ]
    // Repeats the expected count for each entry, so that a failure shows all the counts side by
    // side, with the user's name as the message.
    expect(counts, username).toEqual(counts.map(() => tree.count))
    if (unit === '省财政厅') expect(await home(username), username).toEqual(await home())
  }
})

test('the statistics count the trips and kilometres of a vehicle, even after it has left the fleet', async () => {
  const { as, platform, manager, own, card, home } = await world()
  // True if every trip of the vehicle has a return date, so no trip is still under way.
  const idle = ({ carId }: { carId: string }) =>
    sentCars(platform)
      .by('carid', carId)
      .every((sent) => sent.returndate)
  // `tiles` below asks for the same `carUseIds`, so the length of this list is the number of
  // vehicles by which the expected rates are divided.
  const fleet = own.filter(({ carUseid }) => carUseIds.split(',').includes(carUseid))
  const vehicle = fleet.find((one) => idle(one) && litresPer100km(one))!
  // Keep these two trips before the next line empties the table. They serve as templates for the
  // only two trips that the figures then count.
  const [first, second] = sentCars(platform).by('carid', vehicle.carId)
  for (const { carSendId } of sentCars(platform).rows) sentCars(platform).remove(carSendId)
  for (const [sent, day] of [
    [first, '2026-03-01'],
    [second, '2026-03-03'],
  ] as const) {
    // Each trip lasts 6 hours, covers 200 kilometres and costs 156 + 40 + 4 = 200 yuan. Together
    // they make 12 hours, 400 kilometres and 400 yuan.
    const hours = { startusetime: `${day} 08:00:00`, endusetime: `${day} 14:00:00` }
    const paid = { oilcharge: 156, etccharge: 40, parkingcharge: 4, othercharge: 0 }
    sentCars(platform).add({ ...sent, ...hours, ...paid, totalmileage: 200 })
  }
  const tiles = async () => {
    const days = 'starttime=2026-03-01 00:00:00&endtime=2026-03-31 23:59:59'
    const reply = await as('陈静').get(`/api/ensureMsg/query?carUseIds=${carUseIds}&isapproval=9&${days}`)
    // Each entry of the reply is an object that holds its main figure under the entry's own name,
    // so `reply.carUseRate.carUseRate` becomes `carUseRate`.
    return Object.fromEntries(Object.keys(reply).map((name) => [name, reply[name][name]]))
  }
  // It is March 4, so the daily averages of this month are over four days.
  const rates = {
    diaoduRate: 100 / fleet.length,
    carUseRate: 2 / (fleet.length * 4),
    usingRate: 12 / (fleet.length * 4),
  }
  // With a fleet of 10, for example, one vehicle on the road gives a `diaoduRate` of 10, two trips
  // in 40 vehicle days give 0.05, and 12 hours give 0.3.
  expect(await tiles()).toMatchObject({ summaryOfCount: 2, totalMileage: 400, ...rates })
  expect((await card(vehicle.carId)).driverMiles).toBe(vehicle.driverMiles + 400)

  const before = await home()
  // Costs are per 100 kilometres: 400 yuan over 400 kilometres make 100.
  expect([before.runcount.value, before.oilcount.value]).toEqual([100, 10])
  const repair = {
    carId: vehicle.carId,
    price: '200',
    repairBeginTime: '2026-03-02 08:00:00',
    maintenanceType: 1,
  }
  await manager.post('/api/insertCarMaintenanceCost', repair)
  // The repair adds 200 yuan over the same 400 kilometres, which is 50 per 100 kilometres.
  expect((await home()).repaircount.value).toBeCloseTo(before.repaircount.value + 50)

  retire(platform, vehicle.orgId, vehicle.carId)
  // The trips and kilometres remain after the vehicle has left, but the dispatch rate drops to 0,
  // as no other vehicle has a trip.
  expect(await tiles()).toMatchObject({ summaryOfCount: 2, totalMileage: 400, diaoduRate: 0 })
})

test('entering an inspection removes the reminder for the vehicle, and deleting it brings the reminder back', async () => {
  const { manager, own, card } = await world()
  // Picks the vehicle with the earliest `buyDate`. Despite its name, this field holds the end of
  // the inspection's validity, as the check after the insertion shows.
  const [{ carId, buyDate }] = own.toSorted((one, other) => one.buyDate.localeCompare(other.buyDate))
  const state = async () => [
    (await manager.get('/api/todoTask')).carAnnualInspection,
    (await card(carId)).buyDate,
  ]
  const [due] = await state()
  const { data: infoId } = await manager.post('/api/talAnnualInspection/insertOneRecord', {
    carId,
    inspectionPrice: '260',
    inspectionValidityStarttime: '2026-03-04 00:00:00',
    inspectionValidityEndtime: '2027-03-04 00:00:00',
  })
  expect(await state()).toEqual([due - 1, '2027-03-04'])
  await manager.remove('/api/talAnnualInspection/deleteOneRecord', { infoId })
  expect(await state()).toEqual([due, buyDate])
})

test('the insurance that ends first sets the renewal date of a vehicle, and deleted ones no longer count', async () => {
  const { platform, manager, own, card } = await world()
  // The vehicle whose insurance ends first, so both policies added below end later than the date
  // it starts with.
  const { carId, insnumberEdate: due } = own.toSorted((one, other) =>
    one.insnumberEdate.localeCompare(other.insnumberEdate),
  )[0]
  const bought = deliver(platform, own[0].orgId, { brand: '红旗H5', power: '1', type: '轿车' })
  // The endpoint takes a list of policies and answers with a list of ids. This returns the id of
  // the single one added, which is needed to delete it.
  const insure = async (carId: string, insuranceType: string, until: string): Promise<string> => {
    const cover = { startTime: '2026-03-04 00:00:00', endTime: `${until} 00:00:00`, insuranceAmount: '900' }
    return (await manager.post('/api/carAnalysis/insurance/add', [{ carId, insuranceType, ...cover }]))
      .data[0]
  }
  const ends = async (carId: string) => (await card(carId)).insnumberEdate

  await insure(carId, '2', '2027-03-04')
  // Renewing only type 2 leaves the date as it was, because type 1 still ends on the old day.
  expect(await ends(carId)).toBe(due)
  await insure(carId, '1', '2027-04-04')
  // Now both types are renewed, until March 4 and April 4, and the earlier of the two counts.
  expect(await ends(carId)).toBe('2027-03-04')

  for (const [type, until] of [
    ['1', '2030-01-01'],
    ['2', '2026-04-01'],
  ]) {
    // The new vehicle is tried with one type at a time, so the date must follow that policy alone
    // and return to its value at delivery once the policy is deleted.
    const mistake = await insure(bought.carId, type, until)
    expect(await ends(bought.carId)).toBe(until)
    await manager.remove(`/api/carAnalysis/insurance/delete/${mistake}`)
    expect(await ends(bought.carId)).toBe(bought.insnumberEdate)
  }
})

test("if the province applies for a vehicle's insurance or repair, the vehicle's unit gets the approval task", async () => {
  const { as, platform, manager, own } = await world()
  const [{ carId }] = own
  const waiting = () => as('刘洋').get('/api/todoTask')
  const before = await waiting()
  const { data: id } = await as('冯涛').post('/api/insurance/apply', { carId })
  const { data: repair } = await as('冯涛').post('/api/createTalMaintenanceApplys', {
    carid: carId,
    curmileage: '1000',
    repairbegin: '2026-03-05 09:00:00',
    repairend: '2026-03-05 17:00:00',
    wrongdesc: '异响',
    drivername: '司机',
    repaircompanyname: '顺达汽车修理厂',
  })
  // The insurance is filed under the vehicle's unit, not the applicant's, while the repair still
  // names the applicant's organisation.
  expect([insurances(platform).get(id).orgId, repair.orgname]).toEqual([manager.user.unitId, '省财政厅'])
  expect(await waiting()).toMatchObject({
    insuranceApproval: before.insuranceApproval + 1,
    maintenanceApproval: before.maintenanceApproval + 1,
  })
})

test.each(['陈静', '郑军'])('the sample costs of %s change little from year to year', async (name) => {
  const { data } = await (await world()).as(name).get('/api/costSummaryMsg/query?date=2025-01-01&dimension=1')
  // The kind is part of the field name, as in `yearGrowthOilAmount`. `Math.abs` limits a fall as
  // well as a rise.
  for (const kind of ['Oil', 'Etc', 'Insurance'])
    expect(Math.abs(data[`yearGrowth${kind}Amount`])).toBeLessThan(0.15)
})

test.each([
  ['陈静', 0.15],
  ['郑军', 0.12],
])('the sample vehicles of %s have realistic trips, fuel use and costs', async (name, leastADay) => {
  const { as, platform, own, home } = await world()
  const figures = await home(name)
  const days = 'starttime=2026-01-01 00:00:00&endtime=2026-03-04 23:59:59'
  const tiles = await as(name).get(`/api/ensureMsg/query?carUseIds=${carUseIds}&isapproval=9&${days}`)

  const lastYear = findCosts(platform, as(name).user, { from: '2025-01-01', to: '2025-12-31' })
  const isOf = (cars: readonly Vehicle[], id: string) => cars.some(({ carId }) => carId === id)
  // Counts trips by the year in which they start, to match the costs of 2025. A trip without a
  // distance adds 0.
  const kilometresOf = (cars: readonly Vehicle[]) =>
    cars
      .flatMap(({ carId }) => sentCars(platform).by('carid', carId))
      .filter(({ startusetime }) => startusetime?.startsWith('2025'))
      .reduce((all, { totalmileage = 0 }) => all + totalmileage, 0)
  // Cents per kilometre equal yuan per 100 kilometres: 15,600 cents over 200 kilometres give 78,
  // the same as 156 yuan over 200 kilometres times 100.
  const per100km = (kind: CostKind, cars: readonly Vehicle[]) =>
    centsOf(lastYear.filter((cost) => cost.kind === kind && isOf(cars, cost.carId))) / kilometresOf(cars)
  const cars = vehiclesOf(platform, as(name).user)
  // The third argument of `diff` keeps fractions of a year, so a vehicle aged a year and a half is
  // divided by 1.5.
  const yearly = cars.map(
    (car) => odometer(platform, car) / dayjs(platform.now()).diff(car.initalldate, 'year', true),
  )
  const fuel: MonthlyCost[] = (await as(name).post('/api/carCostSummary', { type: 3 })).data
  const months = fuel.slice(0, -1).map(({ monthAmount }) => Number(monthAmount))
  // Dates compare as strings: `2024-12-31` sorts before `2025`, but `2025-01-01` after it. So
  // these saloons were in the fleet for the whole year that is measured.
  const saloons = own.filter(
    (car) => car.tCarModelId === '1' && litresPer100km(car) && car.driverId && car.initalldate < '2025',
  )
  // Both limits are inclusive. The yearly kilometres use the middle value of the sorted list, so
  // that a single unusual vehicle can't decide the result.
  const ranges: [what: string, value: number, least: number, most: number][] = [
    ['outings in thirty days', figures.carcountrate.value, 4, 25],
    ['share of vehicles in use', figures.usingrate.value, 65, 100],
    ['litres in thirty days', figures.oilcount.value, 8, 14],
    ['repairs in thirty days', figures.repaircount.value, 5, 60],
    ['outings a day', tiles.carUseRate.carUseRate, leastADay, 1],
    ['against last year', tiles.carUseRate.carUseRate / tiles.carUseRate.carUseRateLastYear, 0.8, 1.2],
    ['litres', per100km('oil', cars) / yuanPerLitre, 8, 14],
    ['insurance against fuel', per100km('insurance', cars) / per100km('oil', cars), 0.4, 1],
    ['dearest month of fuel against the cheapest', Math.max(...months) / Math.min(...months), 1, 1.8],
    ['kilometres a year on the cards', yearly.toSorted((a, b) => a - b)[yearly.length >> 1], 6000, 15_000],
    ['kilometres last year', kilometresOf(cars) / cars.length, 5000, 15_000],
    ['tolls', per100km('etc', cars), 10, 40],
    ['repairs', per100km('maintenance', cars), 10, 50],
    ...saloons.map((car): [string, number, number, number] => [
      `litres of ${car.carNo}`,
      per100km('oil', [car]) / yuanPerLitre,
      7,
      10,
    ]),
  ]
  // The condition is negated as a whole so that `NaN`, which fails both comparisons, is reported
  // too. A failure lists the label, value and limits of each figure out of range.
  expect(ranges.filter(([, value, least, most]) => !(value >= least && value <= most))).toEqual([])
})
