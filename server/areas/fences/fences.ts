/*
 * Defines the stored form of a fence, its access-controlled table and its two sets of codes.
 * `onWire` turns a stored fence into the client's format, and `encloses` decides whether a point
 * lies inside, by a different test for circles, drawn shapes and administrative areas.
 */
import type { Fence, FenceFields } from '../../../src/features/fences/fence.ts'
import { defineTable } from '../../core/records.ts'
import { byOrganisation, withAccess } from '../../core/rights.ts'
import { border, province } from '../monitoring/province/atlas.ts'
import { distance, isInside, type Point } from '../monitoring/province/geometry.ts'
import { addressOf } from '../monitoring/province/places.ts'
import { townNear } from '../monitoring/province/towns.ts'
import { areaName } from '../organisation/areas.ts'

export interface StoredFence extends FenceFields {
  eId: string
  /** The unit that owns the fence. */
  orgId: string
  areatype: number
  outline: Point[]
  carIds: string[]
}

export const fences = withAccess(defineTable<StoredFence>('fences', 'eId'), '围栏', byOrganisation)

export const areaTypes = { rectangle: 1, polygon: 2, circle: 3, area: 4 }
export const alarmTypes = { entering: '1', leaving: '2', both: '3' }

/**
 * Leaves out `carIds`, since a user may not be allowed to see every bound vehicle. `cSort` numbers
 * the corners from 0, which records their order.
 */
export const onWire = ({ outline, ...fields }: StoredFence): Fence => ({
  electronicfences: { ...fields, carIds: undefined } as FenceFields,
  coordinates: outline.map(([cLonx, cLaty], cSort) => ({ cLonx, cLaty, cSort })),
})

export function encloses(fence: StoredFence, point: Point) {
  if (fence.areatype === areaTypes.circle) return distance(fence.outline[0], point) <= fence.radius!
  if (fence.areatype !== areaTypes.area) return isInside(point, fence.outline)
  // The map has no borders within the province, so a point belongs to the nearest town.
  if (areaName(fence.province) !== province || !isInside(point, border)) return false
  if (fence.city && townNear(point).city !== areaName(fence.city)) return false
  // An empty `area` means the whole city, and an empty `city` above means the whole province.
  return !fence.area || addressOf(point).includes(areaName(fence.area)!)
}
