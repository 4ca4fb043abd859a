import type { Platform } from '../../core/platform.ts'
import { defineTable } from '../../core/records.ts'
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

/** Follows the bound vehicles from where that was last written down up to now. */
function follow(platform: Platform) {
  const now = platform.now().getTime()
  const from = watches(platform).find('fences')?.until ?? now
  const crossed: Crossing[] = []
  const watching = fences(platform).by('eOn', 1)
  for (const carId of new Set(watching.flatMap(({ carIds }) => carIds))) {
    const vehicle = vehicles(platform).find(carId)
    const fixes = vehicle ? track(platform, vehicle, from, now) : []
    for (const fence of watching.filter(({ carIds }) => carIds.includes(carId))) {
      const inside = fixes.map(({ point }) => encloses(fence, point))
      fixes.forEach((fix, index) => {
        if (!index || inside[index] === inside[index - 1]) return
        const [isLeaving, time] = [!inside[index], timeOf(fix)]
        if (!raisesAlarm(fence, isLeaving, time)) return
        const id = `${fence.eId}-${carId}-${Math.round(fix.time / 1000)}`
        crossed.push({ id, carId, fenceName: fence.eName, isLeaving, time, point: fix.point })
      })
    }
  }
  return { crossed, until: Math.max(from, now) }
}

function write(platform: Platform, { crossed, until }: ReturnType<typeof follow>) {
  watches(platform).add({ name: 'fences', until })
  for (const crossing of crossed) crossings(platform).add(crossing)
}

/** It runs before a fence changes, so no change reaches into the past. */
export const watchFences = (platform: Platform) => write(platform, follow(platform))

/** The alarms of these vehicles from a day or a month on. */
export function crossingsOf(platform: Platform, watched: readonly { carId: string }[], since: string) {
  const followed = follow(platform)
  // Whoever only reads needs no place on the disk, and waits for no writing.
  platform.records.afterwards(() => write(platform, followed))
  return watched
    .flatMap(({ carId }) => [
      ...crossings(platform).by('carId', carId),
      ...followed.crossed.filter((crossing) => crossing.carId === carId),
    ])
    .filter(({ time }) => time >= since)
}
