import dayjs from 'dayjs'
import type {
  MonthlyUsage,
  UnitOuting,
  Usage,
  VehicleUsage,
} from '../../../src/features/reports/usage/api.ts'
import { fullName, isDepartment, organisations, unitOf } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { filter, type Filters, isSameValue, page, type Query } from '../../core/queries.ts'
import { withPermission } from '../../core/rights.ts'
import { maySeeFleet, type User } from '../../core/users.ts'
import { centsOf, type Cost, findCosts } from '../costs/costs.ts'
import { reportedVehicles } from '../fleet/index.ts'
import { nameOf, plateMatcher, vehicleOnRecord, yuanPerLitre } from '../fleet/vehicles.ts'
import { centsOfUse, isByVehicleOf, isLeased, isOf, type Use, usesIn } from './uses.ts'

const reports = ['部门用车分析', '车辆运行报表', '部门月度用车趋势']

export function serveUsage(platform: Platform) {
  const { get, post } = platform

  post<Query>('/api/unitCarSummary', withPermission(...reports), ({ body, user }) => {
    return listed(sumUnits(platform, user, body), body, 0)
  })
  post<Query>('/api/carRunReport', withPermission(...reports), ({ body, user }) => {
    return listed(sumVehicles(platform, user, body), body, 0)
  })
  post<Query>('/api/deptCarDetail', withPermission(...reports), ({ body, user }) => {
    const uses = body.carNo ? usesOfVehicles(platform, user, body) : usesOfUnits(platform, user, body)
    const hasPlate = plateMatcher(platform, body.carNo)
    const { data, totalSize } = listed(
      uses.filter(({ vehicle }) => hasPlate(vehicle.carId)),
      body,
      1,
    )
    return { data: data.map((use) => outing(platform, use)), totalSize }
  })
  get('/api/getOrgCarUseDividedByMonth', withPermission(...reports), ({ query, user }) => {
    return { data: sumMonths(platform, user, query) }
  })
}

const listed = <Row>(rows: Row[], { pageNum, pageSize }: Query, first: number) => ({
  data: page(rows, pageNum, pageSize, first),
  totalSize: rows.length,
})

const periodOf = ({ startTime: from = '', endTime: to = '' }: Query) => ({ from, to })

/** Returns the id of the requested organisation. Some requests contain only its name. */
function requestedOrgId(platform: Platform, { unitId, unitName }: Query) {
  if (unitId || !unitName) return unitId
  const isNamed = (orgId: string) => fullName(platform, orgId) === unitName
  return organisations(platform).rows.find(({ orgId }) => isNamed(orgId))?.orgId ?? 'unknown'
}

/** Returns the drives made for organisations that the user sees, including those in leased cars. */
function usesOfUnits(platform: Platform, user: User, query: Query) {
  const sees = maySeeFleet(platform, user)
  const top = requestedOrgId(platform, query)
  if (top === 'unknown') return []
  return filter(
    usesIn(platform, periodOf(query)).filter((use) => sees(use.orgId) && (!top || isOf(platform, use, top))),
    query,
    byOrder,
  )
}

const byOrder: Filters<Use> = {
  orderType: (use, type) => Boolean(use.order) && isLeased(use) === (type === '2'),
  isReplenishmentOrder: ({ order }, code) => Boolean(order) && isSameValue(order!.trip.ispatchorder, code),
  carUseId: ({ vehicle }, code) => isSameValue(vehicle.carUseid, code),
}

/** Returns the drives of visible vehicles, without leases. For a department, only the drives made for it. */
export function usesOfVehicles(platform: Platform, user: User, query: Query) {
  const sees = maySeeFleet(platform, user)
  const top = requestedOrgId(platform, query)
  const own = usesIn(platform, periodOf(query)).filter(
    (use) => !isLeased(use) && sees(use.vehicle.orgId) && (!top || isByVehicleOf(platform, use, top)),
  )
  return filter(own, query, byOrder)
}

