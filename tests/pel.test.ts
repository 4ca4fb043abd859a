/*
 * Tests the pel edition: its lists and filters, its home and entry pages, its handling of ended
 * sessions, and changes to the establishment. Most checks compare the body of a request with the
 * choices made on the page, then look at the cards that come back. Session tests replace replies
 * with status 401 for the pel service and the main backend separately, because the app must tell
 * the two apart. The establishment tests share `waiting` and `openBatch`, which take their records
 * from the server's current data.
 */
import type { Page } from '@playwright/test'
import { adjustments } from '../server/areas/establishment/adjustments.ts'
import { drills, openFirst } from './drills'
import {
  back,
  button,
  card,
  cards,
  expect,
  expectText,
  open,
  type Platform,
  sentBy,
  sentTo,
  tab,
  test,
} from './fixture'

const node = (page: Page, name: string) => page.getByRole('treeitem', { name }).first()
/**
 * Hidden elements are left out, so a field with the same label on a page or popup that is not
 * showing cannot be matched.
 */
const field = (page: Page, label: string) => page.getByLabel(label, { exact: true }).filter({ visible: true })

async function pick(page: Page, label: string, choice: string) {
  await field(page, label).click()
  const picker = page.locator('.van-picker').filter({ visible: true })
  // `dispatchEvent` fires the click without Playwright's checks for visibility and position, so an
  // option outside the visible part of the wheel can be chosen too.
  await picker.getByText(choice, { exact: true }).dispatchEvent('click')
  await picker.getByText('确认').click()
  // Without this wait, the next call could find the closing picker and the new one at the same
  // time.
  await expect(picker).toBeHidden()
}

test('the plate list of the pel edition can be filtered by unit and keeps its filter after going back', async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  await open(page, 'indexPEL')
  await page.getByText('车牌管理').click()
  await expect(cards(page)).toHaveCount(5)

  await page.getByLabel('筛选').click()
  await field(page, '单位名称：').click()
  await node(page, '全省公务用车单位').click()
  // The first tap on the root closes its branch, and the tap below opens it again.
  await expect(node(page, '省教育厅')).toBeHidden()
  await node(page, '全省公务用车单位').click()
  // Recording starts before the unit is chosen, because that choice alone already sends a query.
  // Polling the last entry allows for requests that are still on their way.
  const lists = sentTo(page, 'getCarNoInfo')
  await node(page, '省教育厅').click()
  await expect(field(page, '单位名称：')).toHaveValue('省教育厅')
  await expect
    .poll(() => lists.at(-1))
    .toMatchObject({ deptName: '省教育厅', subArea: '', VIN: '', pi: 1, ps: 5 })
  await pick(page, '车辆品牌：', '其他')
  await button(page, '查询').click()
  await expect.poll(() => lists.at(-1)).toMatchObject({ deptName: '省教育厅', BRAND: '其他' })
  await expect(card(page, '省教育厅').first()).toBeVisible()

  await cards(page).first().click()
  await expectText(page, '车牌管理详情')
  await expectText(page, '发动机号：')
  await back(page)
  await expect(card(page, '省教育厅').first()).toBeVisible()
  await back(page)
  await expect(page).toHaveURL(/indexPEL/)
})

test('purchases and disposals in the pel edition can be filtered by region, price and other values', async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  await open(page, 'pelPurchaseList')
  await expect(cards(page)).toHaveCount(10)
  await page.getByLabel('筛选').click()
  const choices = {
    '所属区域：': '赣州市',
    '车辆类型：': '轿车',
    '排气量：': '1.6升至1.8升',
    '动力类型：': '汽油',
    '购置价格：': '12万元至18万元',
  }
  // The pickers are opened one after another, as `pick` expects a single visible one.
  for (const [label, choice] of Object.entries(choices)) await pick(page, label, choice)
  const sent = await sentBy(page, '查询', 'queryVehicleManagement')
  // Texts go out as codes: the range 12万元至18万元 becomes price '2'. The first card's 17.98万元 lies
  // inside that range. Filters left alone are null here, whereas the disposal query below sends an
  // empty brand.
  expect(sent).toMatchObject({ subArea: '360700', price: '2', discharge: '2', brand: null, endDate: null })
  await expect(cards(page).first()).toContainText('17.98万元')
  await expect(cards(page).first()).toContainText('赣州市')

  await open(page, 'pelDispositionList')
  await page.getByLabel('筛选').click()
  await pick(page, '处置方式：', '报废')
  await field(page, '车牌号：').fill('赣A')
  expect(await sentBy(page, '查询', 'queryDisposalManagement')).toMatchObject({
    carNO: '赣A',
    managementType: '1',
    brand: '',
    startDate: null,
  })
  await expect(cards(page).first()).toContainText('报废')
  await cards(page).first().click()
  await expectText(page, '处置信息')
})

