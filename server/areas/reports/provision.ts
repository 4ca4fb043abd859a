/*
 * Reports how the units' vehicles were used: key figures with last year's values, a tree with one
 * figure for each organisation, and the trips behind a node. All three take their finished trips
 * from `provided`. `figures` and `tree` also read the fleet and let `summed` calculate, so their
 * numbers are defined alike. `tree` and `orders` share the filters in `ofTiles`, which keeps a
 * node's count in line with its list.
 */
import dayjs from 'dayjs'
import type { Provision } from '../../../src/features/reports/analysis/analysis.ts'
import type { ProvisionNode, ProvisionOrder } from '../../../src/features/reports/analysis/api.ts'
import type { Statistic } from '../../../src/features/reports/analysis/statistics.ts'
import {
  fullName,
  isWithin,
  type Organisation,
  organisation,
  organisations,
  orgTypes,
  unitOf,
} from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import {
  filter,
  includes,
  isSameValue,
  notAfter,
  notBefore,
  oneOf,
  paged,
  type Query,
} from '../../core/queries.ts'
import { withPermission } from '../../core/rights.ts'
import type { User } from '../../core/users.ts'
import { outingsOf, vehiclesOf } from '../fleet/index.ts'
import { isInTrees, top } from '../organisation/index.ts'
import { stateOf, tripStatus } from '../vehicle-use/trips.ts'

/**
 * An empty time stays empty. 29 February becomes 28 February of the year before.
 */
const yearBefore = (time: string) => time && dayjs(time).subtract(1, 'year').format('YYYY-MM-DD HH:mm:ss')

export function serveProvision(platform: Platform) {
  platform.get('/api/ensureMsg/query', withPermission('部门用车分析'), ({ query, user }) => {
    // Compares a period that hasn't ended yet with the same days of last year.
    const last = query.endtime < platform.time() ? query.endtime : platform.time()
    // With the clock at 2026-03-04 10:00:00, a query for all of March is compared with 2025-03-01
    // to 2025-03-04 10:00:00. The times have a fixed width, so comparing them as text gives their
    // order in time.
    const [starttime, endtime] = [query.starttime, last].map(yearBefore)
    const before = figures(platform, user, { ...query, starttime, endtime })
    // Nests each figure with its former value under the same name, for example summaryOfCount: {
    // summaryOfCount: 12, summaryOfCountLastYear: 9 }.
    return Object.fromEntries(
      Object.entries(figures(platform, user, query)).map(([name, value]) => [
        name,
        { [name]: value, [`${name}LastYear`]: before[name as Statistic] },
      ]),
    ) as Provision
  })
  platform.get('/api/ensureMsgGather/queryForMobile', withPermission('部门用车分析'), ({ query, user }) =>
    tree(platform, user, query),
  )
  platform.get('/api/ensureMsgDetail/query', withPermission('部门用车分析'), ({ query, user }) =>
    paged(orders(platform, user, query), query),
  )
}

type Outing = ReturnType<typeof outingsOf>[number]

/** Returns the finished trips of the units' own vehicles. A trip counts on the day of its departure. */
function provided(platform: Platform, user: User, { starttime: from, endtime: to, ...query }: Query) {
  // Outings without a `returndate` are still under way and are left out.
  const ended = outingsOf(platform, user, { from, to }).filter(({ sent }) => sent.returndate)
  return filter(ended, query, {
    carUseIds: ({ vehicle }, uses) => oneOf(vehicle.carUseid, uses),
    isapproval: ({ trip }, codes) => oneOf(trip.isapproval, codes),
    orderType: ({ trip }, code) => isSameValue(trip.carUseModel, code),
  })
}

function figures(platform: Platform, user: User, query: Query): Record<Statistic, number> {
  const { carUseIds } = query
  // The fleet is narrowed by the same uses as the trips, because it is the divisor of the rates.
  const fleet = filter(vehiclesOf(platform, user), { carUseIds }, { carUseIds: ofUse })
  return summed(platform, provided(platform, user, query), fleet, query)
}

const ofUse = ({ carUseid }: { carUseid?: string }, uses: string) => oneOf(carUseid, uses)

/**
 * Missing, empty or non-numeric values count as 0, so one incomplete record doesn't turn the whole
 * sum into NaN.
 */
const added = (values: unknown[]) => values.reduce<number>((sum, value) => sum + (Number(value) || 0), 0)

function summed(
  platform: Platform,
  outings: Outing[],
  fleet: { carId: string }[],
  { starttime: from, endtime: to }: Query,
): Record<Statistic, number> {
  const cars = outings.map(({ sent }) => sent)
  // A set, because a vehicle with several trips counts once as used.
  const used = new Set(cars.map(({ carid }) => carid))
  // Measures in fractions of an hour up to `endusetime`, or up to the return if that is missing.
  const hours = added(
    cars.map((car) => dayjs(car.endusetime ?? car.returndate).diff(car.startusetime, 'hour', true)),
  )
  // Counts the days that have begun, up to the present at most. From 2026-03-01 00:00:00 to
  // 2026-03-04 10:00:00 there are 3 full days, plus 1, so 4.
  const days = dayjs(to < platform.time() ? to : platform.time()).diff(from, 'day') + 1
  // Gives 0 for an empty fleet. It also does so if an empty date makes the number of days NaN,
  // since NaN > 0 is false.
  const per = (amount: number, count: number) => (count > 0 ? amount / count : 0)
  // `diaoduRate` is a percentage: 3 used vehicles of 4 give 75. The other two rates are per
  // vehicle and day: 40 trips by 5 vehicles in 4 days give a `carUseRate` of 2.
  return {
    summaryOfCount: cars.length,
    totalMileage: Number(added(cars.map(({ totalmileage }) => totalmileage)).toFixed(1)),
    // Counts the passengers once for each trip, even if it has several cars.
    carUseNum: added([...new Map(outings.map(({ trip }) => [trip.bizid, trip.usernum])).values()]),
    diaoduRate: per(fleet.filter(({ carId }) => used.has(carId)).length * 100, fleet.length),
    carUseRate: per(cars.length, fleet.length * days),
    usingRate: per(hours, fleet.length * days),
  }
}

