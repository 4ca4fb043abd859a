import type { Platform } from '../../core/platform.ts'
import type { WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import type { Chance } from '../../core/samples/chance.ts'
import { isTime, soon } from '../../core/time.ts'
import { fleetView, type User } from '../../core/users.ts'
import { formerVehicles, type Vehicle, vehicleAt, vehicleOfPlate } from '../fleet/vehicles.ts'
import { isLease, sentCars, trips } from '../vehicle-use/trips.ts'

/** What reports of the public and checks have in common: somebody has found something about a vehicle. */

export function inView(platform: WithTables, user: User, vehicle: Vehicle) {
  if (!fleetView(platform, user)(vehicle.orgId)) throw new Refusal(`${vehicle.carNo}不是本单位的车辆`, 403)
  return vehicle
}

/** A form knows the vehicle by its plate alone where its card could not be read. */
export function vehicleCalled(platform: WithTables, carNo?: string) {
  const vehicle = vehicleOfPlate(platform, carNo) ?? formerVehicles(platform).by('carNo', carNo)[0]
  if (!vehicle) throw new Refusal('车辆不存在', 404)
  return vehicle
}

/** A phone's clock may be a little ahead. */
export const isPast = (platform: Platform, time: string) => isTime(time) && time <= soon(platform)

/** Some of the last trips, for the sample records. */
export const sampleOutings = (platform: Platform, chance: Chance) =>
  sentCars(platform)
    .rows.filter(({ returndate, carid }) => returndate && carid)
    .slice(-2000)
    .map((sent) => ({ sent, trip: trips(platform).get(sent.bizid) }))
    .filter(({ trip }) => !isLease(trip) && chance.happens(0.02))
    .map((outing) => ({ ...outing, vehicle: vehicleAt(platform, outing.sent.carid, outing.sent.returndate) }))
