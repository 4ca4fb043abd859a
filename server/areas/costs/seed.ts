/*
 * Creates sample costs, once for the past years and then round by round as time passes. Both entry
 * points turn each vehicle's drives into charging, parking, sundries and workshop visits by
 * distance, and its expiry dates into yearly renewals. `seedCosts` writes finished records itself
 * and also projects last year's trip fees backwards, while `keepPaying` sends its costs through
 * `enterCost`. Times are strings that start with the year, so plain comparison orders them. Fees
 * are whole cents until they are entered.
 */
import dayjs from 'dayjs'
import { organisation, organisations, orgTypes } from '../../core/organisation.ts'
import type { Clock, Platform, Round } from '../../core/platform.ts'
import { Chance } from '../../core/samples/chance.ts'
import { formatTime } from '../../core/time.ts'
import { hasRole, users } from '../../core/users.ts'
import { drivers, formerVehicles, type Vehicle, vehicles } from '../fleet/vehicles.ts'
import { sentCars } from '../vehicle-use/trips.ts'
import {
  allCosts,
  type Cost,
  type CostKind,
  endOf,
  energyOf,
  enterCost,
  enteredCosts,
  termOf,
} from './costs.ts'

const stations = ['红谷滩加油站', '八一大道加油站', '昌北加油站', '青山湖加油站', '迎宾大道加油站']
const chargers = ['省行政中心充电站', '南昌西站充电站', '机关大院充电桩']
const carParks = ['昌北机场停车场', '南昌西站停车场', '会展中心停车场', '滨江宾馆停车场']
const sundries: [reason: string, place: string, yuan: number][] = [
  ['洗车', '洁美洗车行', 40],
  ['更换脚垫', '洪城汽配城', 160],
  ['补喷公务用车标识', '洪城汽配城', 120],
  ['购置车载灭火器', '消防器材商店', 85],
]
const repairs = ['更换前刹车片', '空调不制冷', '更换蓄电池', '更换两条轮胎', '发动机异响检修']
/** Price of a litre or kilowatt hour in cents, by energy type. */
const prices: Record<string, number> = { 1: 760, 3: 730, 4: 130 }
/** Ratio of a year's fees to those of the following year. */
const yearBefore: Partial<Record<CostKind, number>> = { oil: 1.05, etc: 0.97 }

const minute = 60_000

