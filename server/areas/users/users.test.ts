/*
 * Checks that changes made by administrators reach the rest of the platform: sessions, visible
 * trips, cost totals, open tasks and the passengers of trips. Each test starts a platform of its
 * own, so changed users don't leak into the next one. `as` signs a person in and returns a client
 * with its own session, and two calls for one person give two sessions. The tests change data
 * through the endpoints or directly in the tables, then read the effect through other endpoints or
 * records, so the order of their steps matters.
 */
import { expect, test } from 'vitest'
import { organisations } from '../../core/organisation.ts'
import { isPassword, users } from '../../core/users.ts'
import { servePlatform } from '../../testing.ts'
import { trips, tripStatus } from '../vehicle-use/trips.ts'

const newUser = {
  UserName: 'chenlu',
  UserPass: 'Abc@12345',
  RealName: '陈露',
  Email: 'chenlu@example.cn',
  Phone: '13800000001',
  Mark: '新入职',
}

test('when an administrator changes the roles or data permission of a new user, this takes effect at once', async () => {
  const { platform, as } = await servePlatform()
  const admin = as('吴敏')
  const ask = (page: string, body: object) => admin.post(`/UserManage/${page}.aspx`, body)
  expect(await ask('AddUser', { ...newUser, CombGroup: admin.user.orgId })).toMatchObject({ resultCode: 100 })
  // The same form is sent again, so only the login name added a moment ago can cause this refusal.
  expect(await ask('AddUser', { ...newUser, CombGroup: admin.user.orgId })).toMatchObject({
    errorMsg: '该用户名已被使用',
  })
  const { userId: UserID, ...held } = users(platform).by('username', 'chenlu')[0]
  // The stored password is a hash, so it can't be compared with the form directly.
  expect(isPassword({ userId: UserID, ...held }, newUser.UserPass)).toBe(true)

  // This session is opened before the roles change and is kept throughout. The later counts thus
  // show that no new sign-in is needed.
  const phone = as('chenlu')
  const seen = async () => (await phone.get('/api/nomalUseCarApplyList?size=500')).recordsTotal
  const isOwn = await seen()
  const { dataList } = await ask('CheckUserRole', { userId: UserID })
  const idOf = (role: string) => dataList.find(({ name }: { name: string }) => name === role)?.id
  // The list holds only roles that this administrator can grant, and a unit administrator can't
  // grant one that covers the province.
  expect(idOf('省级管理员')).toBeUndefined()
  await ask('SetUserRole', { UserID, RoleIDS: idOf('单位审批人') })
  const ofUnit = await seen()
  expect(ofUnit).toBeGreaterThan(isOwn)

  // An empty selection is stored as an empty list, which overrides the reach of the new role. The
  // trip count therefore drops to 0 instead of returning to `isOwn`.
  await ask('SetUserGroup', { UserID, groupIDS: '' })
  expect(await seen()).toBe(0)
  const { dataList: places } = await ask('CheckUserGroup', { userId: UserID })
  // Selecting every offered place comes down to the top of the administrator's realm, so the user
  // sees as much as through the role alone.
  await ask('SetUserGroup', { UserID, groupIDS: places.map(({ id }: { id: string }) => id).join('|') })
  expect(await seen()).toBe(ofUnit)
})

test('a new password ends all sessions of its user, except the session in which it was set', async () => {
  const { as, ask } = await servePlatform()
  const admin = as('吴敏')
  const me = async (headers: { Authorization: string }) =>
    (await ask('GET', '/api/system/vornCurrentUserDetails', undefined, headers)).status
  // All three sessions exist before the first password changes. The second and third rounds both
  // set the administrator's own password: this ends the other session of 吴敏 but not the one that
  // sends the request.
  for (const [phone, status] of [
    [as('李明'), 401] as const,
    [as('吴敏'), 401] as const,
    [admin, 200] as const,
  ]) {
    const body = { UserID: phone.user.userId, UserPass: newUser.UserPass }
    await admin.post('/UserManage/UpdateUserPass.aspx', body)
    expect(await me(phone.headers)).toBe(status)
  }
})

test('vehicle counts, trees and cost totals include exactly the units that the user is allowed to see', async () => {
  const { platform, as } = await servePlatform()
  const { get, post, user } = as('陈静')
  const { unitId: other } = as('钱勇').user
  // Counts the `carNo` keys in the serialised response, so cars are found at any depth of the
  // tree.
  const carsIn = async (path: string) => (JSON.stringify(await post(path, {})).match(/"carNo"/g) ?? []).length
  for (const dataOrgIds of [[other], [user.orgId, other], []]) {
    // Written straight to the table, because the endpoint would refuse a unit outside the
    // administrator's realm. The cases are another unit only, both together, and nothing.
    users(platform).change(user.userId, { dataOrgIds })
    const { totalSize: all } = (await get('/api/getCarList?pageNum=1&pageSize=1')).data
    expect((await get('/api/basicMsg/query')).totalNumOfCars).toBe(all)
    expect([await carsIn('/api/getOrgByCondition'), await carsIn('/api/getAppOrgCarTree')]).toEqual([
      all,
      all,
    ])

    const date = 'date=2025-01-01 00:00:00'
    const ofYear = (await get(`/api/costSummaryMsg/query?${date}&dimension=1`)).data.summaryOfYearAmount
    // The first node is the top of the tree, so its total has to equal the summary for the whole
    // reach.
    const [tree] = (await get(`/api/costSummaryMsg/queryByOrg?${date}`)).data
    expect(tree.summaryOfCost.summaryOfYearAmount).toBe(ofYear)
    const units = JSON.stringify((await post('/api/getKindTree', { type: 1 })).data)
    // The user's own unit is expected even in the rounds where `dataOrgIds` leaves it out.
    for (const unit of [user.unitId, ...dataOrgIds]) expect(units).toContain(`"orgId":"${unit}"`)
  }
})