/** The client's tiles count only rated trips by vehicles of these uses. The tree must match them. */
const ofTiles = { isapproval: tripStatus.rated, carUseIds: '1,2,7,8,9,12' }

/** The figure for each `querytype`, which starts at 1, and its number of decimals. */
const brokenDown: [figure: Statistic, decimals: number][] = [
  ['carUseRate', 2],
  ['carUseNum', 0],
  ['totalMileage', 1],
  ['summaryOfCount', 0],
]

/** Builds the organisation tree. Each node has one figure, calculated from the vehicles below it. */
function tree(platform: Platform, user: User, query: Query): ProvisionNode[] {
  const { startTime: starttime = '', endTime: endtime = '', orgId, orgName, institutionalNature } = query
  // The query can replace the vehicle uses, but the restriction to rated trips stays.
  const asked = { ...ofTiles, ...(query.carUseIds && { carUseIds: query.carUseIds }) }
  const outings = provided(platform, user, { ...asked, starttime, endtime, orderType: query.orderType })
  const fleet = vehiclesOf(platform, user).filter((vehicle) => ofUse(vehicle, asked.carUseIds))
  // "4" selects the trip count without decimals. A missing or unknown `querytype` falls back to
  // the first entry.
  const [name, decimals] = brokenDown[Number(query.querytype) - 1] ?? brokenDown[0]
  const isOfNature = (orgId: string) =>
    !institutionalNature || isSameValue(unitOf(platform, orgId).institutionalnature, institutionalNature)

  const isShown = isInTrees(platform, user)

  // Calculates each node afresh from the trips and vehicles below it. Children's figures can't be
  // added up, because rates have different divisors and a trip's passengers would count again if
  // its cars belong to different children.
  const nodeOf = (org: Organisation): ProvisionNode => {
    const isBelow = ({ orgId }: { orgId: string }) => isWithin(platform, orgId, org.orgId)
    const all = outings.filter(({ vehicle }) => isBelow(vehicle))
    const counted = all.filter(({ vehicle }) => isOfNature(vehicle.orgId))
    const own = fleet.filter((vehicle) => isBelow(vehicle) && isOfNature(vehicle.orgId))
    // Goes out as text without trailing zeros, so 2.50 becomes "2.5". Exactly 0 becomes an empty
    // string, but 0.004 with two decimals becomes "0".
    const figure = summed(platform, counted, own, { starttime, endtime })[name]
    return {
      id: org.orgId,
      name: fullName(platform, org.orgId),
      appendMsg: figure ? String(Number(figure.toFixed(decimals))) : '',
      // `auth` lets the user open the node's trips. Their list can't filter by unit nature, so it must not show
      // more trips than were counted.
      auth: counted.length > 0 && counted.length === all.length,
      children: organisations(platform)
        .by('parentId', org.orgId)
        .filter(
          (child) =>
            (child.orgType === orgTypes.unit && isShown(child)) ||
            fleet.some(({ orgId }) => isWithin(platform, orgId, child.orgId)),
        )
        .map(nodeOf),
    }
  }
  // `orgId` takes precedence over `orgName`, which must match exactly. An unknown name falls back
  // to the user's top organisation.
  const named = orgName && organisations(platform).rows.find((org) => org.orgName === orgName)
  return [nodeOf(orgId ? organisation(platform, orgId) : named || top(platform, user))]
}

/** The trips behind a tree node, with a row for each car, newest first. */
function orders(platform: Platform, user: User, query: Query): ProvisionOrder[] {
  const { startTime: starttime = '', endTime, carUseModel: orderType } = query
  // An empty start sets no lower limit, and an empty end becomes the present.
  const outings = provided(platform, user, {
    ...ofTiles,
    starttime,
    endtime: endTime || platform.time(),
    orderType,
  })
  // `parentOrgId` is compared with the vehicle's organisation, as in `tree`; by the trip's
  // organisation, list and count would differ. `useStartTime` and `useEndTime` test the trip's
  // `preusetime`, separately from the period given to `provided`.
  const found = filter(outings, query, {
    parentOrgId: ({ vehicle }, top) => isWithin(platform, vehicle.orgId, top),
    bizid: ({ trip }, text) => includes(trip.bizid, text),
    ispatchorder: ({ trip }, code) => isSameValue(trip.ispatchorder ?? '0', code),
    useStartTime: ({ trip }, first) => notBefore(trip.preusetime, first),
    useEndTime: ({ trip }, last) => notAfter(trip.preusetime, last),
  })
  const newest = found.sort((one, other) => (one.trip.preusetime < other.trip.preusetime ? 1 : -1))
  return newest.map(({ trip, vehicle }) => ({
    bizid: trip.bizid,
    carNo: vehicle.carNo,
    isapproval: trip.isapproval,
    isapprovalName: stateOf(platform, trip),
    createdon: trip.createdon,
    contactsname: trip.contactsname,
    orgName: organisation(platform, trip.orgId).orgName,
    parentOrgName: unitOf(platform, trip.orgId).orgName,
    preusetime: trip.preusetime,
    prereturntime: trip.prereturntime,
  }))
}