/** Adds costs for this year and the three before, according to the distance that each vehicle drove. */
export function seedCosts(platform: Platform) {
  // The start value is fixed, whereas `keepPaying` takes it from the clock. One generator serves
  // all vehicles, so an added or moved draw changes the samples after it.
  const chance = new Chance(16)
  const now = platform.time()
  const costs = enteredCosts(platform)
  const { shops, insurers } = companies(platform)
  const thisYear = platform.now().getFullYear()
  // Must be read before the loop below adds anything. Otherwise last year's charging and parking
  // would be projected backwards too, although `drivesOf` already provides drives for those years.
  const ofTrips = allCosts(platform, (time) => time.startsWith(`${thisYear - 1}`))

  for (const { carId, insnumberEdate } of vehiclesOfUnits(platform)) {
    // Sets the end of the commercial policy before the loop compares renewals with the vehicle's
    // terms.
    const vehicle = vehicles(platform).change(carId, { commercialUntil: insnumberEdate })
    const [owned, driven] = [ownerOf(platform, vehicle), driverOf(platform, vehicle)]
    const drives = drivesOf(platform, vehicle, thisYear - 1)
    // Only costs on the road name a driver; workshop visits and renewals have none.
    const running = onTheRoad(chance, vehicle, drives).map((sample) => Object.assign(sample, driven))
    const yearly = [3, 2, 1, 0].flatMap((ago) => renewals(chance, vehicle, thisYear - ago, insurers))
    for (const sample of [...running, ...upkeep(chance, drives, shops), ...yearly]) {
      const term = termOf(sample)
      // Leaves out what lies in the future, and renewals that end later than the vehicle's record
      // says. If the policy in the record ends on 2026-02-01, a renewal from that day to 2027 is
      // dropped, as the record doesn't know of it. Without a recorded date no renewal of that term
      // is added.
      if (sample.time <= now && !(term && endOf(sample) > (vehicle[term] ?? '')))
        add(Object.assign(sample, owned))
    }
  }

  // Derives fees for the two years before the first sample trips, so that reports show no jump.
  for (const fee of gathered(ofTrips)) {
    for (const years of [1, 2]) {
      // The ratio is applied once per year: a toll bill of 10,000 cents becomes 9,700 one year
      // back and 9,409 two years back.
      const then = fee.cents * (yearBefore[fee.kind] ?? 1) ** years
      // The division turns both the percentage and the cents into yuan, so that the fee is rounded
      // to whole yuan. 9,700 cents at 110 percent are 106.7 yuan, stored as 10,700 cents.
      const cents = Math.round((then * chance.between(70, 130)) / 10_000) * 100
      const paid = { time: earlier(fee.time, years), until: fee.until && earlier(fee.until, years), cents }
      // The quantity follows from the new fee, to keep the unit price right: 30,400 cents at 760 a
      // litre give `40.00`. For other kinds this is false, and spreading false adds nothing.
      const filled = fee.kind === 'oil' && {
        place: chance.pick(stations),
        quantity: (cents / prices[fee.type!]).toFixed(2),
      }
      add({ ...fee, ...paid, ...filled, remark: undefined, origin: undefined })
    }
  }

  function add(cost: Omit<Cost, 'costId'>) {
    const vehicle = vehicles(platform).get(cost.carId)
    // A cost from before the registration belongs to the vehicle that was replaced.
    const { carId } = cost.time < vehicle.initalldate ? predecessor(platform, vehicle) : vehicle
    // The number of stored costs makes the key unique as long as none is removed during seeding.
    // With three costs stored, the next one from 2025 is `FY202510003`. It also replaces the key
    // that a projected fee brought along from its source.
    costs.add(Object.assign(cost, { carId, costId: `FY${cost.time.slice(0, 4)}${10_000 + costs.size}` }))
  }
}

/** Days after which the platform renews an expired insurance or inspection. Until then, users can do it. */
const grace = 14

/** Adds the costs of recent trips, and renews insurances and inspections that have expired. */
export function keepPaying(platform: Platform, { time }: Clock, { unseenSince }: Round) {
  const chance = new Chance(dayjs(time).unix())
  const { shops, insurers } = companies(platform)
  // Both limits become text, because the times they are compared with are text.
  const [since, longAgo] = [new Date(unseenSince), dayjs(time).subtract(grace, 'day').toDate()].map(
    formatTime,
  )

  for (const vehicle of vehiclesOfUnits(platform)) {
    const drives = returnsOf(platform, vehicle).filter(({ back }) => back >= since)
    const running = onTheRoad(chance, vehicle, drives).map((one) => ({
      ...one,
      ...driverOf(platform, vehicle),
    }))
    // `renewals` cuts its dates out of both fields, so a vehicle that lacks one of them is passed
    // over.
    const isDated = vehicle.insnumberEdate && vehicle.buyDate
    // A renewal is due if it starts no earlier than the recorded end and more than the grace
    // period ago. With an end of 2026-03-01, the renewal of that day is entered on 2026-03-20,
    // while that of 2025 is already covered. The fallback `9999` lies after every start, so a
    // missing end renews nothing.
    const lapsed = (isDated ? [2, 1, 0] : [])
      .flatMap((ago) => renewals(chance, vehicle, time.getFullYear() - ago, insurers))
      .filter((sample) => sample.time < longAgo && sample.time >= (vehicle[termOf(sample)!] ?? '9999'))
    // `enterCost` takes yuan: 4,550 cents are passed as 45.5.
    for (const { cents, ...sample } of [...running, ...upkeep(chance, drives, shops), ...lapsed])
      enterCost(platform, { ...sample, ...ownerOf(platform, vehicle), amount: cents / 100 })
  }
}

const vehiclesOfUnits = (platform: Platform) =>
  vehicles(platform).rows.filter(({ orgId }) => organisation(platform, orgId).orgType !== orgTypes.leasing)

