import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto'
import { isWithin, organisation, organisations, unitOf } from './organisation.ts'
import { defineTable, type WithTables } from './records.ts'
import { Refusal } from './refusal.ts'
import { hasPermission, type Role, roles } from './roles.ts'

export interface User {
  userId: string
  /** The login name; also the passenger's name in the trips of this user. */
  username: string
  name: string
  mobile: string
  orgId: string
  unitId: string
  roles: Role[]
  /** "1": standard home; the user requests cars by type. "2": provincial-level home. */
  menuType: '1' | '2'
  /** Absent for staff who appear in the records only and cannot sign in. */
  password?: string
  /** True once the user's password is no longer the initial one of all accounts. */
  hasOwnPassword?: boolean
  /** Organisations whose records the user may see, if an administrator has overridden the roles' defaults. */
  dataOrgIds?: string[]
  email?: string
  remark?: string
  /** True for users whom an administrator has deleted. Their records remain. */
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

/** Refuses the request unless the user has at least one of these functions in the menu. */
export function checkPermission(user: User, ...functions: string[]) {
  if (!functions.some((name) => hasPermission(user.roles, name))) throw new Refusal('没有该操作的权限', 403)
}

/** Returns the top organisations that the user may see. Those below them are included. */
export function reachOf(platform: WithTables, user: User) {
  if (user.dataOrgIds) return user.dataOrgIds
  const sees = user.roles.map((role) => roles[role].sees)
  if (sees.includes('province')) return [organisations(platform).rows[0].orgId]
  return [sees.includes('unit') ? user.unitId : user.orgId]
}

/** Returns a function that tests whether the user may see an organisation's records. */
export const maySeeOrg = (platform: WithTables, user: User) => within(platform, reachOf(platform, user))

/** Like `maySeeOrg`, for vehicles and their costs. Every department sees those of its whole unit. */
export const maySeeFleet = (platform: WithTables, user: User) =>
  within(
    platform,
    reachOf(platform, user).map((orgId) => unitOf(platform, orgId).orgId),
  )

function within(platform: WithTables, tops: string[]) {
  if (tops.some((top) => organisation(platform, top).parentId === '0')) return () => true
  return (orgId = '') => tops.some((top) => isWithin(platform, orgId, top))
}

/** Staff may look up people of the whole province, leasing companies only their own. */
export const knowsPeopleOf = (user: User, orgId: string) =>
  !hasRole(user, '租赁公司用户') || orgId === user.unitId

/** The data of the signed-in user that the client stores. */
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
