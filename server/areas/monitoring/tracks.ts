/*
 * Answers requests about where vehicles were: tracks, stops, speeds, mileage and outings. Most
 * endpoints first pass through spanOf, which checks the period and the user's access and yields
 * the vehicle with its start and end in milliseconds. These go to track, stops or mileage, whose
 * results are then converted to the field names and WGS84 coordinates that the client expects.
 * Outings come from the sent cars instead, filtered by wentOut.
 */
import type {
  Drive,
  Outing,
  SpeedSample,
  TrackPoint,
} from '../../../src/features/monitoring/tracks/records.ts'
import type { ParkingPoint } from '../../../src/features/monitoring/vehicles.ts'
import type { TerminalReport } from '../../../src/features/reports/vehicles/api.ts'
import type { Call } from '../../core/endpoints.ts'
import type { Platform } from '../../core/platform.ts'
import { Refusal } from '../../core/refusal.ts'
import { page, type Query } from '../../core/queries.ts'
import { everybody, requireVisible, type Right, withPermission } from '../../core/rights.ts'
import { type Vehicle, vehicleOnRecord, vehicles, vehiclesOnRecord } from '../fleet/vehicles.ts'
import { outUntil } from '../vehicle-use/outings.ts'
import {
  countsAsOuting,
  isSent,
  type SentCar,
  sentCars,
  sentCarsOf,
  trips,
  visible,
} from '../vehicle-use/trips.ts'
import { type Fix, instant, mileage, stops, timeOf, track } from './movement.ts'
import { moved, noise, toWgs84 } from './province/geometry.ts'
import { addressOf } from './province/places.ts'

type Span = [vehicle: Vehicle, from: number, to: number]

/** Longest period of a request, in milliseconds: from the first day to the end of the same day a week later. */
const longest = 8 * 24 * 3_600_000

/** Serves the past tracks, stops and outings of vehicles. */
export function serveTracks(platform: Platform) {
  const { postForm, post } = platform
  // Serves as check and parser at once: the span that it returns is handed to the handler as its
  // second argument, and a refusal keeps the handler from running.
  const whoFollows: Right<Span> = (_, call) => spanOf(platform, call)

  post('/api/getCarTrailInfo', whoFollows, (_, span) => pointsOf(span[0], track(platform, ...span)))

  post('/api/getCarParking', whoFollows, (_, span) =>
    stops(platform, ...span).map((stop): ParkingPoint => {
      // Shifts each stop by up to 30 m, so that the pins of stops at one place don't cover each other.
      const [east, north] = [0, 1].map((axis) => (noise(timeOf(stop), axis) - 0.5) * 60)
      const { longitude, latitude } = toWgs84(moved(stop.point, east, north))
      return {
        i_longitude: longitude,
        i_latitude: latitude,
        parkingStartTime: timeOf(stop),
        parkingLastTime: stop.minutes,
        place: addressOf(stop.point),
      }
    }),
  )

  post('/api/getCarSpeedAndTime', whoFollows, ({ body }, span) =>
    track(platform, ...span)
      .filter(({ speed }) => speed >= Number(body.speed ?? 0))
      .map((fix): SpeedSample => ({ msg_speed: fix.speed, msg_time_new: timeOf(fix) })),
  )

  post<{ keyid?: string; startDateStr: string; endDateStr: string }>(
    '/api/GetMileage',
    everybody,
    ({ body, user }) => {
      const sees = visible(platform, user)
      // Without a keyid the answer is an empty list, not an error.
      return (body.keyid ? vehicles(platform).by('keyId', body.keyid) : []).map((vehicle) => {
        const sent = sentCars(platform).by('carid', vehicle.carId)
        if (
          !vehiclesOnRecord.sees(platform, user)(vehicle) &&
          !sent.some(({ bizid }) => sees(trips(platform).get(bizid)))
        )
          throw new Refusal('没有查看该车辆的权限', 403)
        return { MILEAGE: mileage(platform, vehicle, instant(body.startDateStr), instant(body.endDateStr)) }
      })
    },
  )

  post('/api/getCarTrailReport', withPermission('行驶轨迹'), (call) => {
    const { carid, speed, pageNum, pageSize } = call.body as Query
    // The right for this endpoint covers just the permission, so spanOf has to be called here for
    // the car and the period. Without a car the report is empty.
    const fixes = carid ? track(platform, ...spanOf(platform, call)) : []
    const fast = fixes.filter((fix) => fix.speed >= (Number(speed) || 0))
    // The total counts all matching fixes, but addresses are looked up just for those on the page.
    return {
      data: page(fast, pageNum, pageSize).map((fix) => terminalReport(platform, carid, fix)),
      totalNum: [{ totality: fast.length }],
    }
  })

  post('/api/getInfoByBizid', everybody, (call) => {
    const { body, user } = call
    // With a trip, the user must be allowed to see that trip; without one, sentWithin asks for the
    // right to see the car.
    const sent = body.bizid
      ? sentCarsOf(platform, requireVisible(platform, user, trips, body.bizid).bizid)
      : sentWithin(platform, call)
    return sent.filter((one) => wentOut(platform, one)).map((one) => outing(platform, one))
  })

  postForm('CarHistoryLine/QueryCarReportTraceData.aspx', whoFollows, (_, span) => ({
    datalist: drives(platform, span),
  }))
}

