import type { Line } from '@/kit/lines'
import { boundsOf, type Period } from '@/kit/period'
import { bothGiven, inOrder, within } from '@/kit/timeRules'
import type { OutingsQuery, Usage } from './api'

/** The days of a usage report. */
export const upToNinetyDays = bothGiven(
  within(90, '时间跨度不可大于90天！', inOrder('结束时间不能小于开始时间！')),
)

/** The figures of a row; each may lead to what it is made of. */
export const usageLines = (
  row: Usage,
  open: Partial<Record<'outings' | 'alarms' | 'costs', () => unknown>> = {},
): Line[] => [
  ['有单数', row.useCarCount, { tap: open.outings }],
  ['无单数', row.noapplysendcount, { tap: open.alarms }],
  ['用车总人次', row.userNum, { tap: open.outings }],
  ['服务总时长（小时）', row.serviceTotalTime, { tap: open.outings }],
  ['服务总里程(KM)', row.serviceTotalMile, { tap: open.outings }],
  ['运行总费用（元）', row.serviceTotalAmount, { tap: open.costs }],
]

/** The outings behind a row. */
export function outingsOf({ unitId: DeptId }: Usage, period: Period): OutingsQuery {
  const { startTime: BeginTime, endTime: EndTime } = boundsOf(period)
  return { DeptId, DepartmentId: '', BeginTime, EndTime, OrderId: '', IsPatchOrder: '' }
}
