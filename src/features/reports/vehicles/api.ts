import { asPage } from '@/kit/reading/pagedList'
import type { Query } from '@/outside/address'
import { type Code, get, post } from '@/outside/backend'
import { code0, dataOrCode } from '@/outside/success'

/** Mileage and fuel of a vehicle on one day, in kilometres and litres. */
export interface VehicleDay {
  carNo: string
  orgName: string
  curDate: string
  mileage: number
  oilAdd: number
  /** Litres per 100 km. */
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

/** A position report of a vehicle's terminal. The server has replaced codes with their labels. */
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
    post<{ data?: TerminalReport[]; totalNum?: { totality?: number }[] }>(
      '/api/getCarTrailReport',
      { carid, startDateStr: startTime, endDateStr: endTime, pageNum, pageSize, speed },
      { success: dataOrCode },
    ),
    ({ data, totalNum }) => [data, totalNum?.[0]?.totality],
  )

export interface VehicleWithTerminal {
  carId: string
  carNo: string
  orgName: string
  /** Brand. `carOpatype` is the colour, `initalldate` the date of registration. */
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
