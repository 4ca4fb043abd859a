/*
 * Follows repair requests from application through decision, costs and settlement sheet to rating,
 * driving the pages and reading the server's tables to see what was stored. The helpers bring a
 * page to the step where a test begins, and page.route breaks single requests to show that a
 * partial save is reported and can be repeated without storing items twice. The checks expect
 * status 0 after submitting, 9 after a rejection, 3 after an approval and 1 after the rating. At
 * the end, drills receives one entry for each submitting action, in which ready prepares the page,
 * tap is the button and path is the request it sends.
 */
import type { Page, Route } from '@playwright/test'
import { centsOf, findCosts } from '../server/areas/costs/costs.ts'
import { vehicles } from '../server/areas/fleet/vehicles.ts'
import { maintenances } from '../server/areas/maintenance/applications.ts'
import { budgets } from '../server/areas/maintenance/settlement.ts'
import { users } from '../server/core/users.ts'
import { drills, openFirst } from './drills'
import {
  ask,
  back,
  button,
  cards,
  expect,
  expectText,
  loseResponse,
  open,
  type Platform,
  test,
} from './fixture'
import { attach, chooseVehicle, field, file, fill, ownVehicles } from './forms'

async function chooseFrom(page: Page, label: string, text = '') {
  // The form's address is noted before the list opens. Returning to it shows that the choice was
  // taken, so the caller can go on filling in the form. An empty text matches each card, and the
  // first one is chosen.
  const screen = page.url()
  await field(page, label).click()
  await cards(page).filter({ hasText: text }).first().click()
  await page.waitForURL(screen)
}

async function fillApplication(page: Page, platform: Platform) {
  await open(page, 'repairapply')
  await fill(page, {
    '仪表盘里程：': '48210',
    '故障描述：': '水温过高',
    '开始送修时间：': { hour: '10' },
    '结束送修时间：': { hour: '16' },
  })
  await chooseFrom(page, '送修人：')
  await chooseVehicle(page, ownVehicles(platform).at(-1)!.carNo)
  // The chassis number arrives with the vehicle's data after the choice. Waiting for it keeps a
  // quick submit from overtaking that answer.
  await expect(field(page, '车架号：')).not.toHaveValue('')
}

async function decide(page: Page, line: string, opinion: string) {
  // The pattern fits the opinion field of an approver and the reason field of an applicant, so the
  // helper serves both sides.
  await page.getByPlaceholder(/请输入(审批意见|重新提交理由)/).fill(opinion)
  await button(page, line).click()
  await expectText(page, '操作成功！')
  await page.waitForURL(/repaircheckList/)
}

async function addLine(page: Page, list: string, texts: Record<string, string>) {
  const section = page.getByRole('region', { name: list })
  await section.getByRole('button', { name: '新增' }).click()
  // The lines of a list share the same labels. The last match is the field of the line just added,
  // which comes at the end.
  for (const [label, text] of Object.entries(texts))
    await section.getByLabel(label, { exact: true }).last().fill(text)
}

const chooseSheet = (page: Page, name = '结算单.png', mimeType?: string, buffer?: Buffer<ArrayBuffer>) =>
  attach(page, file(name, mimeType, buffer))

async function uploadSheet(page: Page, name?: string) {
  // Listening starts before the file is chosen, so a fast answer is not missed, and the response
  // belongs to this upload.
  const stored = page.waitForResponse(/uploadFile/)
  await chooseSheet(page, name)
  await stored
  await expectText(page, '上传成功')
}

const removeSheet = (page: Page) => page.locator('.van-uploader__preview-delete').click()
const price = (page: Page, name: string) => page.getByRole('row', { name }).locator('input')
const stars = (page: Page, count: number) =>
  page
    .getByRole('radio')
    .nth(count - 1)
    .click()

