import type { Platform } from '../../core/platform.ts'
import { same } from '../../core/queries.ts'
import type { WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import type { Chance } from '../../core/samples/chance.ts'
import { isTime, soon } from '../../core/time.ts'
import { fleetView, type User } from '../../core/users.ts'
import { type Vehicle, vehicleAt } from '../fleet/vehicles.ts'
import { isLease, sentCars, trips } from '../vehicle-use/trips.ts'

/** What reports of the public and checks have in common: somebody has found something about a vehicle. */

export function inView(platform: WithTables, user: User, vehicle: Vehicle) {
  if (!fleetView(platform, user)(vehicle.orgId)) throw new Refusal(`${vehicle.carNo}不是本单位的车辆`, 403)
  return vehicle
}

/** How often a record was changed. Phones send it back as they read it. */
export interface Versioned {
  version?: number
}

/** Two people may look into one case: the second has to see what the first has written. */
export function changed<Row extends Versioned>(stored: Row, sent: Versioned, entered: Partial<Row>) {
  const isNew = Object.entries(entered).some(([name, value]) => value !== stored[name as keyof Row])
  if (isNew && !same(sent.version, stored.version)) throw new Refusal('该记录已更新，请返回列表重新打开', 409)
  return { ...entered, version: (stored.version ?? 0) + 1 }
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
