/*
 * Pins down the text that `encode` builds from the assignment rows: which rows it contains, how
 * they are separated and which value comes first.
 */
import { expect, test } from 'vitest'
import { emptyRow, encode } from './assignment'

/**
 * Has neither plate nor driver name, so it counts as incomplete until a test adds both.
 */
const row = { ...emptyRow, carModel: '3', carSendId: 'PC7', carid: '11', driverId: '21' }

test.each([
  [
    'only rows with both a car and a driver are sent',
    [row, { ...row, carno: '赣A1' }, { ...row, carno: '赣A2', driverName: '李强' }],
    'PC7,11,赣A2,21,李强',
  ],
  [
    'several cars are separated by semicolons, with none after the last car',
    [
      { ...row, carno: '赣A1', driverName: '王刚' },
      { ...row, carno: '赣A2', driverName: '李强' },
    ],
    'PC7,11,赣A1,21,王刚;PC7,11,赣A2,21,李强',
  ],
  [
    'commas and semicolons in a name are replaced, because they separate the fields',
    [{ ...row, carno: '赣A1', driverName: '王,刚;' }],
    'PC7,11,赣A1,21,王，刚；',
  ],
  ['without a complete row, the list of cars is empty', [row], ''],
])('%s', (_, rows, cars) => {
  // With `carSendId` as first field, the `carModel` "3" appears in no result.
  expect(encode(rows, 'carSendId')).toBe(cars)
})

test('a car in a row added by the user is sent with the vehicle type as first value, even if the type is empty', () => {
  const complete = { ...row, carno: '赣A1', driverName: '王刚' }
  // The second car starts with a bare comma, which keeps the place of the empty type, so the other
  // four fields don't shift.
  expect(encode([complete, { ...complete, carModel: '' }], 'carModel')).toBe(
    '3,11,赣A1,21,王刚;,11,赣A1,21,王刚',
  )
})
