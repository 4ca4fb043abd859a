/*
 * Holds what the older interface's lists share, and serves the pictures of its tolls and
 * violations. Both kinds of picture use the same two addresses, so `pictured` first finds out what
 * `FileID` names and checks the matching right. For a violation it passes the record on to the
 * handler; for a toll the handler gets undefined and looks in `receipts` instead. In the shared
 * filters one nature of the older interface can cover several codes: 5 maps to `4567`, which
 * contains each of the codes 4 to 7.
 */
import type { Attachment, Model } from '../../../src/features/costs/older.ts'
import { dictionary } from '../../core/dictionaries.ts'
import type { Call } from '../../core/endpoints.ts'
import { asPhoto, requireUploaded } from '../../core/files.ts'
import { fullName, organisation } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { type Filters, includes, isSameValue, page, type Query } from '../../core/queries.ts'
import type { WithTables } from '../../core/records.ts'
import { everybody, whoMaySee } from '../../core/rights.ts'
import { maySeeFleet } from '../../core/users.ts'
import { vehicleOnRecord } from '../fleet/vehicles.ts'
import { addPhoto, granted, photos, violations } from '../supervision/violations.ts'
import { ownCost } from './books.ts'
import { costReaders, findCost } from './costs.ts'
import { receipts } from './documents.ts'

/** Unit natures of the older interface, each with the matching codes of the dictionary `unitNatures`. */
const natures: Partial<Record<string, string>> = { 0: '1', 2: '3', 3: '2', 4: '2', 5: '4567', 6: '4567' }

/** The filters that all lists of the older interface share, besides plate and dates. */
export const sharedFilters = (
  platform: WithTables,
): Filters<{ carId: string; orgId: string; driverName?: string }> => ({
  'model.CarType': ({ carId }, code) => isSameValue(vehicleOnRecord(platform, carId).tCarModelId, code),
  'model.GroupName': ({ orgId }, text) => includes(fullName(platform, orgId), text),
  'model.InstitutionalNature': ({ orgId }, digit) =>
    includes(natures[digit], organisation(platform, orgId).institutionalnature),
  'model.DriverName': ({ driverName }, text) => includes(driverName, text),
})

/**
 * Rounds up, so that a partly filled last page counts: 41 entries at 20 a page make 3 pages. An
 * empty list has 0 pages.
 */
export const pagesOf = (total: number, { 'model.PageSize': size }: Query) => Math.ceil(total / Number(size))

/**
 * Its result reaches the handlers below as their third argument, `violation`.
 */
const whoMaySeeViolation = whoMaySee(violations, 'FileID', granted)
/** `FileID` names a violation or a toll, which require different rights. */
const pictured = (platform: WithTables, call: Call) =>
  violations(platform).find(call.body.FileID)
    ? whoMaySeeViolation(platform, call)
    : void costReaders(platform, call)

/** The older interface to the pictures of tolls and violations. */
export function serveAttachments(platform: Platform) {
  platform.postForm('CarManage/QueryCarModel', everybody, () => ({
    data: dictionary('vehicleTypes').map(({ dicValue, dicDisplay }): Model => ({
      MODEL_ID: dicValue,
      MODEL_NAME: dicDisplay,
    })),
  }))

  platform.postForm('AttachmentCarManage/GetDocDownLoadList.aspx', pictured, ({ body, user }, violation) => {
    const paths = () => {
      if (violation) {
        // Despite its name, a `deleteflag` of 0 hides a photo, and another number keeps it in the
        // list.
        const held = photos(platform).by('violationId', violation.id)
        return held.filter(({ deleteflag }) => Number(deleteflag)).map(({ annexUrl }) => annexUrl)
      }
      const cost = findCost(platform, body.FileID)
      // An unknown cost, a unit that the user may not see and a missing receipt all end in an
      // empty list instead of an error.
      const receipt = cost && maySeeFleet(platform, user)(cost.orgId) && receipts(platform).find(cost.costId)
      return receipt ? [receipt.annexUrl] : []
    }
    const found = paths().map((path): Attachment => ({ AttachmentPath: asPhoto(path) }))
    // The total is taken before paging, so that it covers the pages that aren't sent.
    return { totalRecordNum: found.length, dataList: page(found, body.pageIndex, body.pageSize) }
  })

  platform.postForm(
    'AttachmentCarManage/AddAttachmentCarManage.aspx',
    pictured,
    ({ body, user }, violation) => {
      // Comes before the branch, so that both kinds of picture need an uploaded file. The photo's
      // name is the path without its prefix: `/files/a.jpg` gives `a.jpg`.
      const annexUrl = requireUploaded(platform, body.AttachmentPath)
      if (violation)
        addPhoto(platform, {
          violationId: violation.id,
          annexName: annexUrl.slice('/files/'.length),
          annexUrl,
        })
      else receipts(platform).add({ costId: ownCost(platform, user, body.FileID, 'etc').costId, annexUrl })
    },
  )
}
