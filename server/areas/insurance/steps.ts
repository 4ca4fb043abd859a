/*
 * Moves an insurance application from filing through the choice of an insurer and the entry of its
 * policy to the rating. Steps that receive an id load the application through `applicationFor`,
 * which checks that the user may see it, while `report` and `designate` are handed one already
 * loaded. Refusals enforce the order: a policy needs a designated insurer, a rating needs a
 * policy, and a rating closes the policy to changes. Entering a policy also books its premiums as
 * costs.
 */
import dayjs from 'dayjs'
import type { SentPolicy, SentRating } from '../../../src/features/insurance/records.ts'
import { cents, yuan } from '../../../src/kit/money.ts'
import { recordDecision, resubmit, startApproval } from '../../core/approvals.ts'
import type { Received } from '../../core/endpoints.ts'
import { organisation, organisations, orgTypes } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { defineTable, nextKeyOfDay } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { requireVisible } from '../../core/rights.ts'
import { maySeeOrg, type User } from '../../core/users.ts'
import { enterCost, removeCost } from '../costs/costs.ts'
import { applyingUnit, vehicles } from '../fleet/vehicles.ts'
import { compulsoryItem, insuranceStatus } from './codes.ts'
import {
  type Application,
  designationNode,
  insurances,
  insuring,
  lastDecisionAt,
  type Policy,
  withCurrentStatus,
} from './insurances.ts'

/** The insurer that each user chose last. */
export const recentInsurers = defineTable<{ userId: string; insurerId: string }>('recentInsurers', 'userId')

export const applicationFor = (platform: Platform, user: User, id: unknown) =>
  withCurrentStatus(platform, requireVisible(platform, user, insurances, id))

/** Finds the insurer by name, because the form sends no id for a prefilled one. */
const insurerNamed = (platform: Platform, name?: unknown) =>
  organisations(platform)
    .by('orgType', orgTypes.insurer)
    .find(({ orgName }) => orgName === name)?.orgId

function remember(platform: Platform, { userId }: User, { insurerId }: Application) {
  // An application without an insurer leaves the user's earlier choice as it is.
  if (insurerId) recentInsurers(platform).add({ userId, insurerId })
}

export interface Filing {
  /** Id of a rejected application that is resubmitted. Its vehicle stays unless `carId` names another. */
  carInsuranceId?: string
  carId?: string
  applicantPhone?: string
  applicantMemo?: string
  insuranceCompanyName?: string
}

export function applyForInsurance(platform: Platform, user: User, form: Filing) {
  const rejected = form.carInsuranceId ? applicationFor(platform, user, form.carInsuranceId) : undefined
  const vehicle = vehicles(platform).find(form.carId)
  // The right to the unit is checked only for a vehicle that `carId` finds. An unknown id counts
  // as no choice and falls back to the rejected application's vehicle.
  if (vehicle && !maySeeOrg(platform, user)(vehicle.orgId))
    throw new Refusal(`${vehicle.carNo}不是本单位的车辆`, 403)
  const carId = vehicle?.carId ?? rejected?.carId
  if (!carId) throw new Refusal('请选择车辆')
  // Without a vehicle, `carId` can only come from the rejected application, so `rejected` is set
  // here and its unit is kept.
  const { orgId } = vehicle ? applyingUnit(platform, vehicle) : rejected!
  const sent = {
    carId,
    orgId,
    phone: String(form.applicantPhone ?? ''),
    remark: String(form.applicantMemo ?? ''),
    insurerId: insurerNamed(platform, form.insuranceCompanyName),
  }
  // A resubmission passes on only the form's data. The key, applicant and application time are set
  // for a new application alone.
  const filed = rejected
    ? resubmit(platform, user, rejected, sent)
    : startApproval(platform, user, insuring, {
        ...sent,
        id: nextKeyOfDay(platform, 'BX'),
        applicantId: user.userId,
        applyTime: platform.time(),
      })
  remember(platform, user, filed)
  return filed
}

/** Writes the last decision at `node` to the record. */
export function report(platform: Platform, user: User, application: Application, node: string, changes = {}) {
  // Needs an earlier decision at `node`, because its task id ties the record to that decision.
  // Without one, nothing is written.
  const decision = lastDecisionAt(platform, application, node)
  if (!decision) throw new Refusal('请先处理该任务', 409)
  return recordDecision(platform, user, application, changes, decision.taskId)
}

export function designate(platform: Platform, user: User, application: Application, name?: unknown) {
  const insurerId = insurerNamed(platform, name)
  if (!insurerId) throw new Refusal('请选择保险公司')
  // The insurer is remembered only after `report` has succeeded, and is read from the application
  // that it returns.
  remember(platform, user, report(platform, user, application, designationNode, { insurerId }))
}

