/*
 * Keeps traffic violations and their photos. The list shows what the user's units may see, and
 * `enterViolation` is the way in for new records, for the route here and for callers elsewhere. It
 * finds the vehicle as it was at the time of the violation and books the record on the unit that
 * held it. Photos lie in their own table and point to a violation, so access to a photo is decided
 * by access to that violation.
 */
import type { Photo, Violation } from '../../../src/features/supervision/violation.ts'
import { dictionary, labelOf } from '../../core/dictionaries.ts'
import { organisation, unitOf } from '../../core/organisation.ts'
import { store } from '../../core/files.ts'
import type { Platform } from '../../core/platform.ts'
import { criteria, filter, includes, isSameValue, notAfter, notBefore, page } from '../../core/queries.ts'
import { defineTable, nextKey, type WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import {
  byUnit,
  requireVisible,
  visibleRecords,
  whoMaySee,
  withAccess,
  withPermission,
} from '../../core/rights.ts'
import { Chance } from '../../core/samples/chance.ts'
import { isTime, latestPastTime } from '../../core/time.ts'
import type { User } from '../../core/users.ts'
import {
  drivers,
  matchesPlate,
  plateWithCurrent,
  vehicleAt,
  vehicleOfPlateAt,
  vehicleOnRecord,
} from '../fleet/vehicles.ts'
import { isLease, sentCars, trips } from '../vehicle-use/trips.ts'
import { requireVisibleVehicle, vehicleCalled } from './findings.ts'

type StoredViolation = { [Member in keyof Violation]: string }

export const violations = withAccess(defineTable<StoredViolation>('violations', 'id'), '违章记录', byUnit)
export const photos = defineTable<Photo & { id: string }>('violationPhotos', 'id')
export const granted = '违章管理'
/**
 * Value of `deleteflag` for a photo in use; deleting sets it to 0.
 */
const live = 1

/**
 * What a caller supplies. Key and unit are left out because they are worked out here, and the
 * plate is needed only without a `carId`.
 */
type NewViolation = Omit<StoredViolation, 'id' | 'carNo' | 'orgId' | 'orgName'> & { carNo?: string }

export function serveViolations(platform: Platform) {
  const { get, post } = platform

  // Inside this handler `violations` means the rows visible to the user and hides the table of the
  // same name.
  get('/api/getViolationList', visibleRecords(violations, granted), ({ query }, violations) => {
    const found = filter(violations.reverse(), query, {
      violationType: ({ violationType }, code) => isSameValue(violationType, code),
      // Uses the present nature of the unit, while `orgName` below searches the name copied into
      // the record.
      institutionalnature: ({ orgId }, code) =>
        isSameValue(organisation(platform, orgId).institutionalnature, code),
      orgName: ({ orgName }, text) => includes(orgName, text),
      driverName: ({ driverName }, text) => includes(driverName, text),
      carType: ({ carId }, code) => isSameValue(vehicleOnRecord(platform, carId).tCarModelId, code),
      carNo: matchesPlate(platform),
      startTime: ({ violationTime }, bound) => notBefore(violationTime, bound),
      endTime: ({ violationTime }, bound) => notAfter(violationTime, bound),
    })
    // Labels are put in after filtering, since the filter on `violationType` compares codes.
    const data = page(found, query.pageNum, query.pageSize, 1).map((row): Violation => ({
      ...row,
      carNo: plateWithCurrent(platform, row.carId, row.carNo),
      violationType: labelOf('trafficViolations', row.violationType),
    }))
    return { data, totalSize: found.length }
  })

  post<NewViolation>('/api/createTalViolations', withPermission(granted), ({ body, user }) => {
    // Exactly eleven digits starting with 1. `enterViolation` itself asks only for a number that
    // is not empty, so other callers are not held to this format.
    if (!/^1\d{10}$/.test(body.driverMobile)) throw new Refusal('手机号格式不正确！')
    return enterViolation(platform, user, body)
  })

  // The size comes after the query and overrides it, so a request cannot set its own.
  get(
    '/api/talViolationAnnexsList',
    whoMaySee(violations, 'violationId.equals', granted),
    ({ query }, { id }) => criteria(photos(platform).by('violationId', id), { ...query, size: '100' }),
  )

  post(
    '/api/uploadViolationAnnex',
    whoMaySee(violations, 'violationId', granted),
    (call, { id: violationId }) => {
      const { file } = call
      // The limit is 5,242,880 bytes, and a file of exactly that size passes. A bad file is
      // answered with `result` '1' instead of a refusal, and nothing is stored.
      if (!file || !['image/jpeg', 'image/png'].includes(file.type) || file.bytes.length > 5 * 1024 * 1024)
        return { result: '1', message: '只可上传5M以内的图片' }
      const { path: annexUrl, name: annexName } = store(platform, call)
      addPhoto(platform, { violationId, annexName, annexUrl })
      return { result: '0' }
    },
  )

  post('/api/deleteTalViolationAnnexs', withPermission(granted), ({ query, user }) => {
    // The violation is read from the photo's record, not from the request. Otherwise a user could
    // name a visible violation together with a photo of another one.
    const { id, violationId } = photos(platform).get(query.id)
    requireVisible(platform, user, violations, violationId)
    // The photo is only marked; its record stays in the table.
    photos(platform).change(id, { deleteflag: 0 })
    return true
  })
}

export function enterViolation(platform: Platform, user: User, entered: NewViolation) {
  // A key takes precedence over a plate. The plate leads only to the key, and the vehicle's state
  // is then looked up for the time of the violation.
  const carId = entered.carId || vehicleCalled(platform, entered.carNo).carId
  const vehicle = requireVisibleVehicle(
    platform,
    user,
    vehicleOfPlateAt(platform, carId, entered.violationTime),
  )
  // The vehicle may be held by a department, but the violation is booked on its unit.
  const unit = unitOf(platform, vehicle.orgId)
  const { violationTime, violationType } = entered
  if (!isTime(violationTime) || violationTime > latestPastTime(platform)) throw new Refusal('违章时间不正确')
  // Violations store the code of the type, so the value is compared with `dicValue` and not with
  // the displayed text.
  if (!dictionary('trafficViolations').some(({ dicValue }) => isSameValue(dicValue, violationType)))
    throw new Refusal('请选择违章类型')
  // Trimming first means that a field of spaces counts as empty and is refused below.
  const [violationPlace, violationDescption, driverName, driverMobile] = (
    ['violationPlace', 'violationDescption', 'driverName', 'driverMobile'] as const
  ).map((name) => String(entered[name] ?? '').trim())
  if (!violationPlace || !violationDescption || !driverName || !driverMobile)
    throw new Refusal('请填写完整的违章信息')
  // Names each field, so anything else in the request is not stored. Plate and unit are copied and
  // stay as they were at that time.
  return violations(platform).add({
    id: nextKey(platform, 'WZ'),
    carNo: vehicle.carNo,
    carId: vehicle.carId,
    orgId: unit.orgId,
    orgName: unit.orgName,
    violationTime,
    violationPlace,
    violationDescption,
    violationType,
    driverName,
    driverMobile,
  })
}

/**
 * `deleteflag` is set last, so a new photo starts out in use.
 */
export const addPhoto = (platform: WithTables, photo: Omit<Photo, 'id' | 'deleteflag'>) =>
  photos(platform).add({ id: nextKey(platform, 'WT'), ...photo, deleteflag: live })

/** Adds a sample violation for some of the recent trips. */
export function seedViolations(platform: Platform) {
  // Adds records directly instead of through `enterViolation`, as there is no user whose rights
  // could be checked. An unknown driver therefore leaves an empty phone number, which the form
  // would refuse.
  const chance = new Chance(33)
  const past = sentCars(platform).rows.filter(
    ({ bizid, returndate, carid }) => returndate && carid && !isLease(trips(platform).get(bizid)),
  )
  for (const { bizid, carid, carno, driverId, driverName, returndate } of past.slice(-1200)) {
    // Keeps about 3 in 100 of at most 1200 trips, so some 36 violations.
    if (!chance.happens(0.03)) continue
    // The unit that held the car on its return, which need not be the present one.
    const unit = unitOf(platform, vehicleAt(platform, carid, returndate).orgId)
    // The last entry of the dictionary is never drawn, because the text goes into the description.
    const { dicValue, dicDisplay } = chance.pick(dictionary('trafficViolations').slice(0, -1))
    violations(platform).add({
      id: nextKey(platform, 'WZ'),
      carNo: carno,
      carId: carid,
      orgId: unit.orgId,
      orgName: unit.orgName,
      violationTime: returndate!,
      violationPlace: trips(platform).get(bizid).toplace,
      violationDescption: `返程途中${dicDisplay}`,
      violationType: String(dicValue),
      driverName,
      driverMobile: drivers(platform).find(driverId)?.phonNum ?? '',
    })
  }
}
