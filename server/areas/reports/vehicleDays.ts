/*
 * Serves a paged list with one row per vehicle and day. `daysOf` merges drives and fuel costs,
 * which come from separate sources, into a map of days, and `rowOf` turns the days of the
 * requested page into rows. Drives and litres are selected and rounded with the helpers of the
 * usage report, which keeps both reports consistent.
 */
import type { VehicleDay } from '../../../src/features/reports/vehicles/api.ts'
import { withCode0 } from '../../core/endpoints.ts'
import { fullName } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { page, type Query } from '../../core/queries.ts'
import { withPermission } from '../../core/rights.ts'
import type { User } from '../../core/users.ts'
import { findCosts } from '../costs/costs.ts'
import { plateMatcher, type Vehicle, vehicleAt } from '../fleet/vehicles.ts'
import { litres, round, usesOfVehicles } from './usage.ts'

/** Mileage and fuel of each vehicle by day. The days add up to the figures of `carRunReport`. */
export function serveVehicleDays(platform: Platform) {
  platform.get(
    '/api/getCarReportDayInfo',
    withPermission('车辆里程油耗分析'),
    ({ query, user }) => {
      const days = daysOf(platform, user, query)
      return {
        carReportDayList: page(days, query.pageNum, query.pageSize, 1).map((day) => rowOf(platform, day)),
        totalSize: days.length,
      }
    },
    withCode0,
  )
}

interface Day {
  vehicle: Vehicle
  date: string
  kilometres: number
  litres: number
}

/** Returns the newest days first, without days that have neither mileage nor fuel. */
function daysOf(platform: Platform, user: User, { carNo, groupId, startDate = '', endDate = '' }: Query) {
  const hasPlate = plateMatcher(platform, carNo)
  const days = new Map<string, Day>()
  // Adds to the day on which the drive or cost began, so a drive past midnight counts entirely for
  // its first day. The first entry of a day determines the vehicle record shown.
  function add(vehicle: Vehicle, time: string, amounts: Partial<Day>) {
    if (!hasPlate(vehicle.carId)) return
    const date = time.slice(0, 10)
    const day = days.get(date + vehicle.carId) ?? { vehicle, date, kilometres: 0, litres: 0 }
    day.kilometres += amounts.kilometres ?? 0
    day.litres += amounts.litres ?? 0
    days.set(date + vehicle.carId, day)
  }

  for (const use of usesOfVehicles(platform, user, {
    unitId: groupId,
    startTime: startDate,
    endTime: endDate,
  }))
    add(use.vehicle, use.start, use)
  // Each cost is rounded to 0.1 litres on its own, as in the usage report. Rounding only the daily
  // sum could make the totals differ.
  for (const cost of findCosts(platform, user, {
    kind: 'oil',
    orgId: groupId,
    from: startDate,
    to: endDate,
  }))
    add(vehicleAt(platform, cost.carId, cost.time), cost.time, { litres: litres([cost]) })
  return [...days.values()]
    .filter((day) => day.kilometres || day.litres)
    .sort((one, other) => Number(one.date < other.date) - Number(one.date > other.date))
}

const rowOf = (platform: Platform, { vehicle, date, kilometres, litres }: Day): VehicleDay => ({
  carNo: vehicle.carNo,
  orgName: fullName(platform, vehicle.orgId),
  curDate: date,
  mileage: round(kilometres),
  oilAdd: round(litres),
  oilCost: kilometres && litres ? round((litres * 100) / kilometres) : undefined,
})
