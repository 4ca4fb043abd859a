import dayjs from 'dayjs'
import type { NoOrderUse } from '../../../src/features/home/api.ts'
import { organisation } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { defineTable, type WithTables } from '../../core/records.ts'
import { formatTime } from '../../core/time.ts'
import { hasRole, maySeeOrg, type User, users } from '../../core/users.ts'
import { asKnownTo, vehicleAt, vehicles } from '../fleet/vehicles.ts'
import { outUntil, sentBetween } from './outings.ts'
import { trips } from './trips.ts'

/** A drive that a vehicle's terminal reported although the vehicle had no trip. */
interface Drive {
  driveId: string
  carId: string
  start: string
  end: string
  toplace: string
}

const drives = defineTable<Drive>('drivesWithoutOrder', 'driveId')

/** Minutes of a drive that may stay uncovered, since users enter the times of a trip roughly. */
const slack = 15

/** Returns the longest part of a drive that no trip covers. Parts of up to `slack` minutes don't count. */
function unsettled(platform: WithTables, drive: Drive): Drive[] {
  const uses = sentBetween(platform, drive.carId, drive.start, drive.end)
  if (!uses.length) return [drive]
  const bounds = [
    drive.start,
    ...uses.flatMap((use) => [use.startusetime!, outUntil(use) ?? drive.end]),
    drive.end,
  ]
    .filter((time) => time >= drive.start && time <= drive.end)
    .sort()
  const isCovered = (start: string, end: string) =>
    uses.some((use) => use.startusetime! <= start && end <= (outUntil(use) ?? '9999'))
  const minutes = ({ start, end }: Drive) => dayjs(end).diff(start, 'minute')
  return bounds
    .map((start, index) => ({ ...drive, start, end: bounds[index + 1] ?? start }))
    .filter((rest) => minutes(rest) > slack && !isCovered(rest.start, rest.end))
    .sort((one, other) => minutes(other) - minutes(one))
    .slice(0, 1)
}

export const drivesWithoutOrder = (platform: WithTables, carId: string) =>
  drives(platform)
    .by('carId', carId)
    .flatMap((drive) => unsettled(platform, drive))

/** Returns uncovered drives to managers of the vehicle's fleet at that time, each with its previous trip. */
export function noOrderUses(platform: WithTables, user: User) {
  if (!hasRole(user, '车队管理员', '单位管理员', '省级管理员')) return []
  const sees = maySeeOrg(platform, user)
  const open = drives(platform).rows.flatMap((drive) => unsettled(platform, drive))
  return open.flatMap(({ carId, start, end }): NoOrderUse[] => {
    // Skips vehicles that were disposed of.
    const vehicle = vehicles(platform).find(carId)
    if (!vehicle) return []
    const { orgId } = vehicleAt(platform, carId, start)
    if (!sees(orgId)) return []
    const { carNo } = asKnownTo(platform, (known) => sees(known.orgId), vehicle) ?? vehicle
    const bizid = sentBetween(platform, carId, '', start).at(-1)?.bizid
    return [{ carNo, start, end, orgName: organisation(platform, orgId).orgName, bizid }]
  })
}

/** Adds three evening drives for the fleet of the sample accounts, each to the last trip's destination. */
export function seedDrives(platform: Platform) {
  const { orgId } = users(platform).rows.find((user) => user.password && hasRole(user, '车队管理员'))!
  const cars = vehicles(platform).by('orgId', orgId).reverse()
  for (const [index, daysAgo] of [9, 12, 17].entries()) {
    const evening = dayjs(platform.now()).startOf('day').subtract(daysAgo, 'day').add(19, 'hour')
    const [start, end] = [7 * daysAgo, 260].map((minutes) =>
      formatTime(evening.add(minutes, 'minute').toDate()),
    )
    const earlier = (carId: string) => sentBetween(platform, carId, '', start).at(-1)
    const { carId } = cars.find(
      ({ carId, keyId }) =>
        keyId &&
        earlier(carId) &&
        !sentBetween(platform, carId, start, end).length &&
        !drives(platform).by('carId', carId).length,
    )!
    const { toplace } = trips(platform).get(earlier(carId)!.bizid)
    drives(platform).add({ driveId: `WD${index + 1}`, carId, start, end, toplace })
  }
}
