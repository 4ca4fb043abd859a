/*
 * Checks the validation of past trips for own and leased cars, and the total of a car's fees.
 */
import { expect, test } from 'vitest'
import { emptyPastCar, emptyPastTrip, pastTripFault, pastTripKinds, totalOf } from './pastTrip'

const trip = { ...emptyPastTrip, preusetime: '2026-03-04 08:00:00' }
// Fills the empty fields with "1" so that the trip itself has no fault. `approveId` stays empty,
// because the approver is optional.
for (const name of Object.keys(trip) as (keyof typeof trip)[]) if (name !== 'approveId') trip[name] ||= '1'
/**
 * A valid car: a return at the very time of departure is allowed, and "12km" is parsed as 12.
 */
const car = {
  ...emptyPastCar,
  carid: '1',
  carModel: '1',
  driverName: '甲',
  returndate: trip.preusetime,
  serviceMileAge: '12km',
}

// "0.5" is parsed as 0 and fails. "约十" gives NaN, which is not `<= 0` and so passes for own cars,
// but is not `> 0` either and so fails for leased ones.
test.each([
  ['own', {}, undefined],
  ['own', { carModel: '', carModelStr: '轿车' }, '车型不能为空！'],
  ['own', { returndate: '2026-03-04 07:59:00' }, '回场时间不能小于出发时间'],
  ['own', { serviceMileAge: '0.5' }, '服务里程必须大于0！'],
  ['own', { serviceMileAge: '约十' }, undefined],
  ['leased', { serviceMileAge: '约十' }, '服务里程必须大于0！'],
] as const)('the error for a past trip (%s) whose second car has %o is %s', (kind, changes, text) => {
  // The first car is valid, so the fault must name row 1.
  const fault = pastTripFault(trip, [car, { ...car, ...changes }], pastTripKinds[kind])
  expect(fault && [fault[0], fault[2]]).toEqual(text && [text, 1])
})

test('the fees of a car are added up without rounding errors', () => {
  expect(totalOf({ ...car, etccharge: '0.1', parkingcharge: '0.2', mealcharge: '5.' })).toBe(5.3)
})
