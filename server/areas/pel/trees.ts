import type { PelNode } from '../../../src/features/pel/tree.ts'
import { isWithin, organisations, orgTypes, unitOf } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import type { User } from '../../core/users.ts'
import { findVehicles } from '../fleet/index.ts'
import { unitWithCode } from './users.ts'

export interface Asked {
  treeType?: string
  /** A tree of vehicles has units only where they are asked for. */
  group?: boolean
  /** The code of the unit with which the tree begins, or its name; all units without either. */
  AREACODE?: string
  selectedGroupName?: string
}

/** The units below the one that stands above those asked for, and the vehicles where they are to be chosen. */
export function treeOf(
  platform: Platform,
  user: User,
  { treeType, group, AREACODE, selectedGroupName }: Asked,
) {
  const first = selectedGroupName
    ? organisations(platform).by('orgName', selectedGroupName)[0]
    : unitWithCode(platform, AREACODE)
  const units = organisations(platform)
    .by('orgType', orgTypes.unit)
    .filter(({ orgId }) => !first || orgId === first.parentId || isWithin(platform, orgId, first.orgId))
  const known = new Set(units.map(({ orgId }) => orgId))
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
