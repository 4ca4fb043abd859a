import { asPage } from '@/kit/reading/pagedList'
import type { Query } from '@/outside/address'
import { type Code, get, post } from '@/outside/backend'
import { code0 } from '@/outside/success'

/** What a vehicle did on one day: kilometres, and litres. */
export interface VehicleDay {
  carNo: string
  orgName: string
  curDate: string
  mileage: number
  oilAdd: number
  /** On 100 km. */
  oilCost?: number
}

export const listVehicleDays = (
  { carNo, orgId: groupId, startTime: startDate, endTime: endDate }: Query,
  page: number,
  pageSize: number,
) =>
  asPage(
    get<{ data?: { carReportDayList?: VehicleDay[]; totalSize?: number } }>('/api/getCarReportDayInfo', {
      query: { carNo, groupId, startDate, endDate, pageNum: page + 1, pageSize },
      success: code0,
    }),
    ({ data }) => [data?.carReportDayList, data?.totalSize],
  )

/** What a terminal has reported, in words where it sends codes. */
export interface TerminalReport {
  carno: string
  msgTime: string
  msgLongitude: number
  msgLatitude: number
  msgSpeed: number
  location: string
  msgDirection: string
  acc: string
  place: string
}

export const listTerminalReports = (
  {
    carId: carid,
    speed,
    startTime,
    endTime,
  }: Record<'carId' | 'startTime' | 'endTime', string> & { speed: Code },
  pageNum: number,
  pageSize: number,
) =>
  asPage(
    post<{ data?: TerminalReport[]; totalNum?: { totality?: number }[] }>('/api/getCarTrailReport', {
      carid,
      startDateStr: startTime,
      endDateStr: endTime,
      pageNum,
      pageSize,
      speed,
    }),
    ({ data, totalNum }) => [data, totalNum?.[0]?.totality],
  )

export interface VehicleWithTerminal {
  carId: string
  carNo: string
  orgName: string
  /** Brand, body colour and the day since when it is on record. */
  comsolidversion: string
  carOpatype: string
  initalldate: string
  carStatus: string
}

export const listVehiclesWithTerminal = (
  { orgId, carNo, termid, keyId }: Query,
  page: number,
  pageSize: number,
) =>
  asPage(
    get<{ data?: { carList?: VehicleWithTerminal[]; totalSize?: number } }>('/api/getCarList', {
      query: { orgId, carNo, termid, keyId, pageNum: page + 1, pageSize },
    }),
    ({ data }) => [data?.carList, data?.totalSize],
  )
