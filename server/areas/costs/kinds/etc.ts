/*
 * Serves the list, the entry and the deletion of the costs of kind `etc`. The code here mainly
 * translates between the field names of the requests and the shared `Cost` shape. `findCosts` does
 * the search, and `books.ts` does the paging, the checks and the changes.
 */
import type { EtcCost, NewEtcCost } from '../../../../src/features/costs/kinds/etc.ts'
import { withCode0 } from '../../../core/endpoints.ts'
import type { Platform } from '../../../core/platform.ts'
import { filter, includes } from '../../../core/queries.ts'
import { addUserCost, costPage, deleteCost, type Shown } from '../books.ts'
import { costReaders, findCosts } from '../costs.ts'

const kind = 'etc'

const row = ({ vehicle, ...cost }: Shown): EtcCost => ({
  etcId: cost.costId,
  carNo: vehicle.carNo,
  carnoColor: vehicle.platecolorStr,
  unitName: vehicle.unitName,
  etcNo: cost.number,
  amount: cost.amount,
  billNumber: cost.billNumber,
  driverName: cost.driverName,
  driverPhone: cost.driverPhone,
  entryTime: cost.time,
  exitTime: cost.until,
  drivingPath: cost.place,
})

export function serveEtcCosts(platform: Platform) {
  platform.get('/api/getCarETCCostList', costReaders, ({ query, user }) => {
    const { carNo, orgId, starttime: from, endtime: to } = query
    // The card number is filtered before paging, so the total size counts the matching costs only.
    const found = filter(findCosts(platform, user, { kind, carNo, orgId, from, to }), query, {
      etcNo: ({ number }, text) => includes(number, text),
    })
    // `first` follows the spread, so a query field of that name can't replace it.
    return costPage(platform, found, { ...query, first: 0 }, row)
  })
  platform.post<NewEtcCost>(
    '/api/insertOneETCCost',
    costReaders,
    ({ body, user }) =>
      addUserCost(platform, user, {
        kind,
        carId: body.carId,
        time: body.entryTime,
        until: body.exitTime,
        amount: body.amount,
        number: body.etcNo,
        place: body.drivingPath,
        billNumber: body.billNumber,
        driverName: body.driverName,
        driverPhone: body.driverPhone,
      }),
    withCode0,
  )
  // The fixed `kind` makes `deleteCost` refuse the id of, say, an insurance cost as not found.
  platform.delete(
    '/api/deleteETCCostByCarNoAndTime',
    costReaders,
    ({ query, user }) => deleteCost(platform, user, kind, query.etcId),
    withCode0,
  )
}
