import { defineTable, type WithTables } from './records.ts'

export type OrgType = '0' | '1' | '2' | '3' | '4' | '5'
export const orgTypes = {
  unit: '0',
  department: '1',
  fleet: '2',
  repair: '3',
  insurer: '4',
  leasing: '5',
} as const

/** A unit, one of its departments or fleets, or a company that works for the units. */
export interface Organisation {
  orgId: string
  orgName: string
  orgType: OrgType
  /** "0" for the root. */
  parentId: string
  areaCode: string
  /** Value of the dictionary `unitNatures`. */
  institutionalnature: string
  /** Value of the dictionary `unitLevels`. */
  institutionallevel: string
  unitcarnum: number
  unitpersonnum: number
  unitrealpersonnum: number
  gadderess: string
  chargepersonforcar: string
  chargetelforcar: string
  chargepersonfordispatch: string
  chargetelfordispatch: string
  longitude: number
  latitude: number
}

export const organisations = defineTable<Organisation>('organisations', 'orgId')

export const organisation = (platform: WithTables, orgId: string) => organisations(platform).get(orgId)

/** Returns the organisation and its ancestors, from the bottom up. */
export function withAncestors(platform: WithTables, orgId: string): Readonly<Organisation>[] {
  const org = organisations(platform).find(orgId)
  return org ? [org, ...withAncestors(platform, org.parentId)] : []
}

/** The unit to which a department or fleet belongs; a unit or company belongs to itself. */
export function unitOf(platform: WithTables, orgId: string) {
  const org = organisation(platform, orgId)
  const isPart = org.orgType === orgTypes.department || org.orgType === orgTypes.fleet
  return isPart ? organisation(platform, org.parentId) : org
}

/** Departments request trips, but have no vehicles. */
export const isDepartment = (platform: WithTables, orgId = '') =>
  organisations(platform).find(orgId)?.orgType === orgTypes.department

/** Prefixes the name of a department or fleet with its unit's name, because every unit has a "车队". */
export function fullName(platform: WithTables, orgId: string) {
  const [{ orgName }, unit] = [organisation(platform, orgId), unitOf(platform, orgId)]
  return unit.orgId === orgId ? orgName : unit.orgName + orgName
}

export function isWithin(platform: WithTables, orgId: string, top: string): boolean {
  const org = organisations(platform).find(orgId)
  return Boolean(org) && (orgId === top || isWithin(platform, org!.parentId, top))
}
