import dayjs from 'dayjs'
import type { SentCar } from '@/features/vehicle-use/trip'
import type { Fault } from '@/kit/faults'
import { publicFun } from '@/kit/publicFun'

/** What is entered when a car is back. Numbers stay texts, as they were typed. */
export interface ReturnEntry {
  startusetime: string
  endusetime: string
  returndate: string
  totalmileage: string
  etccharge: string
  parkingcharge: string
  oilcharge: string
  othercharge: string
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
}

export const fees = [
  { field: 'etccharge', label: '过路(桥)费(元)：', name: '过路(桥)费' },
  { field: 'parkingcharge', label: '停车费(元)：', name: '停车费' },
  { field: 'oilcharge', label: '燃油/充电费(元)', name: '燃油/充电费' },
  { field: 'othercharge', label: '其他费用(元)：', name: '其他费用' },
] as const

const isNumber = (text: string) => text !== '' && !Number.isNaN(Number(text))
/** At most seven characters, and two behind the point. */
const isAmount = (text: string) => /^[^.]{1,7}(\.[^.]{1,2})?$/.test(text)

/** The first thing that keeps an entry from being sent. */
export function faultIn(entry: ReturnEntry): Fault | undefined {
  const { startusetime: start, endusetime: end, returndate: back, totalmileage: mileage } = entry
  if (!end) return ['请选择结束时间', '结束时间']
  if (!back) return ['请选择回场时间', '回场时间']
  if (!publicFun.compareDate(end, start)) return ['结束时间要大于开始时间', '结束时间']
  if (!publicFun.compareDate(back, start)) return ['回场时间要大于开始时间', '回场时间']
  if (!isNumber(mileage) || Number(mileage) < 0) return ['请输入正确服务里程', '服务里程(KM)']
  if (!publicFun.compareDate(back, end)) return ['回场时间要大于结束时间', '回场时间']
  for (const { field, label, name } of fees) {
    if (!isNumber(entry[field]) || entry[field] < '0') return [`请输入正确${name}`, label]
    if (!isAmount(entry[field])) return [`${name}请输入整数部位7位，小数部位最多两位的数字`, label]
  }
}

/** The clocks of phones and servers differ by a few minutes. */
export const isFuture = (time: string) => dayjs(time).isAfter(dayjs().add(5, 'minute'))

/** A colleague may have recorded the same return, with other figures. */
export const isRecordedIn = (car: SentCar, entry: ReturnEntry) =>
  car.returndate?.slice(0, 16) === entry.returndate.slice(0, 16) &&
  ['totalmileage' as const, ...fees.map(({ field }) => field)].every(
    (field) => Number(car[field] ?? 0) === Number(entry[field]),
  )
