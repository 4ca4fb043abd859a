/*
 * Serves tolls to the older interface, whose forms prefix each field with `model.`. The handlers
 * strip these names, use the same cost functions as the other kinds, and build the older response
 * with `dataList` and `pages`. Filters and page count come from the helpers that the older lists
 * share.
 */
import type { Toll } from '../../../../src/features/costs/kinds/toll.ts'
import { organisation, orgTypes } from '../../../core/organisation.ts'
import type { Platform } from '../../../core/platform.ts'
import { filter } from '../../../core/queries.ts'
import { addUserCost, costPage, deleteCost, type Shown } from '../books.ts'
import { costReaders, findCosts } from '../costs.ts'
import { pagesOf, sharedFilters } from '../older.ts'

/** The tolls of the older interface are the ETC costs of the newer one. */
const kind = 'etc'

export function serveTolls(platform: Platform) {
  const row = ({ vehicle, ...cost }: Shown): Toll => {
    // Takes the unit's name from its own record, not from the cost as the parking list does.
    const { orgType, orgName } = organisation(platform, cost.orgId)
    return {
      ID: cost.costId,
      CarID: cost.carId,
      CarNo: vehicle.carNo,
      GroupID: vehicle.unitId,
      GroupName: vehicle.unitName,
      ValueCreateTime: cost.time,
      ValuePosition: cost.place,
      Value: cost.amount,
      CardNumber: cost.billNumber,
      DriverName: cost.driverName,
      ConnectNumber: cost.driverPhone,
      unitName: vehicle.unitName,
      departmentName: orgType === orgTypes.department ? orgName : '',
      fleetName: orgType === orgTypes.fleet ? orgName : '',
    }
  }

  platform.postForm('CarCross/GetDataList.aspx', costReaders, ({ body, user }) => {
    const { 'model.CarNo': carNo, 'model.StartDate': from, 'model.EndDate': to } = body
    const found = filter(findCosts(platform, user, { kind, carNo, from, to }), body, sharedFilters(platform))
    // The form's paging fields have other names than `costPage` expects, so they are mapped one by
    // one. `as const` keeps `first` typed as 0 instead of any number.
    const paging = { pageNum: body['model.PageIndex'], pageSize: body['model.PageSize'], first: 0 } as const
    // `pages` counts all matches, not just those on this page.
    return { dataList: costPage(platform, found, paging, row).data, pages: pagesOf(found.length, body) }
  })
  platform.postForm('CarCross/SubmitAdd.aspx', costReaders, ({ body, user }) => {
    // The form sends the time without seconds: `2026-03-04 09:10` is completed to `2026-03-04
    // 09:10:00`.
    addUserCost(platform, user, {
      kind,
      carId: body['model.CarID'],
      time: `${body['model.ValueCreateTime']}:00`,
      amount: body['model.Value'],
      place: body['model.ValuePosition'],
      billNumber: body['model.CardNumber'],
      driverName: body['model.DriverName'],
      driverPhone: body['model.ConnectNumber'],
    })
  })
  platform.postForm('CarCross/SubmitDelete.aspx', costReaders, ({ body, user }) =>
    deleteCost(platform, user, kind, body['model.ID']),
  )
}
