/*
 * Turns stored applications into the shapes that the client reads: the full record, the row of a
 * list and the premiums. Vehicle, unit and insurer are looked up by id on each call, so replies
 * show their present data rather than a copy from the filing. The status is taken as given, so
 * callers pass applications through `withCurrentStatus` first where it matters. Policy fields stay
 * undefined until a policy is entered.
 */
import type { Insurance, InsuranceRow, PremiumView } from '../../../src/features/insurance/records.ts'
import { yuan } from '../../../src/kit/money.ts'
import { labelOf } from '../../core/dictionaries.ts'
import { organisation, organisations } from '../../core/organisation.ts'
import type { WithTables } from '../../core/records.ts'
import { users } from '../../core/users.ts'
import { endComment } from '../../core/workflow.ts'
import { vehicleOnRecord, whyPointless } from '../fleet/vehicles.ts'
import { insuranceStatus, insuranceStatusNames } from './codes.ts'
import { type Application, lastDecisionAt, leadersNode } from './insurances.ts'

/**
 * Converts to a number in yuan, so 95,010 cents become 950.1.
 */
const amount = (cents: number) => Number(yuan(cents))

/**
 * Combines the application with its vehicle, insurer and the leaders' latest decision.
 * `approvaloption` is 1 for a rejection or an ended application, 0 for an approval and undefined
 * while there is no decision.
 */
export function asRecord(platform: WithTables, application: Application): Insurance {
  const { policy, rating } = application
  // Also finds a vehicle that has left the fleet, so that old applications remain readable.
  const vehicle = vehicleOnRecord(platform, application.carId)
  const insurer = organisations(platform).find(application.insurerId)
  const decision = lastDecisionAt(platform, application, leadersNode)
  // Asked only for rejected applications, which include designated ones that `withCurrentStatus`
  // turned into rejected because they became pointless.
  const whyUnused =
    application.status === insuranceStatus.rejected ? whyPointless(platform, application) : undefined
  // A comment recorded when the approval was ended takes precedence over the derived reason.
  // Either one replaces the leaders' opinion below.
  const whyEnded = endComment(platform, application.processInstanceId) ?? whyUnused
  return {
    carinsuranceid: application.id,
    status: application.status,
    orgid: application.orgId,
    orgname: organisation(platform, application.orgId).orgName,
    applicantname: users(platform).get(application.applicantId).name,
    applicantphone: application.phone,
    applicantremark: application.remark,
    carno: vehicle.carNo,
    platecolor: labelOf('plateColours', vehicle.platecolor),
    cartype: vehicle.tCarModelId,
    brandname: vehicle.comsolidversion,
    carframeno: vehicle.vin,
    engineid: vehicle.engineid,
    loadnumber: vehicle.loadnumber,
    registerdate: vehicle.initalldate,
    insurancecompany: insurer?.orgName,
    insurancecompanyaddress: insurer?.gadderess,
    insurancecompanyphone: insurer?.chargetelforcar,
    approvaloption: whyEnded ? 1 : decision && Number(decision.line === '驳回'),
    approvaadvice: whyEnded ?? decision?.comment,
    insuranceoddnum: policy?.compulsoryNo,
    insurancesynum: policy?.commercialNo,
    insurancestime: policy?.from,
    insuranceetime: policy?.until,
    residualvalue: policy && amount(policy.residualCents),
    applyscore: rating?.stars,
    scorecontent: rating?.comment,
  }
}

/**
 * Unlike the full record, a row has the status as a label and only the day of registration, the
 * first ten characters of the time.
 */
export function asRow(platform: WithTables, application: Application): InsuranceRow {
  const { id, processInstanceId, applyTime, policy } = application
  const vehicle = vehicleOnRecord(platform, application.carId)
  return {
    carInsuranceId: id,
    processInstanceId,
    status: insuranceStatusNames[application.status],
    carNo: vehicle.carNo,
    frameNo: vehicle.vin,
    unit: organisation(platform, application.orgId).orgName,
    applyTime,
    registerDate: vehicle.initalldate.slice(0, 10),
    carType: labelOf('vehicleTypes', vehicle.tCarModelId),
    insuranceStartTime: policy?.from,
    insuranceEndTime: policy?.until,
    insuranceMemo: policy?.memo,
  }
}

/**
 * Premium ids are built from the position in the policy, starting at 1, so the first ends in
 * `-2-1`. They change if the order of the premiums does.
 */
export const asPremiums = ({ id, policy }: Application): { data: PremiumView } | undefined =>
  policy && {
    data: {
      jqFee: amount(policy.compulsoryCents),
      syFees: policy.commercial.map(({ name, cents, isWaived }, index) => ({
        costId: `${id}-2-${index + 1}`,
        insuranceType: name,
        insuranceMoney: amount(cents),
        isNoDeductible: isWaived ? '1' : '0',
      })),
    },
  }
