/*
 * Tests the arithmetic and checks of a policy form, without a server. `policyWith` starts from an
 * empty policy, so each case states only the values that matter to it.
 */
import { expect, test } from 'vitest'
import type { Insurance } from '../records'
import { asSent, countall, type Policy, policyFault, policyOf } from './policy'

/**
 * Fills the commercial premiums in order and leaves the rest at "0". There are only as many places
 * as `commercialItems`.
 */
function policyWith(amounts: string[], more: Partial<Policy> = {}) {
  const policy = policyOf({ carinsuranceid: 'BX1' } as Insurance, {})
  amounts.forEach((amount, index) => (policy.premiums[index].amount = amount))
  return Object.assign(policy, { insuranceSyNo: 'S1' }, more)
}

// Eleven times 9999999999.99 is 109999999999.89, and 0.11 more gives exactly 110000000000. With
// two bad amounts the first is reported, and the total keeps its initial "0".
test.each([
  [['0.1', '0.2'], '', '0.3', undefined],
  [['1234.50', ''], '950', '2184.5', undefined],
  [Array(11).fill('9999999999.99'), '0.11', '110000000000', undefined],
  [['-5', '1.234'], '950', '0', '不可输入负数'],
  [['5', '1.234'], '950', '0', '小数点后最多2位'],
  [['12345678901'], '950', '0', '只可输入最多10位数'],
])(
  'the total of the commercial premiums %j and the compulsory premium %j is %s (error: %s)',
  (amounts, jqFee, total, fault) => {
    const policy = policyWith(amounts, { jqFee })
    expect([countall(policy)?.[0], policy.total]).toEqual([fault, total])
  },
)

// Unlike `countall`, this check reports the last bad amount. 10 + 20.01 + 950 is 980.01, so a
// total of 980 counts as outdated.
test.each([
  [[], { jqFee: 0 }, '请输入正确数值'],
  [['1.234', '12345678901'], {}, '只可输入最多10位数'],
  [['10', '20.01'], { total: '980' }, '请先进行一键计算'],
  [['20', '10'], { total: '980' }, undefined],
  [['0.01'], { total: '950.01', insuranceSyNo: '' }, '请输入商业险单号'],
  [[], { total: '950', insuranceSyNo: '' }, undefined],
])(
  'the error for an insurance policy with the commercial premiums %j and the values %j is %s',
  (amounts, more, fault) => {
    expect(policyFault(policyWith(amounts, { jqFee: '950', ...more }))?.[0]).toBe(fault)
  },
)

test('an insurance premium is sent as stored if the user has not changed it, and as 0 if the user has cleared it', () => {
  const stored = (insuranceType: string, isNoDeductible: string) => ({
    costId: 1,
    insuranceType,
    insuranceMoney: 12.5,
    isNoDeductible,
  })
  const policy = policyOf(
    {} as Insurance,
    { insuranceEndTime: '2027-03-04' },
    { jqFee: 950, syFees: [stored('玻璃险', '1'), stored('车损险', '0')] },
  )
  // 12.5 + 12.5 + 950 = 975.
  expect(policy.total).toBe('975')
  policy.premiums[1].amount = ''
  // Turns the cleared amount into 0; `asSent` alone would pass on the empty string.
  countall(policy)
  expect(asSent(policy).insuranceEndTime).toBe('2027-03-04 00:00:00')
  expect(asSent(policy).insuranceCostItems).toEqual([
    { costType: '玻璃险', isDeductible: '1', price: 12.5 },
    { costType: '车损险', isDeductible: '0', price: 0 },
    { costType: '交强险', isDeductible: 0, price: 950 },
  ])
})