export const sum = <Item>(items: Item[], amount: (item: Item) => number) =>
  items.reduce((all, item) => all + amount(item), 0)
export const round = (amount: number, digits = 1) => Number(amount.toFixed(digits))

function figures(platform: Platform, orgId: string, uses: Use[], cents: number): Usage {
  const orders = uses.filter(({ order }) => order)
  // Counts the passengers once for each trip, even if it has several cars.
  const passengers = new Map(orders.map(({ order }) => [order!.trip.bizid, Number(order!.trip.usernum) || 0]))
  return {
    unitId: orgId,
    unitName: fullName(platform, orgId),
    useCarTotalCount: uses.length,
    useCarCount: orders.length,
    noapplysendcount: uses.length - orders.length,
    userNum: sum([...passengers.values()], Number),
    serviceTotalTime: round(sum(uses, ({ hours }) => hours)),
    serviceTotalMile: round(sum(uses, ({ kilometres }) => kilometres)),
    serviceTotalAmount: cents / 100,
  }
}

const mostUsedFirst = (one: Usage, other: Usage) => other.useCarTotalCount - one.useCarTotalCount

/** Groups the items by key. An item with several keys is in several groups. */
export function grouped<Item>(items: Item[], keysOf: (item: Item) => string | string[]) {
  const groups = new Map<string, Item[]>()
  for (const item of items) {
    for (const key of [keysOf(item)].flat()) {
      if (groups.has(key)) groups.get(key)!.push(item)
      else groups.set(key, [item])
    }
  }
  return groups
}

/** Returns a row for each unit, or a single row if the query names a department or fleet. */
function sumUnits(platform: Platform, user: User, query: Query): Usage[] {
  const uses = usesOfUnits(platform, user, query)
  const top = requestedOrgId(platform, query)
  const isPart = Boolean(top) && unitOf(platform, top).orgId !== top
  const rowOf = ({ orgId }: { orgId: string }) => (isPart ? top : unitOf(platform, orgId).orgId)
  const costs = grouped(costsOfUnits(platform, user, query, uses), rowOf)
  const rows = grouped(uses, rowOf)
  return [...new Set([...rows.keys(), ...costs.keys()])]
    .map((orgId) => figures(platform, orgId, rows.get(orgId) ?? [], centsOf(costs.get(orgId) ?? [])))
    .sort(mostUsedFirst)
}

type Amount = Pick<Cost, 'orgId' | 'time' | 'cents'>

/**
 * For units and fleets, lists all costs of their vehicles and the bills of leased cars. For a department, or
 * if `isReplenishmentOrder` selects some of the trips, lists only the fees and bills of the trips in `uses`.
 */
function costsOfUnits(platform: Platform, user: User, query: Query, uses: Use[]): Amount[] {
  const top = requestedOrgId(platform, query)
  const ofUses = (some: Use[]) =>
    some.map((use) => ({ orgId: use.orgId, time: use.start, cents: centsOfUse(platform, use) }))
  if (query.isReplenishmentOrder || isDepartment(platform, top) || top === 'unknown') return ofUses(uses)
  const isAsked = ({ carId }: Cost) =>
    !query.carUseId || isSameValue(vehicleOnRecord(platform, carId).carUseid, query.carUseId)
  const own =
    query.orderType === '2'
      ? []
      : findCosts(platform, user, { orgId: top, ...periodOf(query) }).filter(isAsked)
  return [...own, ...ofUses(uses.filter(isLeased))]
}

/**
 * Returns a row for each vehicle in each unit that held it, including unused vehicles. For a department, only
 * the vehicles that drove for it have a row.
 */
