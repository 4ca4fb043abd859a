import type { TripSearch } from '@/features/vehicle-use/api'
import { type SentCar, type Trip, tripStatus } from '@/features/vehicle-use/trip'
import { asPage, type Listed } from '@/kit/reading/pagedList'
import { type Query, withoutEmpty } from '@/outside/address'
import { get, post, put } from '@/outside/backend'
import { code0or200, dataOrNoError, recordPresent } from '@/outside/success'
import { type PastCar, pastCarDetail, type PastTrip } from './pastTrip'
import type { returnOf } from './returnEntry'

/** Converts the period of a filter to query parameters for the day of departure. */
export const departure = ({ startTime, endTime }: { startTime: string; endTime: string }) =>
  ({
    useStartTime: startTime.slice(0, 10),
    useEndTime: endTime.slice(0, 10),
  }) satisfies TripSearch

export interface Fleet {
  fleetid: string
  fleetname: string
}

/** Assigns a trip to a fleet, which then has to send the cars. */
export const assignFleet = (bizid: string, fleet: Fleet, assignTeamDate: string) =>
  put('/api/talOrviCarApplys', { bizid, isapproval: tripStatus.awaitsCars, ...fleet, assignTeamDate })

interface ShownTimes {
  preusetimeShort: string
  prereturntimeShort: string
}

/** Assigns cars and drivers to a trip. `carmodel` is the result of `encode`. */
export const assignCar = (record: Trip & ShownTimes, carmodel: string) =>
  post('/api/assignCar', { ...record, carmodel })

export const terminateTrip = (bizid: string, reason: string) =>
  post('/api/returnApply', undefined, { query: { bizid, comments: `终止：${reason}` }, success: code0or200 })

export interface CarRow {
  carId: string
  carNo: string
  /** Not an id, but the name of the vehicle type. */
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

/** Loads the cars that a driver usually drives. `status` is 1 for the current one. */
export const listDriverCars = (driverName: string) =>
  get<{ data?: { driverCarList?: { carId: string; carNo: string; status: number | string }[] } }>(
    '/api/getDriverCarList',
    { query: { pageNum: 1, pageSize: 10, driverName }, success: dataOrNoError },
  )

/** A row of the list of returns: a car with data of its trip. */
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
    get<Listed<SentCarRow>>('/api/nomalUseCarSendList', {
      query: { ...withoutEmpty(filter), pageNum, pageSize },
    }),
  )

/** Requests the metres that a car's GPS terminal recorded between two times. */
export const readMileage = (keyid: string | undefined, startDateStr: string, endDateStr: string) =>
  post<{ MILEAGE?: number | string }[]>(
    '/api/GetMileage',
    { keyid, startDateStr, endDateStr },
    { success: recordPresent },
  )

type ReturnedCar = ReturnType<typeof returnOf> & Pick<SentCar, 'bizid' | 'carSendId'>

export const returnCar = (record: ReturnedCar) => post('/api/returnCar', record, { success: code0or200 })

/** Rates the cars of a trip. Builds the query by hand, because "," and ";" must not be URL-encoded. */
export function carScore(stars: (readonly [carSendId: string, count: number])[]) {
  const score = stars.map(([carSendId, count]) => `${encodeURIComponent(carSendId)},${count}`).join(';')
  return post(`/api/carScore?score=${score}`)
}

/** Creates a past trip. With a `bizid`, updates the trip that an earlier attempt has created. */
export const patchApply = (trip: PastTrip, cars: PastCar[], bizid: string) =>
  post<Trip>('/api/patchApply', { ...trip, details: cars.map(pastCarDetail), bizid: bizid || undefined })

export const patchSend = (bizid: string, cars: PastCar[]) =>
  post('/api/patchSend', cars, { query: { bizid } })
