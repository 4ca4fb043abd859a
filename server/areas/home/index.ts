/*
 * Serves the home screens, with figures computed at each request from the records of other areas.
 * The user of the request is passed on to the searches for trips, costs, vehicles and drivers,
 * which determines what is counted. The only table defined here holds the chosen menu functions;
 * until a user has an entry, the list is derived from their roles.
 */
import dayjs from 'dayjs'
import type { Figures, MonthlyCost, UseToday } from '../../../src/features/home/api.ts'
import { labelOf } from '../../core/dictionaries.ts'
import { type Fields, withCode0, withCode200 } from '../../core/endpoints.ts'
import { groups } from '../../core/functions.ts'
import { organisation } from '../../core/organisation.ts'
import type { Area, Platform } from '../../core/platform.ts'
import { defineTable } from '../../core/records.ts'
import { everybody } from '../../core/rights.ts'
import { functionsOf } from '../../core/roles.ts'
import type { User } from '../../core/users.ts'
import { centsOf, findCosts } from '../costs/costs.ts'
import { findDrivers, outingsOf, vehiclesOf } from '../fleet/index.ts'
import { litresPer100km, type Vehicle, yuanPerLitre } from '../fleet/vehicles.ts'
import { noOrderUses, seedDrives } from '../vehicle-use/noOrderUses.ts'
import { outingOfCar, outingOfDriver } from '../vehicle-use/outings.ts'
import type { SentCar } from '../vehicle-use/trips.ts'

/** The menu functions that each user has put on the home screen. */
const quickFunctions = defineTable<{ userId: string; menuIds: unknown[] }>('quickFunctions', 'userId')
/**
 * Limits the default list only; a stored choice is returned in full.
 */
const mostQuickFunctions = 7

/** The data of the home screens: tasks, vehicles, figures and costs. */
export const home: Area = { serve, seed: seedDrives }

function serve(platform: Platform) {
  const { get, post } = platform

  get('/api/todoTask', everybody, ({ user }) => {
    const counts = platform.countsOf(user)
    // `sum` is built from whatever counts the platform returns, so a further kind of task is
    // included without a change here.
    return { ...counts, sum: Object.values(counts).reduce((sum, count) => sum + count, 0) }
  })

  get('/api/menuquick/queryMenuQuicks', everybody, ({ user }) => {
    // `??` falls back only if there is no entry, so a user who stored an empty list gets an empty
    // list, not the default.
    const chosen = quickFunctions(platform).find(user.userId)?.menuIds ?? firstFunctions(user)
    return chosen.map((id) => ({ id }))
  })
  post<{ menuId: unknown }[]>(
    '/api/menuquick/addMenuQuick',
    everybody,
    ({ body, user }) => {
      // Accepts a single object as well as a list: `{ menuId: 5 }` and `[{ menuId: 5 }]` both give
      // `[5]`.
      const menuIds = [body].flat().map(({ menuId }) => menuId)
      quickFunctions(platform).add({ userId: user.userId, menuIds })
    },
    withCode200,
  )

  post('/api/GetCarStatisticsCalcu', everybody, ({ user }) => statistics(platform, user), withCode0)
  post('/api/carCostSummary', everybody, ({ body, user }) => monthlyCosts(platform, user, body), withCode0)
  get('/api/useCarSummary/query', everybody, ({ user }) => useToday(platform, user), withCode0)

  get('/api/checkTalNotificationBaseInfo/:user', everybody, ({ user }) => {
    const { chargepersonforcar, chargetelforcar, gadderess } = organisation(platform, user.unitId)
    // One missing field is enough for the prompt. `code` is "0" in either case, so the outcome
    // shows only in `isComplete` and `msg`.
    const isComplete = Boolean(chargepersonforcar && chargetelforcar && gadderess)
    return { code: '0', msg: isComplete ? '' : '单位基础信息不完整，请及时补充', data: { isComplete } }
  })
  get('/api/checkTalNotificationSupplement/:user', everybody, ({ user }) => {
    const uses = noOrderUses(platform, user)
    const data = { hasNoSupplementCar: uses.length > 0, noSupplementCarVOS: uses }
    return { code: '0', msg: uses.length ? `有${uses.length}次无单用车，请及时补单` : '', data }
  })
}

/** Default until the user chooses: the first functions of the user's roles. */
function firstFunctions(user: User) {
  // Roles name functions by title, but the menu needs ids, so the pairs are turned round. If a
  // title occurred twice, the later id would win.
  const ids = new Map(groups.flatMap(({ functions }) => functions).map(([id, title]) => [title, id]))
  return [...functionsOf(user.roles)].slice(0, mostQuickFunctions).map((title) => ids.get(title))
}

const charges = ['oilcharge', 'etccharge', 'parkingcharge', 'othercharge'] as const
type Amount = (typeof charges)[number] | 'totalmileage'

/**
 * Adds up the given fields over all the trips. A missing amount counts as 0, and so does an empty
 * list.
 */
const total = (cars: SentCar[], ...fields: Amount[]) =>
  cars.flatMap((car) => fields.map((field) => Number(car[field] ?? 0))).reduce((a, b) => a + b, 0)
const round = (value: number, digits = 1) => Number(value.toFixed(digits))

