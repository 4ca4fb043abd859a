import dayjs from 'dayjs'
import { organisation, organisations, orgTypes } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { Chance } from '../../core/samples/chance.ts'
import { written } from '../../core/time.ts'
import { hasRole, users } from '../../core/users.ts'
import { drivers, formerVehicles, type Vehicle, vehicles } from '../fleet/vehicles.ts'
import { allCosts, type Cost, endOf, energyOf, enteredCosts, termOf } from './costs.ts'

const stations = ['红谷滩加油站', '八一大道加油站', '昌北加油站', '青山湖加油站', '迎宾大道加油站']
const chargers = ['省行政中心充电站', '南昌西站充电站', '机关大院充电桩']
const carParks = ['昌北机场停车场', '南昌西站停车场', '会展中心停车场', '滨江宾馆停车场']
const tolls: [route: string, yuan: number, minutes: number][] = [
  ['南昌北—九江南', 58, 85],
  ['南昌南—赣州北', 182, 260],
  ['南昌西—吉安北', 96, 140],
  ['南昌东—上饶西', 113, 165],
]
const sundries: [reason: string, place: string, yuan: number][] = [
  ['洗车', '洁美洗车行', 40],
  ['更换脚垫', '洪城汽配城', 160],
  ['补喷公务用车标识', '洪城汽配城', 120],
  ['购置车载灭火器', '消防器材商店', 85],
]
const repairs = ['更换前刹车片', '空调不制冷', '更换蓄电池', '更换两条轮胎', '发动机异响检修']
/** In cents, by energy. */
const prices: Record<string, number> = { 1: 760, 3: 730, 4: 130 }

const minute = 60_000

/** This year's costs of every vehicle of the units, and those of the three years before. */
export function seedCosts(platform: Platform) {
  const chance = new Chance(16)
  const now = platform.time()
  const costs = enteredCosts(platform)
  const named = (type: string) =>
    organisations(platform)
      .by('orgType', type)
      .map(({ orgName }) => orgName)
  const companies = { shops: named(orgTypes.repair), insurers: named(orgTypes.insurer) }

  const ofTrips = allCosts(platform)

  for (const vehicle of vehicles(platform).rows) {
    if (organisation(platform, vehicle.orgId).orgType === orgTypes.leasing) continue
    const manager = users(platform)
      .by('orgId', vehicle.orgId)
      .find((user) => hasRole(user, '车队管理员'))
    const driver = drivers(platform).find(vehicle.driverId) ?? drivers(platform).by('orgId', vehicle.orgId)[0]
    const owned = { carId: vehicle.carId, orgId: vehicle.orgId, createby: manager?.userId }
    const driven = { driverName: driver.name, driverPhone: driver.phonNum }
    for (let year = platform.now().getFullYear() - 3; year <= platform.now().getFullYear(); year++) {
      const running = onTheRoad(chance, vehicle, year).map((sample) => Object.assign(sample, driven))
      for (const sample of [...running, ...upkeep(chance, vehicle, year, companies)]) {
        const term = termOf(sample)
        if (sample.time <= now && !(term && endOf(sample) > vehicle[term])) add(Object.assign(sample, owned))
      }
    }
  }

  // The sample trips begin with last year; their fees must not look like a rise of the costs.
  const lastYear = String(platform.now().getFullYear() - 1)
  for (const fee of ofTrips.filter(({ time }) => time.startsWith(lastYear))) {
    for (const years of [1, 2]) {
      const earlier = (time?: string) => written(dayjs(time).subtract(years, 'year').toDate())
      const place = fee.kind === 'oil' ? chance.pick(fee.type === '4' ? chargers : stations) : fee.place
      const cents = Math.round((fee.cents * chance.between(70, 130)) / 10_000) * 100
      const paid = { time: earlier(fee.time), until: earlier(fee.until), place, cents }
      add({ ...fee, ...paid, remark: undefined, origin: undefined })
    }
  }

  function add(cost: Omit<Cost, 'costId'>) {
    const vehicle = vehicles(platform).get(cost.carId)
    const { carId } = cost.time < vehicle.initalldate ? predecessor(platform, vehicle) : vehicle
    costs.add(Object.assign(cost, { carId, costId: `FY${cost.time.slice(0, 4)}${10_000 + costs.size}` }))
  }
}

