import { asPage } from '@/kit/reading/pagedList'
import { post, postForm } from '@/outside/backend'
import type { ParkingPoint } from '../vehicles'
import { type Drive, type Outing, pathData, type Span, type SpeedSample, type TrackPoint } from './records'

const list = { headers: { 'Content-Type': 'application/json;' }, success: Array.isArray }

export interface CarSpan extends Partial<Span> {
  carid?: string
}

const onWire = ({ carid, startTime, endTime }: CarSpan) => ({
  carid,
  startDateStr: startTime,
  endDateStr: endTime,
})

export const fetchTrack = (span: CarSpan) => post<TrackPoint[]>('/api/getCarTrailInfo', onWire(span), list)

export const fetchStops = (span: CarSpan) => post<ParkingPoint[]>('/api/getCarParking', onWire(span), list)

export const fetchSpeeds = (span: CarSpan, speed: number | null) =>
  post<SpeedSample[]>('/api/getCarSpeedAndTime', { ...onWire(span), speed }, { success: Array.isArray })

/** Lists the cars of the trip `bizid`, or without `bizid` the outings of one car. There is only one page. */
export const listOutings = (bizid: string | undefined, span: CarSpan) =>
  asPage(post<Outing[]>('/api/getInfoByBizid', bizid ? { bizid } : onWire(span), list), (rows) => [
    rows.map(pathData),
  ])

export const listDrives = (carid = '', starttime = '', endtime = '') =>
  asPage(
    postForm<{ datalist: Drive[] }>(
      'CarHistoryLine/QueryCarReportTraceData.aspx',
      { carid, starttime, endtime },
      (body) => Array.isArray((body as { datalist?: unknown } | null)?.datalist),
    ),
    ({ datalist }) => [datalist],
  )
