/*
 * Checks fence alarms on a platform with seeded data and a fixed time. The first test replaces all
 * fences by one around the yard of a vehicle that made a trip, then reads the alarms twice while
 * storage fails. The second moves a vehicle to another unit and looks at which fences still list
 * it.
 */
import { expect, test } from 'vitest'
import { createPlatform } from '../../index.ts'
import { sharedSeed } from '../../sharedSeed.ts'
import { organisations, unitOf } from '../../core/organisation.ts'
import { Records } from '../../core/records.ts'
import { alter, vehicles } from '../fleet/vehicles.ts'
import { instant, yardOf } from '../monitoring/movement.ts'
import { pointOf } from '../monitoring/province/towns.ts'
import { sentCars } from '../vehicle-use/trips.ts'
import { crossingsOf, watches } from './crossings.ts'
import { alarmTypes, areaTypes, fences, type StoredFence } from './fences.ts'

const now = () => new Date('2026-03-18T09:00:00+08:00')

// The last column holds `isLeaving` for each expected alarm in order: `[true, false]` is a
// departure followed by a return.
test.each<[string, Partial<StoredFence>, boolean[]]>([
  ['two alarms if the fence watches both directions', { eAlarmtype: alarmTypes.both }, [true, false]],
  ['one alarm if the fence only watches departures', { eAlarmtype: alarmTypes.leaving }, [true]],
  ['one alarm if the fence only watches arrivals', { eAlarmtype: alarmTypes.entering }, [false]],
  ['no alarm if the fence is switched off', { eOn: 0 }, []],
  ['no alarm outside the hours of the fence', { timeOn: 1, eStartime: '03:00', eEndtime: '03:01' }, []],
])('even with a full disk, a trip out of a fenced area and back raises %s', (_, changes, leavings) => {
  const platform = createPlatform({ now, seeding: sharedSeed })
  const [model] = fences(platform).rows
  for (const { eId } of fences(platform).rows) fences(platform).remove(eId)
  const sent = sentCars(platform).rows.find(
    (one) => one.returndate && vehicles(platform).find(one.carid)?.keyId,
  )!
  const vehicle = vehicles(platform).get(sent.carid)
  const yard = { areatype: areaTypes.circle, outline: [pointOf(yardOf(platform, vehicle))], radius: 5 }
  fences(platform).add({ ...model, ...yard, eName: '车场', carIds: [vehicle.carId], ...changes })
  // Starts one second before departure, so that the first position lies inside the yard. A
  // crossing is only found by comparison with an earlier position.
  watches(platform).add({ name: 'fences', until: instant(sent.startusetime) - 1000 })

  const full = () => {
    throw new Error('no space left on device')
  }
  // Copies the seeded records into a store whose `keep` throws, which stands for the full disk.
  const records = new Records(platform.records.snapshot(), { keep: full })
  const back = { ...platform, records, now: () => new Date(instant(sent.returndate) + 1000) }
  const raised = () =>
    records.settle(() => crossingsOf(back, [vehicle], '')).filter(({ fenceName }) => fenceName === '车场')
  const first = raised()
  expect(first.map(({ isLeaving }) => isLeaving)).toEqual(leavings)
  // With no fence left, nothing can be calculated anew, so the second reading must find the alarms
  // that the first one stored in memory.
  for (const { eId } of fences(back).rows) fences(back).remove(eId)
  expect(raised()).toEqual(first)
})

test("a vehicle transferred to another unit is removed from its old unit's fences, but not from the province's", () => {
  const platform = createPlatform({ now, seeding: sharedSeed })
  // Needs a second vehicle, so that the test also shows that the others stay bound.
  const fence = fences(platform).rows.find(({ carIds }) => carIds.length > 1)!
  const [{ orgId: province }] = organisations(platform).rows
  const ofProvince = fences(platform).add({ ...fence, eId: 'P1', orgId: province })
  const [carId, ...others] = fence.carIds
  // Any organisation in a unit other than the fence's owner will do as the destination.
  const { orgId } = vehicles(platform).rows.find((one) => unitOf(platform, one.orgId).orgId !== fence.orgId)!
  alter(platform, carId, { orgId })
  expect(fences(platform).get(fence.eId).carIds).toEqual(others)
  expect(fences(platform).get(ofProvince.eId).carIds).toContain(carId)
})
