/*
 * Runs the same text through all three mobile checks, so that each row shows where they agree or
 * differ.
 */
import { expect, test } from 'vitest'
import { givenMobileFault, mobileFault, strictMobileFault } from './rules'

const badMobile = '手机号格式不正确！'

// The strict pattern needs 3 to 9 as the second digit, so only it rejects 12800000000.
test.each([
  ['13800000000', undefined, undefined, undefined],
  ['12800000000', undefined, badMobile, undefined],
  ['1380000000', badMobile, badMobile, badMobile],
  ['138000000000', badMobile, badMobile, badMobile],
  ['', badMobile, badMobile, undefined],
])(
  'the error for the mobile number "%s" is %s, in the strict check %s, and in an optional field %s',
  (text, usual, strict, given) => {
    expect(mobileFault(text)).toBe(usual)
    expect(strictMobileFault(text)).toBe(strict)
    expect(givenMobileFault(text)).toBe(given)
  },
)
