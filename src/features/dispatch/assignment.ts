import { isSent, type SentCar } from '@/features/vehicle-use/trip'
import type { TextQuery } from '@/kit/screen/screen'
import { temporary } from '@/outside/storage'

/** A car with its driver while an assignment is prepared. */
export interface AssignmentRow {
  carid: string
  carno: string
  /** The type of the car, or of the one that is waited for. */
  carModel: string
  carmodelname: string
  /** The type that was asked for. */
  asked?: string
  driverId: string
  driverName: string
  /** Only in a row of the server's making: its record, and its place among those loaded. */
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
 * A row for each car that is waited for. Where rows are added freely, those of the cars that were sent are left out:
 * only a record's own key could exchange them.
 */
export function rowsFor(cars: SentCar[], isFree: boolean): AssignmentRow[] {
  if (isFree && !cars.length) return [{ ...emptyRow }]
  return cars
    .filter((car) => !isFree || !isSent(car))
    .map((car, id) => ({ ...emptyRow, ...car, id, asked: isSent(car) ? undefined : car.carModel }))
}

/** Its members by the keys in which the pickers of cars and drivers answer. */
export const rowKeys = {
  'info-carId': 'carid',
  'info-carNo': 'carno',
  'info-carModelId': 'carModel',
  'info-carModelName': 'carmodelname',
  'info-driverId': 'driverId',
  'info-driverName': 'driverName',
} as const

export const isComplete = ({ carno, driverName }: AssignmentRow) => Boolean(carno && driverName)
export const isHalfAssigned = ({ carno, driverName }: AssignmentRow) => Boolean(carno) !== Boolean(driverName)

/** The complete rows as the server reads them: joined by ";", the fields of each by ",". */
export function encode(rows: AssignmentRow[], first: 'carSendId' | 'carModel') {
  return rows
    .filter(isComplete)
    .map((row) => [row[first], row.carid, row.carno, row.driverId, row.driverName].map(inField).join())
    .join(';')
}

/** A separator inside a plate or a name would shift the fields behind it. */
const inField = (value?: string | null) =>
  String(value ?? '')
    .replace(/,/g, '，')
    .replace(/;/g, '；')

/** The rows that a picker's opener handed over. */
const handedRows = () => JSON.parse(temporary.read('info-carDriverInfoList') || '[]') as AssignmentRow[]

export const isCarTaken = (plate: string) => handedRows().some(({ carno }) => carno === plate)

export const isDriverTaken = (name: string) => handedRows().some(({ driverName }) => driverName === name)

/** Why a driver cannot join the assignment. */
export function driverFault(name: string, status: string) {
  if (status === '出车中') return '司机正在出车中'
  if (isDriverTaken(name)) return '这个司机已经被选啦！'
}

/** Which cars or drivers a picker offers: as its opener says, and for which period. */
export const offer = ({ assign = '', beginTime, endTime }: TextQuery) => ({
  assign,
  ...(beginTime && { startTime: beginTime, endTime }),
})
