import type { PelNode } from '../../../src/features/pel/tree.ts'
import { isWithin, organisations, orgTypes, unitOf, withAncestors } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { maySeeFleet, type User } from '../../core/users.ts'
import { findVehicles } from '../fleet/index.ts'

export interface Asked {
  treeType?: string
  /** Adds the units to a tree of vehicles. */
  group?: boolean
  /** If set, the tree contains only units that the user may see. */
  AREACODE?: string
  /** Name of the unit at the top of the tree. */
  selectedGroupName?: string
}

/** Returns the requested units with all units above them and, for `treeType` "car", their vehicles. */
export function treeOf(
  platform: Platform,
  user: User,
  { treeType, group, AREACODE, selectedGroupName }: Asked,
) {
  const [first] = organisations(platform).by('orgName', selectedGroupName)
  const sees = AREACODE ? maySeeFleet(platform, user) : () => true
  const all = organisations(platform).by('orgType', orgTypes.unit)
  const asked = all.filter(({ orgId }) => (first ? isWithin(platform, orgId, first.orgId) : sees(orgId)))
  const known = new Set(asked.flatMap(({ orgId }) => withAncestors(platform, orgId).map((org) => org.orgId)))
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
