import type { Platform } from '../../core/platform.ts'
import { defineTable } from '../../core/records.ts'
import { vehicles } from '../fleet/vehicles.ts'
import { timeOf, track } from '../monitoring/movement.ts'
import type { Point } from '../monitoring/province/geometry.ts'
import { alarmTypes, encloses, fences, type StoredFence } from './fences.ts'

/** An alarm, raised when a bound vehicle crosses a fence. It is kept when the fence changes or is deleted. */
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

/** Calculates the crossings since the last stored time, without storing them. */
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

/** Called before a fence changes, so that earlier crossings are stored according to the old fence. */
export const watchFences = (platform: Platform) => write(platform, follow(platform))

/** Returns the alarms of these vehicles. `since` is a time or the beginning of one, such as "2026-03". */
export function crossingsOf(platform: Platform, watched: readonly { carId: string }[], since: string) {
  const followed = follow(platform)
  // Stores the crossings after the request, so that reading works even with a full disk.
  platform.records.afterwards(() => write(platform, followed))
  return watched
    .flatMap(({ carId }) => [
      ...crossings(platform).by('carId', carId),
      ...followed.crossed.filter((crossing) => crossing.carId === carId),
    ])
    .filter(({ time }) => time >= since)
}