test('a repair request can be rejected, corrected, resubmitted and approved', async ({ platform }) => {
  const [page, leader] = await Promise.all([platform.signIn('赵磊'), platform.signIn('刘洋')])
  await fillApplication(page, platform)
  await expect(field(page, '维修厂名称：')).not.toHaveValue('')
  await chooseFrom(page, '维修厂名称：', '捷安')
  // This number has 11 digits like the valid one below, so the refusal shows that the length alone
  // is not enough.
  await fill(page, { '联系人手机号：': '12345678901' })
  await button(page, '提交').click()
  await expectText(page, '手机号码格式错误！')
  await fill(page, { '联系人手机号：': '13907910000' })
  await button(page, '提交').click()
  await expectText(page, '提交成功')
  // The new request is the last row, and its id finds it again on both phones. stored reads the
  // table anew at each call, so a check sees the state after the latest step.
  const { bizid, repaircompanyid } = maintenances(platform).rows.at(-1)!
  const stored = () => maintenances(platform).get(bizid)
  expect(repaircompanyid).not.toBe('')
  expect(stored()).toMatchObject({ status: 0, ordertype: 1, curmileage: '48210', wrongdesc: '水温过高' })

  await openFirst('repaircheckList', bizid)(leader)
  await button(leader, '驳回').click()
  await expectText(leader, '请输入审批意见！')
  await decide(leader, '驳回', '请换一家维修厂')
  expect(stored()).toMatchObject({ status: 9, captainname: '刘洋' })

  await openFirst('repaircheckList', bizid)(page)
  await expectText(page, '请换一家维修厂')
  // The reason is typed before the user leaves the form for the repair shop, vehicle and driver
  // lists. It must still be there on return, which is checked before the form is submitted.
  await fill(page, { '故障描述：': '水箱漏水', '重新提交理由：': '已更换' })
  await field(page, '维修厂名称：').click()
  await button(page, '筛选').click()
  await fill(page, { '维修厂类型：': { choice: '其他' } })
  await button(page, '查询').click()
  await page.getByPlaceholder('维修厂名称').first().fill('老周汽修')
  await fill(page, { '维修厂电话：': '13707910001', '维修厂地址：': '洪都大道8号' })
  await button(page, '提交').click()
  await page.waitForURL(/repaircheckdetail/)
  const other = ownVehicles(platform).at(-2)!
  await test.step('vehicle data that arrive while the user selects a driver are still filled in', async () => {
    // The promise's own resolve function serves as the route handler. The request is caught and
    // handed over as asked, and gets no answer until the test calls continue.
    const asked = new Promise<Route>((hold) => void page.route('**/getCarDetail*', hold, { times: 1 }))
    await chooseVehicle(page, other.carNo)
    await field(page, '送修人：').click()
    await page.waitForURL(/drivercontacts/)
    // The wait for the response comes first in the array, so it is listening before the held
    // request is let go. By now the driver list is open, and the vehicle data arrive while the
    // form is off the screen.
    await Promise.all([page.waitForResponse(/getCarDetail/), (await asked).continue()])
    await cards(page).last().click()
  })
  await expect(field(page, '重新提交理由：')).toHaveValue('已更换')
  await decide(page, '提交', '已更换')
  expect(stored()).toMatchObject({
    status: 0,
    captainname: '',
    wrongdesc: '水箱漏水',
    carid: other.carId,
    carbrand: other.vin,
  })
  // A shop typed in by hand has a name but no id, and the id of the shop chosen from the list
  // earlier must not stay behind.
  expect(stored()).toMatchObject({ repaircompanyname: '老周汽修', repaircompanyid: '' })

  await back(leader)
  await openFirst('repaircheckList', bizid)(leader)
  await expectText(leader, '请换一家维修厂')
  // The app adds the names of the changed fields to the applicant's reason, so the approver sees
  // what differs from the rejected version.
  await expectText(leader, /^已更换，修改了车辆、故障描述、/)
  await decide(leader, '同意', '同意送修')
  expect(stored()).toMatchObject({ status: 3, firstApprovalopinions: '同意送修' })
})