function companies(platform: Platform) {
  const named = (type: string) =>
    organisations(platform)
      .by('orgType', type)
      .map(({ orgName }) => orgName)
  return { shops: named(orgTypes.repair), insurers: named(orgTypes.insurer) }
}

function ownerOf(platform: Platform, { carId, orgId }: Vehicle) {
  const manager = users(platform)
    .by('orgId', orgId)
    .find((user) => hasRole(user, '车队管理员'))
  return { carId, orgId, createby: manager?.userId }
}

/**
 * Prefers the vehicle's own driver, then the first one of its unit. A unit without drivers leaves
 * both fields undefined.
 */
function driverOf(platform: Platform, { driverId, orgId }: Vehicle) {
  const driver = drivers(platform).find(driverId) ?? drivers(platform).by('orgId', orgId).at(0)
  return { driverName: driver?.name, driverPhone: driver?.phonNum }
}

/** Returns the vehicle that this one replaced, for the costs from before this vehicle's registration. */
function predecessor(platform: Platform, vehicle: Vehicle) {
  // The key is derived from the vehicle's, so the record is created at the first early cost and
  // found again for later ones. For a registration on 2024-05-10, it was registered on 2014-05-10
  // and left on 2024-05-10.
  const carId = `8${vehicle.carId}`
  const vin = vehicle.vin.replace('LSV8', 'LSV7')
  return (
    formerVehicles(platform).find(carId) ??
    formerVehicles(platform).add({
      ...vehicle,
      carId,
      vin,
      carHardwareid: vin,
      engineid: `E${carId}0`,
      initalldate: dayjs(vehicle.initalldate).subtract(10, 'year').format('YYYY-MM-DD'),
      leftOn: vehicle.initalldate,
    })
  )
}

type Sample = Omit<Cost, 'costId' | 'carId' | 'orgId'>

/**
 * February 29 becomes February 28, since the target year may lack that day: `2024-02-29` goes back
 * to `2023-02-28`.
 */
const earlier = (time: string, years: number) =>
  `${Number(time.slice(0, 4)) - years}${time.slice(4).replace('-02-29', '-02-28')}`

/** In cents. The fees of several trips are merged into one bill until it exceeds this amount. */
const worthABill: Partial<Record<CostKind, number>> = { oil: 30_000, etc: 40_000, parking: 8000 }

/**
 * Merges per vehicle and kind. Oil fees of 20,000, 15,000 and 10,000 cents give a bill of 35,000,
 * which is over the limit, and then a new one of 10,000. A bill keeps the date of its first fee.
 * It still grows after it was put into the result, so it is a copy and the source fee stays
 * unchanged. Kinds without a limit aren't merged, as any positive bill exceeds 0.
 */
function gathered(fees: Cost[]) {
  const bills = new Map<string, Cost>()
  return fees.flatMap((fee) => {
    const key = fee.carId + fee.kind
    const bill = bills.get(key)
    if (!bill || bill.cents > (worthABill[fee.kind] ?? 0)) return [bills.set(key, { ...fee }).get(key)!]
    bill.cents += fee.cents
    return []
  })
}

interface Drive {
  back: string
  kilometres: number
}

/**
 * Cars that are still out have no return time and don't count yet.
 */
const returnsOf = (platform: Platform, { carId }: Vehicle): Drive[] =>
  sentCars(platform)
    .by('carid', carId)
    .flatMap(({ returndate: back, totalmileage = 0 }) => (back ? [{ back, kilometres: totalmileage }] : []))

/** Returns the vehicle's drives. Copies those of the first year to the two years before it. */
function drivesOf(platform: Platform, vehicle: Vehicle, firstYear: number): Drive[] {
  const drives = returnsOf(platform, vehicle)
  const first = drives.filter(({ back }) => back.startsWith(`${firstYear}`))
  const before = (years: number) => first.map((drive) => ({ ...drive, back: earlier(drive.back, years) }))
  // The oldest drives come first, because `every` adds up the distance in the order given.
  return [...before(2), ...before(1), ...drives]
}

