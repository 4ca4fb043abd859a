import type { NewOilCost, OilCost } from '../../../../src/features/costs/kinds/oil.ts'
import { display } from '../../../core/dictionaries.ts'
import { coded, coded200 } from '../../../core/endpoints.ts'
import type { Platform } from '../../../core/platform.ts'
import { filter, includes, same } from '../../../core/queries.ts'
import { deleteCost, costPage, type Shown, takeEntry } from '../books.ts'
import { costReaders, findCosts } from '../costs.ts'

const kind = 'oil'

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
  oilType: display('energyTypes', cost.type),
  driverName: cost.driverName,
  driverPhone: cost.driverPhone,
})

export function serveOilCosts(platform: Platform) {
  platform.fields({ oilRise: 'amount' })
  platform.get('/api/getCarEnergyCost', costReaders, ({ query, user }) => {
    const { carno: carNo, departmentId: orgId, starttime: from, endtime: to } = query
    const found = filter(findCosts(platform, user, { kind, carNo, orgId, from, to }), query, {
      oilcardId: ({ number }, text) => includes(number, text),
      oilType: ({ type }, code) => same(type, code),
    })
    return costPage(platform, found, { ...query, first: 1 }, row)
  })
  platform.post<NewOilCost>(
    '/api/insertOneOilInfo',
    costReaders,
    ({ body, user }) =>
      takeEntry(platform, user, {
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
    coded200,
  )
  platform.delete(
    '/api/deleteOilInfoByPrimaryKey',
    costReaders,
    ({ query, user }) => deleteCost(platform, user, kind, query.infoId),
    coded,
  )
}
