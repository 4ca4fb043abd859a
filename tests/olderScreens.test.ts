/*
 * Drives the user, order, leasing company and rating screens through a browser, signing in by name
 * and acting on the labels that a user sees. Some tests read the server's records through the same
 * `platform`, either to find a record that fits or to check what was saved. The last part gives
 * `drills` a list of submissions, each with a `ready` step that stops just before the button in
 * `tap` is pressed.
 */
import { trips } from '../server/areas/vehicle-use/trips'
import { users } from '../server/core/users'
import { currentTask } from '../server/core/workflow'
import { drills } from './drills'
import { button, card, cards, enter, expect, expectText, open, type Platform, tab, test } from './fixture'
import { field, fill } from './forms'

/** Returns the id of a trip request of 李明 that awaits its first approval. */
const ownRequest = (platform: Platform) =>
  trips(platform)
    .by('username', '李明')
    .find(
      ({ usernum, processInstanceId }) =>
        usernum && currentTask(platform, processInstanceId)?.node === '一级审批',
    )!.bizid

/**
 * The keys are the field labels that `fill` looks for. The department is left out because it is
 * chosen in a picker. The password, name and sign-in name are repeated as literals in the test
 * below, so change them together.
 */
const newUser = {
  '用户名：': 'chenlu',
  '用户密码：': 'Abc@12345',
  '确认密码：': 'Abc@12345',
  '真实姓名：': '陈露',
  'E-Mail：': 'chenlu@example.cn',
  '联系人手机号：': '13800000001',
  '申请理由：': '新入职',
}

test('an administrator can create a user and assign a role, and the new user can sign in', async ({
  platform,
}) => {
  const page = await platform.signIn('吴敏')
  await open(page, 'userManagementList')
  await button(page, '新增').click()
  // The first click opens the form from the list. This second one submits it while it is still
  // empty, which must be refused.
  await button(page, '新增').click()
  await expectText(page, '数据填写不完整！')
  await fill(page, newUser)
  await field(page, '所属部门：').click()
  // The picker is open at this point, so the half-filled form has to survive somewhere. Both
  // storages are merged into one string, and the start of the password is enough to find either
  // password field in it.
  expect(await page.evaluate(() => JSON.stringify({ ...sessionStorage, ...localStorage }))).not.toContain(
    'Abc@',
  )
  await page.getByRole('searchbox').fill('预算处')
  await button(page, '搜索').click()
  await page.getByRole('treeitem').filter({ hasText: '预算处' }).first().click()
  await expect(field(page, '所属部门：')).toHaveValue('预算处')
  // The password must still be there after the picker closes, although it was not in the browser's
  // storage.
  await expect(field(page, '用户密码：')).toHaveValue('Abc@12345')
  await button(page, '新增').click()
  await expectText(page, '数据新增成功！')

  await card(page, '陈露').getByRole('button', { name: '用户角色' }).click()
  await page.getByRole('checkbox', { name: '用车人' }).click()
  await button(page, '确定').click()
  await expectText(page, '角色设置成功！')
  await expect(card(page, '陈露')).toContainText('用车人')

  const phone = await platform.phone()
  await enter(phone, 'chenlu', 'Abc@12345')
  await tab(phone, '全部').click()
  await expect(button(phone, '用车申请')).toBeVisible()
})

test("after opening another user's record, going back restores the unsaved changes to the first one", async ({
  platform,
}) => {
  const page = await platform.signIn('吴敏')
  // Only the `ID` in the address differs between two calls, so the screen has to change records
  // while its route stays the same.
  const show = (name: string) =>
    open(page, 'userManagementEdit', { ID: users(platform).by('username', name)[0].userId, isShow: '2' })
  await show('李明')
  await field(page, '申请理由：').fill('调岗')
  await show('王芳')
  await expect(field(page, '真实姓名：')).toHaveValue('王芳')
  await expect(field(page, '申请理由：')).not.toHaveValue('调岗')
  // The text 调岗 was not submitted, so the server cannot supply it when the first record is shown
  // again.
  await page.goBack()
  await expect(field(page, '真实姓名：')).toHaveValue('李明')
  await expect(field(page, '申请理由：')).toHaveValue('调岗')
})