test("a pel list opened by its address shows the records of the user's unit, and the back arrow opens the pel home", async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  await page.evaluate(() => void (sessionStorage.userInfo = ''))
  const lists = sentTo(page, 'queryDisposalManagement')
  // Two addresses that differ only after the # would not reload the app. The detour through
  // about:blank forces a full start.
  await page.goto('about:blank')
  await page.goto(`${platform.address}#/pelDispositionList`)
  await expect(cards(page).first()).toContainText('省财政厅')
  // A single request shows that the list asks once, with the unit already known, and does not
  // first load without it.
  expect(lists).toHaveLength(1)
  await back(page)
  await expect(page).toHaveURL(/indexPEL/)
})

test("a 401 response from the pel service opens the login only if the main backend's session has ended", async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  await open(page, 'indexPEL')
  // Only the pel service refuses here. The main backend still accepts the session, so an error
  // message is expected and the login stays hidden.
  await page.route('**/pel/api/**', (route) => route.fulfill({ status: 401 }))
  await open(page, 'pelCarNoList')
  await expectText(page, '数据接口异常！')
  const login = page.locator('.van-dialog input[type=password]')
  await expect(login).toBeHidden()
  // Now the main backend refuses as well, which is the case in which the login has to open.
  await page.route('**/vornCurrentUserDetails', (route) => route.fulfill({ status: 401 }))
  await open(page, 'pelPurchaseList')
  await expect(login).toBeVisible()
})

test('if nobody is signed in, a 401 response from the pel service causes no session check at the main backend', async ({
  platform,
}) => {
  const page = await platform.phone()
  const asked = sentTo(page, 'vornCurrentUserDetails')
  await page.route('**/pel/api/**', (route) => route.fulfill({ status: 401 }))
  const refused = page.waitForResponse('**/pel/api/retrieve_userByID')
  await page.goto(`${platform.address}#/indexPEL`)
  // The refusal must have arrived before the empty list is checked, or the last check could pass
  // too early.
  await refused
  await expectText(page, '跨部门车辆综合保障服务')
  expect(asked).toEqual([])
})

test('the entry page opens the function named in its address, or shows a message if there is none', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  await open(page, 'pushPage', { indexName: '编制调整查询' })
  await expect(page).toHaveURL(/pelOrganizationQueryList/)
  // Going back leads to the index and not to the entry page again, so the entry page must not
  // leave its own step in the history.
  await page.goBack()
  await expect(page).toHaveURL(/#\/index$/)
  await open(page, 'pushPage', { indexName: '不存在' })
  await expectText(page, '没有这个功能')
})

test('the pel home returns to the last selected tab, and opens without a new login if the session has ended', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  await tab(page, '全部').click()
  await open(page, 'indexPEL')
  await expectText(page, '跨部门车辆综合保障服务')
  await tab(page, '我的').click()
  await page.getByText('版权信息').click()
  await back(page)
  await expectText(page, '服务承诺')

  // The dot in `pel.api` matches the slash, so this covers the menus, the session check and the
  // pel service together.
  await page.route(/vornMenus|vornCurrentUserDetails|pel.api/, (route) => route.fulfill({ status: 401 }))
  await open(page, 'pelCarNoList')
  await expect(page.getByPlaceholder('密码')).toBeVisible()
  await open(page, 'indexPEL')
  await expectText(page, '服务承诺')
  // Moves the page's clock forward by five seconds and runs the timers due in that time, so a
  // delayed redirect to the login would show up here.
  await page.clock.runFor(5000)
  await expect(page).toHaveURL(/indexPEL/)
})

