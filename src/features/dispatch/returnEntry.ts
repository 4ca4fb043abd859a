import dayjs from 'dayjs'
import { isOfKind, type SentCar, type Trip } from '@/features/vehicle-use/trip'
import type { Fault } from '@/kit/asking/faults'
import { sum } from '@/kit/money'
import { publicFun } from '@/kit/publicFun'
import { isSame } from '@/outside/backend'

/** The form for the return of a car. Numbers are strings, as the user typed them. */
export interface ReturnEntry {
  startusetime: string
  endusetime: string
  returndate: string
  totalmileage: string
  etccharge: string
  parkingcharge: string
  oilcharge: string
  othercharge: string
  hotelcharge: string
  mealcharge: string
}

export const noEntry: ReturnEntry = {
  startusetime: '',
  endusetime: '',
  returndate: '',
  totalmileage: '0',
  etccharge: '0',
  parkingcharge: '0',
  oilcharge: '0',
  othercharge: '0',
  hotelcharge: '0',
  mealcharge: '0',
}

const fees = [
  { field: 'etccharge', label: '过路(桥)费(元)：', name: '过路(桥)费' },
  { field: 'parkingcharge', label: '停车费(元)：', name: '停车费' },
  { field: 'oilcharge', label: '燃油/充电费(元)', name: '燃油/充电费' },
  { field: 'othercharge', label: '其他费用(元)：', name: '其他费用' },
] as const

/** Fees of past leases. Other returns show them only if the car's record already contains them. */
const board = [
  { field: 'hotelcharge', label: '住宿费(元)：', name: '住宿费' },
  { field: 'mealcharge', label: '伙食费(元)：', name: '伙食费' },
] as const

/** A lease entered after the trip has its rent in `othercharge` and the total fees in `oilcharge`. */
const isPastLease = (trip?: Trip) => isSame(trip?.ispatchorder, 1) && isOfKind(trip, 'lease')
const [tolls, parking] = fees
const pastFees = [
  { field: 'othercharge', label: '租车费用(元)：', name: '租车费用' },
  tolls,
  parking,
  ...board,
] as const

export const feesOf = (trip?: Trip, car?: SentCar) =>
  isPastLease(trip) ? pastFees : [...fees, ...board.filter(({ field }) => Number(car?.[field]))]

/** Converts the form to the body of the request. */
export const returnOf = (entry: ReturnEntry, trip?: Trip) => ({
  ...entry,
  hotelcharge: Number(entry.hotelcharge),
  mealcharge: Number(entry.mealcharge),
  oilcharge: isPastLease(trip) ? sum(pastFees.map(({ field }) => entry[field])) : entry.oilcharge,
})

const isNumber = (text: string) => text !== '' && !Number.isNaN(Number(text))
/** Allows seven characters before the decimal point and two after it. */
const isAmount = (text: string) => /^[^.]{1,7}(\.[^.]{1,2})?$/.test(text)

/** Returns the first error of the form. */
export function returnFault(entry: ReturnEntry, trip?: Trip, car?: SentCar): Fault | undefined {
  const { startusetime: start, endusetime: end, returndate: back, totalmileage: mileage } = entry
  if (!end) return ['请选择结束时间', '结束时间']
  if (!back) return ['请选择回场时间', '回场时间']
  if (!publicFun.compareDate(end, start)) return ['结束时间要大于开始时间', '结束时间']
  if (!publicFun.compareDate(back, start)) return ['回场时间要大于开始时间', '回场时间']
  if (!isNumber(mileage) || Number(mileage) < 0) return ['请输入正确服务里程', '服务里程(KM)']
  // If a lease was entered after the trip, its end time and return time are the same.
  const isInOrder = publicFun.compareDate(back, end) || (isPastLease(trip) && back === end)
  if (!isInOrder) return ['回场时间要大于结束时间', '回场时间']
  for (const { field, label, name } of feesOf(trip, car)) {
    if (!isNumber(entry[field]) || entry[field] < '0') return [`请输入正确${name}`, label]
    if (!isAmount(entry[field])) return [`${name}请输入整数部位7位，小数部位最多两位的数字`, label]
  }
}

/** Allows five minutes, because the clocks of phones and servers differ. */
export const isFuture = (time: string) => dayjs(time).isAfter(dayjs().add(5, 'minute'))