/** A fleet does not grow: each vehicle has replaced one like it, and taken over its plate. */
function predecessor(platform: Platform, vehicle: Vehicle) {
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
    })
  )
}

type Sample = Omit<Cost, 'costId' | 'carId' | 'orgId'>

/** So many moments of a year, spread over it, in working hours. */
const moments = (chance: Chance, year: number, count: number) =>
  Array.from({ length: count }, (_, index) => {
    const day = 1 + Math.floor(((index + chance.share()) * 365) / count)
    return new Date(year, 0, day, chance.between(8, 16), chance.between(0, 59))
  })

const lasting = (start: Date, minutes: number) => ({
  time: written(start),
  until: written(new Date(start.valueOf() + minutes * minute)),
})

function onTheRoad(chance: Chance, vehicle: Vehicle, year: number): Sample[] {
  const type = energyOf(vehicle)
  const price = prices[type]
  const tank = vehicle.loadnumber > 9 ? 2 : 1
  return [
    ...moments(chance, year, 9).map((time): Sample => {
      const litres = (tank * chance.between(3800, 6000)) / 100
      const [quantity, cents] = [litres.toFixed(2), Math.round(litres * (price + chance.between(0, 60)))]
      const place = chance.pick(type === '4' ? chargers : stations)
      return { kind: 'oil', time: written(time), cents, quantity, type, place, number: vehicle.oilcardno }
    }),
    ...moments(chance, year, chance.between(2, 4)).map((time): Sample => {
      const [place, toll, minutes] = chance.pick(tolls)
      const paid = { cents: toll * tank * 95, billNumber: '1', number: vehicle.etcNumber }
      return { kind: 'etc', ...lasting(time, minutes), ...paid, place }
    }),
    ...moments(chance, year, chance.between(1, 2)).map((time): Sample => {
      const hours = chance.between(1, 8)
      const stay = { ...lasting(time, hours * 60), place: chance.pick(carParks) }
      return { kind: 'parking', ...stay, cents: hours * 500, billNumber: '1' }
    }),
    ...moments(chance, year, 1).map((time): Sample => {
      const [remark, place, yuan] = chance.pick(sundries)
      return { kind: 'other', time: written(time), cents: yuan * 100, place, remark, billNumber: '1' }
    }),
  ]
}

function upkeep(
  chance: Chance,
  vehicle: Vehicle,
  year: number,
  { shops, insurers }: Record<'shops' | 'insurers', string[]>,
): Sample[] {
  // Cover and inspection are renewed on the days that the vehicle's card names.
  const renewed = (day: string) => {
    const date = `${day.slice(4, 10).replace('02-29', '02-28')} 00:00:00`
    return { time: `${year}${date}`, until: `${year + 1}${date}` }
  }
  const cover = { ...renewed(vehicle.insnumberEdate), company: chance.pick(insurers), remark: '年度续保' }
  const policy = (type: string) => ({ type, number: `P${year}${type}${vehicle.carId}` })
  const commercial = Math.round(vehicle.flowerlimit * 100) * chance.between(115, 150)
  return [
    { kind: 'insurance', ...cover, ...policy('1'), cents: chance.pick([665, 760, 855, 950]) * 100 },
    { kind: 'insurance', ...cover, ...policy('2'), cents: commercial },
    { kind: 'inspection', ...renewed(vehicle.buyDate), cents: vehicle.loadnumber > 9 ? 38_000 : 26_000 },
    ...moments(chance, year, chance.between(1, 3)).map((time): Sample => {
      const work = chance.happens(0.4)
        ? { type: '1', remark: chance.pick(repairs), cents: chance.between(45, 320) * 1000 }
        : { type: '2', remark: '常规保养', cents: chance.between(380, 960) * 100 }
      return { kind: 'maintenance', ...lasting(time, 240), ...work, company: chance.pick(shops) }
    }),
  ]
}
