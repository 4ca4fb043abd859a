import dayjs from 'dayjs'
import type { SentCar } from '@/features/vehicle-use/trip'
import { formatTime } from '@/kit/asking/period'
import { publicFun } from '@/kit/publicFun'
import type { Code } from '@/outside/backend'
import type { Position } from '@/outside/map'
import { positionOf } from '../vehicles'

/** A period. Both times may be with or without seconds. */
export interface Span {
  startTime: string
  endTime: string
}

export function wholeDay(time?: string): Span {
  const day = dayjs(time || undefined).format('YYYY-MM-DD')
  return { startTime: `${day} 00:00`, endTime: `${day} 23:59` }
}

export interface TrackPoint {
  longitude: Code
  latitude: Code
  /** Degrees clockwise from north. */
  direction: Code
  carno: string
  speed: Code
  time: string
  /** Distance from the first point, formatted by the server. */
  distance: Code
}

export type PlacedPoint<Point> = Point & { position: Position }

/** Drops points without a position, and adds a GCJ-02 `position` for the map to the others. */
export function placed<Point extends object>(
  points: Point[],
  measured: (point: Point) => [Code, Code],
): PlacedPoint<Point>[] {
  // Changes the points instead of copying them, because a week's track has tens of thousands.
  return points.filter((point): point is PlacedPoint<Point> => {
    const position = positionOf(...measured(point))
    return Boolean(position && Object.assign(point, { position: publicFun.transform(...position) }))
  })
}

/** A car that was assigned to a trip, with start and destination. */
export interface Outing extends SentCar {
  startplace?: string
  toplace?: string
}

/** A row of `orderPathList`. The picker returns the selected row in `info-pathData`. */
export type PathData = Outing & Span & { duration: string }

/** Converts a row for the list. End time and duration are empty until the car has returned. */
export function pathData(outing: Outing): PathData {
  const { startusetime, endusetime, returndate } = outing
  const duration = startusetime && endusetime ? dayjs(endusetime).diff(startusetime, 'hour', true) : undefined
  return {
    ...outing,
    startTime: formatTime(startusetime),
    endTime: formatTime(returndate),
    duration: duration?.toFixed(2) ?? '',
  }
}

/** If the end time is missing, sets it to now and limits the period to the last seven days. */
export function upToNow<Out extends Span>(outing: Out): Out {
  if (outing.endTime) return outing
  const [weekAgo, now] = [dayjs().subtract(7, 'day'), dayjs()].map((time) => formatTime(time.toDate()))
  return { ...outing, startTime: outing.startTime > weekAgo ? outing.startTime : weekAgo, endTime: now }
}

/** A drive between two stops: start (`sd`), destination (`ed`), duration (`sc`) and points of the track. */
export interface Drive {
  sd: string
  ed: string
  sc: string
  data?: TrackPoint[]
}

export interface SpeedSample {
  msg_speed: Code
  msg_time_new: string
}