test('an approved repair shows no approval buttons, even if the server still lists decisions for its task', async ({
  platform,
}) => {
  const leader = await platform.signIn('刘洋')
  await leader.route('**/getLineList/*', (route) =>
    route.fulfill({ json: [{ name: '同意' }, { name: '驳回' }] }),
  )
  const { unitId } = users(platform).by('username', '刘洋')[0]
  const { bizid: id } = maintenances(platform)
    .by('orgpid', unitId)
    .find(({ status }) => status === 3)!
  const asked = leader.waitForResponse(/getLineList/)
  await open(leader, 'repaircheckdetail', { id, taskId: 'done' })
  // Without this wait the buttons could be missing simply because the decisions had not arrived
  // yet, and the last check would prove nothing.
  await asked
  await expectText(leader, '待添加费用')
  await expect(button(leader, '同意')).toBeHidden()
})

test('a repair can be priced, settled and rated, and the cost report includes its exact costs', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  await openFirst('repairqueryList', '待添加费用')(page)
  const bizid = shownId(page)
  const reopen = () => cards(page).filter({ hasText: bizid })

  await price(page, '检测费').fill('0012.345')
  await addLine(page, '材料费明细', { 材料名称: '水管', 数量: '2.9', 单价: '1.005' })
  // This line has no quantity or price, which makes the calculation below fail until both are
  // filled in.
  await addLine(page, '材料费明细', { 材料名称: '防冻液' })
  await addLine(page, '工时费明细', { 维修项目: '换水管', 总结工时: '1.5', '单价(元)': '80.01' })
  // Submitting needs a successful calculation first: it is refused before any calculation, and
  // again after one that stopped at the empty quantity.
  for (const [name, said] of [
    ['确定', '请点击一键计算后再提交！'],
    ['一键计算', '数量不能为空'],
    ['确定', '请填写正确再提交！'],
  ]) {
    await button(page, name).click()
    await expectText(page, said)
  }
  await field(page, '数量').last().fill('3')
  await field(page, '单价').last().fill('33.3')
  // The first line comes to 2.02, which fits a quantity cut from 2.9 to 2 and a price rounded from
  // 1.005 to 1.01. The second is 3 × 33.3 = 99.9. Inspection and labour add 132.36, which makes
  // 234.28.
  await button(page, '一键计算').click()
  await expectText(page, '合计：234.28元')
  await expectText(page, '贰佰叁拾肆元贰角捌分')

  await test.step('after a server error, submitting the costs again stores no item twice', async () => {
    // The labour request fails once, after which the user is told that a part may be stored. The
    // second attempt sends the materials again, yet the table must hold two of them and not four.
    await page.route('**/talMaintenanceWorktimes', (route) => route.fulfill({ status: 500 }), { times: 1 })
    await button(page, '确定').click()
    await expectText(page, '费用可能只保存了一部分')
    await button(page, '确定').click()
    await expectText(page, '提交成功')
    expect(
      budgets(platform)
        .get(bizid)
        .materialsData.map(({ sumprice }) => sumprice),
    ).toEqual([2.02, 99.9])
  })

  await test.step('costs that failed to load cannot be overwritten', async () => {
    // With the materials missing from the form, submitting would replace the stored lines with an
    // incomplete set. The app has to refuse until the retry has loaded them.
    await page.route('**/talMaintenanceMaterialsList*', (route) => route.abort(), { times: 1 })
    await reopen().filter({ hasText: '待上传附件' }).click()
    await button(page, '确定').click()
    await expectText(page, '获取失败！')
    await button(page, '费用获取失败，点击重试').click()
    await expectText(page, '合计：234.28元')
  })

  await expect(field(page, '材料名称').first()).toHaveValue('水管')
  // Removing the first line takes away 2.02, so the total falls from 234.28 to 232.26.
  await button(page, '删除').first().click()
  await button(page, '一键计算').click()
  await page.route('**/uploadFile*', (route) => route.abort(), { times: 1 })
  await chooseSheet(page)
  await expectText(page, '点击重试')
  await button(page, '确定').click()
  await expectText(page, '文件上传失败，点击它可重试。')
  await button(page, '取消').last().click()
  await page.locator('.van-uploader__preview').click()
  await expectText(page, '上传成功')
  await button(page, '确定').click()
  // Changing the costs does not keep the sheet that was just uploaded. The user is told so, and
  // the next visit indeed finds no attachment.
  await expectText(page, '维修结算单需稍后重新上传')
  await button(page, '确认').click()
  await page.waitForURL(/repairqueryList/)

  await reopen().click()
  await expectText(page, '合计：232.26元')
  await button(page, '提交附件').click()
  await expectText(page, '请上传附件！')
  await chooseSheet(page, '结算单.pdf', 'application/pdf')
  await expectText(page, '请上传正确图片格式！')
  // 5 × 1024 × 1024 is 5,242,880, so this file is one byte over the limit.
  await chooseSheet(page, '大.png', 'image/png', Buffer.alloc(5_242_881))
  await expectText(page, '文件大小不能超过 5M')
  await uploadSheet(page)
  // The tax is typed but not submitted. After the user confirms, the total is still 232.26, so the
  // 7 is dropped.
  await price(page, '税金').fill('7')
  await button(page, '提交附件').click()
  await expectText(page, '费用的修改尚未提交')
  await test.step('if the list cannot be reloaded, an outdated row opens the repair at its current step', async () => {
    // The failed reload leaves the row with its old status in the list. Opening it must go by the
    // repair's present state, in which costs can no longer be calculated.
    await page.route('**/normalMaintenanceApplyList*', (route) => route.abort(), { times: 1 })
    await button(page, '确认').click()
    await expectText(page, '刷新失败')
    await reopen().filter({ hasText: '待上传附件' }).click()
    await expectText(page, '合计：232.26元')
    await expect(button(page, '一键计算')).toBeHidden()
  })

  await removeSheet(page)
  await button(page, '提交附件').click()
  await expectText(page, '附件不能为空')
  await uploadSheet(page, '新结算单.png')
  await button(page, '提交附件').click()
  await expectText(page, '附件更新成功')

  await openFirst('repairScoreList', bizid)(page)
  // Three stars count as dissatisfied, so the rating is refused until a remark is given.
  await stars(page, 3)
  await button(page, '确定').click()
  await expectText(page, '不满意的话评价内容不能为空！')
  await fill(page, { '评价意见：': '交车太晚' })
  await button(page, '确定').click()
  await expectText(page, '评价成功')
  expect(maintenances(platform).get(bizid)).toMatchObject({ status: 1, scorer: 3, filername: '新结算单.png' })

  const [manager] = users(platform).by('username', '赵磊')
  const costs = findCosts(platform, manager, { kind: 'maintenance', from: '2026-01-01', to: '2026-12-31' })
  // 232.26 yuan are 23,226 cents, and the filter by id makes sure that the repair is counted once.
  expect(costs.filter(({ costId }) => costId === bizid)).toMatchObject([{ cents: 23_226 }])
  await open(page, 'repairAnalysis')
  await expectText(page, '车辆类型维保费用统计 （2026年）')
  const byShop = await page.locator('article .lead dd').allTextContents()
  // The page shows yuan with decimals, whose floating-point sum can be slightly off. Rounding to
  // whole cents allows an exact comparison with the server's total.
  expect(Math.round(byShop.reduce((all, yuan) => all + Number(yuan) * 100, 0))).toBe(centsOf(costs))
})

