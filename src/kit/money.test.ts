/*
 * Runs tables of typed and numeric amounts through the money functions and compares the results
 * with fixed ones. The tests share no state; the expected values settle how halves, empty fields
 * and unreadable input come out.
 */
import { expect, test } from 'vitest'
import { cents, checkmoney, plain, product, smallToBig, sum, yuan } from './money'

// Halves round away from zero: "-0.005" is -5 with 3 places, so (-5 - 5) / 10 gives -1 cent.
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
])('the amount %j is formatted as %s yuan', (amount, text) => expect(yuan(cents(amount))).toBe(text))

// Rounding 0.335 to 0.34 before multiplying would give 1.02; 335 * 3 = 1005 with 3 places gives
// 101 cents.
test('sums and products of amounts have no rounding errors', () => {
  expect(sum(['0.1', 0.2, '', undefined])).toBe('0.30')
  expect(product('1.15', '0.1')).toBe('0.12')
  expect(product('0.335', 3)).toBe('1.01')
  expect(sum([product('9999999999', '9999999999'), '0.01'])).toBe('99999999980000000001.01')
  expect(['12.50', 100, '', '0.004'].map(plain)).toEqual(['12.5', '100', '0', '0'])
})

test.each([
  ['', undefined],
  ['1234567890.12', undefined],
  ['0', '请输入正确数值'],
  ['-5', '请输入正确数值'],
  ['.', '请输入正确数值'],
  ['0.005', '小数点后最多两位'],
  ['12345678901', '最多10位数'],
])('the error for the amount %j is %s', (text, fault) => expect(checkmoney(text)).toBe(fault))

// 1e15 has 16 digits before the point, one more than the limit of 15.
test.each([
  [0, '零元整'],
  ['', '零元整'],
  [0.001, '零元整'],
  [0.005, '壹分'],
  [0.05, '伍分'],
  [0.5, '伍角'],
  [0.15, '壹角伍分'],
  [1, '壹元整'],
  [1.05, '壹元伍分'],
  [1.5, '壹元伍角'],
  [10, '壹拾元整'],
  [101, '壹佰零壹元整'],
  [1001, '壹仟零壹元整'],
  [10000, '壹万元整'],
  [100000, '壹拾万元整'],
  [1000001, '壹佰万零壹元整'],
  [10001000, '壹仟万零壹仟元整'],
  [100000000, '壹亿元整'],
  [100010000, '壹亿零壹万元整'],
  [100001000, '壹亿零壹仟元整'],
  [123456789.12, '壹亿贰仟叁佰肆拾伍万陆仟柒佰捌拾玖元壹角贰分'],
  [1e12, '壹兆元整'],
  [1e12 + 1e8, '壹兆零壹亿元整'],
  [1e15, '超出最大处理数字'],
])('the amount %j is written in Chinese numerals as %s', (amount, text) =>
  expect(smallToBig(amount)).toBe(text),
)
