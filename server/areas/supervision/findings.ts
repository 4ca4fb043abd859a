import type { Platform } from '../../core/platform.ts'
import type { WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import type { Chance } from '../../core/samples/chance.ts'
import { isTime, latestPastTime } from '../../core/time.ts'
import { maySeeFleet, type User } from '../../core/users.ts'
import { formerVehicles, type Vehicle, vehicleAt, vehicleOfPlate } from '../fleet/vehicles.ts'
import { isLease, sentCars, trips } from '../vehicle-use/trips.ts'

// Functions that hotline reports, checks and violations share.

export function requireVisibleVehicle(platform: WithTables, user: User, vehicle: Vehicle) {
  if (!maySeeFleet(platform, user)(vehicle.orgId)) throw new Refusal(`${vehicle.carNo}不是本单位的车辆`, 403)
  return vehicle
}

/** Finds a vehicle by its plate. Forms send only the plate if they could not load the vehicle card. */
export function vehicleCalled(platform: WithTables, carNo?: string) {
  const vehicle = vehicleOfPlate(platform, carNo) ?? formerVehicles(platform).by('carNo', carNo)[0]
  if (!vehicle) throw new Refusal('车辆不存在', 404)
  return vehicle
}

/** Accepts times a few minutes ahead, since the clocks of phones differ. */
export const isPast = (platform: Platform, time: string) => isTime(time) && time <= latestPastTime(platform)

/** Picks random recent trips, from which the sample records are made. */
export const sampleOutings = (platform: Platform, chance: Chance) =>
  sentCars(platform)
    .rows.filter(({ returndate, carid }) => returndate && carid)
    .slice(-2000)
    .map((sent) => ({ sent, trip: trips(platform).get(sent.bizid) }))
    .filter(({ trip }) => !isLease(trip) && chance.happens(0.02))
    .map((outing) => ({ ...outing, vehicle: vehicleAt(platform, outing.sent.carid, outing.sent.returndate) }))
