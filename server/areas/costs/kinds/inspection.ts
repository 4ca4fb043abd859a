/*
 * Serves the inspection costs and the files attached to them. The costs take the shared path
 * through `findCosts` and `books.ts`, with the validity period in `time` and `until`. The files
 * have their own table and refer to their cost by `costId`, so uploading or deleting one first
 * checks the right to that cost.
 */
import type { InspectionCost, NewInspectionCost } from '../../../../src/features/costs/kinds/inspection.ts'
import { withCode0 } from '../../../core/endpoints.ts'
import { store } from '../../../core/files.ts'
import type { Platform } from '../../../core/platform.ts'
import { page } from '../../../core/queries.ts'
import { nextKey } from '../../../core/records.ts'
import { whoMaySee } from '../../../core/rights.ts'
import { addUserCost, costPage, deleteCost, ownCost, type Shown } from '../books.ts'
import { costReaders, enteredCosts, findCosts } from '../costs.ts'
import { costDocuments } from '../documents.ts'

const kind = 'inspection'

const row = ({ vehicle, ...cost }: Shown): InspectionCost => ({
  infoId: cost.costId,
  areaCode: vehicle.areaCode,
  carNo: vehicle.carNo,
  carNoColorName: vehicle.platecolorStr,
  unitName: vehicle.unitName,
  inspectionPrice: cost.amount,
  inspectionValidityStarttime: cost.time,
  inspectionValidityEndtime: cost.until,
})

export function serveInspections(platform: Platform) {
  platform.get('/api/talAnnualInspection/getDataList', costReaders, ({ query, user }) => {
    const { carNo, departmentId: orgId, startTime: from, endTime: to } = query
    return costPage(
      platform,
      findCosts(platform, user, { kind, carNo, orgId, from, to }),
      { ...query, first: 0 },
      row,
    )
  })
  // Storing the cost also updates the vehicle's `buyDate` to the latest known end. If it was
  // 2024-03-31 and the new inspection ends on 2025-03-31, it becomes 2025-03-31, and deleting that
  // cost brings back 2024-03-31.
  platform.post<NewInspectionCost>(
    '/api/talAnnualInspection/insertOneRecord',
    costReaders,
    ({ body, user }) =>
      addUserCost(platform, user, {
        kind,
        carId: body.carId,
        time: body.inspectionValidityStarttime,
        until: body.inspectionValidityEndtime,
        amount: body.inspectionPrice,
      }),
    withCode0,
  )
  platform.delete(
    '/api/talAnnualInspection/deleteOneRecord',
    costReaders,
    ({ body, user }) => deleteCost(platform, user, kind, body.infoId),
    withCode0,
  )

  platform.get(
    '/api/talAnnualInspection/getFileList',
    whoMaySee(enteredCosts, 'infoId'),
    ({ query }, { costId }) => {
      // Reversed, so that files added later come first.
      const found = costDocuments(platform).by('costId', costId).reverse()
      return { code: '0', data: page(found, query.pageNum, query.pageSize), totalSize: found.length }
    },
  )
  platform.post(
    '/api/talAnnualInspection/uploadFile',
    costReaders,
    (call) => {
      const { query, user } = call
      // The check comes before `store`, so a refused upload stores no file. The id of a cost of
      // another kind is refused as well.
      const { costId } = ownCost(platform, user, query.inspectionId, kind)
      const { path } = store(platform, call)
      const made = { createName: user.name, createTime: platform.time() }
      costDocuments(platform).add({
        id: nextKey(platform, 'DJ'),
        costId,
        path,
        annexName: query.annexName,
        ...made,
      })
    },
    withCode0,
  )
  platform.get(
    '/api/talAnnualInspection/deleteFileRecord',
    costReaders,
    ({ query, user }) => {
      const document = costDocuments(platform).find(query.fileId)
      // A file that is already gone counts as deleted, so repeating the request causes no error.
      if (!document) return
      // The request names only the file, so the user's right is checked on the cost that the file
      // belongs to.
      ownCost(platform, user, document.costId, kind)
      costDocuments(platform).remove(document.id)
    },
    withCode0,
  )
}
