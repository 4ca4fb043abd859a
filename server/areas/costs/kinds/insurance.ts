/*
 * Serves the list, the entry and the deletion of insurance costs, translating between the request
 * fields and the shared `Cost` shape. One request can enter several policies. Entering or deleting
 * a policy of type 1 or 2 also updates an expiry date of the vehicle, through `followTerm` in
 * `costs.ts`.
 */
import type { InsuranceCost, NewInsuranceCost } from '../../../../src/features/costs/kinds/insurance.ts'
import { codeTable } from '../../../core/codeTable.ts'
import { withCode0 } from '../../../core/endpoints.ts'
import type { Platform } from '../../../core/platform.ts'
import { filter, includes, isSameValue, type Query } from '../../../core/queries.ts'
import { addUserCost, costPage, deleteCost, type Shown } from '../books.ts'
import { costReaders, findCosts } from '../costs.ts'

const kind = 'insurance'
const types: Record<string, string> = codeTable({ 1: '交强险', 2: '商业险', 3: '其他' })

/**
 * A cost without a type is labelled like type 3, which fits `termOf`: neither extends an expiry
 * date.
 */
const row = ({ vehicle, ...cost }: Shown): InsuranceCost => ({
  id: cost.costId,
  insuranceNo: cost.number,
  insuranceType: types[cost.type ?? 3],
  insuranceCompanyName: cost.company,
  insuranceAmount: cost.amount,
  insuranceStartTime: cost.time,
  insuranceEndTime: cost.until,
  insuranceMemo: cost.remark,
  unitName: vehicle.unitName,
  carNo: vehicle.carNo,
  plateColor: vehicle.platecolorStr,
  carType: vehicle.tcarModelIdStr,
  brandName: vehicle.comsolidversion,
  frameNo: vehicle.vin,
  engineId: vehicle.engineid,
  loadNumber: vehicle.loadnumber,
  registerDate: vehicle.initalldate,
})

export function serveInsuranceCosts(platform: Platform) {
  platform.post<Query>('/api/carAnalysis/insurance/query', costReaders, ({ body, user }) => {
    const { carNo, unitId: orgId, startTime: from, endTime: to } = body
    // These filters run before paging, so the total size counts only the policies that match them
    // all.
    const found = filter(findCosts(platform, user, { kind, carNo, orgId, from, to }), body, {
      insuranceNo: ({ number }, text) => includes(number, text),
      insuranceCompany: ({ company }, text) => includes(company, text),
      insuranceType: ({ type }, code) => isSameValue(type, code),
    })
    return costPage(platform, found, { ...body, first: 1 }, row)
  })
  // `[records].flat()` accepts a single policy as well as an array: one object becomes a list of
  // one, and an array stays as it is. The policies are entered in order and the reply lists their
  // ids. A refusal throws, so the policies after it aren't entered.
  platform.post<NewInsuranceCost[]>(
    '/api/carAnalysis/insurance/add',
    costReaders,
    ({ body: records, user }) =>
      [records].flat().map((body) =>
        addUserCost(platform, user, {
          kind,
          carId: body.carId,
          time: body.startTime,
          until: body.endTime,
          amount: body.insuranceAmount,
          number: body.insuranceNo,
          type: body.insuranceType,
          company: body.insuranceCompany,
          remark: body.remark,
        }),
      ),
    withCode0,
  )
  platform.delete(
    '/api/carAnalysis/insurance/delete/:id',
    costReaders,
    ({ params, user }) => deleteCost(platform, user, kind, params.id),
    withCode0,
  )
}