/** Returns the vehicle and period of a request. Users see other units' cars only on trips that they may see. */
function spanOf(platform: Platform, { body, user }: Call): Span {
  const vehicle = vehicleOnRecord(platform, body.carid)
  // Accepts either pair of field names, as the endpoints that share this function don't all use
  // the same ones.
  const [from, to] = [body.startDateStr ?? body.starttime, body.endDateStr ?? body.endtime].map((time) =>
    instant(String(time)),
  )
  // Phrased as a negation on purpose: comparisons with NaN are false, so a time that can't be read
  // is refused too. `from > to` would let it through.
  if (!(from <= to && to - from <= longest)) throw new Refusal('查询时间不正确')
  if (vehiclesOnRecord.sees(platform, user)(vehicle)) return [vehicle, from, to]
  const sent = sentCars(platform)
    .by('carid', vehicle.carId)
    .filter((one) => wentOut(platform, one))
    .find((one) => instant(one.startusetime) <= from && to <= (instant(outUntil(one)) || Infinity))
  if (!sent) throw new Refusal('没有查看该车辆的权限', 403)
  // Having found the outing isn't enough: this throws unless the user may see its trip.
  requireVisible(platform, user, trips, sent.bizid)
  return [vehicle, from, to]
}

/**
 * Measures distances from the first fix given, so a track and each drive cut from it begin at
 * 0.0km. Fixes at 36,000 and 48,300 metres yield "0.0km" and "12.3km".
 */
const pointsOf = ({ carNo }: Vehicle, fixes: ReturnType<typeof track>) =>
  fixes.map((fix): TrackPoint => ({
    ...toWgs84(fix.point),
    direction: fix.direction,
    carno: carNo,
    speed: fix.speed,
    time: timeOf(fix),
    distance: `${((fix.metres - fixes[0].metres) / 1000).toFixed(1)}km`,
  }))

/**
 * Clockwise in steps of 45°, starting in the north. A direction of 350° rounds to 8, which the
 * remainder turns back into 0, north again.
 */
const directions = ['北', '东北', '东', '东南', '南', '西南', '西', '西北']

/**
 * Derives the ignition state from the speed: a fix with speed 0 is reported as switched off.
 */
function terminalReport(platform: Platform, carId: string, fix: Fix): TerminalReport {
  const { longitude, latitude } = toWgs84(fix.point)
  return {
    carno: vehicleOnRecord(platform, carId).carNo,
    msgTime: timeOf(fix),
    msgLongitude: longitude,
    msgLatitude: latitude,
    msgSpeed: fix.speed,
    location: '已定位',
    msgDirection: directions[Math.round(fix.direction / 45) % 8],
    acc: fix.speed ? '开启' : '关闭',
    place: addressOf(fix.point),
  }
}

/** Returns the outings of a car that overlap the requested period, newest first. */
function sentWithin(platform: Platform, { body, user }: Call) {
  const vehicle = requireVisible(platform, user, vehiclesOnRecord, body.carid)
  const now = platform.time()
  const [from, to] = [instant(String(body.startDateStr)), instant(String(body.endDateStr || now))]
  return sentCars(platform)
    .by('carid', vehicle.carId)
    .filter((one) => instant(one.startusetime) <= to && instant(outUntil(one) ?? now) >= from)
    .sort((one, other) => instant(other.startusetime) - instant(one.startusetime))
}

/**
 * Compares the times as text, which gives the right order as long as both start with the year and
 * have padded digits. A missing start counts as past.
 */
const wentOut = (platform: Platform, sent: SentCar) =>
  sent.carid && isSent(sent) && (sent.startusetime ?? '') <= platform.time() && countsAsOuting(platform, sent)

function outing(platform: Platform, sent: SentCar): Outing {
  const { carSendId, bizid, carid, carno, startusetime, endusetime = '', totalmileage } = sent
  const { startplace, toplace } = trips(platform).get(bizid)
  return {
    carSendId,
    bizid,
    carid,
    carno,
    startusetime,
    endusetime,
    returndate: outUntil(sent) ?? '',
    totalmileage,
    startplace,
    toplace,
  }
}

/** Splits a track into drives at its stops. */
function drives(platform: Platform, span: Span): Drive[] {
  // Matches stops to fixes by their time, so both must be computed for the same span.
  const halts = new Set(stops(platform, ...span).map(({ time }) => time))
  const parts: ReturnType<typeof track>[] = [[]]
  for (const fix of track(platform, ...span)) {
    parts.at(-1)!.push(fix)
    // The fix at a stop ends the current drive, and the next fix starts a new one.
    if (halts.has(fix.time)) parts.push([])
  }
  return parts
    .filter(({ length }) => length > 1)
    .map((fixes) => {
      const [first, last] = [fixes[0], fixes.at(-1)!]
      // 95 minutes, for example, become 1 hour and 35 minutes in the text below.
      const minutes = Math.round((last.time - first.time) / 60_000)
      return {
        sd: addressOf(first.point),
        ed: addressOf(last.point),
        sc: `${Math.floor(minutes / 60)}小时${minutes % 60}分钟`,
        data: pointsOf(span[0], fixes),
      }
    })
}
