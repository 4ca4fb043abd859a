/*
 * Checks which plates and pass applications the form accepts, with one table of cases for each
 * function.
 */
import { expect, test } from 'vitest'
import { newCar, newPelPass, pelPassFault, plateFault } from './form'

// `plateFault` returns undefined for a valid plate, hence the negation. Valid plates have 7 or 8
// characters, so "赣A1234" with 6 fails.
test.each([
  ['赣A12345', true],
  ['赣AD12345', true],
  ['使A1234警', true],
  ['赣a12345', false],
  ['赣A1234', false],
  ['赣A123456789', false],
  ['', false],
])('the plate "%s" is valid: %s', (text, isTaken) => expect(!plateFault(text)).toBe(isTaken))

/**
 * The other fields may stay empty, because `pelPassFault` only looks for special characters in
 * them.
 */
const car = { ...newCar(), CARNO: '赣A12345' }
// Index 1 of a fault is the label of the field.
test.each([
  ['a complete pass application has no error', {}, [car], undefined],
  ['a pass application without a vehicle has an error', {}, [], '车辆信息'],
  ['an invalid plate of the second vehicle is an error', {}, [car, { ...car, CARNO: '赣A' }], '车牌号：'],
  ['a comma in the name of an owner is an error', {}, [{ ...car, CAROWNER: '甲，乙' }], '车辆所有人：'],
  ['a full stop in the postcode is an error', { POSTCODE: '330.006' }, [car], '邮编:'],
  ['a full stop in the reason is an error', { APPLYREASON: '进出机关大院。' }, [car], '申请事由：'],
  [
    'brackets in the fax number and hyphens in the reason are allowed',
    { FAX: '(0791)', APPLYREASON: '2-3 月_备用' },
    [car],
    undefined,
  ],
])('%s', (_, entries, cars, field) =>
  expect(pelPassFault({ ...newPelPass().head, ...entries }, cars)?.[1]).toBe(field),
)
