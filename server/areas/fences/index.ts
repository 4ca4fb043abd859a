/*
 * Serves the requests that list, save and delete fences and bind vehicles to them. Each change
 * first checks rights and input, then calls `watchFences`, and only then writes to the table. That
 * order stores past crossings under the old fence and lets a refused request change nothing. A
 * listener applies the same order when a vehicle moves to another organisation.
 */
import type { FencePage } from '../../../src/features/fences/api.ts'
import type { Fence } from '../../../src/features/fences/fence.ts'
import { type Call, withCode0 } from '../../core/endpoints.ts'
import { isWithin } from '../../core/organisation.ts'
import type { Area, Platform } from '../../core/platform.ts'
import { oneOf, page } from '../../core/queries.ts'
import { nextKey } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { requireVisible, visibleRecords, whoMaySee, withPermission } from '../../core/rights.ts'
import { maySeeOrg, type User } from '../../core/users.ts'
import { onOrgChange, vehicles, vehiclesOnRecord } from '../fleet/vehicles.ts'
import { areaName } from '../organisation/areas.ts'
import { watchFences } from './crossings.ts'
import { alarmTypes, areaTypes, fences, onWire, type StoredFence } from './fences.ts'
import { seedFences } from './seed.ts'

/** Geofences, and the vehicles bound to them. */
export const fencing: Area = { serve, seed: seedFences }

const granted = '围栏设置'

function serve(platform: Platform) {
  platform.fields({ electronicfences: 'record', coordinates: 'records', carIds: 'list' })
  const { get, post } = platform

  /** Splits the vehicles bound to a fence. Users can see and unbind only `own`; `others` stay bound. */
  function bindingOf(user: User, { carIds }: StoredFence) {
    const sees = maySeeOrg(platform, user)
    // Ids that `vehicles` does not find end up in neither list, so the next selection drops them
    // unless the client sends them again.
    const inService = carIds.filter((carId) => vehicles(platform).find(carId))
    const own = inService.filter((carId) => sees(vehicles(platform).get(carId).orgId))
    return { own, others: inService.filter((carId) => !own.includes(carId)) }
  }

  post(
    '/api/getElectronicFence',
    visibleRecords(fences, granted),
    ({ body: { pageNum, pageSize } }: Call<Record<string, string>>, fences): FencePage => ({
      totalSize: fences.length,
      electronicFencesParams: page(fences.reverse(), pageNum, pageSize, 1).map(onWire),
    }),
    withCode0,
  )

  post<Fence>(
    '/api/createElectronicFence',
    withPermission(granted),
    ({ body, user }) => {
      // An `eId` means a change to an existing fence, which the user must be able to see. Without
      // one, a new fence is created for the user's own unit.
      const eId = body.electronicfences?.eId
      const held = eId ? requireVisible(platform, user, fences, eId) : undefined
      const fields = checked(body, held)
      watchFences(platform)
      // `checked` returns no `eId`, `orgId` or `carIds`, so saving the form cannot change the
      // owner or the bound vehicles.
      const base = held ?? { eId: nextKey(platform, 'WL'), orgId: user.unitId, carIds: [] }
      fences(platform).add({ ...base, ...fields })
    },
    withCode0,
  )

  platform.delete(
    '/api/delElectronicFence/:eId',
    withPermission(granted),
    ({ params, user }) => {
      // A missing fence counts as deleted, because the client may retry after a lost response.
      if (!fences(platform).find(params.eId)) return
      const { eId } = requireVisible(platform, user, fences, params.eId)
      watchFences(platform)
      fences(platform).remove(eId)
    },
    withCode0,
  )

  get(
    '/api/getCarFence/:eId',
    whoMaySee(fences, 'eId', granted),
    ({ user }, fence) => bindingOf(user, fence).own.map((carId) => ({ carId })),
    withCode0,
  )

  post(
    '/api/carSelectFence',
    whoMaySee(fences, 'fenceId', granted),
    ({ body, user }: Call<{ carIds: string[] }>, fence) => {
      // Only an empty list unbinds all vehicles that the user sees. A missing list is an error.
      if (!body.carIds) throw new Refusal('请选择车辆')
      // Every id is checked before anything is written, so one vehicle outside the user's view
      // refuses the whole selection.
      const sent = body.carIds.map((carId) => requireVisible(platform, user, vehiclesOnRecord, carId).carId)
      watchFences(platform)
      // If A, B and C are bound and the user sees only A and B, sending B leaves B and C. The set
      // removes duplicates.
      fences(platform).change(fence.eId, {
        carIds: [...new Set([...sent, ...bindingOf(user, fence).others])],
      })
    },
    withCode0,
  )
}

