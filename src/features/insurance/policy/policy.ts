import type { Fault } from '@/kit/asking/faults'
import { toTheSecond } from '@/kit/asking/period'
import type { RangeRule } from '@/kit/asking/timeRules'
import { cents, checkmoney, plain, sum } from '@/kit/money'
import type { Code } from '@/outside/backend'
import {
  commercialItems,
  compulsoryItem,
  type Insurance,
  type InsuranceRow,
  type PremiumView,
  type SentPolicy,
} from '../records'

export interface Premium {
  name: string
  amount: Code
  /** 不计免赔 */
  isWaived: boolean
}

/** Amounts are held as they were typed or have arrived, and are sent so. */
export interface Policy extends Omit<SentPolicy, 'insuranceCostItems'> {
  jqFee: Code
  premiums: Premium[]
  /** As last computed; it does not follow the amounts. */
  total: string
}

export function policyOf(
  record: Insurance,
  row: Partial<InsuranceRow>,
  view?: Partial<PremiumView> | null,
): Policy {
  const items = view?.syFees ?? []
  const premiums = items.map(({ insuranceType, insuranceMoney, isNoDeductible }) => ({
    name: insuranceType,
    amount: insuranceMoney || 0,
    isWaived: String(isNoDeductible) !== '0',
  }))
  const amounts = {
    jqFee: view?.jqFee ?? 0,
    premiums: items.length
      ? premiums
      : commercialItems.map((name) => ({ name, amount: '0', isWaived: false })),
  }
  return {
    carInsuranceId: record.carinsuranceid,
    residualValue: record.residualvalue || 0,
    insuranceStartTime: (view && row.insuranceStartTime) || toTheSecond(record.insurancestime),
    insuranceEndTime: (view && row.insuranceEndTime) || toTheSecond(record.insuranceetime),
    insuranceMemo: row.insuranceMemo ?? '',
    insuranceJqNo: record.insuranceoddnum ?? '',
    insuranceSyNo: record.insurancesynum ?? '',
    ...amounts,
    total: totalOf(amounts),
  }
}

const totalOf = ({ jqFee, premiums }: Pick<Policy, 'jqFee' | 'premiums'>) =>
  plain(sum([jqFee, ...premiums.map(({ amount }) => amount)]))

/** The three ways in which an amount can be malformed are worded differently while typing and afterwards. */
const malformed = (negative: string, tooFine: string, tooLong: string) => (amount: Code) => {
  const [whole, part = ''] = String(amount).split('.')
  if (String(amount).includes('-')) return negative
  if (part.length > 2) return tooFine
  if (whole.length > 10) return tooLong
}

export const checklistmoney = malformed('请输入正确数值', '小数点后最多两位', '最多10位数')
const unfitForTotal = malformed('不可输入负数', '小数点后最多2位', '只可输入最多10位数')

/** Empty amounts become 0 on the way. */
const unfitPremiums = ({ premiums }: Policy) =>
  premiums.flatMap((premium): Fault[] => {
    premium.amount ||= 0
    const text = unfitForTotal(premium.amount)
    return text ? [[text, premium.name]] : []
  })

/** Computes the total, or tells what is in its way. */
export function countall(policy: Policy): Fault | undefined {
  const [fault] = unfitPremiums(policy)
  if (!fault) policy.total = totalOf(policy)
  return fault
}

/** Why a filled policy cannot be sent. A compulsory premium that is refused is emptied. */
export function policyFault(policy: Policy): Fault | undefined {
  const badFee = checkmoney(String(policy.jqFee))
  if (badFee) {
    policy.jqFee = ''
    return [badFee, '保单价格']
  }
  const unfit = unfitPremiums(policy).at(-1)
  if (unfit) return unfit
  if (totalOf(policy) !== policy.total) return ['请先进行一键计算', '合计']
  const isCommercial = policy.premiums.some(({ amount }) => cents(amount) > 0)
  if (isCommercial && !policy.insuranceSyNo) return ['请输入商业险单号', '保险单号', 1]
}

export const coverInOrder: RangeRule = (from, to) =>
  Boolean(from && to) && from >= to && { emptied: '开始时间不能大于结束时间！', staysOpen: true }

/** A time that was not picked anew is still in the words of its row. */
export const asSent = (policy: Policy): SentPolicy => ({
  carInsuranceId: policy.carInsuranceId,
  residualValue: policy.residualValue,
  insuranceStartTime: toTheSecond(policy.insuranceStartTime),
  insuranceEndTime: toTheSecond(policy.insuranceEndTime),
  insuranceMemo: policy.insuranceMemo,
  insuranceJqNo: policy.insuranceJqNo,
  insuranceSyNo: policy.insuranceSyNo,
  insuranceCostItems: [
    ...policy.premiums.map(({ name, amount, isWaived }) => ({
      costType: name,
      isDeductible: isWaived ? '1' : '0',
      price: amount,
    })),
    { costType: compulsoryItem, isDeductible: 0, price: policy.jqFee },
  ],
})
