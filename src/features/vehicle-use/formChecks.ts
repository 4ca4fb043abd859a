import dayjs from 'dayjs'
import type { Fault } from '@/kit/asking/faults'

// Checks for the forms of a trip. Each returns the error to show, or `undefined` for valid input.

export function headcountFault(text: string) {
  if (!/^[1-9]\d*$/.test(text)) return '请输入正整数！'
  if (text.length > 4) return '请输入9999以内的数！'
}

export interface TripTimes {
  preusetime: string
  prereturntime: string
}

export interface TimeRules {
  /** The name of the return time in error messages. */
  backWord: string
  refusesPast?: boolean
  /** Tells whether the return is too early. By default, it has to be later than the departure. */
  isEarly?: (back: string, departure: string) => boolean
}

/** Checks the time that the user has just picked. `picked` is the name of its field. */
export function timeFault(
  picked: keyof TripTimes,
  { preusetime, prereturntime }: TripTimes,
  { backWord, refusesPast, isEarly = (back, departure) => back <= departure }: TimeRules,
) {
  if (picked === 'prereturntime') {
    if (!preusetime) return '出发时间不能为空！'
    return isEarly(prereturntime, preusetime) ? `${backWord}不能小于出发时间！` : undefined
  }
  if (refusesPast && dayjs(preusetime).isBefore(dayjs())) return '出发时间不能小于当前时间！'
  return prereturntime && isEarly(prereturntime, preusetime) ? `出发时间不能大于${backWord}！` : undefined
}

/** A vehicle type that a trip needs, and the number of vehicles. */
export interface CarTypeRow {
  carmodel: string
  carModelName: string
  carNumber: string
}

/** Starts with the count 0, which `carTypesFault` rejects, so that users have to enter a number. */
export const newCarType = (): CarTypeRow => ({ carmodel: '', carModelName: '', carNumber: '0' })

export function carTypesFault(rows: CarTypeRow[]): Fault | undefined {
  if (!rows.length) return ['请选择车型', '车型选择']
  for (const [index, { carmodel, carNumber }] of rows.entries()) {
    const isCounted = /^0*[1-9]\d*$/.test(carNumber)
    if (!carmodel || !isCounted) return ['请填写完整车型信息', carmodel ? '车辆台数' : '车辆类型', index]
  }
}
