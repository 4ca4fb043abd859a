/*
 * Slows down or breaks chosen requests and checks the state in between as well as the final one.
 * The usual order is to block an address, go to the screen, check what is visible, then let the
 * response through and check again; blocking later would let the response slip past. `hold` gives
 * back a function that lets the response through, while tests of failures abort or answer the
 * request themselves. Four tables at the top level produce one test per row, and their rows carry
 * functions that bring a page to the screen in question.
 */
import type { Page } from '@playwright/test'
import { drivers } from '../server/areas/fleet/vehicles'
import { users } from '../server/core/users'
import { openFirst } from './drills'
import { button, card, expect, expectText, hold, open, renew, tab, test } from './fixture'
import { chooseVehicle, field, ownVehicles } from './forms'

/** Tests what screens show and keep while a response or file is still loading. */

const loading = (page: Page) => page.getByText('加载中...').filter({ visible: true }).first()
/**
 * `opens` and `tapsIn` return functions that still need a page, because the table rows are built
 * before any page exists.
 */
const opens = (route: string) => (page: Page) => open(page, route)
const tapsIn = (route: string, label: string) => async (page: Page) => {
  await open(page, route)
  await field(page, label).click()
}

/**
 * In each row, `way` leads to the request at `address`, and `comes` is a text that must be visible
 * once the retry has succeeded.
 */
const waits: [
  name: string,
  user: string,
  address: string,
  way: (page: Page) => Promise<void>,
  comes: string,
][] = [
  ['the options of a field', '吴敏', '**/getDicByType*', tapsIn('oilCostAdd', '能源种类：'), '0号柴油'],
  ['the provinces', '孙丽', '**/getAreaTree*', tapsIn('editAreaFence', '省：'), '江西省'],
  ['a tree of units', '王芳', '**/getKindTree*', opens('deptSelect'), '省财政厅'],
  ['the buttons of a task', '刘洋', '**/getLineList/*', openFirst('InsurancecheckList'), '驳回'],
  ['the history of a trip', '孙丽', '**/getHistoryList/*', openFirst('backList'), '任务节点'],
  ['the cars of a lease', '吴敏', '**/talOrviCarSendsListByBizId*', openFirst('queryList'), '分派车辆'],
  ['a report', '赵磊', '**/carMaintenanceCostAnalysis*', opens('repairAnalysis'), '没有更多了'],
  ['the chart library', '王芳', '**/assets/echarts-*', opens('dataCarRent'), '万元'],
]
for (const [name, user, address, way, comes] of waits) {
  test(`${name}: a loading message is shown, and a retry button after a network error`, async ({
    platform,
  }) => {
    const page = await platform.signIn(user)
    let lose = () => {}
    // The promise runs its callback at once, so `lose` is already the real resolver when the route
    // is set. The request hangs until `lose()` is called, which leaves time to see the loading
    // message, and then fails. With `times: 1` the retry reaches the server.
    const lost = new Promise<void>((resolve) => (lose = resolve))
    await page.route(address, (route) => lost.then(() => route.abort()), { times: 1 })
    const asked = page.waitForRequest(address)
    await way(page)
    await asked
    await expect(loading(page)).toBeVisible()
    // While the data are on their way, the screen must not claim that there are none.
    await expect(page.getByText('暂无数据')).toBeHidden()
    lose()
    await button(page, '加载失败，点击重试').click()
    await expect(page.getByText(/加载中|加载失败/).filter({ visible: true })).toHaveCount(0)
    await expect(page.getByText(comes).filter({ visible: true }).first()).toBeVisible()
  })
}

