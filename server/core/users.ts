import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto'
import { isWithin, organisation, organisations, unitOf } from './organisation.ts'
import { defineTable, type WithTables } from './records.ts'
import { Refusal } from './refusal.ts'
import { holds, type Role, roles } from './roles.ts'

export interface User {
  userId: string
  /** The login name; also the passenger's name in the trips of this user. */
  username: string
  name: string
  mobile: string
  orgId: string
  unitId: string
  roles: Role[]
  /** "1": trips name vehicle types and the standard home is shown; "2": the provincial-level home. */
  menuType: '1' | '2'
  /** Absent for staff who appear in the records only and cannot sign in. */
  password?: string
  /** It was set for this user, and is no longer that of all accounts. */
  hasOwnPassword?: boolean
  /** The organisations whose records an administrator lets the user see, in place of what the roles say. */
  dataOrgIds?: string[]
  email?: string
  remark?: string
  /** Deleted by an administrator; what the user did stays on record. */
  hasLeft?: boolean
}

export const users = defineTable<User>('users', 'userId')

export function hash(password: string, salt = randomBytes(8).toString('hex')) {
  return `${salt}:${scryptSync(password, salt, 32, { N: 4096 }).toString('hex')}`
}

export function isPassword({ password: held }: User, typed: string) {
  if (!held) return false
  return timingSafeEqual(Buffer.from(held), Buffer.from(hash(typed, held.split(':')[0])))
}

export const hasRole = (user: User, ...names: Role[]) => names.some((name) => user.roles.includes(name))

/** Refuses what the user's menu does not offer; one of the functions is enough. */
export function permit(user: User, ...functions: string[]) {
  if (!functions.some((name) => holds(user.roles, name))) throw new Refusal('没有该操作的权限', 403)
}

/** The organisations whose records the user may see, each with all below it: the own department, the own unit, or all. */
export function reachOf(platform: WithTables, user: User) {
  if (user.dataOrgIds) return user.dataOrgIds
  const sees = user.roles.map((role) => roles[role].sees)
  if (sees.includes('province')) return [organisations(platform).rows[0].orgId]
  return [sees.includes('unit') ? user.unitId : user.orgId]
}

/** Whether a place belongs to what the user may see. */
export const view = (platform: WithTables, user: User) => within(platform, reachOf(platform, user))

/** The same for vehicles and what they cost: a fleet serves its whole unit, so every department sees them. */
export const fleetView = (platform: WithTables, user: User) =>
  within(
    platform,
    reachOf(platform, user).map((orgId) => unitOf(platform, orgId).orgId),
  )

function within(platform: WithTables, tops: string[]) {
  if (tops.some((top) => organisation(platform, top).parentId === '0')) return () => true
  return (orgId = '') => tops.some((top) => isWithin(platform, orgId, top))
}

/** The staff can look one another up across the province; a company knows its own people only. */
export const knowsPeopleOf = (user: User, orgId: string) =>
  !hasRole(user, '租赁公司用户') || orgId === user.unitId

/** What the client keeps of the signed-in user. */
export function details(platform: WithTables, user: User) {
  const org = organisation(platform, user.orgId)
  const unit = organisation(platform, user.unitId)
  return {
    userId: user.userId,
    username: user.username,
    name: user.name,
    mobile: user.mobile,
    orgId: org.orgId,
    orgName: org.orgName,
    parentId: org.parentId,
    unitId: unit.orgId,
    unitName: unit.orgName,
    roleNames: user.roles.join(','),
    roleIds: user.roles.map((role) => Object.keys(roles).indexOf(role) + 1),
    isLeaseService: hasRole(user, '租赁公司用户') ? '1' : '0',
    setting: { menutype: user.menuType, leaseduser: hasRole(user, '租赁公司用户') ? '1' : '0' },
  }
}
