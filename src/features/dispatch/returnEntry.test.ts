import { expect, test } from 'vitest'
import { noEntry, returnFault } from './returnEntry'

const good = {
  ...noEntry,
  startusetime: '2026-03-18 08:00:00',
  endusetime: '2026-03-18 17:00:00',
  returndate: '2026-03-18 17:30:00',
}
const amountRule = '请输入整数部位7位，小数部位最多两位的数字'

test.each<[what: string, changes: Partial<typeof good>, fault: string | undefined]>([
  ['zeros for mileage and fees', {}, undefined],
  ['no end comes first', { endusetime: '', returndate: '', etccharge: 'x' }, '请选择结束时间'],
  ['no return', { returndate: '' }, '请选择回场时间'],
  ['an end at the start', { endusetime: good.startusetime }, '结束时间要大于开始时间'],
  ['a car that never set out', { startusetime: '' }, '结束时间要大于开始时间'],
  ['a return before the start', { returndate: '2026-03-18 07:00:00' }, '回场时间要大于开始时间'],
  [
    'the mileage before the order of end and return',
    { returndate: good.endusetime, totalmileage: '' },
    '请输入正确服务里程',
  ],
  ['a return at the end', { returndate: good.endusetime }, '回场时间要大于结束时间'],
  ['a negative mileage', { totalmileage: '-1' }, '请输入正确服务里程'],
  ['a long mileage', { totalmileage: '123456789.123' }, undefined],
  ['seven digits and two behind the point', { etccharge: '1234567.89' }, undefined],
  ['eight digits', { etccharge: '12345678' }, `过路(桥)费${amountRule}`],
  ['three digits behind the point', { parkingcharge: '1.234' }, `停车费${amountRule}`],
  ['a point at the end', { oilcharge: '5.' }, `燃油/充电费${amountRule}`],
  ['a point at the start', { othercharge: '.5' }, '请输入正确其他费用'],
  ['a negative fee', { etccharge: '-5' }, '请输入正确过路(桥)费'],
  ['an empty fee', { parkingcharge: '' }, '请输入正确停车费'],
  ['no number', { oilcharge: '1.2.3' }, '请输入正确燃油/充电费'],
])('%s', (_, changes, fault) => {
  expect(returnFault({ ...good, ...changes })?.[0]).toBe(fault)
})
