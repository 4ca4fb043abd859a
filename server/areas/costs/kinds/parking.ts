/*
 * Serves parking fees: a filtered list, entry of one or several fees, a change of receipt, and
 * deletion. The fee itself goes through the shared cost functions, while its receipt is kept
 * separately in `receipts` under the same cost number. An update writes only that receipt, and an
 * empty `annexUrl` is stored as an empty string, without asking for an uploaded file.
 */
import type { NewParkingCost, ParkingCost } from '../../../../src/features/costs/kinds/parking.ts'
import { withCode0, withCode200 } from '../../../core/endpoints.ts'
import { organisation, orgTypes } from '../../../core/organisation.ts'
import { requireUploaded } from '../../../core/files.ts'
import type { Platform } from '../../../core/platform.ts'
import { filter, includes, isSameValue, type Query } from '../../../core/queries.ts'
import { vehicleOnRecord } from '../../fleet/vehicles.ts'
import { addUserCost, costPage, deleteCost, ownCost, type Shown } from '../books.ts'
import { costReaders, findCosts } from '../costs.ts'
import { receipts } from '../documents.ts'

const kind = 'parking'

export function serveParkingCosts(platform: Platform) {
  const row = ({ vehicle, ...cost }: Shown): ParkingCost => {
    // The unit's type decides which of the two name columns is filled. A fee of a fleet has
    // `fleetName` and an empty `departmentName`; for a unit of another type both are empty.
    const { orgType } = organisation(platform, cost.orgId)
    return {
      id: cost.costId,
      carId: cost.carId,
      carNo: vehicle.carNo,
      carNoColor: vehicle.platecolorStr,
      orgId: cost.orgId,
      orgName: cost.orgName,
      unitName: vehicle.unitName,
      departmentName: orgType === orgTypes.department ? cost.orgName : '',
      fleetName: orgType === orgTypes.fleet ? cost.orgName : '',
      parkFee: cost.amount,
      parkPlace: cost.place,
      parkStartTime: cost.time,
      parkEndTime: cost.until,
      billNumber: cost.billNumber,
      driverName: cost.driverName,
      driverPhone: cost.driverPhone,
      annexUrl: receipts(platform).find(cost.costId)?.annexUrl,
    }
  }

  platform.post<Query>('/api/carAnalysis/parkFee/query', costReaders, ({ body, user }) => {
    // The unit is given by name here, not by number as in the other lists.
    const { carNo, orgName, parkStartTime: from, parkEndTime: to } = body
    // Nature and vehicle type aren't stored with the fee, so these filters look them up through
    // its unit and its vehicle.
    const found = filter(findCosts(platform, user, { kind, carNo, orgName, from, to }), body, {
      orgNature: ({ orgId }, code) => isSameValue(organisation(platform, orgId).institutionalnature, code),
      carType: ({ carId }, code) => isSameValue(vehicleOnRecord(platform, carId).tCarModelId, code),
      driverName: ({ driverName }, text) => includes(driverName, text),
    })
    return costPage(platform, found, { ...body, first: 0 }, row)
  })
  // Wrapping and flattening accepts a single record as well as an array: `{…}` and `[{…}]` both
  // become a list of one. The fees are entered one after the other in the order sent.
  platform.post<NewParkingCost[]>(
    '/api/carAnalysis/parkFee/add',
    costReaders,
    ({ body: records, user }) =>
      [records].flat().map((body) =>
        addUserCost(platform, user, {
          kind,
          carId: body.carId,
          time: body.parkStartTime,
          until: body.parkEndTime,
          amount: body.parkFee,
          place: body.parkPlace,
          billNumber: body.billNumber,
          driverName: body.driverName,
          driverPhone: body.driverPhone,
        }),
      ),
    withCode0,
  )
  // Changes only the receipt. The client takes any response for a success, so refusals need an error status.
  platform.post<ParkingCost>(
    '/api/carAnalysis/parkFee/update',
    costReaders,
    ({ body: { id, annexUrl }, user }) =>
      receipts(platform).add({
        costId: ownCost(platform, user, id, kind).costId,
        annexUrl: annexUrl ? requireUploaded(platform, annexUrl) : '',
      }),
  )
  // Reads the number from the body, whereas the other cost kinds take it from the query.
  platform.delete(
    '/api/carAnalysis/parkFee/delete',
    costReaders,
    ({ body, user }) => deleteCost(platform, user, kind, body.id),
    withCode200,
  )
}