test('after an administrator removes the data permission, a unit leader no longer sees any orders', async ({
  platform,
}) => {
  const [admin, leader] = [await platform.signIn('吴敏'), await platform.signIn('刘洋')]
  await open(leader, 'orderList')
  await expect(cards(leader).first()).toBeVisible()
  await open(admin, 'userManagementList')
  // `times: 1` makes only the first request fail. The tap on the retry text then reaches the
  // server.
  await admin.route('**/CheckUserGroup.aspx', (route) => route.abort(), { times: 1 })
  await card(admin, '刘洋').getByRole('button', { name: '数据权限' }).click()
  await admin.getByText('加载失败，点击重试').click()
  await expect(admin.getByRole('checkbox', { name: '省财政厅' })).toBeChecked()
  // The box was just found checked, so this click clears it and takes the permission away.
  await admin.getByRole('checkbox', { name: '省财政厅' }).click()
  await button(admin, '确认').click()
  await expectText(admin, '数据修改成功！')
  await leader.reload()
  await expectText(leader, '暂无数据')
})

test('an order that nobody has approved yet can be edited and cancelled', async ({ platform }) => {
  const page = await platform.signIn('李明')
  // The id comes from the server's data. Without a request of 李明 at the first approval step, the
  // lookup fails here and not later on the screen.
  const Bizid = ownRequest(platform)
  await open(page, 'orderEdit', { Bizid })
  await field(page, '用车人数：').fill('012')
  // Filling the next field takes the focus away from the passenger number, and the message about
  // 012 is expected after that.
  await field(page, '目的地点：').fill('省档案馆')
  await expectText(page, '请输入正整数！')
  await field(page, '用车人数：').fill('3')
  await button(page, '提交').click()
  await expectText(page, '数据提交成功！')
  // The number is stored as the text '3', not as a number.
  expect(trips(platform).get(Bizid)).toMatchObject({ toplace: '省档案馆', usernum: '3' })

  await open(page, 'orderEdit', { Bizid })
  await button(page, '取消').click()
  await button(page, '取消订单').click()
  await expectText(page, '订单取消成功！')
  await expect(page).toHaveURL(/#\/orderList/)
})

test('a new leasing company appears in the company list and in the picker for leases', async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  await open(page, 'companyqueryList')
  // Relies on exactly three companies in the initial data, and waits until they are listed.
  await expect(cards(page)).toHaveCount(3)
  await button(page, '新增').click()
  await fill(page, { '公司名称：': '赣江汽车租赁公司', '公司联系人：': '罗平', '公司地址：': '人民路1号' })
  await button(page, '提交').click()
  await expectText(page, '提交成功')
  await card(page, '赣江汽车租赁公司').click()
  await expectText(page, '人民路1号')
  await open(page, 'leaseComSelect')
  await expectText(page, '赣江汽车租赁公司')
})

test('the older rating report shows how each leasing company was rated', async ({ platform }) => {
  const page = await platform.signIn('郑军')
  await open(page, 'borrowcompanyscoreList')
  await expectText(page, '2026-03-18')
  await button(page, '筛选').click()
  await button(page, '重置').click()
  await button(page, '查询').click()
  await expect(card(page, '安行汽车租赁公司')).toContainText('很好')
})

drills([
  {
    name: "changing a user's data",
    user: '吴敏',
    async ready(page) {
      await open(page, 'userManagementList')
      await card(page, '李明').getByText('李明').click()
      await fill(page, { 'E-Mail：': 'liming@example.cn', '申请理由：': '调岗' })
    },
    tap: '修改',
    path: 'UpdateUser.aspx',
    reads: 'GetOneUserByID.aspx',
  },
  {
    name: 'editing an order',
    user: '李明',
    // The order is looked up when the drill runs, because the id depends on the data of the
    // platform passed in.
    async ready(page, platform) {
      await open(page, 'orderEdit', { Bizid: ownRequest(platform) })
      await field(page, '目的地点：').fill('省档案馆')
    },
    tap: '提交',
    path: 'EditApply.aspx',
    others: ['取消'],
    reads: 'LoadCarApplyForDetail.aspx',
  },
  {
    name: 'adding a leasing company',
    user: '郑军',
    async ready(page) {
      await open(page, 'companyquerydetail')
      await fill(page, { '公司名称：': '赣江汽车租赁公司' })
    },
    tap: '提交',
    path: 'AddCompany.aspx',
  },
])
