/*
 * Serves sundry costs and the upload of their receipts. A receipt isn't part of the cost record:
 * it lies in `receipts` under the cost's number, and `row` joins the two when a list is read. A
 * client therefore enters the cost first and uploads the picture for its number afterwards.
 */
import type { NewOtherCost, OtherCost } from '../../../../src/features/costs/kinds/other.ts'
import { withCode0 } from '../../../core/endpoints.ts'
import { picture, store } from '../../../core/files.ts'
import type { Platform } from '../../../core/platform.ts'
import { everybody } from '../../../core/rights.ts'
import { addUserCost, costPage, deleteCost, ownCost, type Shown } from '../books.ts'
import { costReaders, findCosts } from '../costs.ts'
import { receipts } from '../documents.ts'

const kind = 'other'

export function serveOtherCosts(platform: Platform) {
  // Defined inside the function because it needs `platform` to find the receipt. A cost without a
  // receipt gets an undefined `annexUrl`.
  const row = ({ vehicle, ...cost }: Shown): OtherCost => ({
    id: cost.costId,
    carNo: vehicle.carNo,
    carNoColorName: vehicle.platecolorStr,
    orgName: cost.orgName,
    place: cost.place,
    price: cost.amount,
    billNumber: cost.billNumber,
    startDate: cost.time,
    driverName: cost.driverName,
    driverPhone: cost.driverPhone,
    reason: cost.remark,
    annexUrl: receipts(platform).find(cost.costId)?.annexUrl,
  })

  platform.get('/api/getTalOthercostInfoList', costReaders, ({ query, user }) => {
    const { carNo, orgId, startTime: from, endTime: to } = query
    return costPage(
      platform,
      findCosts(platform, user, { kind, carNo, orgId, from, to }),
      { ...query, first: 1 },
      row,
    )
  })
  platform.post<NewOtherCost>(
    '/api/insertOneTalOthercostInfo',
    costReaders,
    ({ body, user }) =>
      addUserCost(platform, user, {
        kind,
        carId: body.carId,
        time: body.startDate,
        amount: body.price,
        place: body.place,
        remark: body.reason,
        billNumber: body.billNumber,
        driverName: body.driverName,
        driverPhone: body.driverPhone,
      }),
    withCode0,
  )
  platform.delete(
    '/api/deleteTalOthercostInfo',
    costReaders,
    ({ query, user }) => deleteCost(platform, user, kind, query.id),
    withCode0,
  )

  // Parking fees upload their receipts here too, but attach them with `parkFee/update`.
  platform.post('/api/talOthercostInfo/uploadFile', costReaders, (call) => {
    // Runs before `store`, so that an error about the cost leaves no stored file behind. Both
    // kinds are accepted, because the number may belong to a parking fee.
    const cost = ownCost(platform, call.user, call.query.id, kind, 'parking')
    const { path, name } = store(platform, call)
    if (cost.kind === kind) receipts(platform).add({ costId: cost.costId, annexUrl: path })
    // Builds the response code by hand, since this route passes no wrapper such as `withCode0`.
    return { result: '0', data: { fileUrl: path, fileName: name } }
  })
  platform.post('/api/talOthercostInfo/showImage', everybody, ({ query }) => picture(platform, query.picUrl))
}
