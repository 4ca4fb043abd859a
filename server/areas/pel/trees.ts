import type { PelNode } from '../../../src/features/pel/tree.ts'
import { above, isWithin, organisations, orgTypes, unitOf } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { fleetView, type User } from '../../core/users.ts'
import { findVehicles } from '../fleet/index.ts'

export interface Asked {
  treeType?: string
  /** A tree of vehicles has units only where they are asked for. */
  group?: boolean
  /** The area of the user, which stands for all that they see; all units without it. */
  AREACODE?: string
  /** The unit with which the tree begins. */
  selectedGroupName?: string
}

/** The units with those above them, which hold the tree together, and the vehicles where they are to be chosen. */
export function treeOf(
  platform: Platform,
  user: User,
  { treeType, group, AREACODE, selectedGroupName }: Asked,
) {
  const [first] = organisations(platform).by('orgName', selectedGroupName)
  const sees = AREACODE ? fleetView(platform, user) : () => true
  const all = organisations(platform).by('orgType', orgTypes.unit)
  const asked = all.filter(({ orgId }) => (first ? isWithin(platform, orgId, first.orgId) : sees(orgId)))
  const known = new Set(asked.flatMap(({ orgId }) => above(platform, orgId).map((org) => org.orgId)))
  const units = all.filter(({ orgId }) => known.has(orgId))
  const nodes = units.map(({ orgId, parentId, orgName }): PelNode => ({
    ID: orgId,
    PID: known.has(parentId) ? parentId : '',
    NAME: orgName,
    NODE_TYPE: 'group',
    GROUPNAME: orgName,
  }))
  if (treeType !== 'car') return nodes
  const cars = findVehicles(platform, user, {}).flatMap(({ carId, carNo, orgId }): PelNode[] => {
    const unit = unitOf(platform, orgId)
    if (!known.has(unit.orgId)) return []
    return [{ ID: `C${carId}`, PID: unit.orgId, NAME: carNo, NODE_TYPE: 'car', GROUPNAME: unit.orgName }]
  })
  return group ? [...nodes, ...cars] : cars
}