function sumVehicles(platform: Platform, user: User, query: Query): VehicleUsage[] {
  const top = requestedOrgId(platform, query)
  const isPart = isDepartment(platform, top)
  const placeOf = (orgId: string) => (isPart ? top : unitOf(platform, orgId).orgId)
  const rowOf = (orgId: string, carId: string) => `${placeOf(orgId)} ${carId}`
  const uses = grouped(usesOfVehicles(platform, user, query), ({ vehicle }) =>
    rowOf(vehicle.orgId, vehicle.carId),
  )
  const costs = grouped(
    findCosts(platform, user, { orgId: isPart ? top : '', ...periodOf(query) }),
    ({ orgId, carId }) => rowOf(orgId, carId),
  )
  const hasPlate = plateMatcher(platform, query.carNo)
  const held = isPart || top === 'unknown' ? [] : reportedVehicles(platform, user, { orgId: top })
  const vehicles = new Map(
    [...[...uses.values()].flat().map(({ vehicle }) => vehicle), ...held].map((vehicle) => [
      rowOf(vehicle.orgId, vehicle.carId),
      vehicle,
    ]),
  )
  return [...vehicles]
    .filter(([, { carId }]) => hasPlate(carId))
    .map(([row, { carId, orgId }]) => {
      const own = costs.get(row) ?? []
      return {
        carId,
        carNo: nameOf(platform, carId),
        ...figures(platform, placeOf(orgId), uses.get(row) ?? [], centsOf(own)),
        oilrise: litres(own),
      }
    })
    .sort(mostUsedFirst)
}

/** Estimates litres from the price if necessary. Rounds each cost, so that the days add up to the total. */
export const litres = (costs: Cost[]) =>
  round(
    sum(
      costs.filter(({ kind, type }) => kind === 'oil' && type !== '4'),
      ({ quantity, cents }) => round(Number(quantity) || cents / 100 / yuanPerLitre),
    ),
  )

export function outing(platform: Platform, use: Use): UnitOuting {
  const { vehicle, orgId, start, end, hours, kilometres, toplace, order } = use
  const { sent, trip } = order ?? {}
  return {
    deptName: fullName(platform, orgId),
    bizid: trip?.bizid ?? '',
    carNo: vehicle.carNo,
    driverName: sent?.driverName ?? '',
    username: trip?.username ?? '',
    startusetime: start,
    expectreturntime: trip?.prereturntime ?? '',
    returndate: order ? sent!.returndate : end,
    startplace: trip?.startplace ?? '',
    toplace,
    userNum: trip?.usernum,
    serviceTotalTime: end ? round(hours) : undefined,
    serviceTotalMile: end ? round(kilometres) : undefined,
  }
}

/**
 * Monthly sums of this year and the last. `type` selects kilometres (1), costs in yuan without leases (2) or
 * the number of drives (3).
 */
function sumMonths(platform: Platform, user: User, { orgId, type }: Query): MonthlyUsage {
  const year = dayjs(platform.now()).year()
  const query = {
    unitId: orgId,
    startTime: `${year - 1}-01-01 00:00:00`,
    endTime: `${year}-12-31 23:59:59`,
    orderType: type === '2' ? '1' : '',
  }
  const uses = usesOfUnits(platform, user, query)
  const amounts =
    type === '2'
      ? costsOfUnits(platform, user, query, uses).map(({ time, cents }) => ({ time, amount: cents / 100 }))
      : uses.map(({ start, kilometres }) => ({ time: start, amount: type === '3' ? 1 : kilometres }))
  const of = (span: string, last = '9999') =>
    round(
      sum(
        amounts.filter(({ time }) => time.startsWith(span) && time <= last),
        ({ amount }) => amount,
      ),
      type === '2' ? 2 : 1,
    )
  // Last year's total ends at the same day and time as this year's, so that they are comparable.
  const asFar = dayjs(platform.now()).subtract(1, 'year').format('YYYY-MM-DD HH:mm:ss')
  const months = Array.from({ length: 12 }, (_, index) => index + 1)
  return Object.fromEntries(
    (['currentYear', 'lastYear'] as const).flatMap((name, yearsBack) => [
      ...months.map((month) => [
        `${name}-${month}`,
        of(`${year - yearsBack}-${String(month).padStart(2, '0')}`),
      ]),
      [`${name}-total`, of(`${year - yearsBack}`, yearsBack ? asFar : undefined)],
    ]),
  ) as MonthlyUsage
}
