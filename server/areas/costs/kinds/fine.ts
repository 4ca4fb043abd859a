/*
 * Answers form posts that list, enter and delete traffic violations, which are kept in the
 * supervision area's table and not among the costs. The handlers translate between form fields
 * such as `model.CarNo` and the fields of a violation. The list works on the records that
 * `visibleRecords` hands over, while the deletion checks its single record itself.
 */
import type { Fine } from '../../../../src/features/costs/kinds/fine.ts'
import { dictionary, labelOf } from '../../../core/dictionaries.ts'
import type { Platform } from '../../../core/platform.ts'
import { filter, notAfter, notBefore, page } from '../../../core/queries.ts'
import { requireVisible, visibleRecords, withPermission } from '../../../core/rights.ts'
import { matchesPlate, plateWithCurrent } from '../../fleet/vehicles.ts'
import { enterViolation, granted, photos, violations } from '../../supervision/violations.ts'
import { pagesOf, sharedFilters } from '../older.ts'

/** Serves the violations of "违章管理" to the cost screens. The records contain no amount. */
export function serveFines(platform: Platform) {
  platform.postForm(
    'CarViolation/GetDataList.aspx',
    visibleRecords(violations, granted),
    ({ body }, violations) => {
      // This `violations` is the handler's parameter, not the imported table. The filter on the
      // type compares labels, because the form sends the label and the record holds the code.
      const found = filter(violations.reverse(), body, {
        ...sharedFilters(platform),
        'model.CarNo': matchesPlate(platform),
        'model.StartDate': ({ violationTime }, bound) => notBefore(violationTime, bound),
        'model.EndDate': ({ violationTime }, bound) => notAfter(violationTime, bound),
        'model.ValueType': ({ violationType }, name) => labelOf('trafficViolations', violationType) === name,
      })
      const dataList = page(found, body['model.PageIndex'], body['model.PageSize']).map((row): Fine => ({
        ID: row.id,
        CarID: row.carId,
        CarNo: plateWithCurrent(platform, row.carId, row.carNo),
        GroupID: row.orgId,
        GroupName: row.orgName,
        ValueCreateTime: row.violationTime,
        ValuePosition: row.violationPlace,
        ValueType: labelOf('trafficViolations', row.violationType),
        ValueDescription: row.violationDescption,
        DriverName: row.driverName,
        ConnectNumber: row.driverMobile,
      }))
      // The number of pages comes from all matches, not from the rows of this page.
      return { dataList, pages: pagesOf(found.length, body) }
    },
  )
  platform.postForm('CarViolation/SubmitAdd.aspx', withPermission(granted), ({ body, user }) => {
    // The form names the type by its label, so the dictionary supplies the code to store. The list
    // above translates it back.
    const type = dictionary('trafficViolations').find(
      ({ dicDisplay }) => dicDisplay === body['model.ValueType'],
    )
    // The form's time ends with the minutes: "2024-02-01 08:30" is stored as "2024-02-01
    // 08:30:00".
    enterViolation(platform, user, {
      carId: body['model.CarID'],
      violationTime: `${body['model.ValueCreateTime']}:00`,
      violationPlace: body['model.ValuePosition'],
      violationType: String(type?.dicValue),
      violationDescption: body['model.ValueDescription'],
      driverName: body['model.DriverName'],
      driverMobile: body['model.ConnectNumber'],
    })
  })
  platform.postForm('CarViolation/SubmitDelete.aspx', withPermission(granted), ({ body, user }) => {
    // A missing record counts as deleted, because the client may retry after a lost response.
    if (!violations(platform).find(body['model.ID'])) return
    // This check comes before the first removal, so a refusal leaves both the fine and its photos
    // in place.
    const { id } = requireVisible(platform, user, violations, body['model.ID'])
    violations(platform).remove(id)
    // Photos are separate records that refer to the fine by `violationId`, so removing the fine
    // alone would leave them behind.
    for (const photo of photos(platform).by('violationId', id)) photos(platform).remove(photo.id)
  })
}