/** Figures of the last 30 days, for the user's vehicles and for all vehicles. */
function statistics(platform: Platform, user: User): Figures {
  const own = figures(platform, user)
  // Runs the same calculation with a copy of the user that has the province-wide role. The real
  // user keeps their roles.
  const all = figures(platform, { ...user, roles: ['省级管理员'] })
  // Compares the values after rounding, so a difference too small to be displayed gives no sign.
  // For `usingrate` it returns the keys `usingrate` and `usingrateall`.
  const compared = (name: 'usingrate' | 'diaodurate' | 'carcountrate') => ({
    [name]: { flag: own[name] < all[name] ? '<' : own[name] > all[name] ? '>' : '', value: own[name] },
    [`${name}all`]: { flag: '', value: all[name] },
  })
  return {
    runcount: { flag: '', value: own.run },
    runall: { flag: '', value: all.run },
    oilcount: { flag: '', value: own.oil },
    oilall: { flag: '', value: all.oil },
    repaircount: { flag: '', value: own.repair },
    repairall: { flag: '', value: all.repair },
    ...compared('usingrate'),
    ...compared('diaodurate'),
    ...compared('carcountrate'),
  }
}

/**
 * Calculates the figures for the vehicles that the given user may see. `statistics` calls it twice
 * with different roles, so both sides of a comparison follow the same rules.
 */
function figures(platform: Platform, user: User) {
  // 29 days back plus today makes 30 calendar days: on 30 March the period begins on 1 March.
  const from = dayjs(platform.now()).subtract(29, 'day').format('YYYY-MM-DD')
  const period = { from, to: platform.time() }
  const outings = outingsOf(platform, user, period)
  const sent = outings.map(({ sent }) => sent)
  // Leaves out electric vehicles, whose estimated consumption is 0. Their kilometres would
  // otherwise lower the average fuel consumption of the others.
  const burning = outings.filter(({ vehicle }) => litresPer100km(vehicle)).map(({ sent }) => sent)
  const repairs = findCosts(platform, user, { kind: 'maintenance', ...period })
  const cars = vehiclesOf(platform, user)
  const used = new Set(sent.map(({ carid }) => carid))
  const out = cars.filter(({ carId }) => outingOfCar(platform, carId))
  // Dividing by Infinity gives 0 when no kilometres were recorded, where 0 would give NaN or
  // Infinity. 300 yuan over 1,500 km make 20 per 100 km.
  const per100km = (amount: number, of: SentCar[]) =>
    round((amount * 100) / (total(of, 'totalmileage') || Infinity))
  const perCar = (count: number) => count / (cars.length || Infinity)
  // `usingrate` is the percentage of vehicles with at least one trip in the period, and
  // `diaodurate` the percentage that is out right now. `carcountrate` is no percentage but trips
  // per vehicle: 46 trips with 20 vehicles give 2.3. For `oil`, 780 yuan become 100 litres, which
  // over 1,000 km make 10.
  return {
    // Includes only fees entered at returns, because the mileage comes from the same returns.
    run: per100km(total(sent, ...charges), sent),
    oil: per100km(total(burning, 'oilcharge') / yuanPerLitre, burning),
    repair: per100km(centsOf(repairs) / 100, sent),
    usingrate: round(perCar(cars.filter(({ carId }) => used.has(carId)).length) * 100),
    diaodurate: round(perCar(out.length) * 100),
    carcountrate: round(perCar(sent.length)),
  }
}

/** Kinds of cost by the `type` of the request; 0 selects all. */
const costTypes = [
  undefined,
  'maintenance',
  'inspection',
  'oil',
  'insurance',
  'etc',
  'parking',
  'other',
] as const

/** The costs of the last twelve months, in units of 10,000 yuan. */
function monthlyCosts(platform: Platform, user: User, { type }: Fields): MonthlyCost[] {
  // Eleven months back from the current one makes twelve with it: in March 2026 the first is April
  // 2025.
  const first = dayjs(platform.now()).startOf('month').subtract(11, 'month')
  // A request without `type` gives NaN as the index and therefore undefined, the same as type 0.
  const costs = findCosts(platform, user, { kind: costTypes[Number(type)], from: first.format('YYYY-MM-DD') })
  // Builds the months independently of the costs, so that a month without any still has its place
  // in the chart data.
  return Array.from({ length: 12 }, (_, index) => first.add(index, 'month')).map((month) => {
    const name = month.format('YYYY-MM')
    const cents = centsOf(costs.filter(({ time }) => time.startsWith(name)))
    // A million cents are 10,000 yuan, and four decimals keep whole yuan: 1,234,500 cents give
    // 1.2345.
    return { month: month.month() + 1, monthAmount: round(cents / 1_000_000, 4) }
  })
}

/** Counts the vehicles of each type and the drivers: how many are on a trip, and how many are free. */
function useToday(platform: Platform, user: User): UseToday {
  const cars = vehiclesOf(platform, user)
  const drivers = findDrivers(platform, user, {})
  // Only types that occur among the user's vehicles get an item, so the list is empty for a user
  // without vehicles.
  const types = [...new Set(cars.map(({ tCarModelId }) => tCarModelId))].sort()
  const isOut = ({ carId }: Vehicle) => Boolean(outingOfCar(platform, carId))
  const travelling = drivers.filter(({ driverId }) => outingOfDriver(platform, driverId)).length
  return {
    items: types.map((type) => {
      const own = cars.filter(({ tCarModelId }) => tCarModelId === type)
      // Each vehicle is either out or free, so the two counts add up to the number of this type.
      const usingCount = own.filter(isOut).length
      return { categoryName: labelOf('vehicleTypes', type), usingCount, remainCount: own.length - usingCount }
    }),
    driverCount: drivers.length,
    businessTripDriverCount: travelling,
    leisureCount: drivers.length - travelling,
    leaveDriverCount: 0,
  }
}