test('records and the list of trip reasons offer a retry after a network error', async ({ platform }) => {
  const page = await platform.signIn('孙丽')
  const [{ unitId, orgId }] = users(platform).by('username', '孙丽')
  const [{ carId }] = ownVehicles(platform)
  const [{ driverId }] = drivers(platform).by('orgId', orgId)
  // The patterns without a first letter match both spellings in a URL: `/river/` fits "Driver" and
  // "driver", `/rg/` fits "Org" and "org". The route name passed to `expect` below tells which row
  // failed.
  for (const [route, query, address] of [
    ['carDetail', { carId: String(carId) }, '**/getCarDetail*'],
    ['baseInfoDriverList', { driverId: String(driverId) }, /river/],
    ['baseInfoOrgList', { orgId: String(unitId) }, /rg/],
    ['applyReason', {}, '**/getDicByType*'],
  ] as const) {
    await page.route(address, (route) => route.abort())
    await open(page, route, query)
    await expect(button(page, '加载失败，点击重试'), route).toBeVisible()
    await expect(page.getByText('暂无数据')).toBeHidden()
    // This route has no `times`, so it must go before the tap, or the retry would fail too.
    await page.unroute(address)
    await button(page, '加载失败，点击重试').click()
    await expect(page.locator('#app dl, #app .van-cell').first(), route).toBeVisible()
  }
})

test('if the next page of a list fails to load, a retry adds it and keeps the scroll position', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  await page.route(/getCarEnergyCost.*pageNum=2/, (route) => route.abort(), { times: 1 })
  await open(page, 'oilCostList')
  // Index 9 is the tenth card. The eleventh, index 10, is checked after the retry as proof that
  // the second page was added.
  await card(page, '').nth(9).scrollIntoViewIfNeeded()
  const retry = button(page, '加载失败，点击重试')
  await retry.scrollIntoViewIfNeeded()
  const place = () => page.evaluate(() => scrollY)
  // The position is read after scrolling to the retry button, since that scroll changes it. From
  // here on nothing but the app could move the page.
  const former = await place()
  await retry.click()
  await expect(card(page, '').nth(10)).toBeVisible()
  expect(await place()).toBe(former)
})

/**
 * `below` is a text that must stay away until the response from `address` is there, even though it
 * belongs further down the screen.
 */
const together: [user: string, list: string, card: string, address: string, below: string][] = [
  ['孙丽', 'assignmentList', '', '**/talOrviCarSendsListByBizId*', '订单终止'],
  ['孙丽', 'backList', '', '**/talOrviCarSendsListByBizId*', '用车信息'],
  ['张伟', 'approvalList', '李明', '**/getCarApplyByInstanceId/**', '0/200'],
  ['赵磊', 'carDispositionApprovalList', '', '**/talOrviBuycarDetails/*', '申请函'],
  ['赵磊', 'repairqueryList', '待添加费用', '**/talMaintenanceMaterialsList*', '维修审批信息'],
  ['赵磊', 'carPurchaseQueryList', '', '**/talOrviBuycarDetails/*', '申请函'],
  ['吴敏', 'queryList', '', '**/talOrviCarSendsListByBizId*', '报到地点：'],
]
for (const [user, list, card, address, below] of together) {
  test(`${list}: “${below}” appears only together with the content above it, so that it never moves`, async ({
    platform,
  }) => {
    const page = await platform.signIn(user)
    const release = await hold(page, address)
    const asked = page.waitForRequest(address)
    await openFirst(list, card)(page)
    await asked
    // A count of zero is true at once on a screen that has drawn nothing yet. The pause gives a
    // text that comes too early the time to appear.
    await page.waitForTimeout(500)
    const text = page.getByText(below, { exact: true }).filter({ visible: true })
    await expect(text).toHaveCount(0)
    release()
    await expect(text.first()).toBeVisible()
  })
}

/**
 * Here the opposite holds from the table above: `below` is visible while `address` is held, and
 * `comes` arrives with the response. The space for the late content must therefore be taken from
 * the start.
 */
