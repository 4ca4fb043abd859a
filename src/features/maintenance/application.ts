/*
 * Turns the codes and fields of a maintenance request into display texts, and checks the mileage
 * and the repair period.
 */
import type { RangeRule } from '@/kit/asking/timeRules'
import type { Choice } from '@/kit/reading/dictionary'
import { type Maintenance, maintenanceStatus, maintenanceStatusNames } from './records'

/**
 * The order of the codes is the order of the choices. The empty value stands for all statuses.
 */
export const maintenanceStatuses: Choice[] = [
  { text: '全部', value: '' },
  ...[0, 3, 4, 5, 1, 9].map((code) => ({ text: maintenanceStatusNames[code], value: String(code) })),
]

export function approvalResult(code: number) {
  if (code === maintenanceStatus.filed) return '未审批'
  if (code === maintenanceStatus.returned) return '驳回'
  // Any other known status counts as approved; an unknown code gives an empty text.
  return maintenanceStatusNames[code] ? '通过' : ''
}

export const maintenanceKind = ({ ordertype }: Pick<Maintenance, 'ordertype'>) =>
  Number(ordertype) === 1 ? '维修' : '保养'

export const repairDays = ({ repairbegin, repairend }: Pick<Maintenance, 'repairbegin' | 'repairend'>) =>
  `${repairbegin ?? ''}-\n${repairend ?? ''}`

/**
 * Rejects an empty text, "0", leading zeros as in "012", and decimals.
 */
export const mileageFault = (text: string) =>
  /^[1-9]\d*$/.test(text) ? undefined : '仪表盘里程请输入正整数！'

/** The repair must end after its start. */
export const repairPeriod: RangeRule = (from, to, picked) => {
  if (!from) return { emptied: '开始时间不能为空！' }
  // Equal times fail too. A missing end is accepted.
  if (!to || to > from) return undefined
  return { emptied: picked === 'from' ? '开始时间不能大于结束时间！' : '结束时间不能小于开始时间！' }
}
