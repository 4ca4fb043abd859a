import { type SentCar, type Trip, tripStatus } from '@/features/vehicle-use/trip'
import { asPage, type Listed } from '@/kit/reading/pagedList'
import { filled, type Query } from '@/outside/address'
import { get, post, put } from '@/outside/backend'
import { anyReply, code0or200, recordPresent } from '@/outside/success'
import { type PastCar, pastCarDetail, type PastTrip } from './pastTrip'
import type { returnOf } from './returnEntry'

/** When the trips that are searched for set out. */
export const departure = ({ startTime, endTime }: { startTime: string; endTime: string }) => ({
  useStartTime: startTime.slice(0, 10),
  useEndTime: endTime.slice(0, 10),
})

export interface Fleet {
  fleetid: string
  fleetname: string
}

/** The trip then waits for cars of this fleet. */
export const assignFleet = (bizid: string, fleet: Fleet, assignTeamDate: string) =>
  put('/api/talOrviCarApplys', { bizid, isapproval: tripStatus.awaitsCars, ...fleet, assignTeamDate })

interface ShownTimes {
  preusetimeShort: string
  prereturntimeShort: string
}

/** Sends the cars and drivers that `carmodel` names. */
export const assignCar = (record: Trip & ShownTimes, carmodel: string) =>
  post('/api/assignCar', { ...record, carmodel })

export const terminateTrip = (bizid: string, reason: string) =>
  post('/api/returnApply', undefined, { query: { bizid, comments: `终止：${reason}` }, success: code0or200 })

export interface CarRow {
  carId: string
  carNo: string
  /** The type as text. */
  carModelId: string
  carStatus: string
  Toplace?: string
  UserName?: string
}

export const listCars = (filter: Query, page: number, pageSize: number) =>
  asPage(
    get<{ data?: { carList?: CarRow[]; totalSize?: number } }>('/api/getCarList', {
      query: { ...filter, pageNum: page + 1, pageSize },
    }),
    ({ data }) => [data?.carList, data?.totalSize],
  )

export interface DriverRow {
  driverId: string
  name: string
  phonNum: string
  driverStatus: string
}

export const listDrivers = (filter: Query, page: number, pageSize: number) =>
  asPage(
    get<{ data?: { driverList?: DriverRow[]; totalSize?: number } }>('/api/getDriversList', {
      query: { ...filter, pageNum: page + 1, pageSize },
    }),
    ({ data }) => [data?.driverList, data?.totalSize],
  )

/** The cars that usually go with a driver; `status` 1 marks the current one. */
export const listDriverCars = (driverName: string) =>
  get<{ data?: { driverCarList?: { carId: string; carNo: string; status: number | string }[] } }>(
    '/api/getDriverCarList',
    { query: { pageNum: 1, pageSize: 10, driverName }, success: anyReply },
  )

/** A car on its trip or back from it, with what its trip says. */
export interface SentCarRow extends SentCar {
  carModelName?: string
  userName?: string
  contactsName?: string
  contactsMobile?: string
  parentOrgName?: string
  orgName?: string
  expectreturntime?: string
  returnName?: string
}

export const findSentCars = (filter: Query, pageNum: number, pageSize: number) =>
  asPage(
    get<Listed<SentCarRow>>('/api/nomalUseCarSendList', { query: { ...filled(filter), pageNum, pageSize } }),
  )

/** Metres that a car's terminal counted between two times. */
export const readMileage = (keyid: string | undefined, startDateStr: string, endDateStr: string) =>
  post<{ MILEAGE?: number | string }[]>(
    '/api/GetMileage',
    { keyid, startDateStr, endDateStr },
    { success: recordPresent },
  )

type ReturnedCar = ReturnType<typeof returnOf> & Pick<SentCar, 'bizid' | 'carSendId'>

export const returnCar = (record: ReturnedCar) => post('/api/returnCar', record, { success: code0or200 })

/** Stars by the keys of the cars sent. The separators stay as they are in the address. */
export function carScore(stars: (readonly [carSendId: string, count: number])[]) {
  const score = stars.map(([carSendId, count]) => `${encodeURIComponent(carSendId)},${count}`).join(';')
  return post(`/api/carScore?score=${score}`)
}

/** Makes the trip of a past use, or changes the one that an earlier try has made. */
export const patchApply = (trip: PastTrip, cars: PastCar[], bizid: string) =>
  post<Trip>('/api/patchApply', { ...trip, details: cars.map(pastCarDetail), bizid: bizid || undefined })

export const patchSend = (bizid: string, cars: PastCar[]) =>
  post('/api/patchSend', cars, { query: { bizid } })