test('after an approver is deleted, their open tasks move to the user who now has this role', async () => {
  const { platform, as } = await servePlatform()
  const [admin, approver, other] = ['吴敏', '张伟', '王芳'].map(as)
  const waiting = async (user: typeof admin) => (await user.get('/api/todoTask')).userCarApproval
  const open = await waiting(approver)
  // Counted before the role is granted, so that tasks which 王芳 already had aren't mistaken for
  // tasks taken over.
  const own = await waiting(other)
  expect(open).toBeGreaterThan(0)
  const { dataList } = await admin.post('/UserManage/QueryRoleList.aspx')
  const RoleIDS = dataList.find(({ DicName }: { DicName: string }) => DicName === '部门审批人').DicValue
  // The successor needs the role before the approver is deleted, because the deletion looks for
  // new handlers at once.
  await admin.post('/UserManage/SetUserRole.aspx', { UserID: other.user.userId, RoleIDS })
  await admin.post('/UserManage/DeleteUser.aspx', { UserID: approver.user.userId })
  expect(await waiting(other)).toBe(own + open)
  expect((await approver.get('/api/todoTask')).code).toBe('401')
  // Deletion keeps the record, so the name can still be shown.
  expect(users(platform).get(approver.user.userId).name).toBe('张伟')
})

test('a passenger whose login name was changed can still confirm boarding', async () => {
  const { platform, as } = await servePlatform()
  const { user } = as('李明')
  // Boarding can be confirmed only for a trip that has cars and no confirmation yet. The trip is
  // found by login name, which is the value that the change has to copy.
  const { bizid } = trips(platform)
    .by('username', user.username)
    .find(({ isapproval, useConfirmTime }) => isapproval === tripStatus.dispatched && !useConfirmTime)!
  const body = { ...newUser, UserID: user.userId, UserName: 'liming', CombGroup: user.orgId }
  expect(await as('吴敏').post('/UserManage/UpdateUser.aspx', body)).toMatchObject({ resultCode: 100 })
  // Any `startTime` selects boarding; without it, the same address ends the trip.
  await as('liming').get(`/api/confirmUseTime?bizId=${bizid}&startTime=1`)
  expect(trips(platform).get(bizid).useConfirmTime).toBeTruthy()
})

test("if two users share the passenger's name, the phone number or else the applicant's unit selects the right one", async () => {
  const { platform, as } = await servePlatform()
  const applicant = as('李明')
  // Both users get the same name directly in the table, so the name alone can't decide.
  const [stranger, colleague] = [as('钱勇').user, as('王芳').user].map(({ userId }) =>
    users(platform).change(userId, { name: '赵六' }),
  )
  const form = {
    username: '赵六',
    contactsname: '李明',
    contactsmobile: '13800000000',
    usernum: 1,
    preusetime: '2026-03-05 09:00:00',
    prereturntime: '2026-03-05 12:00:00',
  }
  const fileFor = async (more: object = {}) => {
    await applicant.post('/api/createTalOrviCarApplys', { ...form, ...more })
    // The trip just filed is the last row, and its `passengerId` shows whom the server chose.
    return trips(platform).rows.at(-1)!.passengerId
  }
  expect(await fileFor()).toBe(colleague.userId)
  // The phone number wins over the unit: the stranger is chosen although the colleague shares the
  // applicant's unit.
  expect(await fileFor({ usermobile: stranger.mobile })).toBe(stranger.userId)
  // No user has this name, so the trip is filed without a passenger id.
  expect(await fileFor({ username: '周老师' })).toBeUndefined()
})

test('an administrator can manage only users of their own unit, and cannot grant permissions beyond it', async () => {
  const { platform, as } = await servePlatform()
  const admin = as('吴敏')
  const refused = async (user: typeof admin, page: string, body: object) =>
    expect(await user.post(`/UserManage/${page}.aspx`, body)).toMatchObject({ resultCode: 1 })
  const UserID = as('李明').user.userId
  const [root] = organisations(platform).rows
  await refused(as('李明'), 'UpdateUserPass', { UserID, UserPass: 'Abc@12345' })
  await refused(admin, 'UpdateUserPass', { UserID: as('郑军').user.userId, UserPass: 'Abc@12345' })
  // The topmost organisation lies above the administrator's unit, so granting it would exceed
  // their own realm.
  await refused(admin, 'SetUserGroup', { UserID, groupIDS: root.orgId })
  await refused(admin, 'SetUserRole', { UserID, RoleIDS: '8' })
  await refused(admin, 'SetUserRole', { UserID: admin.user.userId, RoleIDS: '1' })
  // The administrator manages their own account, so it is the check against deleting oneself that
  // refuses this.
  await refused(admin, 'DeleteUser', { UserID: admin.user.userId })
})
