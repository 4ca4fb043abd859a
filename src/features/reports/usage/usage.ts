import { spanText, wholeDays } from '@/kit/asking/period'
import { bothOrNone, inOrder, requiredEndAfterStart, within } from '@/kit/asking/timeRules'
import type { Card, Line } from '@/kit/showing/lines'
import type { OutingsQuery, UnitOuting, Usage } from './api'

export const upToNinetyDays = bothOrNone(
  within(90, '时间跨度不可大于90天！', inOrder('结束时间不能小于开始时间！')),
)

/** Rule for the period in the report about drivers. It clears an invalid day. */
export const daysOfDrivers = bothOrNone((from, to, asked) =>
  asked === 'from'
    ? Boolean(to) && to < from && { emptied: '开始时间不能大于结束时间！', staysOpen: true }
    : requiredEndAfterStart('')(from, to, asked),
)

/** Returns the figures of a row. `open` contains the functions that open their details. */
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

/** Returns the query for a unit's outings from the first to the last day. */
export function outingsOf(DeptId: string, [first, last]: [string, string]): OutingsQuery {
  const { startTime: BeginTime, endTime: EndTime } = wholeDays(first, last)
  return { DeptId, DepartmentId: '', BeginTime, EndTime, OrderId: '', IsPatchOrder: '' }
}

/** Returns a period as text. Accepts days with or without a time. */
export const spanOf = (first = '', last = '') => spanText(first.slice(0, 10), last.slice(0, 10))

/** Creates the card of an outing. `plate` is the label of the plate. */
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
