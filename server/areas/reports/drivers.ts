/*
 * Serves three driver reports: totals per driver, the trips of one driver, and the list of
 * returned cars with their scores. All of them start from `usesIn` and pass through `ordered`,
 * which keeps the uses that have an order and aren't leased. The first two also share `drivesFor`,
 * so a driver's count and trip list select by department and period in the same way.
 */
import type { DriverOuting, DriverUsage, RatedOuting } from '../../../src/features/reports/usage/api.ts'
import { labelOf } from '../../core/dictionaries.ts'
import { fullName, isDepartment, isWithin } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { criteria, isSameValue, page, paged, type Query } from '../../core/queries.ts'
import { withPermission } from '../../core/rights.ts'
import { maySeeFleet, type User } from '../../core/users.ts'
import { findDrivers, reportedDrivers } from '../fleet/index.ts'
import { plateWithCurrent } from '../fleet/vehicles.ts'
import type { Period } from '../vehicle-use/outings.ts'
import { grouped, outing, round, sum } from './usage.ts'
import { centsOfUse, isLeased, isOf, type Use, usesIn } from './uses.ts'

export function serveDriverReports(platform: Platform) {
  const { get } = platform

  get('/api/getDriverUseCarStatistics', withPermission('司机出车分析'), ({ query, user }) => {
    return paged(sumDrivers(platform, user, query), query)
  })
  get('/api/getCarSendDetailsByDriverId', withPermission('司机出车分析'), ({ query, user }) => {
    // The `driverId` comes from the request, so it is checked against the drivers found for this
    // user. If it isn't among them, `isAsked` rejects every use and the list is empty.
    const isOwn = findDrivers(platform, user, {}).some(({ driverId }) =>
      isSameValue(driverId, query.driverId),
    )
    const { departmentId, starttime: from = '', endtime: to = '' } = query
    const isAsked = ({ order }: Ordered) => isOwn && isSameValue(order.sent.driverId, query.driverId)
    const uses = drivesFor(platform, departmentId, { from, to }).filter(isAsked)
    // Only the uses on the requested page are converted, while `totalSize` counts all that
    // matched.
    const data = page(uses, query.pageNum, query.pageSize).map((use) => driverOuting(platform, use))
    return { data, totalSize: uses.length }
  })
  get('/api/talOrviCarSendsByStr', withPermission('司机考核报表'), ({ query, user }) => {
    // `ratedOutings` has already applied `orgId.equals`, including organisations below the given
    // one, and has kept only returned cars. Its rows carry neither field, so both conditions are
    // blanked before the remaining ones are applied.
    return criteria(ratedOutings(platform, user, query), {
      ...query,
      'isreturn.equals': '',
      'orgId.equals': '',
    })
  })
}

type Ordered = Use & Required<Pick<Use, 'order'>>
/**
 * The type guard lets callers read `order` without a check. Uses without an order have no `sent`
 * record and so no driver to group by.
 */
const ordered = (uses: Use[]) => uses.filter((use): use is Ordered => Boolean(use.order) && !isLeased(use))

/** For a department, returns only the drives made for it; otherwise those of all drivers. */
const drivesFor = (platform: Platform, orgId = '', period: Period) =>
  ordered(usesIn(platform, period)).filter(
    (use) => !isDepartment(platform, orgId) || isOf(platform, use, orgId),
  )

function sumDrivers(platform: Platform, user: User, query: Query): DriverUsage[] {
  const { driverName, departmentId, useCarStartTime: from = '', useCarEndTime: to = '' } = query
  const uses = grouped(drivesFor(platform, departmentId, { from, to }), ({ order }) => order.sent.driverId)
  // For a department, lists only drivers who drove for it, since `uses` holds just those drives.
  // Otherwise the list comes from `reportedDrivers` and can include drivers without any drive in
  // the period.
  const found = isDepartment(platform, departmentId)
    ? findDrivers(platform, user, { driverName }).filter(({ driverId }) => uses.has(driverId))
    : reportedDrivers(platform, user, { driverName, orgId: departmentId })
  return found
    .map(({ driverId, name, orgId }) => {
      // A driver without drives gets an empty list, and so a count and sums of 0. Charges are
      // added in cents and divided once at the end: 1,050 and 250 cents give 13 yuan.
      const own = uses.get(driverId) ?? []
      return {
        driverId,
        driverName: name,
        orgName: fullName(platform, orgId),
        count: own.length,
        totalServicehours: round(sum(own, ({ hours }) => hours)),
        totalmileage: round(sum(own, ({ kilometres }) => kilometres)),
        totalCharge: sum(own, (use) => centsOfUse(platform, use)) / 100,
      }
    })
    .sort((one, other) => other.count - one.count)
}

/**
 * Reuses the row of the general usage report and renames five fields to those of `DriverOuting`;
 * the rest pass through unchanged.
 */
function driverOuting(platform: Platform, use: Use): DriverOuting {
  const { deptName, driverName, userNum, serviceTotalTime, serviceTotalMile, ...others } = outing(
    platform,
    use,
  )
  return {
    ...others,
    useCarOrgName: deptName,
    driver_name: driverName,
    usernum: userNum,
    servicehours: serviceTotalTime,
    totalmileage: serviceTotalMile,
  }
}

/** Lists the returned cars of the fleets that the user may see, latest trip first. Includes unrated ones. */
function ratedOutings(platform: Platform, user: User, query: Query) {
  const sees = maySeeFleet(platform, user)
  const top = query['orgId.equals']
  // The period is left empty here because the route applies the query's conditions to the finished
  // rows. Two organisations matter: the vehicle's decides whether the user may see the row, while
  // that of the use is compared with `top`.
  return ordered(usesIn(platform, { from: '', to: '' }))
    .filter(({ vehicle, order }) => order.sent.returndate && sees(vehicle.orgId))
    .filter(({ orgId }) => !top || isWithin(platform, orgId, top))
    .map(({ order: { sent, trip } }): RatedOuting & { createdon: string } => ({
      carSendId: sent.carSendId,
      bizid: sent.bizid,
      driverName: sent.driverName,
      carno: plateWithCurrent(platform, sent.carid, sent.carno),
      contactsname: trip.contactsname,
      orgName: trip.orgName,
      driverscore: sent.driverscore,
      carModel: labelOf('vehicleTypes', sent.carModel),
      startusetime: sent.startusetime,
      createdon: trip.createdon,
    }))
}