const steady: [
  name: string,
  user: string,
  address: string,
  way: (page: Page) => Promise<unknown>,
  below: string,
  comes: string | RegExp,
][] = [
  [
    'the functions of the home',
    '王芳',
    '**/queryMenuQuicks',
    (page) => page.reload(),
    '便捷服务',
    '用车查询',
  ],
  [
    'the cars of a trip',
    '李明',
    '**/talOrviCarSendsListByBizId*',
    openFirst('orderList', '已派车'),
    '出发地址：',
    '司机电话：',
  ],
  ['a report', '王芳', '**/getIndexLeaseInfo*', opens('dataCarRent'), '车辆租赁费用', /总次数：\d/],
  ['the labels of a list', '孙丽', '**/getDicByType*', opens('carFenceList'), '时间范围', '驶出报警'],
]
for (const [name, user, address, way, below, comes] of steady) {
  test(`loading ${name} doesn't move the content below`, async ({ platform }) => {
    const page = await platform.signIn(user)
    const release = await hold(page, address)
    await way(page)
    const text = page.getByText(below).filter({ visible: true }).first()
    await expect(text).toBeVisible()
    const arrival = page.getByText(comes).filter({ visible: true })
    // This proves that the position is measured before the data arrive; otherwise both
    // measurements would show the same final layout.
    await expect(arrival).toHaveCount(0)
    const place = await text.boundingBox()
    release()
    await expect(arrival.first()).toBeVisible()
    // The box holds x, y, width and height, so a change in size fails the test as well as a shift.
    expect(await text.boundingBox()).toEqual(place)
  })
}

const dispensable: [user: string, list: string, card: string, address: RegExp, needed: string][] = [
  ['周强', 'assignmentList', '', /talOrviCarSendsListByBizId|getTalSettingssList/, '确认分派'],
  ['王芳', 'orderList', '已派车', /talOrviCarSendsListByBizId/, '取消'],
]
for (const [user, list, card, address, needed] of dispensable) {
  test(`${list}: the button “${needed}” appears while less important data are still loading`, async ({
    platform,
  }) => {
    const page = await platform.signIn(user)
    // A handler that neither continues, fulfils nor aborts leaves the request pending, so the
    // button has to appear without any answer from these addresses.
    await page.route(address, () => {})
    await openFirst(list, card)(page)
    await expect(button(page, needed)).toBeVisible()
  })
}

test('a driver name typed while the vehicle data are loading is kept', async ({ platform }) => {
  const page = await platform.signIn('吴敏')
  await open(page, 'otherCostAdd')
  // The hold starts after the form is open and before the vehicle is chosen, so the name is typed
  // while the details are still pending.
  const release = await hold(page, '**/getCarDetail*')
  await chooseVehicle(page, ownVehicles(platform)[0].carNo)
  await field(page, '驾驶员姓名：').fill('临时司机')
  release()
  // A filled plate colour shows that the vehicle data have reached the form. Checking the name
  // before that would prove nothing, as the data could still overwrite it.
  await expect(field(page, '车牌颜色：')).not.toHaveValue('')
  await expect(field(page, '驾驶员姓名：')).toHaveValue('临时司机')
})

for (const form of ['repairapply', 'Insuranceapply']) {
  test(`${form}: the data of the previous vehicle are hidden while those of the new one are loading`, async ({
    platform,
  }) => {
    const page = await platform.signIn('赵磊')
    const [former, chosen] = ownVehicles(platform)
    await open(page, form)
    await chooseVehicle(page, former.carNo)
    await expect(field(page, '车架号：')).toHaveValue(former.vin)
    const release = await hold(page, '**/getCarDetail*')
    await chooseVehicle(page, chosen.carNo)
    // All matching fields are read because the field may be empty or gone while loading: no fields
    // and one empty field both join to ''.
    const shown = () =>
      field(page, '车架号：').evaluateAll((fields) => fields.map((one) => (one as HTMLInputElement).value))
    await expect.poll(async () => (await shown()).join('')).toBe('')
    release()
    await expect(field(page, '车架号：')).toHaveValue(chosen.vin)

    // A single 401 interrupts the loading of the vehicle. After `renew`, its data must appear
    // without the user choosing it again.
    await page.route('**/getCarDetail*', (route) => route.fulfill({ status: 401 }), { times: 1 })
    await chooseVehicle(page, former.carNo)
    await renew(page)
    await expect(field(page, '车架号：')).toHaveValue(former.vin)
  })
}

