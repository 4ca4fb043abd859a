import dayjs from 'dayjs'
import type { Fault } from '@/kit/asking/faults'

/** What the forms of a trip refuse, in the words that say so; nothing for what fits. */

export function headcountFault(text: string) {
  if (!/^[1-9]\d*$/.test(text)) return '请输入正整数！'
  if (text.length > 4) return '请输入9999以内的数！'
}

export interface TripTimes {
  preusetime: string
  prereturntime: string
}

export interface TimeRules {
  /** What the messages call the time of the return. */
  backWord: string
  refusesPast?: boolean
  /** Whether a return comes too early for its departure; by default also in the same minute. */
  isEarly?: (back: string, departure: string) => boolean
}

/** Looks at the time that was just picked. */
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

/** How many cars of a type are wanted. */
export interface CarTypeRow {
  carmodel: string
  carModelName: string
  carNumber: string
}

/** A count that was forgotten is noticed. */
export const newCarType = (): CarTypeRow => ({ carmodel: '', carModelName: '', carNumber: '0' })

export function carTypesFault(rows: CarTypeRow[]): Fault | undefined {
  if (!rows.length) return ['请选择车型', '车型选择']
  for (const [index, { carmodel, carNumber }] of rows.entries()) {
    const isCounted = /^0*[1-9]\d*$/.test(carNumber)
    if (!carmodel || !isCounted) return ['请填写完整车型信息', carmodel ? '车辆台数' : '车辆类型', index]
  }
}
