import type { Violation } from '../../../src/features/supervision/violation.ts'
import { dictionary, display } from '../../core/dictionaries.ts'
import { organisation, unitOf } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { filter, includes, page, same, since, until } from '../../core/queries.ts'
import { defineTable, type Holder, nextKey } from '../../core/records.ts'
import { Chance } from '../../core/samples/chance.ts'
import { fleetView, permit, type User } from '../../core/users.ts'
import { drivers, vehicleOnRecord } from '../fleet/vehicles.ts'
import { isLease, sentCars, trips } from '../vehicle-use/trips.ts'

type StoredViolation = { [Member in keyof Violation]: string }

const table = defineTable<StoredViolation>('violations', 'id')

export function violations(platform: Platform) {
  platform.get('/api/getViolationList', ({ query, user }) => {
    const found = filter(violationsOf(platform, user), query, {
      violationType: ({ violationType }, code) => same(violationType, code),
      institutionalnature: ({ orgId }, code) => same(organisation(platform, orgId).institutionalnature, code),
      orgName: ({ orgName }, text) => includes(orgName, text),
      driverName: ({ driverName }, text) => includes(driverName, text),
      carType: ({ carId }, code) => same(vehicleOnRecord(platform, carId).tCarModelId, code),
      carNo: ({ carNo }, text) => includes(carNo, text),
      startTime: ({ violationTime }, bound) => since(violationTime, bound),
      endTime: ({ violationTime }, bound) => until(violationTime, bound),
    })
    const data = page(found, query.pageNum, query.pageSize, 1).map((row): Violation => ({
      ...row,
      violationType: display('trafficViolations', row.violationType),
    }))
    return { data, totalSize: found.length }
  })
}

/** Those of the vehicles in view, the last recorded first. */
function violationsOf(platform: Holder, user: User) {
  permit(user, '违章管理')
  const sees = fleetView(platform, user)
  return table(platform)
    .rows.filter(({ orgId }) => sees(orgId))
    .reverse()
}

/** Now and then a driver was caught on the way back. */
export function seedViolations(platform: Platform) {
  const chance = new Chance(33)
  const past = sentCars(platform).rows.filter(
    ({ bizid, returndate, carid }) => returndate && carid && !isLease(trips(platform).get(bizid)),
  )
  for (const { bizid, carid, carno, driverId, driverName, returndate } of past.slice(-1200)) {
    if (!chance.happens(0.03)) continue
    const unit = unitOf(platform, vehicleOnRecord(platform, carid).orgId)
    const { dicValue, dicDisplay } = chance.pick(dictionary('trafficViolations').slice(0, -1))
    table(platform).add({
      id: nextKey(platform, 'WZ'),
      carNo: carno,
      carId: carid,
      orgId: unit.orgId,
      orgName: unit.orgName,
      violationTime: returndate!,
      violationPlace: trips(platform).get(bizid).toplace,
      violationDescption: `返程途中${dicDisplay}，被电子警察抓拍`,
      violationType: String(dicValue),
      driverName,
      driverMobile: drivers(platform).find(driverId)?.phonNum ?? '',
    })
  }
}
