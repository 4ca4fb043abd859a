/*
 * Checks the form for a new request and returns a single fault with its message and field label,
 * plus the row for a vehicle type.
 */
import type { Fault } from '@/kit/asking/faults'
import type { AskedType, Filing } from './records'

/**
 * Accepts "1" to "99", but not "0", "07" or "100".
 */
export const carCountFault = (text: string) =>
  /^[1-9]\d?$/.test(text) ? undefined : '请输入小于等于两位的正整数！'

/**
 * The order decides which empty field is reported first.
 */
const needed = [
  ['applyManPhone', '请填写发起人电话！', '发起人联系电话'],
  ['onsiteMan', '请填写现场联系人！', '现场联系人'],
  ['onsitePhone', '请填写现场联系人电话！', '现场联系人电话'],
  ['startDate', '请填写出车时间！', '出车时间'],
  ['fromPlace', '请填写出发地点！', '出发地点'],
  ['toPlace', '请填写目的地！', '目的地'],
  ['applyReason', '请填写申请事由！', '申请事由'],
] as const

/** Returns the error of the first empty field, otherwise that of the last invalid vehicle type. */
export function formFault(form: Omit<Filing, 'carTypeList'>, types: AskedType[]): Fault | undefined {
  const [, text, label] = needed.find(([field]) => !form[field].trim()) ?? []
  return text ? [text, label] : types.map(typeFault).findLast(Boolean)
}

function typeFault({ carType, carNum, groupList }: AskedType, row: number): Fault | undefined {
  if (!carType.trim()) return ['请填写车型！', '车型', row]
  if (!carNum) return ['请填写数量！', '数量', row]
  if (!groupList.length) return ['请选择派车单位！', '选择派车单位', row]
  // The shares must add up to the requested number: 2 and 1 fit a `carNum` of "3", while 2 alone
  // is a fault.
  const chosen = groupList.reduce((all, share) => all + share.carNum, 0)
  return chosen === Number(carNum) ? undefined : ['已选车辆数和所需车辆数不一致！', '数量', row]
}
