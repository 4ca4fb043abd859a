import dayjs from 'dayjs'
import type { Fault } from '@/kit/asking/faults'
import type { RangeRule } from '@/kit/asking/timeRules'

export const badFee = (text: string, label: string): Fault | false =>
  !(Number(text) > 0) && ['请填写正确的费用！', label]

export const badBills = (text: string): Fault | false =>
  !(Number(text) > 0) && ['请填写正确的票据张数！', '票据张数']

/** The `fault` of a policy's number. */
export const checkbizid = (text: string) => (/\W/.test(text) ? '请输入正确单号' : undefined)

/** Refuses a time that is still to come; `about` names it. */
export const notToCome = (time: string, about = '费用产生') =>
  dayjs(time).isAfter() && `${about}时间不可大于当前时间`

/** The end needs a start and lies after it. */
const misfit = (lateStart: string, from: string, to: string, picked: string) => {
  if (picked === 'from') return Boolean(to) && to <= from && lateStart
  return from ? to <= from && '结束时间不能小于等于开始时间！' : '开始时间不能为空！'
}

/** A cover, a repair, a validity: a time that does not fit closes its picker and is emptied. */
export const term =
  (lateStart: string): RangeRule =>
  (...times) => {
    const emptied = misfit(lateStart, ...times)
    return emptied && { emptied }
  }

/** A stay in a car park, which is over. */
export const stay: RangeRule = (from, to, picked) =>
  notToCome(picked === 'from' ? from : to) || misfit('开始时间不能大于结束时间！', from, to, picked)

/** A passage of a toll road, which is over and may take less than a minute. */
export const passage: RangeRule = (from, to, picked) =>
  picked === 'from'
    ? notToCome(from, '入口') || (Boolean(to) && from > to && '入口时间不能大于出口时间！')
    : notToCome(to, '出口') || (to < from && '出口时间不能小于入口时间！')