/**
 * The app keeps its query behind the #, where searchParams of a URL does not look, so the text
 * after the question mark is parsed by hand. The result is null at run time if there is no id.
 */
const shownId = (page: Page) => new URLSearchParams(page.url().split('?')[1]).get('id')!

test('after a lost response, repair costs can be submitted again, and no item is stored twice', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  await at('待添加费用')(page)
  const bizid = shownId(page)
  await addLine(page, '工时费明细', { 总结工时: '1', '单价(元)': '80' })
  await compute(page)
  await loseResponse(page, /talMaintenanceWorktimes$/)
  await button(page, '确定').click()
  await expectText(page, /^网络连接错误，请检查网络环境！\s费用可能只保存了一部分$/)
  // The status has already moved on although the user saw a network error, so the repeated submit
  // works on a repair whose costs were partly or wholly stored.
  await expect(page.getByRole('definition').filter({ hasText: '待上传附件' })).toBeVisible()
  await button(page, '确定').click()
  // This wait is set up between the two clicks, so it is met by the request that follows the
  // confirmation.
  const again = page.waitForRequest('**/createTalMaintenanceCosts')
  await button(page, '仍要提交').click()
  await again
  await expectText(page, '提交成功')
  expect(budgets(platform).get(bizid).manhourData).toHaveLength(1)
})

