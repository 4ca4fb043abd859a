/*
 * Pins the exact message, or `undefined`, that each check gives for valid, invalid and boundary
 * input. Each table row is one case, passed straight to the check, so no form or server is
 * involved. The wording is compared literally, so changing a message in the checks means changing
 * it here too.
 */
import { describe, expect, test } from 'vitest'
import { carTypesFault, headcountFault, timeFault } from './formChecks'

// "10000" matches the digit pattern and fails only on its length of five, while "012" already
// fails the pattern because the first digit must be 1 to 9.
test.each([
  ['12', undefined],
  ['9999', undefined],
  ['10000', '请输入9999以内的数！'],
  ['0', '请输入正整数！'],
  ['012', '请输入正整数！'],
  ['1.5', '请输入正整数！'],
  ['', '请输入正整数！'],
])('the error for a headcount of "%s" is %s', (text, fault) => expect(headcountFault(text)).toBe(fault))

describe('the times of a trip', () => {
  const early = '2030-01-01 08:00:00'
  const late = '2030-01-01 10:30:00'
  // Only this date is ever compared with the real clock, in the row with `refusesPast`.
  const past = '2020-01-01 08:00:00'
  const times = (preusetime: string, prereturntime: string) => ({ preusetime, prereturntime })
  const usual = { backWord: '回场时间' }

  // Equal times are an error whichever field was picked, because the default rule is `back <=
  // departure`.
  test.each([
    ['preusetime', times(early, ''), usual, undefined],
    ['preusetime', times(early, late), usual, undefined],
    ['preusetime', times(late, late), usual, '出发时间不能大于回场时间！'],
    ['preusetime', times(past, late), usual, undefined],
    ['preusetime', times(past, late), { ...usual, refusesPast: true }, '出发时间不能小于当前时间！'],
    ['prereturntime', times('', late), usual, '出发时间不能为空！'],
    ['prereturntime', times(early, late), usual, undefined],
    ['prereturntime', times(late, late), usual, '回场时间不能小于出发时间！'],
    ['prereturntime', times(late, early), { backWord: '预计回场时间' }, '预计回场时间不能小于出发时间！'],
  ] as const)('after the user picks %s, the error for %o is $3', (picked, trip, rules, fault) =>
    expect(timeFault(picked, trip, rules)).toBe(fault),
  )
})

// "02" counts as 2, since leading zeros are allowed here. The last element of a row's fault is its
// zero-based index.
test.each([
  [[], ['请选择车型', '车型选择']],
  [[['1', '2']], undefined],
  [[['1', '02']], undefined],
  [[['', '2']], ['请填写完整车型信息', '车辆类型', 0]],
  [
    [
      ['1', '2'],
      ['1', ''],
    ],
    ['请填写完整车型信息', '车辆台数', 1],
  ],
  [[['1', '0']], ['请填写完整车型信息', '车辆台数', 0]],
  [[['1', '1.5']], ['请填写完整车型信息', '车辆台数', 0]],
])('the error for the vehicle types and numbers %j is %j', (rows, fault) => {
  const given = rows.map(([carmodel = '', carNumber = '']) => ({ carmodel, carModelName: '', carNumber }))
  expect(carTypesFault(given)).toEqual(fault)
})
