/*
 * Serves the list, entry and deletion of energy costs, which include electricity besides fuel.
 * Each route translates between the client's `oil…` fields and the common cost record, and leaves
 * storage, rights and paging to the shared cost functions. `oilPrice` is the whole fee of a
 * purchase, not the price of a unit, and `oilRise` is the quantity.
 */
import type { NewOilCost, OilCost } from '../../../../src/features/costs/kinds/oil.ts'
import { labelOf } from '../../../core/dictionaries.ts'
import { withCode0, withCode200 } from '../../../core/endpoints.ts'
import type { Platform } from '../../../core/platform.ts'
import { filter, includes, isSameValue } from '../../../core/queries.ts'
import { addUserCost, costPage, deleteCost, type Shown } from '../books.ts'
import { costReaders, findCosts } from '../costs.ts'

const kind = 'oil'

/**
 * The type leaves as a label, but the list filter compares codes. Filtering therefore has to
 * happen on the costs, before they become rows.
 */
const row = ({ vehicle, ...cost }: Shown): OilCost => ({
  infoId: cost.costId,
  areacode: vehicle.areaCode,
  carNo: vehicle.carNo,
  carNoColor: vehicle.platecolorStr,
  unitName: vehicle.unitName,
  oilCardId: cost.number,
  oilDate: cost.time,
  oilPrice: cost.amount,
  oilRise: cost.quantity,
  oilPlace: cost.place,
  oilType: labelOf('energyTypes', cost.type),
  driverName: cost.driverName,
  driverPhone: cost.driverPhone,
})

export function serveOilCosts(platform: Platform) {
  platform.fields({ oilRise: 'amount' })
  platform.get('/api/getCarEnergyCost', costReaders, ({ query, user }) => {
    // The plate parameter is `carno` in lower case here, unlike in the other lists.
    const { carno: carNo, departmentId: orgId, starttime: from, endtime: to } = query
    const found = filter(findCosts(platform, user, { kind, carNo, orgId, from, to }), query, {
      oilcardId: ({ number }, text) => includes(number, text),
      oilType: ({ type }, code) => isSameValue(type, code),
    })
    // Passes 1 as `first`, where the maintenance list passes 0.
    return costPage(platform, found, { ...query, first: 1 }, row)
  })
  platform.post<NewOilCost>(
    '/api/insertOneOilInfo',
    costReaders,
    ({ body, user }) =>
      addUserCost(platform, user, {
        kind,
        carId: body.carId,
        time: body.oilDate,
        amount: body.oilPrice,
        quantity: body.oilRise,
        type: body.oilType,
        number: body.oilCardId,
        place: body.oilPlace,
        driverName: body.driverName,
        driverPhone: body.driverPhone,
      }),
    withCode200,
  )
  platform.delete(
    '/api/deleteOilInfoByPrimaryKey',
    costReaders,
    ({ query, user }) => deleteCost(platform, user, kind, query.infoId),
    withCode0,
  )
}
