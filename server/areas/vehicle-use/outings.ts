import type { Platform } from '../../core/platform.ts'
import type { WithTables } from '../../core/records.ts'
import {
  countsAsOuting,
  isSent,
  type SentCar,
  sentCars,
  sentCarsOf,
  type Trip,
  tripKind,
  trips,
} from './trips.ts'

export const lacksReturn = (sent: SentCar) => isSent(sent) && !sent.returndate
/** End of an assignment's outing, even if its return is not recorded yet. Undefined while the car is out. */
export const outUntil = ({ endusetime, returndate, recalledon }: SentCar) =>
  returndate ?? (recalledon ? undefined : endusetime)
/** True for a car that was assigned after its trip had ended: only its return is still to be entered. */
export const isBackUnrecorded = (sent: SentCar) => lacksReturn(sent) && Boolean(outUntil(sent))
/** True for a car that is on the road or has yet to leave. */
export const isOut = (sent: SentCar) => isSent(sent) && !outUntil(sent)

export interface Period {
  from: string
  to: string
}

export const hoursOf = ({ preusetime, prereturntime }: Trip): Period => ({
  from: preusetime,
  to: prereturntime,
})

/**
 * Finds the record that keeps a car busy in a period, or now if no period is given. An overdue car stays out
 * until its return is recorded.
 */
export const outingOfCar = (platform: Platform, carId: string, period?: Period) =>
  outing(platform, 'carid', carId, period)
export const outingOfDriver = (platform: Platform, driverId: string, period?: Period) =>
  outing(platform, 'driverId', driverId, period)

/**
 * True if a car is assigned to a trip that has already ended. Always false for cars that only leave now
 * (`setsOut`): leased ones, and replacements on the road.
 */
export const wasDriven = (platform: Platform, { to }: Period, setsOut: boolean) =>
  !setsOut && to <= platform.time()

/**
 * Finds the record that keeps a car or driver from serving a trip, except those in `replaced`. If the trip is
 * already over, the car or driver only has to have been free during the trip, and may be out now.
 */
export const takenFor = (
  platform: Platform,
  field: 'carid' | 'driverId',
  value: string,
  hours: Period | undefined,
  setsOut: boolean,
  replaced: SentCar[] = [],
) =>
  hours && wasDriven(platform, hours, setsOut)
    ? sentBetween(platform, value, hours.from, hours.to, field).find((sent) => !replaced.includes(sent))
    : outing(platform, field, value, hours, replaced)

function outing(
  platform: Platform,
  field: 'carid' | 'driverId',
  value: string,
  period?: Period,
  replaced: SentCar[] = [],
) {
  const now = platform.time()
  return openOutings(platform, field, value)
    .filter((sent) => !replaced.includes(sent))
    .find(({ bizid, startusetime = '' }) => {
      const isOut = startusetime <= now
      if (!period || (isOut && period.from <= now)) return isOut
      return startusetime < period.to && period.from < trips(platform).get(bizid).prereturntime
    })
}

/** Returns the current and future outings of a car or driver, by departure. */
export const openOutings = (platform: WithTables, field: 'carid' | 'driverId', value: string) =>
  sentCars(platform)
    .by(field, value)
    .filter((sent) => isSent(sent) && !takenUntil(platform, field, sent) && countsAsOuting(platform, sent))
    .sort((one, other) => (one.startusetime! < other.startusetime! ? -1 : 1))

/** Returns the outings of a car or driver that overlap a period. */
export const sentBetween = (
  platform: WithTables,
  key: string,
  from: string,
  to: string,
  who: 'carid' | 'driverId' = 'carid',
) =>
  sentCars(platform)
    .by(who, key)
    .filter((sent) => sent.startusetime! < to && from < (takenUntil(platform, who, sent) ?? '9999'))
    .filter((sent) => countsAsOuting(platform, sent))

/** A driver who changed cars during a trip is bound to the first car only until its recall. */
const takenUntil = (platform: WithTables, who: 'carid' | 'driverId', sent: SentCar) =>
  who === 'driverId' && hasChangedCar(platform, sent) ? sent.recalledon : outUntil(sent)

const hasChangedCar = (platform: WithTables, { bizid, driverId, recalledon = '9' }: SentCar) =>
  sentCarsOf(platform, bizid).some(
    (next) => next.driverId === driverId && (next.recalledon ?? '9') > recalledon,
  )

/**
 * Returns a car's current and future outings by departure, except loans, because their hours are unknown.
 * `carId` is empty for guarantees.
 */
export const openTripsOf = (platform: WithTables, carId: string) =>
  carId
    ? openOutings(platform, 'carid', carId).filter(
        ({ bizid }) => trips(platform).get(bizid).carUseModel !== tripKind.loan,
      )
    : []

/** Finds an outing that is still open although its trip should have ended. */
export const overdueOuting = (platform: Platform, field: 'carid' | 'driverId', value: string) =>
  openOutings(platform, field, value).find(
    ({ bizid }) => trips(platform).get(bizid).prereturntime < platform.time(),
  )