test('if repair costs were saved only in part, the user is warned before submitting the settlement sheet', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  await at('待上传附件')(page)
  await addLine(page, '材料费明细', { 数量: '2', 单价: '50' })
  await expect(page.getByText('与明细不符')).toBeHidden()
  await button(page, '一键计算').click()
  // There is no limit on this route, so saving the materials keeps failing for the rest of the
  // test.
  await page.route('**/updateTalMaintenanceMaterials*', (route) => route.fulfill({ status: 500 }))
  await button(page, '确定').click()
  await expectText(page, '费用可能只保存了一部分')
  // Stops at the question without answering it. It runs once right after the failure and once
  // after a reload, when the app has to recognise the partial save from the stored amounts alone.
  const close = async () => {
    await uploadSheet(page)
    await button(page, '提交附件').click()
    await expectText(page, '费用可能未完整保存，提交附件后将不能再修改。是否继续？')
  }
  await close()
  await page.reload()
  await expectText(page, '已保存的材料费或工时费与明细不符')
  await close()
  await button(page, '确认').click()
  await expectText(page, '上传附件成功')
})

test("a repair request cannot be approved while the applicant's changes are not yet saved", async ({
  platform,
}) => {
  const [page, leader] = await Promise.all(['赵磊', '刘洋'].map(platform.signIn))
  await decision.ready(page)
  // The request that saves the changed fields is the one that fails. The repair still reaches the
  // approver, who must neither see the old fault as if it were current nor be able to approve.
  await page.route('**/talMaintenanceApplys', (route) => route.abort())
  await button(page, '提交').click()
  await expectText(page, '尚未保存')
  await openFirst('repaircheckList', shownId(page))(leader)
  await expectText(leader, '上一步填写的内容尚未保存')
  await expect(field(leader, '故障描述：')).toHaveCount(0)
  await leader.getByPlaceholder('请输入审批意见').fill('同意送修')
  await button(leader, '同意').click()
  await expectText(leader, '申请人修改的内容尚未保存')
})

test('if another phone has already resubmitted a repair request, submitting it again shows the vehicle saved first', async ({
  platform,
}) => {
  const [page, other] = await Promise.all(['赵磊', '赵磊'].map(platform.signIn))
  await Promise.all([page, other].map(decision.ready))
  const carNo = await field(page, '车牌号：').inputValue()
  // A different vehicle is needed, because the final check tells the two versions apart by the
  // plate: the page must return to the one that the other phone saved.
  const chosen = ownVehicles(platform).find((vehicle) => vehicle.carNo !== carNo)!
  await chooseVehicle(page, chosen.carNo)
  await expect(field(page, '车架号：')).toHaveValue(chosen.vin)
  await button(other, '提交').click()
  await expectText(other, '操作成功！')
  await button(page, '提交').click()
  await expectText(page, carNo)
})

