import dayjs from 'dayjs'
import type { Fault } from '@/kit/asking/faults'
import type { RangeRule } from '@/kit/asking/timeRules'

export const badFee = (text: string, label: string): Fault | false =>
  !(Number(text) > 0) && ['请填写正确的费用！', label]

export const badBills = (text: string): Fault | false =>
  !(Number(text) > 0) && ['请填写正确的票据张数！', '票据张数']

/** Checks the number of an insurance policy. Used as the prop `fault` of a field. */
export const checkbizid = (text: string) => (/\W/.test(text) ? '请输入正确单号' : undefined)

/** Returns an error for a time in the future. `about` is the name of the time in the message. */
export const futureFault = (time: string, about = '费用产生') =>
  dayjs(time).isAfter() && `${about}时间不可大于当前时间`

/** Checks that the end is after the start. `lateStart` is the error if the user has just picked the start. */
const misfit = (lateStart: string, from: string, to: string, picked: string) => {
  if (picked === 'from') return Boolean(to) && to <= from && lateStart
  return from ? to <= from && '结束时间不能小于等于开始时间！' : '开始时间不能为空！'
}

/** Rule for the period of an insurance, a repair or an inspection. It clears an invalid time. */
export const termRule =
  (lateStart: string): RangeRule =>
  (...times) => {
    const emptied = misfit(lateStart, ...times)
    return emptied && { emptied }
  }

/** Rule for a stay in a car park, which has to be in the past. */
export const stay: RangeRule = (from, to, picked) =>
  futureFault(picked === 'from' ? from : to) || misfit('开始时间不能大于结束时间！', from, to, picked)

/** Rule for a drive on a toll road. It has to be in the past, and may start and end in the same minute. */
export const passage: RangeRule = (from, to, picked) =>
  picked === 'from'
    ? futureFault(from, '入口') || (Boolean(to) && from > to && '入口时间不能大于出口时间！')
    : futureFault(to, '出口') || (to < from && '出口时间不能小于入口时间！')
