/*
 * Tests the checks of the two lease request forms and the time helpers they share. The first two
 * tables fix which message comes first when rows are incomplete, the last how a return time
 * becomes full hours and a fault.
 */
import { expect, test } from 'vitest'
import { emptyRow } from '@/features/dispatch/assignment'
import { timeFault } from '@/features/vehicle-use/formChecks'
import { fullHours, socialborrowApplyOne, socialborrowApplyTwo, timeRules } from './request'

test.each([
  ['', '请先选择车型', '请选择车型'],
  ['1,2;,0', '第2行请先选择车辆类型', '请填写完整车型信息'],
  ['1,0', '第1行请先选择车辆台数', '请填写完整车型信息'],
  ['1,', '第1行请先选择车辆台数', '请填写完整车型信息'],
  ['1,2;1,1', undefined, undefined],
])(
  'with the vehicle types "%s", the error is %s when choosing a company and %s when sending',
  (text, beforeCompany, beforeSending) => {
    // Splitting '' yields one empty string, so the filter is needed to get no rows. '1,2;,0' gives
    // a complete first row and a second without a type, hence the message for row 2.
    const rows = text
      .split(';')
      .filter(Boolean)
      .map((row) => row.split(','))
    const wanted = {
      cars: [],
      types: rows.map(([carmodel = '', carNumber = '']) => ({ carmodel, carModelName: '', carNumber })),
    }
    expect(socialborrowApplyOne.lack(wanted)?.[0]).toBe(beforeCompany)
    expect(socialborrowApplyOne.fault(wanted)?.[0]).toBe(beforeSending)
  },
)

test.each([
  [[], '请先选择车辆'],
  [[{ driverName: '刘勇' }], '第1行请先选择车辆'],
  [[{ carmodelname: '轿车' }, {}], '第1行请先选择司机'],
])('the error for a lease request with the cars %j is %s', (rows, fault) => {
  const cars = rows.map((row) => ({ ...emptyRow, ...row }))
  expect(socialborrowApplyTwo.fault({ types: [], cars })?.[0]).toBe(fault)
})

test.each([
  ['10:59', '2', undefined],
  ['08:00', '0', undefined],
  ['07:59', '0', '回场时间不能小于出发时间！'],
])('a lease from 08:00 to %s lasts %s full hours (error: %s)', (back, hours, fault) => {
  // 10:59 is 2 hours 59 minutes after departure and gives '2'. 07:59 is one minute early, which is
  // cut to '0', so only the time rule reveals it.
  const times = { preusetime: '2030-01-01 08:00:00', prereturntime: `2030-01-01 ${back}:00` }
  expect(fullHours(times)).toBe(hours)
  expect(timeFault('prereturntime', times, timeRules)).toBe(fault)
})
