/*
 * Serves the list, entry and deletion of maintenance costs. `findCosts` collects the costs that
 * the user may ask for, `filter` narrows them by the query, and `costPage` cuts out one page and
 * passes its costs through `row`. Entry takes the opposite way: it renames the client's fields to
 * those of the common cost record and hands them to `addUserCost`.
 */
import type { MaintenanceCost, NewMaintenanceCost } from '../../../../src/features/costs/kinds/maintenance.ts'
import { cents } from '../../../../src/kit/money.ts'
import { withCode0 } from '../../../core/endpoints.ts'
import type { Platform } from '../../../core/platform.ts'
import { filter, includes, isSameValue } from '../../../core/queries.ts'
import { Refusal } from '../../../core/refusal.ts'
import { addUserCost, costPage, deleteCost, type Shown } from '../books.ts'
import { costReaders, enteredCosts, findCosts } from '../costs.ts'

const kind = 'maintenance'

const row = ({ vehicle, ...cost }: Shown): MaintenanceCost => ({
  maintenanceId: cost.costId,
  createby: cost.createby,
  carNo: vehicle.carNo,
  carNoColor: vehicle.platecolorStr,
  vin: vehicle.vin,
  maintenanceType: cost.type,
  repairBeginTime: cost.time,
  repairEndTime: cost.until,
  repairCompanyName: cost.company,
  price: cost.amount,
  questionDesc: cost.remark,
})

export function serveMaintenanceCosts(platform: Platform) {
  platform.get('/api/getCarMaintenanceCostList', costReaders, ({ query, user }) => {
    const { carNo, departmentId: orgId, starttime: from, endtime: to } = query
    // The fee filter is a lower bound in cents, and a cost equal to the bound stays in the list.
    // The type must match as a whole, while a part of the cost number is enough.
    const found = filter(findCosts(platform, user, { kind, carNo, orgId, from, to }), query, {
      orderType: ({ type }, code) => isSameValue(type, code),
      maintenanceCostNo: ({ costId }, text) => includes(costId, text),
      maintenanceFee: (cost, least) => cost.cents >= cents(least),
    })
    // `first` comes after the spread, so a parameter of that name in the query can't replace it.
    return costPage(platform, found, { ...query, first: 0 }, row)
  })
  platform.post<NewMaintenanceCost>(
    '/api/insertCarMaintenanceCost',
    costReaders,
    ({ body, user }) =>
      addUserCost(platform, user, {
        kind,
        carId: body.carId,
        time: body.repairBeginTime,
        until: body.repairEndTime,
        amount: body.price,
        type: String(body.maintenanceType),
        company: body.repairCompanyName,
        remark: body.questionDesc,
      }),
    withCode0,
  )
  platform.delete(
    '/api/deleteMaintenanceCostByMaintenanceId',
    costReaders,
    ({ query, user }) => {
      // An unknown number or a cost without a creator passes this check, and `deleteCost` decides
      // about it.
      const creator = enteredCosts(platform).find(query.BIZId)?.createby
      if (creator && creator !== user.userId) throw new Refusal('只能删除本人录入的费用', 403)
      deleteCost(platform, user, kind, query.BIZId)
    },
    withCode0,
  )
}
