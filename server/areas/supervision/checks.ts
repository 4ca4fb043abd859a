/*
 * Keeps the inspections that one unit makes of another unit's vehicles. `checks` defines who may
 * read and who may change a record, and the routes get their rows through those rules. New and
 * changed checks both pass through `entered`, which validates them and settles the vehicle and
 * unit. Plate and unit names are copied into the record, while the nature of the unit and a newer
 * plate are looked up on reading.
 */
import type { Check } from '../../../src/features/supervision/check.ts'
import { dictionary, labelOf } from '../../core/dictionaries.ts'
import { fullName, organisation, organisations } from '../../core/organisation.ts'
import type { Call } from '../../core/endpoints.ts'
import type { Platform } from '../../core/platform.ts'
import { filter, includes, isSameValue, page, type Query } from '../../core/queries.ts'
import { defineTable, nextKey, type WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { visibleRecords, whoMayChange, withAccess, withPermission } from '../../core/rights.ts'
import { Chance } from '../../core/samples/chance.ts'
import { formatTime } from '../../core/time.ts'
import { maySeeFleet, type User } from '../../core/users.ts'
import { plateWithCurrent, type Vehicle, vehicleOfPlateAt } from '../fleet/vehicles.ts'
import { isPast, requireVisibleVehicle, sampleOutings, vehicleCalled } from './findings.ts'

/** `carOrgNature` is not stored: it is read from the unit that was checked. */
type Stored = {
  /**
   * Members that are worked out for each response are left out, so they cannot be stored by
   * mistake.
   */
  [Member in keyof Omit<Check, 'carOrgNature' | 'readOnly' | `${string}String`>]: string
} & {
  /**
   * Ties the check to the vehicle itself, since its plate can change later.
   */
  carId: string
}

/** Visible to the unit that made the check, which may change it, and to the unit that was checked. */
export const checks = withAccess(
  defineTable<Stored>('checks', 'id'),
  '检查',
  (platform, user) => {
    const sees = maySeeFleet(platform, user)
    return ({ inspectionOrgId, carOrgId }) => sees(inspectionOrgId) || sees(carOrgId)
  },
  (platform, user) => {
    const sees = maySeeFleet(platform, user)
    return ({ inspectionOrgId }) => sees(inspectionOrgId)
  },
)

const granted = '监督检查信息管理'

export function serveChecks(platform: Platform) {
  platform.fields({ happenTime: 'time', dealTime: 'time' })
  const { post } = platform
  const at = (step: string) => `/api/inspectionInfoManage/${step}`

  post(at('query'), visibleRecords(checks, granted), ({ body, user }: Call<Query>, visible) => {
    // Tells for each row whether this user may change it. A unit that was merely checked gets its
    // rows as `readOnly`.
    const leads = checks.leads(platform, user)
    const natureOf = ({ carOrgId }: Stored) => organisation(platform, carOrgId).institutionalnature
    const found = filter(visible.reverse(), body, {
      inspectionOrgName: ({ inspectionOrgName }, text) => includes(inspectionOrgName, text),
      carOrgName: ({ carOrgName }, text) => includes(carOrgName, text),
      // Compares the code, before the response turns it into a label: a request with '1' finds the
      // rows that are then shown as '党政机关'.
      carOrgNature: (check, code) => isSameValue(natureOf(check), code),
    })
    // The plate sent here can include the current one. Forms send this text back, and `entered`
    // compares against it.
    const data = page(found, body.pageNum, body.pageSize).map((check): Check => ({
      ...check,
      carNo: plateWithCurrent(platform, check.carId, check.carNo),
      carOrgNature: labelOf('unitNatures', natureOf(check)),
      readOnly: !leads(check),
    }))
    return { data, totalSize: found.length }
  })

  // Accepts a single check or an array, and answers with an array in both cases. `entered` runs
  // before `nextKey`, so a refused check uses up no key.
  post<Check[]>(at('add'), withPermission(granted), ({ body, user }) =>
    [body]
      .flat()
      .map((sent) => checks(platform).add({ ...entered(platform, user, sent), id: nextKey(platform, 'JC') })),
  )
  post(at('update'), whoMayChange(checks, 'id', granted), ({ body, user }: Call<Check>, stored) =>
    checks(platform).change(stored.id, entered(platform, user, body, stored)),
  )
  post(at('del'), whoMayChange(checks, 'id', granted), (_, { id }) => {
    checks(platform).remove(id)
    return { id }
  })
}

/**
 * Checks store the displayed text of these dictionaries, not the code, so the text is what must
 * match.
 */
const isEntryOf = (name: 'supervisionProblems' | 'supervisionHandlings', text: string) =>
  dictionary(name).some(({ dicDisplay }) => dicDisplay === text)

/** Validates the fields of a check. Keeps the stored vehicle and unit unless another vehicle is named. */
function entered(platform: Platform, user: User, sent: Check, stored?: Stored) {
  const { questionType, inspectionDealType } = sent
  const [dealDes, dealPersonCount] = [sent.dealDes, sent.dealPersonCount].map((text) =>
    String(text ?? '').trim(),
  )
  // Brings the sent times, such as ISO times in UTC, into the platform's own text format. The
  // comparisons below work on text and need both times in that form.
  const [happenTime, dealTime] = [sent.happenTime, sent.dealTime].map((time) => formatTime(new Date(time)))
  if (
    !isEntryOf('supervisionProblems', questionType) ||
    !isEntryOf('supervisionHandlings', inspectionDealType)
  ) {
    throw new Refusal('检查信息不完整')
  }
  if (!dealDes || dealDes.length > 200) throw new Refusal('具体处理措施不正确')
  // Allows 1 to 9999 without leading zeros: '0', '07' and '10000' are refused.
  if (!/^[1-9]\d{0,3}$/.test(dealPersonCount)) throw new Refusal('处理人数不正确')
  if (!isPast(platform, happenTime) || !isPast(platform, dealTime)) throw new Refusal('时间不正确')
  // Equal times pass, for a problem that was dealt with on the spot.
  if (happenTime > dealTime) throw new Refusal('发生时间不能晚于处理时间！')
  // An unchanged plate keeps the stored vehicle, even if it has since moved to another unit. Any
  // other plate is resolved to a vehicle, then to its state at `happenTime`, and must belong to
  // the user's units at that time.
  const vehicle =
    stored && plateWithCurrent(platform, stored.carId, stored.carNo) === sent.carNo
      ? stored
      : vehiclePart(
          platform,
          requireVisibleVehicle(
            platform,
            user,
            vehicleOfPlateAt(platform, vehicleCalled(platform, sent.carNo).carId, happenTime),
          ),
        )
  // `vehicle` may be the whole stored record, so it has to come first. Spread later, it would
  // overwrite the new entries with the old ones.
  return {
    ...vehicle,
    ...leader(platform, sent.inspectionOrgId),
    questionType,
    inspectionDealType,
    dealDes,
    dealPersonCount,
    happenTime,
    dealTime,
  }
}

/**
 * Takes the name from the organisation table, so a name in the request has no effect.
 */
function leader(platform: WithTables, key: unknown) {
  const { orgId } = organisations(platform).get(key)
  return { inspectionOrgId: orgId, inspectionOrgName: fullName(platform, orgId) }
}

/**
 * A copy of the plate, colour and unit as they were, which later changes to the vehicle do not
 * touch.
 */
const vehiclePart = (platform: WithTables, { carId, carNo, platecolor, orgId }: Vehicle) => ({
  carId,
  carNo,
  carNoColor: labelOf('plateColours', platecolor),
  carOrgId: orgId,
  carOrgName: fullName(platform, orgId),
})

/** Adds sample checks by the office that looks after all official vehicles. */
export function seedChecks(platform: Platform) {
  const chance = new Chance(43)
  const measures = ['约谈当事人并作书面检查', '责成单位限期整改并报告结果', '全省通报，取消本年度评优资格']
  const [office] = organisations(platform).by('orgName', '省机关事务管理局')
  for (const { vehicle, sent } of sampleOutings(platform, chance)) {
    // Dealing follows 1 to 9 days after the return but is capped at the present. A car that
    // returned yesterday with a draw of 5 is dealt with now, not in four days.
    const happened = new Date(sent.returndate!)
    checks(platform).add({
      id: nextKey(platform, 'JC'),
      ...vehiclePart(platform, vehicle),
      ...leader(platform, office.orgId),
      happenTime: sent.returndate!,
      questionType: chance.pick(dictionary('supervisionProblems')).dicDisplay,
      inspectionDealType: chance.pick(dictionary('supervisionHandlings')).dicDisplay,
      dealDes: chance.pick(measures),
      dealTime: formatTime(
        new Date(Math.min(+happened + chance.between(1, 9) * 86_400_000, +platform.now())),
      ),
      dealPersonCount: String(chance.between(1, 3)),
    })
  }
}