test('when a record is saved, fields that came from the server as null are sent back as null', async ({
  platform,
}) => {
  // `map` calls `signIn` detached from `platform` and passes an index as second argument, so a use
  // of `this` or a new second parameter there could break this line.
  const [applicant, reviewer] = await Promise.all(['赵磊', '高琳'].map(platform.signIn))
  const nothing = { OLDAPPLYID: null }
  for (const page of [applicant, reviewer]) {
    await page.route(/\/query(Approval|PassCheckListForApproval)?$/, async (route) => {
      const { data, object, ...reply } = await (await route.fetch()).json()
      // Rows come either in `data` or in `object.list`. The absent one stays undefined, and JSON
      // leaves it out of the changed reply.
      const [rows, list] = [data, object?.list].map((all) =>
        all?.map((row: object) => ({ ...row, ...nothing })),
      )
      await route.fulfill({ json: { ...reply, data: rows, object: { ...object, list } } })
    })
  }
  await openFirst('pelOrganizationQueryList', '待申请人处理')(applicant)
  expect(await sentBy(applicant, '提交', '/updateOneRecord')).toMatchObject(nothing)
  await expectText(applicant, '提交成功')
  await openFirst('pelOverproofApprovalList', '被退回')(applicant)
  await applicant.getByPlaceholder('请输入重新提交理由').fill('已补充')
  expect(await sentBy(applicant, '提交', '/carSuperStandard/add')).toMatchObject(nothing)
  await openFirst('pelPassportApprovalList')(reviewer)
  expect(await sentBy(reviewer, '提交', '/approvalPassCheck')).toMatchObject(nothing)
})

/**
 * Reads the table anew at each call, so an approved change drops out. The `{ ID }` shape serves
 * both as page parameter and for comparison.
 */
const waiting = (platform: Platform) =>
  adjustments(platform)
    .rows.filter(({ flowStatus }) => flowStatus === '待业务审批人审批')
    .map(({ establishCarId: ID }) => ({ ID }))
const openBatch = async (page: Page, platform: Platform) => {
  await open(page, 'pelOrganizationBatchApproval', {
    checkList: JSON.stringify(waiting(platform).slice(0, 2)),
  })
  await page.getByPlaceholder('请输入审批意见').fill('同意调整')
}

test('a leader can comment on an establishment change only after an approver has sent it to them', async ({
  platform,
}) => {
  // Kept from the start, because the record no longer appears in `waiting` once it is approved.
  // `openBatch` takes the first two records, so this one is among them.
  const [first] = waiting(platform)
  const [approver, leader] = [await platform.signIn('许峰'), await platform.signIn('高琳')]
  const read = () => open(leader, 'pelOrganizationConsult', { data: JSON.stringify(first) })
  const answer = async () => {
    await leader.getByPlaceholder('请输入查阅意见').fill('已了解')
    await button(leader, '确定').click()
  }
  await read()
  await answer()
  await expectText(leader, '该申请没有发送给您查阅')

  await openBatch(approver, platform)
  // Ticking the leader's name is what later lets them comment; the same answer was refused above.
  await approver.getByRole('checkbox', { name: '高琳' }).click()
  await button(approver, '确定').click()
  await expectText(approver, '审批提交成功')
  expect(waiting(platform)).not.toContainEqual(first)

  // `read` uses the same address as before, so the page has to be left first for it to load the
  // new state.
  await open(leader, 'index')
  await read()
  await expectText(leader, '业务审批人已同意')
  await answer()
  await expectText(leader, '查阅成功')
})

drills([
  {
    name: 'approving several establishment changes at once',
    user: '许峰',
    ready: openBatch,
    tap: '确定',
    path: 'batchApprovalAuthorization',
  },
])