/** Returns the times at which the vehicle completed another `interval` kilometres. */
function every(chance: Chance, drives: Drive[], interval: number) {
  const moments: Date[] = []
  // Starts at a random point of the interval. `keepPaying` calls this anew each round and carries
  // no remainder over, so short drives also lead to a cost now and then.
  let run = chance.share() * interval
  for (const { back, kilometres } of drives) {
    // One long drive can complete several intervals, all at its return. With an interval of 300, a
    // start at 120 and a drive of 500, the sum of 620 gives two moments and leaves 20 for the next
    // drive.
    for (run += kilometres; run >= interval; run -= interval) moments.push(dayjs(back).toDate())
  }
  return moments
}

const lasting = (start: Date, minutes: number) => ({
  time: formatTime(start),
  until: formatTime(new Date(start.valueOf() + minutes * minute)),
})

/** Sample costs for charging, parking and sundries. The returns of cars already contain fuel and tolls. */
function onTheRoad(chance: Chance, vehicle: Vehicle, drives: Drive[]): Sample[] {
  const type = energyOf(vehicle)
  return [
    ...every(chance, type === '4' ? drives : [], 300).map((time): Sample => {
      // Draws 38 to 50 kilowatt hours with two decimals. At 130 cents each, 40 of them cost 5,200
      // cents.
      const charge = chance.between(3800, 5000) / 100
      const paid = { quantity: charge.toFixed(2), cents: Math.round(charge * prices[type]) }
      return { kind: 'oil', time: formatTime(time), ...paid, type, place: chance.pick(chargers) }
    }),
    ...every(chance, drives, 2000).map((time): Sample => {
      // Duration and fee come from the same draw, so they agree: three hours cost 1,500 cents.
      const hours = chance.between(1, 8)
      const stay = { ...lasting(time, hours * 60), place: chance.pick(carParks) }
      return { kind: 'parking', ...stay, cents: hours * 500, billNumber: '1' }
    }),
    ...every(chance, drives, 2500).map((time): Sample => {
      const [remark, place, yuan] = chance.pick(sundries)
      return { kind: 'other', time: formatTime(time), cents: yuan * 100, place, remark, billNumber: '1' }
    }),
  ]
}

function upkeep(chance: Chance, drives: Drive[], shops: string[]): Sample[] {
  const visit = (time: Date) => ({ ...lasting(time, 240), company: chance.pick(shops) })
  return [
    ...every(chance, drives, 5000).map((time): Sample => {
      const cents = chance.between(380, 960) * 100
      return { kind: 'maintenance', ...visit(time), type: '2', remark: '常规保养', cents }
    }),
    ...every(chance, drives, 10_000).map((time): Sample => {
      const cents = chance.between(45, 240) * 1000
      return { kind: 'maintenance', ...visit(time), type: '1', remark: chance.pick(repairs), cents }
    }),
  ]
}

function renewals(chance: Chance, vehicle: Vehicle, year: number, insurers: string[]): Sample[] {
  // Insurance and inspection are renewed each year on the vehicle's expiry dates.
  const renewed = (day: string) => {
    // Keeps month and day and avoids February 29, so that the date exists in each year it is
    // combined with. `2026-03-01` renewed in 2025 runs from 2025-03-01 to 2026-03-01.
    const date = `${day.slice(4, 10).replace('02-29', '02-28')} 00:00:00`
    return { time: `${year}${date}`, until: `${year + 1}${date}` }
  }
  // Drawn once, so that both policies of a year have the same insurer and term.
  const cover = { ...renewed(vehicle.insnumberEdate), company: chance.pick(insurers), remark: '年度续保' }
  const policy = (type: string) => ({ type, number: `P${year}${type}${vehicle.carId}` })
  // Amounts to 115 to 150 yuan per unit of `flowerlimit`: a value of 10 and a draw of 120 give
  // 120,000 cents.
  const commercial = Math.round(vehicle.flowerlimit * 100) * chance.between(115, 150)
  return [
    { kind: 'insurance', ...cover, ...policy('1'), cents: chance.pick([665, 760, 855, 950]) * 100 },
    { kind: 'insurance', ...cover, ...policy('2'), cents: commercial },
    { kind: 'inspection', ...renewed(vehicle.buyDate), cents: vehicle.loadnumber > 9 ? 38_000 : 26_000 },
  ]
}
