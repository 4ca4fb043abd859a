/*
 * Keeps reports about the use of official vehicles that reach a unit or the province. Choices are
 * stored as codes and sent as labels, with `textsOf` doing the translation and also exposing
 * invalid codes. Adding and changing share `entered`, which checks the fields and settles vehicle
 * and driver. Reading goes by the unit that the report is about, changing by the unit in `toldTo`.
 */
import type { hotlineChoices, HotlineReport } from '../../../src/features/supervision/hotline.ts'
import { labelOf } from '../../core/dictionaries.ts'
import { type Call, withCode200 } from '../../core/endpoints.ts'
import { fullName, isWithin, organisation } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { filter, isSameValue, page } from '../../core/queries.ts'
import { defineTable, nextKey, type WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { byUnit, visibleRecords, whoMayChange, withAccess, withPermission } from '../../core/rights.ts'
import { Chance } from '../../core/samples/chance.ts'
import { maySeeFleet, type User } from '../../core/users.ts'
import { drivers, holderFor, plateWithCurrent, type Vehicle, vehicleOfPlateAt } from '../fleet/vehicles.ts'
import { isPast, requireVisibleVehicle, sampleOutings } from './findings.ts'

/** The fields of `choices` are stored as codes. */
type Stored = { [Member in keyof Omit<HotlineReport, 'readOnly'>]: string } & {
  /** Unit that received the report. Absent if the province received it. */
  toldTo?: string
}

/** The unit that a report is about may read the report but not change it. */
const reports = withAccess(defineTable<Stored>('hotlineReports', 'id'), '举报', byUnit, (platform, user) => {
  // The right to change follows the receiving unit, not `orgId`, which is the unit of the vehicle.
  const sees = maySeeFleet(platform, user)
  return ({ toldTo }) => sees(toldTo)
})

/** Labels of the codes, which start at 1. Requests contain the codes, responses the labels. */
const choices = {
  authenticity: ['属实', '不属实'],
  violationType: ['公车私用', '不文明驾车', '未回场停车', '其他'],
  complaintHandlingType: ['司法处理', '行政处分', '党纪处分', '经济处罚', '批评教育', '其他'],
} satisfies Record<keyof typeof hotlineChoices, string[]>
type Coded = Record<keyof typeof choices, string>

/**
 * Code '2' for `authenticity` reads index 1, '不属实'. A code outside the list, such as '0' or '9',
 * or a missing one gives an empty text, which `entered` takes as a sign of invalid input.
 */
const textsOf = (report: Coded) =>
  Object.fromEntries(
    Object.entries(choices).map(([name, texts]) => [
      name,
      texts[Number(report[name as keyof Coded]) - 1] ?? '',
    ]),
  ) as Coded

/** Access to checks includes the hotline reports, which have no menu entry of their own. */
const granted = '监督检查信息管理'

export function serveHotline(platform: Platform) {
  platform.get('/api/getCarSupervisionList', visibleRecords(reports, granted), ({ query, user }, visible) => {
    // Decides `readOnly` row by row, because a user can see reports about the own unit that
    // another unit received.
    const leads = reports.leads(platform, user)
    const found = filter(visible.reverse(), query, {
      // Both filters use stored keys and current organisation data, before the labels replace the
      // codes.
      orgId: ({ orgId }, top) => isWithin(platform, orgId, holderFor(platform, top)),
      institutionalnature: ({ orgId }, code) =>
        isSameValue(organisation(platform, orgId).institutionalnature, code),
    })
    const data = page(found, query.pageNum, query.pageSize, 1)
    return {
      data: data.map((row): HotlineReport => ({
        ...row,
        ...textsOf(row),
        carNo: plateWithCurrent(platform, row.carId, row.carNo),
        readOnly: !leads(row),
      })),
      totalSize: found.length,
    }
  })

  // `toldTo` comes from the user's account, not from the request, because it decides who may
  // change the report later.
  platform.post<HotlineReport>('/api/insertCarSupervisionRecord', withPermission(granted), ({ body, user }) =>
    reports(platform).add({
      ...entered(platform, user, body),
      id: nextKey(platform, 'JB'),
      toldTo: user.unitId,
    }),
  )
  // `stored` is the record that passed the rights check. Its key is used for the change, and its
  // vehicle is kept where the request names the same one.
  platform.post(
    '/api/updateCarSupervisionRecords',
    whoMayChange(reports, 'id', granted),
    ({ body, user }: Call<HotlineReport>, stored) =>
      reports(platform).change(stored.id, entered(platform, user, body, stored)),
    withCode200,
  )
  platform.delete('/api/deleteCarSupervisionRecord', whoMayChange(reports, 'id', granted), (_, { id }) => {
    reports(platform).remove(id)
    return { id }
  })
}

/** Validates the fields of a report. Keeps the stored vehicle and unit unless another vehicle is named. */
function entered(platform: Platform, user: User, sent: HotlineReport, stored?: Stored) {
  const { time, authenticity, violationType, complaintHandlingType } = sent
  const place = String(sent.place ?? '').trim()
  // The place needs 1 to 50 characters after trimming. A single choice without a label is enough
  // to refuse the report.
  if (!place || place.length > 50 || Object.values(textsOf(sent)).includes('')) {
    throw new Refusal('举报信息不完整')
  }
  // The time is stored as sent, so it must already have the platform's format. It is checked
  // before it is used to look up the vehicle.
  if (!isPast(platform, time)) throw new Refusal('发生时间不正确')
  // The name is read from the driver's record, so key and name in the report agree.
  const { driverId, name: driverName } = drivers(platform).get(sent.driverId)
  // Compares keys, so a new plate on the same vehicle does not count as a change of vehicle.
  const isSame = isSameValue(stored?.carId, sent.carId)
  // The stored record comes first so that the entries below replace its old values. For another
  // vehicle, plate and unit are those at the time of the event, and the unit must be visible to
  // the user.
  return {
    ...(isSame
      ? stored!
      : vehiclePart(
          platform,
          requireVisibleVehicle(platform, user, vehicleOfPlateAt(platform, sent.carId, time)),
        )),
    time,
    place,
    driverId,
    driverName,
    authenticity,
    violationType,
    complaintHandlingType,
  }
}

/**
 * Holds the colour both as code and as label, unlike the other choices, whose labels are added on
 * reading.
 */
const vehiclePart = (platform: WithTables, { carId, carNo, platecolor, orgId }: Vehicle) => ({
  carId,
  carNo,
  carNoColor: platecolor,
  carNoColorString: labelOf('plateColours', platecolor),
  orgId,
  orgName: fullName(platform, orgId),
})

/** Adds a sample report for some of the recent trips. */
export function seedHotline(platform: Platform) {
  const chance = new Chance(41)
  // Draws a code, not an index: for `violationType` with four labels the result is '1' to '4'.
  const anyOf = (name: keyof Coded) => String(chance.between(1, choices[name].length))
  for (const { vehicle, sent, trip } of sampleOutings(platform, chance)) {
    // No `toldTo` is set, which marks the samples as received by the province.
    reports(platform).add({
      id: nextKey(platform, 'JB'),
      ...vehiclePart(platform, vehicle),
      time: sent.returndate!,
      place: trip.toplace,
      driverId: sent.driverId,
      driverName: sent.driverName,
      authenticity: anyOf('authenticity'),
      violationType: anyOf('violationType'),
      complaintHandlingType: anyOf('complaintHandlingType'),
    })
  }
}