test('a search for a vehicle works even if it starts before the tree is loaded', async ({ platform }) => {
  const page = await platform.signIn('郑军')
  const { carNo } = ownVehicles(platform)[0]
  // The tree is still held when the search is tapped, and there is no second tap after the
  // release, so the early search has to deliver the result itself.
  const release = await hold(page, '**/getOrgByCondition*')
  await open(page, 'carChoose')
  await page.getByPlaceholder('请输入车牌号').fill(carNo)
  await page.getByText('搜索').click()
  release()
  await expectText(page, carNo)
})

test('the map and the chart appear even if the user left their tabs while they were loading', async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  const releases = await Promise.all(
    ['**/assets/ol-*', '**/assets/echarts-*', '**/getMapDetailInfo'].map((address) => hold(page, address)),
  )
  await tab(page, '定位').click()
  await expect(page.getByRole('button', { name: '车辆总数' })).toHaveText('车辆总数 –')
  await tab(page, '数据分析').click()
  await page.locator('.doughnut').scrollIntoViewIfNeeded()
  await tab(page, '首页').click()
  // The wait is set up before the release so that the response can't be missed. Awaiting it
  // ensures that the map file arrives while the home tab is in front.
  const arrival = page.waitForResponse('**/assets/ol-*')
  releases.forEach((release) => release())
  await arrival
  await tab(page, '定位').click()
  await expect(page.getByRole('button', { name: /^赣|辆车$/ }).first()).toBeVisible()
  await tab(page, '数据分析').click()
  await page.locator('.doughnut').scrollIntoViewIfNeeded()
  await expect(page.locator('.doughnut svg path').first()).toBeVisible()
})

const lostCard = '未能获取车辆信息，请重试或重新选择车辆'

// The key is the route of the form, and the value is the label of its vehicle field.
for (const [form, label] of Object.entries({ repairapply: '车牌号：', carPlateApply: '原车牌：' })) {
  test(`${form}: if a new vehicle cannot be loaded, the previous one stays and the form is not sent`, async ({
    platform,
  }) => {
    const page = await platform.signIn('赵磊')
    const [former, chosen] = ownVehicles(platform)
    await open(page, form)
    // The two forms lead to a vehicle in different ways: one through `chooseVehicle`, the other
    // through a search in a list of cards.
    async function pick({ carNo }: { carNo: string }) {
      if (label === '车牌号：') return chooseVehicle(page, carNo)
      await field(page, label).click()
      await page.getByPlaceholder('请输入车牌号').fill(carNo)
      await button(page, '搜索').click()
      await card(page, carNo).click()
    }
    await pick(former)
    await expect(field(page, '车架号：')).toHaveValue(former.vin)

    // The two failures are used up one by one: the first by picking the vehicle, the second by the
    // first tap on submit. The second tap gets the real data, but asks the user to check them
    // instead of sending the form.
    await page.route('**/getCarDetail*', (route) => route.fulfill({ status: 500 }), { times: 2 })
    await pick(chosen)
    await expectText(page, lostCard)
    await expect(field(page, label)).toHaveValue(former.carNo)
    // The first message has to expire, or the check after the tap on submit could pass on the old
    // one.
    await page.clock.runFor(6000)
    await expect(page.getByText(lostCard)).toBeHidden()
    await button(page, '提交').click()
    await expectText(page, lostCard)
    await button(page, '提交').click()
    await expectText(page, '车辆信息已获取，请核对后提交')
    await expect(field(page, label)).toHaveValue(chosen.carNo)
    await expect(field(page, '车架号：')).toHaveValue(chosen.vin)
  })
}

test('the home shows its chart even if the files of other screens never load', async ({ platform }) => {
  const page = await platform.signIn('吴敏')
  // The release function is dropped on purpose, so these files stay pending to the end. The reload
  // then makes the home start again under that condition.
  await hold(page, '**/assets/costs-*')
  await page.reload()
  await page.locator('.chart').scrollIntoViewIfNeeded()
  await page.clock.fastForward(20_000)
  await expect(page.locator('.chart .drawing > *').first()).toBeVisible()
})
