import type { Fault } from '@/kit/asking/faults'
import { formatTime } from '@/kit/asking/period'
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
  /** True if 不计免赔 (no deductible) is ticked. */
  isWaived: boolean
}

/** A policy in the form. Its amounts are strings from the user or unchanged values from the server. */
export interface Policy extends Omit<SentPolicy, 'insuranceCostItems'> {
  jqFee: Code
  premiums: Premium[]
  /** Last computed total. It stays the same when an amount changes. */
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
    insuranceStartTime: (view && row.insuranceStartTime) || formatTime(record.insurancestime),
    insuranceEndTime: (view && row.insuranceEndTime) || formatTime(record.insuranceetime),
    insuranceMemo: row.insuranceMemo ?? '',
    insuranceJqNo: record.insuranceoddnum ?? '',
    insuranceSyNo: record.insurancesynum ?? '',
    ...amounts,
    total: totalOf(amounts),
  }
}

const totalOf = ({ jqFee, premiums }: Pick<Policy, 'jqFee' | 'premiums'>) =>
  plain(sum([jqFee, ...premiums.map(({ amount }) => amount)]))

/** Creates a check for amounts from its messages, which differ between typing and computing the total. */
const malformed = (negative: string, tooFine: string, tooLong: string) => (amount: Code) => {
  const [whole, part = ''] = String(amount).split('.')
  if (String(amount).includes('-')) return negative
  if (part.length > 2) return tooFine
  if (whole.length > 10) return tooLong
}

export const checklistmoney = malformed('请输入正确数值', '小数点后最多两位', '最多10位数')
const unfitForTotal = malformed('不可输入负数', '小数点后最多2位', '只可输入最多10位数')

/** Returns the faults of the premiums. Replaces empty amounts by 0. */
const unfitPremiums = ({ premiums }: Policy) =>
  premiums.flatMap((premium): Fault[] => {
    premium.amount ||= 0
    const text = unfitForTotal(premium.amount)
    return text ? [[text, premium.name]] : []
  })

/** Computes the total, or returns the first fault. */
export function countall(policy: Policy): Fault | undefined {
  const [fault] = unfitPremiums(policy)
  if (!fault) policy.total = totalOf(policy)
  return fault
}

/** Returns why a policy can't be sent. Clears an invalid compulsory premium. */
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

/** Formats the dates, because unchanged ones still have the format of the list row. */
export const asSent = (policy: Policy): SentPolicy => ({
  carInsuranceId: policy.carInsuranceId,
  residualValue: policy.residualValue,
  insuranceStartTime: formatTime(policy.insuranceStartTime),
  insuranceEndTime: formatTime(policy.insuranceEndTime),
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
