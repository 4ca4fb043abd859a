/*
 * Lists the vehicles marked as beyond the standard. The rows come from the fleet's own report,
 * which receives the user and the query, and this route narrows them, cuts out a page and turns
 * codes into labels.
 */
import type { VehicleBeyondStandard } from '../../../src/features/supervision/exceeding.ts'
import { labelOf } from '../../core/dictionaries.ts'
import { withCode0 } from '../../core/endpoints.ts'
import { unitOf } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { page } from '../../core/queries.ts'
import { withPermission } from '../../core/rights.ts'
import { reportedVehicles } from '../fleet/index.ts'

/** Serves vehicles beyond the standard. Those beyond the establishment come from `/api/getCarList`. */
export function serveExceedingVehicles(platform: Platform) {
  platform.get(
    '/api/getOverStandardList',
    withPermission('超标准配置车辆'),
    ({ query, user }) => {
      // The mark is the text '1', not a number or boolean. Filtering comes before paging, so
      // `totalSize` counts the matches on all pages.
      const found = reportedVehicles(platform, user, query).filter(({ isexceed }) => isexceed === '1')
      const carList = page(found, query.pageNum, query.pageSize, 1).map((vehicle): VehicleBeyondStandard => {
        // A vehicle may be held by a department; name and nature are those of its unit.
        const { orgName, institutionalnature } = unitOf(platform, vehicle.orgId)
        return {
          carNo: vehicle.carNo,
          orgName,
          institutionalNature: labelOf('unitNatures', institutionalnature),
          plateColor: labelOf('plateColours', vehicle.platecolor),
          carModelId: labelOf('vehicleTypes', vehicle.tCarModelId),
          vin: vehicle.vin,
        }
      })
      return { carList, totalSize: found.length }
    },
    withCode0,
  )
}
