import { expect, test } from 'vitest'
import { newCar, newPelPass, pelPassFault, plateFault } from './form'

test.each([
  ['赣A12345', true],
  ['赣AD12345', true],
  ['使A1234警', true],
  ['赣a12345', false],
  ['赣A1234', false],
  ['赣A123456789', false],
  ['', false],
])('the plate %s is taken: %s', (text, isTaken) => expect(!plateFault(text)).toBe(isTaken))

const car = { ...newCar(), CARNO: '赣A12345' }
test.each([
  ['nothing', {}, [car], undefined],
  ['no vehicle', {}, [], '车辆信息'],
  ['the plate of the second vehicle', {}, [car, { ...car, CARNO: '赣A' }], '车牌号：'],
  ['a comma in an owner', {}, [{ ...car, CAROWNER: '甲，乙' }], '车辆所有人：'],
  ['a point in the postcode', { POSTCODE: '330.006' }, [car], '邮编:'],
  ['a full stop in the reason', { APPLYREASON: '进出机关大院。' }, [car], '申请事由：'],
  ['signs that are no trouble', { FAX: '(0791)', APPLYREASON: '2-3 月_备用' }, [car], undefined],
])('finds fault with %s', (_, entries, cars, field) =>
  expect(pelPassFault({ ...newPelPass().head, ...entries }, cars)?.[1]).toBe(field),
)
