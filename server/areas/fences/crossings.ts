import type { Platform } from '../../core/platform.ts'
import { defineTable, nextKey } from '../../core/records.ts'
import { vehicles } from '../fleet/vehicles.ts'
import { timeOf, track } from '../monitoring/movement.ts'
import type { Point } from '../monitoring/province/geometry.ts'
import { alarmTypes, encloses, fences, type StoredFence } from './fences.ts'

/** An alarm: a bound vehicle has crossed a fence. It stays, whatever becomes of the fence. */
interface Crossing {
  id: string
  carId: string
  fenceName: string
  isLeaving: boolean
  time: string
  point: Point
}

const crossings = defineTable<Crossing>('crossings', 'id')
export const watches = defineTable<{ name: 'fences'; until: number }>('watches', 'name')

function raisesAlarm(
  { eAlarmtype, timeOn, eStartime, eEndtime }: StoredFence,
  isLeaving: boolean,
  time: string,
) {
  const clock = time.slice(11, 16)
  if (timeOn && (clock < eStartime || clock > eEndtime)) return false
  return eAlarmtype !== (isLeaving ? alarmTypes.entering : alarmTypes.leaving)
}

/** Follows the bound vehicles up to now. It runs before a fence changes, so no change reaches into the past. */
export function watchFences(platform: Platform) {
  const until = platform.now().getTime()
  const from = watches(platform).find('fences')?.until ?? until
  watches(platform).add({ name: 'fences', until: Math.max(from, until) })
  const watching = fences(platform).by('eOn', 1)
  for (const carId of new Set(watching.flatMap(({ carIds }) => carIds))) {
    const vehicle = vehicles(platform).find(carId)
    const fixes = vehicle ? track(platform, vehicle, from, until) : []
    for (const fence of watching.filter(({ carIds }) => carIds.includes(carId))) {
      const inside = fixes.map(({ point }) => encloses(fence, point))
      fixes.forEach((fix, index) => {
        if (!index || inside[index] === inside[index - 1]) return
        const [isLeaving, time] = [!inside[index], timeOf(fix)]
        if (!raisesAlarm(fence, isLeaving, time)) return
        const id = nextKey(platform, 'YJ', 6)
        crossings(platform).add({ id, carId, fenceName: fence.eName, isLeaving, time, point: fix.point })
      })
    }
  }
}

/** The alarms of these vehicles from a day or a month on. */
export function crossingsOf(platform: Platform, watched: readonly { carId: string }[], since: string) {
  watchFences(platform)
  return watched
    .flatMap(({ carId }) => crossings(platform).by('carId', carId))
    .filter(({ time }) => time >= since)
}
