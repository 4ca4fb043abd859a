/*
 * Checks `returnFault` with a table in which each row changes a valid form and names the message
 * expected first. `trip` and `car` are omitted, so just the four ordinary fees are checked and the
 * exception for past leases doesn't apply.
 */
import { expect, test } from 'vitest'
import { noEntry, returnFault } from './returnEntry'

/**
 * Passes all checks as it stands, so an expected message comes from the changes of its row alone.
 */
const good = {
  ...noEntry,
  startusetime: '2026-03-18 08:00:00',
  endusetime: '2026-03-18 17:00:00',
  returndate: '2026-03-18 17:30:00',
}
const amountRule = '请输入整数部位7位，小数部位最多两位的数字'

// Rows with two errors pin the order of the checks, such as a faulty mileage before a return time
// equal to the end time. '.5' gets the general message because it sorts before '0' as text, while
// '5.' converts to 5 but fails the digit pattern.
test.each<[what: string, changes: Partial<typeof good>, fault: string | undefined]>([
  ['zeros for mileage and fees', {}, undefined],
  [
    'no end time, no return time and an invalid fee',
    { endusetime: '', returndate: '', etccharge: 'x' },
    '请选择结束时间',
  ],
  ['no return time', { returndate: '' }, '请选择回场时间'],
  ['an end time equal to the start time', { endusetime: good.startusetime }, '结束时间要大于开始时间'],
  ['no start time', { startusetime: '' }, '结束时间要大于开始时间'],
  ['a return time before the start time', { returndate: '2026-03-18 07:00:00' }, '回场时间要大于开始时间'],
  [
    'an empty mileage and a return time equal to the end time',
    { returndate: good.endusetime, totalmileage: '' },
    '请输入正确服务里程',
  ],
  ['a return time equal to the end time', { returndate: good.endusetime }, '回场时间要大于结束时间'],
  ['a negative mileage', { totalmileage: '-1' }, '请输入正确服务里程'],
  ['a mileage of many digits', { totalmileage: '123456789.123' }, undefined],
  ['a fee of seven digits and two decimals', { etccharge: '1234567.89' }, undefined],
  ['a fee of eight digits', { etccharge: '12345678' }, `过路(桥)费${amountRule}`],
  ['a fee with three decimals', { parkingcharge: '1.234' }, `停车费${amountRule}`],
  ['a fee that ends with a decimal point', { oilcharge: '5.' }, `燃油/充电费${amountRule}`],
  ['a fee that starts with a decimal point', { othercharge: '.5' }, '请输入正确其他费用'],
  ['a negative fee', { etccharge: '-5' }, '请输入正确过路(桥)费'],
  ['an empty fee', { parkingcharge: '' }, '请输入正确停车费'],
  ['a fee that is not a number', { oilcharge: '1.2.3' }, '请输入正确燃油/充电费'],
])('the first error in a return form with %s is $2', (_, changes, fault) => {
  expect(returnFault({ ...good, ...changes })?.[0]).toBe(fault)
})
