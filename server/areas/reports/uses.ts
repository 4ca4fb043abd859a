import dayjs from 'dayjs'
import { isDepartment, isWithin, organisation, orgTypes } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { since, until } from '../../core/queries.ts'
import { centsOf, feesAtReturn } from '../costs/costs.ts'
import { type Vehicle, vehicleAt, vehicles } from '../fleet/vehicles.ts'
import { chargesOf } from '../lease/bills.ts'
import { instant, mileage } from '../monitoring/movement.ts'
import { drivesWithoutOrder } from '../vehicle-use/noOrderUses.ts'
import type { Period } from '../vehicle-use/outings.ts'
import { counts, isLease, type SentCar, sentCars, type Trip, trips } from '../vehicle-use/trips.ts'

/** One use of a vehicle: a car that was sent for a trip, or a drive for which none was. */
export interface Use {
  vehicle: Vehicle
  /** For whom it drove. */
  orgId: string
  start: string
  end?: string
  /** Hours and kilometres are known once it is back. */
  hours: number
  kilometres: number
  toplace: string
  order?: { sent: SentCar; trip: Trip }
}

/** All that set out in some days, whoever looks. Every usage report adds these up or lists them. */
export function usesIn(platform: Platform, { from, to }: Period): Use[] {
  const now = platform.time()
  const isAsked = (time = '') => since(time, from) && (!to || until(time, to)) && time <= now
  const ordered = sentCars(platform)
    .rows.filter((sent) => sent.carid && isAsked(sent.startusetime) && counts(platform, sent))
    .map((sent) => ({ sent, trip: trips(platform).get(sent.bizid) }))
    .map((order): Use => {
      const { startusetime: start = '', endusetime, returndate, totalmileage = 0 } = order.sent
      const { orgId, toplace } = order.trip
      const end = returndate && (endusetime ?? returndate)
      const vehicle = vehicleAt(platform, order.sent.carid, start)
      return {
        vehicle,
        orgId,
        start,
        end,
        hours: hoursOf(start, end),
        kilometres: totalmileage,
        toplace,
        order,
      }
    })
  const others = vehicles(platform).rows.flatMap(({ carId }) =>
    drivesWithoutOrder(platform, carId)
      .filter(({ start }) => isAsked(start))
      .map(({ start, end, toplace }): Use => {
        const vehicle = vehicleAt(platform, carId, start)
        // As it is written at a return, so that the days of a vehicle add up.
        const kilometres = Math.round(mileage(platform, vehicle, instant(start), instant(end)) / 100) / 10
        return { vehicle, orgId: vehicle.orgId, start, end, hours: hoursOf(start, end), kilometres, toplace }
      }),
  )
  return [...ordered, ...others].sort(
    (one, other) => Number(other.start > one.start) - Number(other.start < one.start),
  )
}

/** As lists show them, so that they add up. */
const hoursOf = (start: string, end?: string) =>
  end ? Number(dayjs(end).diff(start, 'hour', true).toFixed(1)) : 0

export const isLeased = ({ order }: Use) => Boolean(order) && isLease(order!.trip)

/** A fleet's uses are those of its vehicles, a unit's or a department's those that were made for it. */
export const isOf = (platform: Platform, { orgId, vehicle }: Use, top: string) =>
  isWithin(platform, organisation(platform, top).orgType === orgTypes.fleet ? vehicle.orgId : orgId, top)

/** The same for who looks at vehicles: whatever these did, or for a department what they did for it. */
export const isByVehicleOf = (platform: Platform, { orgId, vehicle }: Use, top: string) =>
  isWithin(platform, isDepartment(platform, top) ? orgId : vehicle.orgId, top)

/** What was written at its return, or the bill of a leased car. */
export function centsOfUse(platform: Platform, { order }: Use) {
  if (!order?.sent.returndate) return 0
  const { sent, trip } = order
  return isLease(trip) ? chargesOf(sent, trip).total : centsOf(feesAtReturn(platform, sent))
}