function centsIn(amount: unknown) {
  // Allows up to ten digits before the point and two after it: 12.5 passes, while -1 and 1.234 are
  // refused.
  if (!/^\d{0,10}(\.\d{0,2})?$/.test(String(amount ?? ''))) throw new Refusal('请输入正确数值')
  return cents(String(amount))
}

export function enterPolicy(platform: Platform, user: User, sent: Received<SentPolicy>) {
  const application = applicationFor(platform, user, sent.carInsuranceId)
  if (application.status === insuranceStatus.rejected) throw new Refusal('该申请已终止', 409)
  // Compares status codes by size, so every status before the designation must keep a lower code
  // than `designated`.
  if (application.status < insuranceStatus.designated) throw new Refusal('该申请还未选择保险公司', 409)
  if (application.rating) throw new Refusal('该申请已评价，不能修改', 409)
  const premiums = (sent.insuranceCostItems ?? []).map(({ costType, price, isDeductible }) => ({
    name: costType,
    cents: centsIn(price),
    isWaived: String(isDeductible) === '1',
  }))
  // The compulsory premium is picked out by its item name and the others form the commercial
  // policy. Entering the policy again keeps the first `enteredTime`.
  const policy: Policy = {
    from: sent.insuranceStartTime,
    until: sent.insuranceEndTime,
    residualCents: centsIn(sent.residualValue),
    memo: sent.insuranceMemo ?? '',
    compulsoryNo: sent.insuranceJqNo,
    compulsoryCents: premiums.find(({ name }) => name === compulsoryItem)?.cents ?? 0,
    commercialNo: sent.insuranceSyNo ?? '',
    commercial: premiums.filter(({ name }) => name !== compulsoryItem),
    enteredTime: application.policy?.enteredTime ?? platform.time(),
  }
  // A compulsory premium of zero, or one missing from the list, is refused. The commercial policy
  // may be absent.
  if (!policy.compulsoryNo || !policy.compulsoryCents) throw new Refusal('请填写交强险的单号和价格')
  // The end must be later than the start. A missing end gives an invalid date, which fails the
  // comparison and is refused too.
  if (!policy.from || !dayjs(policy.from).isBefore(policy.until ?? ''))
    throw new Refusal('保险起止日期不正确')
  book(platform, user, application, policy)
  insurances(platform).change(application.id, { policy, status: insuranceStatus.insured })
}

/** Books the two policies as one cost each, and replaces their earlier costs. */
function book(
  platform: Platform,
  user: User,
  { id, carId, insurerId, orgId: payer }: Application,
  policy: Policy,
) {
  // Waived premiums count as well: items of 1200.00 and 300.50 yuan give 150050 cents.
  const commercialCents = policy.commercial.reduce((all, premium) => all + premium.cents, 0)
  const paid = [
    ['1', policy.compulsoryNo, policy.compulsoryCents],
    ['2', policy.commercialNo, commercialCents],
  ] as const
  for (const [type, number, amount] of paid) {
    // The id depends only on the application and the policy type, so entering the policy again
    // finds the cost booked before.
    const costId = `${id}-${type}`
    // Must come before the check for a zero amount, or a commercial policy that was dropped later
    // would keep its old cost.
    removeCost(platform, costId)
    if (!amount) continue
    enterCost(platform, {
      kind: 'insurance',
      costId,
      carId,
      payer,
      type,
      number,
      amount: yuan(amount),
      time: policy.from,
      until: policy.until,
      company: organisation(platform, insurerId!).orgName,
      remark: policy.memo,
      createby: user.userId,
      origin: ['保险申请', id],
    })
  }
}

export function rateInsurer(
  platform: Platform,
  user: User,
  { carInsuranceId, applyScore, scoreContent }: SentRating,
) {
  const application = applicationFor(platform, user, carInsuranceId)
  const rating = { stars: Number(applyScore), comment: String(scoreContent ?? '') }
  if (application.rating) throw new Refusal('该申请已评价', 409)
  if (!application.policy) throw new Refusal('请先填写保费详情', 409)
  // A missing score becomes NaN and a fraction matches no entry, so both are refused.
  if (![1, 2, 3, 4, 5].includes(rating.stars)) throw new Refusal('请选择评价等级')
  // One to three stars need a comment that is more than blanks.
  if (rating.stars < 4 && !rating.comment.trim()) throw new Refusal('差评必须填写意见')
  insurances(platform).change(application.id, { rating, status: insuranceStatus.rated })
}