test('reminders of vehicle inspections are coloured by due date and can be filtered by vehicle', async ({
  platform,
}) => {
  // All vehicles are first moved to 2027, so the dates in 2026 matched below come from the four
  // changed next.
  for (const { carId } of vehicles(platform).rows) vehicles(platform).change(carId, { buyDate: '2027-01-01' })
  // Counted from 2026-03-18, these dates are one day overdue, 30 days ahead, 90 days ahead and 91
  // days ahead, so they lie on the edges of the colours. An empty string stands for no class at
  // all.
  const due = {
    '2026-03-17': 'tone-bad',
    '2026-04-17': 'tone-waiting',
    '2026-06-16': 'tone-going',
    '2026-06-17': '',
  }
  const own = ownVehicles(platform)
  Object.keys(due).forEach((buyDate, index) => vehicles(platform).change(own[index].carId, { buyDate }))

  const page = await platform.signIn('刘洋')
  const counts = await ask<Record<string, number>>(page, 'GET', '/api/todoTask')
  expect(counts).toMatchObject({ maintenanceApproval: 2 })
  await open(page, 'repaircheckList')
  await expect(cards(page)).toHaveCount(2)
  await open(page, 'repairdateList')
  await expect(cards(page).locator('dd', { hasText: /^2026-/ })).toHaveClass(Object.values(due))
  await button(page, '筛选').click()
  await chooseVehicle(page, own[1].carNo)
  await expect(cards(page)).toHaveText([/30 天/])
})

/**
 * Joins two page steps into one, the second starting when the first is done. Nesting it gives
 * longer sequences, such as opening a repair, removing its sheet and uploading another.
 */
const then =
  (first: (page: Page) => Promise<unknown>, next: (page: Page) => Promise<unknown>) => async (page: Page) => {
    await first(page)
    await next(page)
  }
const giveOpinion = (page: Page) => page.getByPlaceholder(/请输入(审批意见|重新提交理由)/).fill('已核实')
/**
 * Ends with the calculation, because the form refuses to submit costs that were not calculated
 * after a change.
 */
const compute = (page: Page) =>
  price(page, '检测费')
    .fill('66.6')
    .then(() => button(page, '一键计算').click())
const decision = {
  ready: then(openFirst('repaircheckList'), giveOpinion),
  path: '/core/complete',
  decides: true,
}
/**
 * Returns a function that still needs the page, so it can be called directly in a test or handed
 * to then.
 */
const at = (status: string) => openFirst('repairqueryList', status)

// Entries with much in common are built by spreading: decision supplies the shared part of the
// approvals, and map adds the user and the button to both cost entries. then calls uploadSheet
// with the page alone, so its default file name is used.
drills([
  {
    name: 'submitting a repair request',
    user: '赵磊',
    ready: fillApplication,
    tap: '提交',
    path: '/createTalMaintenanceApplys',
  },
  { ...decision, name: 'approving a repair request', user: '刘洋', tap: '同意', others: ['驳回'] },
  { ...decision, name: 'resubmitting a rejected repair request', user: '赵磊', tap: '提交' },
  ...[
    {
      name: 'submitting the costs of a repair',
      ready: then(at('待添加费用'), compute),
      path: '/createTalMaintenanceCosts',
    },
    {
      name: 'changing the costs of a repair',
      ready: then(at('待上传附件'), compute),
      path: '/updateTalMaintenanceCosts',
      others: ['提交附件'],
    },
  ].map((drill) => ({ ...drill, user: '赵磊', tap: '确定' })),
  {
    name: 'submitting the settlement sheet of a repair',
    user: '赵磊',
    ready: then(at('待上传附件'), uploadSheet),
    tap: '提交附件',
    path: '/insertAnnex',
  },
  {
    name: 'replacing the settlement sheet of a repair',
    user: '赵磊',
    ready: then(then(at('待评价'), removeSheet), uploadSheet),
    tap: '提交附件',
    path: '/updateAnnex',
    repeats: true,
  },
  {
    name: 'rating a repair',
    user: '赵磊',
    ready: then(openFirst('repairScoreList'), (page) => expectText(page, '维修审批信息')),
    tap: '确定',
    path: '/setScore',
  },
])
