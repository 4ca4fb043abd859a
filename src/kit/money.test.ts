import { expect, test } from 'vitest'
import { cents, checkmoney, product, sum, yuan } from './money'

test.each([
  ['1.005', '1.01'],
  [1.005, '1.01'],
  ['12.344', '12.34'],
  ['-0.005', '-0.01'],
  ['.5', '0.50'],
  ['7.', '7.00'],
  ['9999999999.99', '9999999999.99'],
  [1e-7, '0.00'],
  ['', '0.00'],
  ['十元', '0.00'],
])('%j is %s yuan', (amount, text) => expect(yuan(cents(amount))).toBe(text))

test('sums and products are exact', () => {
  expect(sum(['0.1', 0.2, '', undefined])).toBe('0.30')
  expect(product('1.15', '0.1')).toBe('0.12')
  expect(product('0.335', 3)).toBe('1.01')
})

test.each([
  ['', undefined],
  ['1234567890.12', undefined],
  ['0', '请输入正确数值'],
  ['-5', '请输入正确数值'],
  ['.', '请输入正确数值'],
  ['0.005', '小数点后最多两位'],
  ['12345678901', '最多10位数'],
])('a field with %j: %s', (text, fault) => expect(checkmoney(text)).toBe(fault))
