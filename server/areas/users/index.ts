/*
 * Answers administrators' requests to list, add, change and delete users, and to set their
 * passwords, roles and data permission. Endpoints that list or name existing users go through
 * `accounts`, which applies `managedBy`; the others only require an administrator. Form values
 * pass `checked` and `checkedPassword` before anything is stored, so a refused form leaves the
 * user table as it was. Changes to a user's details or roles, and deletions, end with
 * `renewHandlers`, which has to run after the table was changed.
 */
import type { DataPlace, UserRecord, UserRole, UserRow } from '../../../src/features/users/api.ts'
import { isWithin, organisation, organisations, unitOf, withAncestors } from '../../core/organisation.ts'
import type { Area, Platform } from '../../core/platform.ts'
import { filter, formPage, includes, isSameValue, type Query } from '../../core/queries.ts'
import type { WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { type Right, visibleRecords, whoMaySee, withAccess } from '../../core/rights.ts'
import { type Role, roles } from '../../core/roles.ts'
import { hash, hasRole, maySeeOrg, reachOf, type User, users as table } from '../../core/users.ts'
import { renewHandlers } from '../../core/workflow.ts'
import { setPassword } from '../account/index.ts'
import { trips } from '../vehicle-use/trips.ts'

/** Unit administrators manage the users of their unit, province administrators all users. */
export const userAdministration: Area = { serve }

/**
 * Role ids are positions in `roles`, counted from 1, so the third key has the id '3'. Reordering
 * the keys, or inserting one before the end, changes what the ids mean to clients that already
 * hold them.
 */
const roleNames = Object.keys(roles) as Role[]
const roleId = (role: Role) => String(roleNames.indexOf(role) + 1)

/** Returns the organisation whose users the administrator manages, including those below. */
function realmOf(platform: WithTables, admin: User) {
  // This check comes first so that somebody with both administrator roles gets the topmost
  // organisation and not just their unit.
  if (hasRole(admin, '省级管理员')) return organisations(platform).rows[0].orgId
  if (hasRole(admin, '单位管理员')) return admin.unitId
  throw new Refusal('只有管理员可以管理用户', 403)
}

/** Only province administrators can grant roles with access to the whole province. */
const rolesOf = (admin: User) =>
  roleNames.filter((role) => hasRole(admin, '省级管理员') || roles[role].sees !== 'province')

/** Leaves out users whose roles or data permission exceed the administrator's own. */
function managedBy(platform: WithTables, admin: User) {
  // Both values are worked out once, and the returned predicate reuses them for each user. If the
  // caller isn't an administrator, `realmOf` throws before any user is looked at.
  const realm = realmOf(platform, admin)
  const given = rolesOf(admin)
  return (user: User) =>
    !user.hasLeft &&
    isWithin(platform, user.orgId, realm) &&
    user.roles.every((role) => given.includes(role)) &&
    reachOf(platform, user).every((orgId) => isWithin(platform, orgId, realm))
}

const accounts = withAccess(table, '用户', managedBy)
/**
 * Used as a right, `realmOf` matters for its refusal: for anyone but an administrator it throws,
 * so the handlers need no check of their own.
 */
const administrators: Right = (platform, { user }) => realmOf(platform, user)

function serve(platform: Platform) {
  const { postForm } = platform

  postForm('UserManage/QueryUserList.aspx', visibleRecords(accounts), ({ body }, managed) => {
    // `GroupId` is compared with role ids, despite its name. `CombGroup` is matched against the
    // user's organisation and those above it, so the name of a unit also finds the staff of its
    // departments.
    const found = filter(managed, body, {
      UserName: ({ name, username }, text) => includes(name, text) || includes(username, text),
      CombGroup: ({ orgId }, text) =>
        withAncestors(platform, orgId).some(({ orgName }) => includes(orgName, text)),
      GroupType: ({ orgId }, nature) =>
        isSameValue(organisation(platform, orgId).institutionalnature, nature),
      GroupId: (user, id) => user.roles.some((role) => roleId(role) === id),
    })
    // Users with an account come first. Most of the sample staff have none.
    const [accounts, others] = [true, false].map((hasAccount) =>
      found.filter(({ password }) => Boolean(password) === hasAccount).reverse(),
    )
    // The two groups have to be joined before paging, or users with an account would only come
    // first within their page. Within both groups, the records added last lead.
    const { dataList, pages } = formPage([...accounts, ...others], body)
    return { dataList: dataList.map((user) => rowOf(platform, user)), pages }
  })
  postForm('UserManage/QueryRoleList.aspx', administrators, ({ user: admin }) => ({
    dataList: rolesOf(admin).map((role) => ({ DicValue: roleId(role), DicName: role })),
  }))
  postForm('UserManage/GetOneUserByID.aspx', whoMaySee(accounts, 'UserID'), (_, user): UserRecord => {
    const { USERPHONE, GROUPName, EMAIL, REALNAME } = rowOf(platform, user)
    const { username: USER_NAME, orgId: GROUPID, remark: USER_DESC = '' } = user
    return { USER_NAME, REALNAME, GROUPName, GROUPID, EMAIL, USERPHONE, USER_DESC }
  })

  postForm('UserManage/AddUser.aspx', administrators, ({ body, user: admin }) => {
    // Deleted users keep their record, so the table grows with each added user and the number
    // moves on: with 40 records, the new id is '1040'.
    const userId = String(1000 + table(platform).size)
    const password = checkedPassword(body)
    const about = checked(platform, admin, body)
    // A new user starts without roles, which are granted afterwards through `SetUserRole`.
    table(platform).add({ userId, ...about, roles: [], menuType: admin.menuType, ...password })
  })
  postForm('UserManage/UpdateUser.aspx', whoMaySee(accounts, 'UserID'), ({ body, user: admin }, former) => {
    const { userId } = former
    const changes = checked(platform, admin, body)
    const hasMoved = changes.unitId !== former.unitId
    // A data permission chosen for the old unit isn't carried over to a new one: clearing
    // `dataOrgIds` returns the user to the reach of their roles. If the unit is the same,
    // spreading `false` adds nothing and the permission stays. `former` is still needed below for
    // the old names.
    const user = table(platform).change(userId, { ...changes, ...(hasMoved && { dataOrgIds: undefined }) })
    // The client finds a passenger's trips by name, so a changed name is copied to the user's trips.
    for (const name of ['username', 'name'] as const)
      for (const { bizid, username } of trips(platform).by('passengerId', userId))
        if (username === former[name]) trips(platform).change(bizid, { username: user[name] })
    renewHandlers(platform)
  })
  postForm('UserManage/UpdateUserPass.aspx', whoMaySee(accounts, 'UserID'), ({ body, headers }, user) => {
    // The caller's authorization is passed on so that administrators who set their own password
    // stay signed in here.
    setPassword(platform, user, checkedPassword(body), headers.authorization)
  })
  postForm('UserManage/DeleteUser.aspx', whoMaySee(accounts, 'UserID'), ({ user: admin }, { userId }) => {
    if (userId === admin.userId) throw new Refusal('不能删除自己')
    // The record is only marked as left, so trips that refer to this id still find it. The roles
    // must be gone before `renewHandlers` runs, since open tasks then pass to others.
    table(platform).change(userId, { hasLeft: true, roles: [], password: undefined, dataOrgIds: undefined })
    renewHandlers(platform)
  })

  postForm('UserManage/CheckUserRole.aspx', whoMaySee(accounts, 'userId'), ({ user: admin }, user) => {
    const row = (role: Role): UserRole => ({ id: roleId(role), name: role, checked: hasRole(user, role) })
    return { dataList: rolesOf(admin).map(row) }
  })
  postForm(
    'UserManage/SetUserRole.aspx',
    whoMaySee(accounts, 'UserID'),
    ({ body, user: admin }, { userId }) => {
      const ids = idsIn(body.RoleIDS)
      // Unknown, repeated or forbidden ids leave `given` shorter than `ids`, so the whole request
      // is refused instead of being granted in part: '1|99' gives at most one role for two ids. An
      // empty selection passes and removes all roles.
      const given = rolesOf(admin).filter((role) => ids.includes(roleId(role)))
      if (given.length < ids.length) throw new Refusal('不能授予该角色', 403)
      // Administrators who removed their own administrator role couldn't restore it.
      const own = userId === admin.userId && admin.roles.filter((role) => role.endsWith('管理员'))
      // `own` is false when the roles of another user are set, which skips this check.
      if (own && !own.every((role) => given.includes(role))) throw new Refusal('不能取消自己的管理员角色')
      table(platform).change(userId, { roles: given })
      renewHandlers(platform)
    },
  )

  postForm('UserManage/CheckUserGroup.aspx', whoMaySee(accounts, 'userId'), ({ user: admin }, user) => {
    const sees = maySeeOrg(platform, user)
    const realm = realmOf(platform, admin)
    const within = organisations(platform).rows.filter(({ orgId }) => isWithin(platform, orgId, realm))
    const row = ({ orgId: id, parentId: pId, orgName: name }: (typeof within)[number]): DataPlace => ({
      id,
      pId,
      name,
      checked: sees(id),
      root: id === realm,
    })
    return { dataList: within.map(row) }
  })
  postForm('UserManage/SetUserGroup.aspx', whoMaySee(accounts, 'UserID'), ({ body, user: admin }, user) => {
    const realm = realmOf(platform, admin)
    const ids = idsIn(body.groupIDS)
    if (!ids.every((id) => isWithin(platform, id, realm))) throw new Refusal('不能授予该部门的数据权限', 403)
    // Keeps the highest organisation of each selected branch. If a unit and its two departments
    // are selected, the departments drop out because their parent is in `ids`, and one id remains.
    // An empty selection gives an empty list, which means access to nothing, unlike `undefined`,
    // which means the default of the roles.
    const tops = ids.filter((id) => !ids.includes(organisation(platform, id).parentId))
    // A selection that equals the default of the user's roles isn't stored, so that later role changes apply.
    const byRoles = reachOf(platform, { ...user, dataOrgIds: undefined })
    table(platform).change(user.userId, { dataOrgIds: isSameValue(tops, byRoles) ? undefined : tops })
  })
}

/**
 * Turns '3|5|' into '3' and '5'. A missing field counts as an empty selection.
 */
const idsIn = (joined = '') => joined.split('|').filter(Boolean)

const rowOf = (platform: WithTables, { userId, mobile, roles, orgId, email = '', name }: User): UserRow => ({
  USER_ID: userId,
  USERPHONE: mobile,
  USER_ROLE: roles.join('、'),
  GROUPName: organisation(platform, orgId).orgName,
  EMAIL: email,
  REALNAME: name,
})

/** 8 to 20 characters with a letter, a digit and, after the first character, a special one. */
const strong = [/^.{8,20}$/, /[A-Za-z]/, /\d/, /^[!-~]+[^A-Za-z\d]/]

function checkedPassword({ UserPass = '' }: Query) {
  if (!strong.every((part) => part.test(UserPass))) throw new Refusal('密码过于简单')
  return { password: hash(UserPass), hasOwnPassword: true }
}

/** Validates the user form, and returns the fields to store. */
function checked(platform: WithTables, admin: User, body: Query) {
  const { UserID, UserName: username, RealName: name, CombGroup: orgId, Email: email, Phone: mobile } = body
  if (![username, name, orgId, email, mobile, body.Mark].every(Boolean)) throw new Refusal('数据填写不完整！')
  // Users who have left don't block their former login name.
  const sameName = table(platform).rows.filter((user) => user.username === username && !user.hasLeft)
  if (sameName.some(({ userId }) => userId !== UserID)) throw new Refusal('该用户名已被使用')
  // The format is tested only if no current user has the name. Users whose present name doesn't
  // fit the pattern can therefore keep it while their other fields are edited.
  if (!sameName.length && !/^[A-Za-z]\w{0,15}$/.test(username)) throw new Refusal('用户名格式不正确')
  if (!/[A-Za-z\d]@[A-Za-z\d]+\.[A-Za-z\d]/.test(email)) throw new Refusal('邮箱格式不正确')
  // `whoMaySee` covers the organisation that the user is in now, this check the one that the form
  // puts them in.
  if (!isWithin(platform, orgId, realmOf(platform, admin)))
    throw new Refusal(`不能管理其他单位的用户：${organisation(platform, orgId).orgName}`, 403)
  return { username, name, mobile, orgId, unitId: unitOf(platform, orgId).orgId, email, remark: body.Mark }
}
