import { organisation, organisations } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import type { WithTables } from '../../core/records.ts'
import { formatTime } from '../../core/time.ts'
import type { Vehicle } from '../fleet/vehicles.ts'
import { drivesWithoutOrder } from '../vehicle-use/noOrderUses.ts'
import { openTripsOf } from '../vehicle-use/outings.ts'
import { countsAsOuting, type SentCar, sentCars, type Trip, trips } from '../vehicle-use/trips.ts'
import { bearing, between, distance, noise, type Point, toWgs84 } from './province/geometry.ts'
import { locate, someSpot } from './province/places.ts'
import { way } from './province/roads.ts'
import { pointOf, type Spot, spotIn, spotNear } from './province/towns.ts'

/**
 * Movement is calculated, not stored. At its departure, an assigned car leaves its yard, picks up its passengers,
 * drives to the destination and runs errands there by day. It is back in time for its return, and turns round
 * early if necessary. All other vehicles stand in their yards.
 */

/** Position at a time in milliseconds. Between two marks, a vehicle moves at constant speed. */
interface Mark {
  time: number
  point: Point
}

export interface Fix extends Mark {
  /** km/h */
  speed: number
  /** Degrees from the north, clockwise. */
  direction: number
}

const minute = 60_000
const hour = 60 * minute

/** Converts a time from a record or request, with or without seconds, to milliseconds. */
export const instant = (text = '') => new Date(text.replace(' ', 'T')).getTime()

const seats = new WeakMap<object, Spot>()

function seatOf(org: { longitude: number; latitude: number }) {
  if (!seats.has(org)) seats.set(org, spotNear([org.longitude, org.latitude]))
  return seats.get(org)!
}

/** Returns a vehicle's own parking place, in the street in front of its fleet. */
export function yardOf(platform: WithTables, { orgId, carId }: Pick<Vehicle, 'orgId' | 'carId'>) {
  const { town, column, row } = seatOf(organisation(platform, orgId))
  return spotIn(town, column, row - Math.sign(row) * ((Number(carId) * 0.618034) % 1 || 0) * 0.6)
}

function placeOf(platform: WithTables, text = '', yard: Spot) {
  const [org] = organisations(platform).by('orgName', text)
  return org ? seatOf(org) : locate(text, yard.town)
}

/** Returns a drive from spot to spot, with a stop of six minutes at each spot between. Times start at 0. */
function drive(first: Spot, ...others: Spot[]) {
  const marks: Mark[] = [{ time: 0, point: pointOf(first) }]
  others.forEach((spot, index) => {
    let last = marks.at(-1)!
    if (index && marks.length > 1) marks.push((last = { ...last, time: last.time + 6 * minute }))
    for (const { point, takes } of way(others[index - 1] ?? first, spot)) {
      marks.push((last = { time: last.time + takes, point }))
    }
  })
  return marks
}

export const hoursBetween = (from: Spot, to: Spot) => drive(from, to).at(-1)!.time / hour

function thereAndBack(
  out: Mark[],
  start: number,
  end: number,
  meanwhile?: (from: number, to: number) => Mark[],
) {
  const there = out.filter(({ time }) => time <= (end - start) / 2)
  const { time: driven } = there.at(-1)!
  const back = there.map(({ time, point }) => ({ time: end - time, point })).reverse()
  return there
    .map(({ time, point }) => ({ time: start + time, point }))
    .concat(meanwhile?.(start + driven, end - driven) ?? [], back)
}

const errandHours = [8.5, 11, 14, 16.5]
const errandLength = 1.4 * hour

function errands(base: Spot, key: string, from: number, to: number) {
  const marks: Mark[] = []
  for (let day = new Date(from).setHours(0, 0, 0, 0); day < to; day += 24 * hour) {
    for (const slot of errandHours) {
      const start = day + (slot + noise(key, slot)) * hour
      const end = start + errandLength
      if (start < from + hour / 2 || end > to - hour / 2) continue
      marks.push(...thereAndBack(drive(base, someSpot(base.town, key, start / hour)), start, end))
    }
  }
  return marks
}

interface Outing {
  trip: Pick<Trip, 'bizid' | 'startplace' | 'toplace'>
  start: number
  end: number
}

