import { isSent, type SentCar } from '@/features/vehicle-use/trip'
import type { TextQuery } from '@/kit/screen/screen'
import { temporary } from '@/outside/storage'

/** A row of the assignment form: a car and its driver. */
export interface AssignmentRow {
  carid: string
  carno: string
  /** The type of the chosen car, or the requested type before one is chosen. */
  carModel: string
  carmodelname: string
  /** The requested type. */
  asked?: string
  driverId: string
  driverName: string
  /** Only in rows that come from the server: the key of the record, and its index in the response. */
  carSendId?: string
  id?: number
}

export const emptyRow: AssignmentRow = {
  carid: '',
  carno: '',
  carModel: '',
  carmodelname: '',
  driverId: '',
  driverName: '',
}

/**
 * Creates a form row for each car of a trip. With `isFree`, cars already sent get no row, because the request
 * then contains no `carSendId` and can't replace them.
 */
export function rowsFor(cars: SentCar[], isFree: boolean): AssignmentRow[] {
  if (isFree && !cars.length) return [{ ...emptyRow }]
  return cars
    .filter((car) => !isFree || !isSent(car))
    .map((car, id) => ({ ...emptyRow, ...car, id, asked: isSent(car) ? undefined : car.carModel }))
}

export const isComplete = ({ carno, driverName }: AssignmentRow) => Boolean(carno && driverName)
export const isHalfAssigned = ({ carno, driverName }: AssignmentRow) => Boolean(carno) !== Boolean(driverName)

/** Formats the complete rows for the server: rows are separated by ";", their fields by ",". */
export function encode(rows: AssignmentRow[], first: 'carSendId' | 'carModel') {
  return rows
    .filter(isComplete)
    .map((row) => [row[first], row.carid, row.carno, row.driverId, row.driverName].map(inField).join())
    .join(';')
}

/** Replaces separators inside a plate or a name, which would shift the following fields. */
const inField = (value?: string | null) =>
  String(value ?? '')
    .replace(/,/g, '，')
    .replace(/;/g, '；')

/** The rows of the form that opened the picker. */
const handedRows = () => JSON.parse(temporary.read('info-carDriverInfoList') || '[]') as AssignmentRow[]

export const isCarTaken = (plate: string) => handedRows().some(({ carno }) => carno === plate)

export const isDriverTaken = (name: string) => handedRows().some(({ driverName }) => driverName === name)

/** Returns why a driver can't be assigned, or `undefined` if nothing prevents it. */
export function driverFault(name: string, status: string) {
  if (status === '出车中') return '司机正在出车中'
  if (isDriverTaken(name)) return '这个司机已经被选啦！'
}

/** Returns the request parameters of a picker, from the query of its route. */
export const offer = ({ assign = '', beginTime, endTime }: TextQuery) => ({
  assign,
  ...(beginTime && { startTime: beginTime, endTime }),
})
