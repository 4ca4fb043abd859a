import { spanText, wholeDays } from '@/kit/asking/period'
import { bothGiven, endFits, inOrder, within } from '@/kit/asking/timeRules'
import type { Card, Line } from '@/kit/showing/lines'
import type { OutingsQuery, UnitOuting, Usage } from './api'

/** The days of a usage report. */
export const upToNinetyDays = bothGiven(
  within(90, '时间跨度不可大于90天！', inOrder('结束时间不能小于开始时间！')),
)

/** Here a day that does not fit is emptied. */
export const daysOfDrivers = bothGiven((from, to, asked) =>
  asked === 'from'
    ? Boolean(to) && to < from && { emptied: '开始时间不能大于结束时间！', staysOpen: true }
    : endFits('')(from, to, asked),
)

/** The figures of a row; each may lead to what it is made of. */
export const usageLines = (
  row: Usage,
  open: Partial<Record<'outings' | 'orders' | 'alarms' | 'costs', () => unknown>> = {},
): Line[] => [
  ['有单数', row.useCarCount, { tap: open.orders }],
  ['无单数', row.noapplysendcount, { tap: open.alarms }],
  ['用车总人次', row.userNum, { tap: open.outings }],
  ['服务总时长（小时）', row.serviceTotalTime, { tap: open.outings }],
  ['服务总里程(KM)', row.serviceTotalMile, { tap: open.outings }],
  ['运行总费用（元）', row.serviceTotalAmount, { tap: open.costs }],
]

/** What an organisation's outings from the first to the last day are asked for with. */
export function outingsOf(DeptId: string, [first, last]: [string, string]): OutingsQuery {
  const { startTime: BeginTime, endTime: EndTime } = wholeDays(first, last)
  return { DeptId, DepartmentId: '', BeginTime, EndTime, OrderId: '', IsPatchOrder: '' }
}

/** Says which days a list of outings is of. */
export const spanOf = (first = '', last = '') => spanText(first.slice(0, 10), last.slice(0, 10))

/** An outing in a list; the two lists word the plate apart. */
export const outingCard = (row: UnitOuting, plate = '车牌号'): Card => ({
  lead: [
    ['到达地址', row.toplace],
    ['出发时间', row.startusetime],
  ],
  status: row.bizid ? '' : '无单',
  lines: [
    [plate, row.carNo],
    ['驾驶员', row.driverName],
    ['用车人', row.username],
    ['用车人数', row.userNum],
    ['用车时长', row.serviceTotalTime],
    ['用车里程', row.serviceTotalMile],
    ['使用部门', row.deptName],
    ['回场时间', row.returndate],
    ['预计回场时间', row.expectreturntime],
    ['出发地址', row.startplace],
  ],
  serial: ['订单号', row.bizid],
})
