import type { Platform } from '../../core/platform.ts'
import type { WithTables } from '../../core/records.ts'
import { counts, isSent, kind, type SentCar, sentCars, sentCarsOf, type Trip, trips } from './trips.ts'

export const isAway = (sent: SentCar) => isSent(sent) && !sent.returndate
/** When a sent car was back, or home without its return; absent while it is out. */
export const outUntil = ({ endusetime, returndate, recalledon }: SentCar) =>
  returndate ?? (recalledon ? undefined : endusetime)
/** It was sent once its trip was over, and so driven as planned: only its return is still to be entered. */
export const isHome = (sent: SentCar) => isAway(sent) && Boolean(outUntil(sent))
/** It is on the road, or has yet to leave. */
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
 * The record by which a car is on the road now, or is taken for some of a period. One that is out stays so until
 * somebody records its return, however late it is.
 */
export const outingOfCar = (platform: Platform, carId: string, period?: Period) =>
  outing(platform, 'carid', carId, period)
export const outingOfDriver = (platform: Platform, driverId: string, period?: Period) =>
  outing(platform, 'driverId', driverId, period)

/**
 * Whether a trip is over before its car is sent. A leased or lent car, and one that takes over from another on the road,
 * sets out when it is sent.
 */
export const wasDriven = (platform: Platform, { to }: Period, setsOut: boolean) =>
  !setsOut && to <= platform.time()

/**
 * The record by which a car or driver can't serve a trip, other than those `replaced`. What was driven could be driven
 * by whoever was free then.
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

/** The records by which a car or driver is away or will be, in the order of their departure. */
export const openOutings = (platform: WithTables, field: 'carid' | 'driverId', value: string) =>
  sentCars(platform)
    .by(field, value)
    .filter((sent) => isSent(sent) && !takenUntil(platform, field, sent) && counts(platform, sent))
    .sort((one, other) => (one.startusetime! < other.startusetime! ? -1 : 1))

/** The cars sent that had a vehicle, or a driver, at some time between two. */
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
    .filter((sent) => counts(platform, sent))

/** The driver of a car that broke down may have gone on with the next one. */
const takenUntil = (platform: WithTables, who: 'carid' | 'driverId', sent: SentCar) =>
  who === 'driverId' && hasChangedCar(platform, sent) ? sent.recalledon : outUntil(sent)

const hasChangedCar = (platform: WithTables, { bizid, driverId, recalledon = '9' }: SentCar) =>
  sentCarsOf(platform, bizid).some(
    (next) => next.driverId === driverId && (next.recalledon ?? '9') > recalledon,
  )

/** For these trips a car sets out one after the other. Of a loan only the day is known, and a guarantee has no car. */
export const openTripsOf = (platform: WithTables, carId: string) =>
  carId
    ? openOutings(platform, 'carid', carId).filter(
        ({ bizid }) => trips(platform).get(bizid).carUseModel !== kind.loan,
      )
    : []

/** The record by which a car or driver should be back by now, and is not. */
export const overdueOuting = (platform: Platform, field: 'carid' | 'driverId', value: string) =>
  openOutings(platform, field, value).find(
    ({ bizid }) => trips(platform).get(bizid).prereturntime < platform.time(),
  )
