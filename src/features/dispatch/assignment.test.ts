import { expect, test } from 'vitest'
import { emptyRow, encode } from './assignment'

const row = { ...emptyRow, carModel: '3', carSendId: 'PC7', carid: '11', driverId: '21' }

test.each([
  [
    'complete rows only',
    [row, { ...row, carno: '赣A1' }, { ...row, carno: '赣A2', driverName: '李强' }],
    'PC7,11,赣A2,21,李强',
  ],
  [
    'two rows, with nothing behind the last',
    [
      { ...row, carno: '赣A1', driverName: '王刚' },
      { ...row, carno: '赣A2', driverName: '李强' },
    ],
    'PC7,11,赣A1,21,王刚;PC7,11,赣A2,21,李强',
  ],
  ['separators inside a name', [{ ...row, carno: '赣A1', driverName: '王,刚;' }], 'PC7,11,赣A1,21,王，刚；'],
  ['nothing', [row], ''],
])('%s', (_, rows, cars) => {
  expect(encode(rows, 'carSendId')).toBe(cars)
})

test('cars that were added freely are sent by their type, also when it is not known', () => {
  const complete = { ...row, carno: '赣A1', driverName: '王刚' }
  expect(encode([complete, { ...complete, carModel: '' }], 'carModel')).toBe(
    '3,11,赣A1,21,王刚;,11,赣A1,21,王刚',
  )
})