const withoutOrder = (platform: WithTables, carId: string) =>
  drivesWithoutOrder(platform, carId).map(({ driveId, start, end, toplace }): Outing => ({
    trip: { bizid: driveId, startplace: toplace, toplace },
    start: instant(start),
    end: instant(end),
  }))

const knownOutings = new WeakMap<SentCar, Outing>()

/** Caches the outings of returned cars, since every request for the map reads all cars ever sent. */
function outingOf(platform: WithTables, vehicle: Vehicle, sent: SentCar) {
  const known = knownOutings.get(sent)
  if (known) return known
  const trip = trips(platform).get(sent.bizid)
  const { startusetime, returndate, enteredon, recalledon = enteredon } = sent
  const [start, back, called] = [startusetime, returndate, recalledon].map(instant)
  const planned = { trip, start, end: Math.max(instant(trip.prereturntime), start + hour) }
  if (!back && !called) return planned
  const outing = { trip, start, end: called ? recalled(platform, vehicle, planned, called) : back }
  if (back) knownOutings.set(sent, outing)
  return outing
}

/**
 * Returns when a car gets home if it is recalled, or its return is entered, at `now`. The track before `now`
 * stays as it is: the car turns round at the next corner, or finishes its errands at the destination first.
 */
function recalled(platform: WithTables, vehicle: Vehicle, { trip, start, end }: Outing, now: number) {
  if (now >= end) return end
  const { goal, out } = wayOut(platform, vehicle, trip)
  const there = out.filter(({ time }) => time <= (end - start) / 2)
  const corner = there.find(({ time }) => start + time >= now)
  if (corner) return start + 2 * Math.ceil(corner.time)
  const { time: driven } = there.at(-1)!
  const hasBegun = errands(goal, trip.bizid, start + driven, end - driven).some(({ time }) => time <= now)
  return Math.min(end, now + Math.ceil(driven) + (hasBegun ? errandLength + hour / 2 : 0))
}

/** Returns the outings of a vehicle by departure. Each one ends before the next begins. */
function outingsOf(platform: WithTables, vehicle: Vehicle): Outing[] {
  const { carId } = vehicle
  // A car leaves for its next trip only after it is back from the current one.
  const [, ...later] = openTripsOf(platform, carId)
  const outings = sentCars(platform)
    .by('carid', carId)
    .filter((sent) => !later.includes(sent) && countsAsOuting(platform, sent))
    .map((sent) => outingOf(platform, vehicle, sent))
    .filter(({ start, end }) => start < end)
    .concat(withoutOrder(platform, carId))
    .sort((one, other) => one.start - other.start)
  return outings.map(({ trip, start, end }, index) => ({
    trip,
    start,
    end: Math.min(end, outings[index + 1]?.start ?? Infinity),
  }))
}

type Places = Pick<Trip, 'startplace' | 'toplace'>

function wayOut(platform: WithTables, vehicle: Vehicle, { startplace, toplace }: Places) {
  const yard = yardOf(platform, vehicle)
  const goal = placeOf(platform, toplace, yard)
  return { goal, out: drive(yard, placeOf(platform, startplace, yard), goal) }
}

function marksOf(platform: WithTables, vehicle: Vehicle, { trip, start, end }: Outing) {
  const { goal, out } = wayOut(platform, vehicle, trip)
  return thereAndBack(out, start, end, (from, to) => errands(goal, trip.bizid, from, to))
}

/** Length and duration of a trip without errands, which only happen on stays of 2.4 hours or more. */
export function roundTrip(platform: WithTables, vehicle: Vehicle, places: Places) {
  const { out } = wayOut(platform, vehicle, places)
  return { kilometres: (2 * lengthOf(out)) / 1000, minutes: (2 * out.at(-1)!.time) / minute }
}

/** Returns the vehicle's positions between two times, including its positions at these two times. */
function course(
  platform: WithTables,
  vehicle: Vehicle,
  from: number,
  to: number,
  outings = outingsOf(platform, vehicle),
) {
  const within = outings.filter(({ start, end }) => start <= to && end >= from)
  const marks = ([] as Mark[]).concat(...within.map((outing) => marksOf(platform, vehicle, outing)))
  const at = (time: number): Mark => {
    const index = marks.findIndex((mark) => mark.time > time)
    if (index < 1) return { time, point: pointOf(yardOf(platform, vehicle)) }
    const [before, after] = [marks[index - 1], marks[index]]
    return {
      time,
      point: between(before.point, after.point, (time - before.time) / (after.time - before.time)),
    }
  }
  return from < to ? [at(from), ...marks.filter(({ time }) => time > from && time < to), at(to)] : []
}

