import dayjs from 'dayjs'
import { isDepartment, isWithin, organisation, orgTypes } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { notAfter, notBefore } from '../../core/queries.ts'
import { centsOf, feesAtReturn } from '../costs/costs.ts'
import { type Vehicle, vehicleAt, vehicles } from '../fleet/vehicles.ts'
import { chargesOf } from '../lease/bills.ts'
import { instant, mileage } from '../monitoring/movement.ts'
import { drivesWithoutOrder } from '../vehicle-use/noOrderUses.ts'
import type { Period } from '../vehicle-use/outings.ts'
import { countsAsOuting, isLease, type SentCar, sentCars, type Trip, trips } from '../vehicle-use/trips.ts'

/** One drive of a vehicle, on a trip order or without one. */
export interface Use {
  vehicle: Vehicle
  /** The organisation that the vehicle drove for. */
  orgId: string
  start: string
  end?: string
  /** Hours and kilometres are 0 until the car is back. */
  hours: number
  kilometres: number
  toplace: string
  order?: { sent: SentCar; trip: Trip }
}

/** Returns all drives that began in the period. Callers have to filter by what the user may see. */
export function usesIn(platform: Platform, { from, to }: Period): Use[] {
  const now = platform.time()
  const isAsked = (time = '') => notBefore(time, from) && (!to || notAfter(time, to)) && time <= now
  const ordered = sentCars(platform)
    .rows.filter((sent) => sent.carid && isAsked(sent.startusetime) && countsAsOuting(platform, sent))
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
        // Rounds to 0.1 km like the mileage entered at a return, so that daily values add up.
        const kilometres = Math.round(mileage(platform, vehicle, instant(start), instant(end)) / 100) / 10
        return { vehicle, orgId: vehicle.orgId, start, end, hours: hoursOf(start, end), kilometres, toplace }
      }),
  )
  return [...ordered, ...others].sort(
    (one, other) => Number(other.start > one.start) - Number(other.start < one.start),
  )
}

/** Rounds to 0.1 hours as lists show them, so that list and sum agree. */
const hoursOf = (start: string, end?: string) =>
  end ? Number(dayjs(end).diff(start, 'hour', true).toFixed(1)) : 0

export const isLeased = ({ order }: Use) => Boolean(order) && isLease(order!.trip)

/** For a fleet, matches the drives of its vehicles; for a unit or department, the drives made for it. */
export const isOf = (platform: Platform, { orgId, vehicle }: Use, top: string) =>
  isWithin(platform, organisation(platform, top).orgType === orgTypes.fleet ? vehicle.orgId : orgId, top)

/** For a department, matches the drives made for it; otherwise those of the organisation's vehicles. */
export const isByVehicleOf = (platform: Platform, { orgId, vehicle }: Use, top: string) =>
  isWithin(platform, isDepartment(platform, top) ? orgId : vehicle.orgId, top)

/** Returns the fees entered at the return or, for a leased car, the bill. */
export function centsOfUse(platform: Platform, { order }: Use) {
  if (!order?.sent.returndate) return 0
  const { sent, trip } = order
  return isLease(trip) ? chargesOf(sent, trip).total : centsOf(feesAtReturn(platform, sent))
}
