/*
 * Works out the events behind alarms from trips, movements and fence crossings. `sources` has one
 * finder per alarm type, and those for 102 to 104 start from `outings`, which pairs each sent car
 * with its trip. A car without a known end of its outing is kept, since '9' sorts after any date
 * text. Finders may return too much, but each result needs a stable `source`, because handlings
 * are stored under it.
 */
import dayjs, { type Dayjs } from 'dayjs'
import { codeTable } from '../../core/codeTable.ts'
import type { Platform } from '../../core/platform.ts'
import { crossingsOf } from '../fences/crossings.ts'
import type { Vehicle } from '../fleet/vehicles.ts'
import { type Fix, instant, timeOf, track } from '../monitoring/movement.ts'
import type { Point } from '../monitoring/province/geometry.ts'
import { drivesWithoutOrder } from '../vehicle-use/noOrderUses.ts'
import { outUntil, sentBetween } from '../vehicle-use/outings.ts'
import { isWorkingDay } from '../vehicle-use/routine.ts'
import { countsAsOuting, type SentCar, sentCars, type Trip, trips } from '../vehicle-use/trips.ts'

/** An event for which the platform raises an alarm. */
export interface Raised {
  /** Key of the record from which the alarm is derived. */
  source: string
  /**
   * The vehicle as it was passed in; `findAlarms` swaps it for its state at `time`.
   */
  vehicle: Vehicle
  time: string
  about: string
  driver: string
  /**
   * Either the name of a place or a position, which becomes an address in the response.
   */
  place: string | Point
}

/** Finds the events since `from`, by alarm type. Can include earlier ones, which `findAlarms` removes. */
export const sources: Record<string, (platform: Platform, watched: Vehicle[], from: string) => Raised[]> =
  codeTable({
    // Does not use `from`, so it returns drives of any age. The driver stays empty because there
    // is no order that names one.
    101: (platform, watched) =>
      watched.flatMap((vehicle) =>
        drivesWithoutOrder(platform, vehicle.carId).map(({ driveId, start, end, toplace }) => {
          // Cuts year and seconds: '2026-03-03 09:00:00' becomes '03-03 09:00'.
          const about = `没有派车单，行驶至${end.slice(5, 16)}`
          return { source: driveId, vehicle, time: start, about, driver: '', place: toplace }
        }),
      ),

    102: (platform, watched, from) =>
      outings(platform, watched, from).flatMap((outing) => {
        // Only the first fix above the limit counts, so an outing raises at most one alarm of this
        // type. Its time and position replace those of the outing.
        const fix = speeding(platform, outing)
        const about = `时速${fix?.speed}公里，限速${limitFor(outing.vehicle)}公里`
        return fix ? [{ ...ofOuting(outing), time: timeOf(fix), about, place: fix.point }] : []
      }),

    // Only the day of departure matters: a trip that starts on a working day and runs into a
    // holiday raises nothing.
    103: (platform, watched, from) =>
      outings(platform, watched, from)
        .filter(({ start }) => !isWorkingDay(start))
        .map((outing) => ({
          ...ofOuting(outing),
          about: `节假日出车，用车事由：${outing.trip.usereason}`,
        })),

    104: (platform, watched, from) =>
      outings(platform, watched, from).flatMap((outing) => {
        const { startusetime = '', returndate = '' } = outing.sent
        // Departure is looked at first. A car that leaves at 05:30 and returns at 21:00 gets one
        // alarm, for its departure.
        const late = [startusetime, returndate].find((time) => time && isNight(time))
        const about = late === startusetime ? '夜间出车' : '夜间回场'
        return late ? [{ ...ofOuting(outing), time: late, about }] : []
      }),

    105: (platform, watched, from) => {
      // Crossings carry just the key of the car, so the map leads back to the vehicle.
      const byKey = new Map(watched.map((vehicle) => [vehicle.carId, vehicle]))
      return crossingsOf(platform, watched, from).map(({ id, carId, fenceName, isLeaving, time, point }) => ({
        source: id,
        vehicle: byKey.get(carId)!,
        time,
        about: `${isLeaving ? '驶出' : '驶入'}围栏“${fenceName}”`,
        driver: sentBetween(platform, carId, time, time)[0]?.driverName ?? '',
        place: point,
      }))
    },
  })

/**
 * Text comparison on the time of day. '06:00:00' is longer than '06:00' and sorts after it, so
 * both 06:00:00 and 20:00:00 count as day, while 05:59:59 and 20:00:01 are night.
 */
const isNight = (time: string) => time.slice(11) < '06:00' || time.slice(11) > '20:00:00'

interface Outing {
  vehicle: Vehicle
  sent: SentCar
  trip: Trip
  start: Dayjs
}

/**
 * The common part of an alarm from an outing. Callers spread it first and then override time or
 * place.
 */
const ofOuting = ({ vehicle, sent, trip }: Outing) => ({
  source: sent.carSendId,
  vehicle,
  time: sent.startusetime!,
  driver: sent.driverName,
  place: trip.toplace,
})

/** Returns the outings that ended after `from`. Trips that were entered afterwards raise no alarm. */
const outings = (platform: Platform, watched: Vehicle[], from: string) =>
  watched.flatMap((vehicle) =>
    sentCars(platform)
      .by('carid', vehicle.carId)
      .filter(
        (sent) =>
          sent.startusetime && sent.startusetime <= platform.time() && (outUntil(sent) ?? '9') >= from,
      )
      .filter((sent) => countsAsOuting(platform, sent))
      .map((sent) => ({
        vehicle,
        sent,
        trip: trips(platform).get(sent.bizid),
        start: dayjs(sent.startusetime),
      }))
      .filter(({ trip }) => trip.ispatchorder !== '1'),
  )

/** Speed limit on expressways in km/h, which is lower for buses and lorries. */
const limitFor = ({ tCarModelId }: Vehicle) => (['4', '5', '7'].includes(tCarModelId) ? 100 : 120)

/** Caches the first speeding of each returned car, or `null` if there is none. */
const known = new WeakMap<SentCar, Fix | null>()

function speeding(platform: Platform, { vehicle, sent }: Outing) {
  if (limitFor(vehicle) > 100) return
  // Asks with `has`, because a stored `null` means that the track was searched and nothing was
  // found.
  if (!known.has(sent)) {
    const [from, to] = [sent.startusetime, outUntil(sent) ?? platform.time()].map(instant)
    const fix = track(platform, vehicle, from, to).find(({ speed }) => speed > limitFor(vehicle)) ?? null
    // A car that is still out can speed later, so its result is not cached.
    if (!sent.returndate) return fix
    known.set(sent, fix)
  }
  return known.get(sent)
}