// Unbinds a vehicle that has moved to another unit: no unit would see both the vehicle and the fence.
onOrgChange((platform, { carId, orgId }, was) => {
  watchFences(platform)
  for (const fence of fences(platform).rows.filter(({ carIds }) => carIds.includes(carId))) {
    // A move within the fence owner's organisation keeps the binding. So does a move of a vehicle
    // that was bound from outside it.
    if (isWithin(platform, was.orgId, fence.orgId) && !isWithin(platform, orgId, fence.orgId))
      fences(platform).change(fence.eId, { carIds: fence.carIds.filter((one) => one !== carId) })
  }
})

/**
 * Requires two digits for the hour, because times are compared as strings: "9:00" would sort after
 * "10:00".
 */
const isClock = (time: string) => /^([01]\d|2[0-3]):[0-5]\d$/.test(time)

/**
 * Turns the client's fence into fields ready to store, or throws a `Refusal` that names the first
 * problem. `held` is the stored fence when an existing one is changed.
 */
function checked({ electronicfences: sent, coordinates }: Fence, held?: StoredFence) {
  const eName = String(sent?.eName ?? '').trim()
  if (!eName || eName.length > 20) throw new Refusal('围栏名称须为1至20个字')
  const { eStartime, eEndtime } = sent
  if (!oneOf(sent.eAlarmtype, Object.values(alarmTypes).join())) throw new Refusal('请选择预警类型')
  // The start may not be later than the end, so a period across midnight, such as 22:00 to 06:00,
  // is refused.
  if (!isClock(eStartime) || !isClock(eEndtime) || eStartime > eEndtime) throw new Refusal('监控时间不正确')
  // Without `coordinates`, the stored outline, type and radius stay: another user may have changed them.
  const outline = coordinates?.length
    ? coordinates.map(({ cLonx, cLaty }) => [Number(cLonx), Number(cLaty)] as const)
    : undefined
  // Type and radius come from the same source as the outline, so that a stored circle cannot be
  // combined with a newly sent type.
  const { areatype, radius } = held && !outline ? held : sent
  const fields = {
    eName,
    eAlarmtype: String(sent.eAlarmtype),
    eOn: Number(Number(sent.eOn) === 1),
    timeOn: Number(Number(sent.timeOn) === 1),
    eStartime,
    eEndtime,
    areatype: Number(areatype),
    radius: radius && Number(radius),
    province: sent.province,
    city: sent.city,
    area: sent.area,
    outline: outline ?? held?.outline ?? [],
  }
  if (!liesSomewhere(fields)) throw new Refusal('围栏范围不正确')
  return fields
}

/**
 * Checks that the shape fits its type: known area codes, one centre with a positive radius, four
 * corners, or at least three. An unknown type is refused.
 */
function liesSomewhere({
  areatype,
  outline,
  radius = 0,
  province,
  city,
  area,
}: Omit<StoredFence, 'eId' | 'orgId' | 'carIds'>) {
  // City and area may be empty, but a code that is given must have a name.
  if (areatype === areaTypes.area)
    return areaName(province) && [city, area].every((id) => !id || areaName(id))
  // `Number` turns unreadable coordinates into NaN, which is caught here.
  if (!outline.flat().every(Number.isFinite)) return false
  if (areatype === areaTypes.circle) return outline.length === 1 && radius > 0
  return areatype === areaTypes.rectangle
    ? outline.length === 4
    : areatype === areaTypes.polygon && outline.length > 2
}