const fix = (before: Mark, mark: Mark): Fix => ({
  ...mark,
  speed: Math.round((distance(before.point, mark.point) / (mark.time - before.time)) * 3600) || 0,
  direction: Math.round((bearing(before.point, mark.point) * 180) / Math.PI + 360) % 360,
})

const lengthOf = (marks: Mark[]) =>
  marks.reduce((sum, { point }, index) => sum + (index && distance(marks[index - 1].point, point)), 0)

/** Metres driven between two times. */
export const mileage = (platform: WithTables, vehicle: Vehicle, from: number, to: number) =>
  Math.round(lengthOf(course(platform, vehicle, from, to)))

/** Positions that the vehicle's terminal has reported so far. Empty for a vehicle without a terminal. */
const reported = (platform: Platform, vehicle: Vehicle, from: number, to: number) =>
  vehicle.keyId ? course(platform, vehicle, from, Math.min(to, platform.now().getTime())) : []

const stands = (one?: Mark, other?: Mark) => !one || !other || distance(one.point, other.point) < 0.5

/** Positions of a vehicle while it moved, each with the metres since the first. Empty if it never moved. */
export function track(platform: Platform, vehicle: Vehicle, from: number, to: number) {
  let metres = 0
  return reported(platform, vehicle, from, to).flatMap((mark, index, marks) => {
    const [before, after] = [marks[index - 1], marks[index + 1]]
    if (stands(before, mark) && stands(mark, after)) return []
    metres += before ? distance(before.point, mark.point) : 0
    const { speed, direction } = stands(before, mark) ? fix(mark, after) : fix(before, mark)
    const isUnderWay = !(before && stands(before, mark)) && !(after && stands(mark, after))
    return [{ ...mark, speed: isUnderWay ? speed : 0, direction, metres: Math.round(metres) }]
  })
}

/** Stops of at least five minutes between drives, and the one after the last drive. */
export function stops(platform: Platform, vehicle: Vehicle, from: number, to: number) {
  const fixes = track(platform, vehicle, from, to)
  const end = Math.min(to, platform.now().getTime())
  return fixes
    .map(({ time, point }, index) => ({ time, point, next: fixes[index + 1] ?? { time: end, point } }))
    .filter((stop) => stands(stop, stop.next))
    .map(({ time, point, next }) => ({ time, point, minutes: Math.round((next.time - time) / minute) }))
    .filter(({ minutes }) => minutes >= 5)
}

export const carStatuses = { moving: '1', parked: '2', offline: '3', noTerminal: '4' } as const

/** Older terminals are powered by the ignition, so they send nothing while the car is parked. */
export const olderTerminal = '北斗单模终端'

/** Returns the state of a vehicle's terminal, and the last position unless there is no terminal. */
export function whereabouts(platform: Platform, vehicle: Vehicle): { carStatus: string; last?: Fix } {
  if (!vehicle.keyId) return { carStatus: carStatuses.noTerminal }
  const now = platform.now().getTime()
  const outings = outingsOf(platform, vehicle).filter(({ start }) => start <= now)
  const marks = course(platform, vehicle, now - 1000, now, outings)
  const last = fix(marks.at(-2)!, marks.at(-1)!)
  const backSince = outings.at(-1)?.end ?? instant(`${vehicle.initalldate} 09:00`)
  if (vehicle.equipmentType === olderTerminal && backSince < now) {
    return { carStatus: carStatuses.offline, last: { ...last, time: backSince } }
  }
  return { carStatus: last.speed ? carStatuses.moving : carStatuses.parked, last }
}

/** Returns a vehicle in the form that the trees and the map tab receive. */
export function positionEntry(platform: Platform, vehicle: Vehicle) {
  const { carStatus, last } = whereabouts(platform, vehicle)
  const position = last ? toWgs84(last.point) : { longitude: '', latitude: '' }
  return { carId: vehicle.carId, carNo: vehicle.carNo, carStatus, ...position }
}

export const timeOf = ({ time }: { time: number }) => formatTime(new Date(time))
