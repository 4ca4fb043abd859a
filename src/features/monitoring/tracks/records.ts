import dayjs from 'dayjs'
import type { SentCar } from '@/features/vehicle-use/trip'
import { toTheSecond } from '@/kit/asking/period'
import { publicFun } from '@/kit/publicFun'
import type { Code } from '@/outside/backend'
import type { Position } from '@/outside/map'
import { positionOf } from '../vehicles'

/** Times to the minute or to the second; they are sent as they are. */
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
  /** Degrees from the north. */
  direction: Code
  carno: string
  speed: Code
  time: string
  /** Since the first point, as the server words it. */
  distance: Code
}

export type PlacedPoint<Point> = Point & { position: Position }

/** The points that have a position; each is given that on the map's grid. */
export function placed<Point extends object>(
  points: Point[],
  measured: (point: Point) => [Code, Code],
): PlacedPoint<Point>[] {
  // No copies: a week has tens of thousands.
  return points.filter((point): point is PlacedPoint<Point> => {
    const position = positionOf(...measured(point))
    return Boolean(position && Object.assign(point, { position: publicFun.transform(...position) }))
  })
}

/** A sent car with the places of its trip. */
export interface Outing extends SentCar {
  startplace?: string
  toplace?: string
}

/** What the list of outings shows, and hands back in `info-pathData`. */
export type PathData = Outing & Span & { duration: string }

/** A car that is not back has neither an end nor a duration. */
export function pathData(outing: Outing): PathData {
  const { startusetime, endusetime, returndate } = outing
  const duration = startusetime && endusetime ? dayjs(endusetime).diff(startusetime, 'hour', true) : undefined
  return {
    ...outing,
    startTime: toTheSecond(startusetime),
    endTime: toTheSecond(returndate),
    duration: duration?.toFixed(2) ?? '',
  }
}

/** A car that is not back has driven up to now; of a long trip that is as much as one search may show. */
export function upToNow<Out extends Span>(outing: Out): Out {
  if (outing.endTime) return outing
  const [weekAgo, now] = [dayjs().subtract(7, 'day'), dayjs()].map((time) => toTheSecond(time.toDate()))
  return { ...outing, startTime: outing.startTime > weekAgo ? outing.startTime : weekAgo, endTime: now }
}

/** From one stop to the next: where from, where to, how long, and the points between. */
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
