import type { Page, Route } from '@playwright/test'
import { notifications } from '../server/areas/news/publications.ts'
import { upload } from './applications'
import { drills } from './drills'
import { back, button, enter, expect, expectText, hold, open, tab, test } from './fixture'
import { fill } from './forms'

const tile = (page: Page, name: string) => page.getByRole('button', { name })
const todo = (page: Page) => page.getByRole('button', { name: /^待办事项/ })

const json = (body: unknown) => (route: Route) => route.fulfill({ json: body })

test('the next user on a phone sees nothing of the last one', async ({ platform }) => {
  const page = await platform.signIn('周强')
  await expect(tile(page, '车辆回场')).toContainText(/\d/)
  await expect(todo(page)).toContainText(/[1-9]/)
  await expect(tile(page, '车辆总数')).toContainText('23')

  // The responses for the first user arrive after the second one has signed in.
  await page.clock.fastForward(30_000)
  const release = await hold(page, '**/api/{todoTask,getMapDetailInfo,menuquick/*}')
  await tab(page, '我的').click()
  await tab(page, '首页').click()
  await tab(page, '我的').click()
  await page.getByText('退出登录').click()
  await enter(page, '何婷')
  await tab(page, '首页').click()
  await expect(todo(page)).toHaveText(/待办事项\s*–/)
  await expect(tile(page, '车辆回场')).toHaveCount(0)
  release()
  await expect(tile(page, '租赁用车回场')).toBeVisible()
  await expect(tile(page, '车辆总数')).toContainText('9')
  await expect(todo(page)).toHaveText(/待办事项\s*3/)
  await expect(tile(page, '车辆分派')).toHaveCount(0)
})

test('a late menu brings its tabs, and a menu of texts grants no shortcut', async ({ platform }) => {
  const page = await platform.phone()
  const menu = [
    { id: '2067', parentId: 0, type: 'menu', title: '北斗监控', orderby: 1 },
    { id: '2010', parentId: 0, type: 'menu2', title: '用车审批', orderby: 2 },
  ]
  let answer = () => {}
  await page.route('**/api/system/vornMenus', (route) => (answer = () => void json(menu)(route)))
  await enter(page, '孙丽')
  await expect(tab(page, '全部')).toBeVisible()
  await expect(tab(page, '定位')).toBeHidden()
  answer()
  await expect(tab(page, '定位')).toBeVisible()
  await todo(page).click()
  await page.getByText('用车审批').click()
  await expect(page.getByText('当前账号没有该功能权限！')).toBeVisible()
  await expect(page).toHaveURL(/#\/index$/)
})

test('a server that calls its functions otherwise takes none away', async ({ platform }) => {
  const page = await platform.phone()
  await page.route('**/api/system/vornMenus', async (route) => {
    const response = await route.fetch()
    const menu = (await response.json()) as { title: string }[]
    await route.fulfill({
      response,
      json: menu.map(({ title, ...item }) => ({ ...item, title: `${title}（新）` })),
    })
  })
  await enter(page, '赵磊')
  await tab(page, '全部').click()
  await tile(page, '能耗费用').click()
  await expect(button(page, '新增')).toBeVisible()
  await expect(button(page, '删除').first()).toBeVisible()
  await open(page, 'alarmList')
  await expect(button(page, '处理').first()).toBeVisible()
})

test('an empty answer is no function chosen yet, and another code no drive without an order', async ({
  platform,
}) => {
  const page = await platform.phone()
  await page.route('**/queryMenuQuicks', (route) => route.fulfill({ body: '' }))
  const data = { hasNoSupplementCar: true, noSupplementCarVOS: [{ carNo: '赣A00001' }] }
  await page.route('**/checkTalNotificationSupplement/*', json({ code: '1', msg: '', data }))
  await page.route('**/todoTask', json({ sum: 4 }))
  await enter(page, '孙丽')
  await expect(todo(page)).toHaveText('4')
  await open(page, 'nosupplumentCar')
  await expectText(page, '暂无数据')
  await open(page, 'qeModuleEdit')
  await expect(tile(page, '用车申请').first()).toBeVisible()
  await expect(page.getByText('暂时无法加载')).toBeHidden()
})

test('figures, lists and trees are shown whatever code stands beside them', async ({ platform }) => {
  const page = await platform.phone()
  const answer = (path: string, data: unknown) =>
    page.route(`**/${path}*`, json({ code: 1, data, recordsTotal: 1 }))
  await answer('GetCarStatisticsCalcu', { runcount: { flag: '', value: 7 } })
  await answer('carCostSummary', [{ month: 1, monthAmount: 8 }])
  await answer('talNotificationsByCriteria', [{ notificationTitle: '九号通知' }])
  await enter(page, '赵磊')
  for (const text of ['7元', '8万元', '九号通知']) await expectText(page, text)
  await answer('useCarSummary/query', { driverCount: 7 })
  await open(page, 'carDrivingState')
  await expect(page.getByRole('cell', { name: '7' })).toBeVisible()
  for (const [path, screen] of [
    ['getOrgByCondition', 'carChooseList'],
    ['getLeasingCarInfo', 'borrowcompany'],
    ['getCarChooseList4qe', 'carPurchaseSelectList'],
    ['queryBuyOrHandle', 'carPurchaseQueryList'],
  ]) {
    await answer(path, [{ orgName: path, companyName: path }])
    await open(page, screen)
    await expect(page.getByText(path).first()).toBeVisible()
  }
})

test('what waits on the home is what waits in the lists', async ({ platform }) => {
  const approver = await platform.signIn('张伟')
  const row = (page: Page, name: string) => page.locator('.van-popover').getByRole('button', { name })
  const countBehind = async (page: Page, name: string) => {
    await todo(page).click()
    await expect(row(page, name)).toContainText(/[1-9]/)
    const count = Number((await row(page, name).innerText()).replace(/\D/g, ''))
    await row(page, name).click()
    await expect(async () => {
      await page.evaluate(() => scrollTo(0, document.body.scrollHeight))
      await expect(page.getByText('没有更多了')).toBeVisible({ timeout: 500 })
    }).toPass()
    await expect(page.locator('article')).toHaveCount(count)
    return count
  }
  const waiting = await countBehind(approver, '用车审批')
  await approver.locator('article').first().click()
  await approver.getByRole('button', { name: '同意' }).click()
  await expect(approver.getByText('操作成功！')).toBeVisible()
  await expect(approver.locator('article')).toHaveCount(waiting - 1)
  await back(approver)
  await todo(approver).click()
  await expect(row(approver, '用车审批')).toContainText(String(waiting - 1))

  const dispatcher = await platform.signIn('孙丽')
  await countBehind(dispatcher, '车辆分派')
})

test('a count that the server leaves out is no 0', async ({ platform }) => {
  const page = await platform.signIn('李明')
  const alarms = page.getByRole('button', { name: '智能预警 –' })
  await expect(alarms).toBeVisible()
  await tab(page, '定位').click()
  await expect(alarms).toBeVisible()
})

test('a count that a later reply leaves out stays as it was', async ({ platform }) => {
  const page = await platform.signIn('孙丽')
  await expectText(page, /共[1-9]\d*辆/)
  await page.route('**/getMapDetailInfo', json({ alarmCount: 42, installCount: null, onlineCount: {} }))
  await tab(page, '我的').click()
  await tab(page, '首页').click()
  await expect(page.getByRole('button', { name: '智能预警 42' })).toBeVisible()
  await expectText(page, /共[1-9]\d*辆/)
})

test('the bell tells what waits also where drives without an order cannot be checked', async ({
  platform,
}) => {
  const page = await platform.phone()
  await page.route('**/checkTalNotificationSupplement/*', (route) => route.abort())
  await page.route('**/todoTask', json({ sum: 4 }))
  await enter(page, '孙丽')
  await expect(todo(page)).toHaveText('4')
})

test('a menu that came empty grants nothing, and says so', async ({ platform }) => {
  const page = await platform.phone()
  await hold(page, '**/vornMenus')
  await enter(page, '孙丽')
  const alarms = page.getByRole('button', { name: /^智能预警/ })
  await alarms.click()
  await expect(page).toHaveURL(/#\/alarmList/)
  await page.route('**/vornMenus', json([]))
  await back(page)
  await tab(page, '全部').click()
  await expectText(page, '暂无数据')
  await tab(page, '首页').click()
  await alarms.click()
  await expectText(page, '当前账号没有该功能权限！')
})

test('functions are there when the counts are not', async ({ platform }) => {
  const page = await platform.phone()
  await page.route('**/api/todoTask', (route) => route.abort())
  await enter(page, '王芳')
  await expect(tile(page, '用车查询')).toBeVisible()
  await expect(tile(page, '更多')).toBeVisible()
})

test('a way back leads to the tab and the place that one came from', async ({ platform }) => {
  const page = await platform.signIn('孙丽')
  const scrolled = () => page.evaluate(() => Math.round(scrollY))
  await page.evaluate(() => scrollTo(0, 120))
  await tab(page, '全部').click()
  await expect.poll(scrolled).toBe(0)
  await tile(page, '用车查询').waitFor()
  await page.evaluate(() => scrollTo(0, 200))
  await tile(page, '用车查询').click()
  await page.waitForURL(/#\/orderList/)
  await back(page)
  await expect(tab(page, '全部')).toHaveAttribute('aria-selected', 'true')
  await expect.poll(scrolled).toBe(200)
  await tab(page, '首页').click()
  await expect.poll(scrolled).toBe(120)
})

test('a tab that got lost on the way fills when the network is back', async ({ platform }) => {
  const page = await platform.phone()
  await page.route('**/assets/account-screens-*.js', (route) => route.abort())
  await enter(page, '王芳')
  await tab(page, '我的').click()
  await expect(page.getByText('加载中...')).toBeVisible()
  await page.unrouteAll()
  await expect(page.getByText('退出登录')).toBeVisible()
})

test('a tap beside the open to-do list only closes it', async ({ platform }) => {
  const page = await platform.signIn('孙丽')
  const place = await page.getByText('当日出车情况').boundingBox()
  await todo(page).click()
  await page.getByText('无单用车').waitFor()
  await page.touchscreen.tap(place!.x + 5, place!.y + 5)
  await expect(page.getByText('无单用车')).toBeHidden()
  await expect(page).toHaveURL(/#\/index$/)
})

test('the editor of functions opens them, and is found again as it was left', async ({ platform }) => {
  const page = await platform.signIn('郑军')
  await tile(page, '更多').click()
  await page.getByPlaceholder('请输入功能名称').fill('查询')
  await tile(page, '用车查询').click()
  await page.waitForURL(/#\/orderList/)
  await back(page)
  await expect(page.getByPlaceholder('请输入功能名称')).toHaveValue('查询')
  await back(page)
  await tile(page, '更多').click()
  await expect(page.getByPlaceholder('请输入功能名称')).toHaveValue('')
})

test('seven functions at most stand on the home, changed and kept', async ({ platform }) => {
  const page = await platform.signIn('王芳')
  const release = await hold(page, '**/api/menuquick/queryMenuQuicks')
  await tile(page, '更多').click()
  await tile(page, '编辑').click()
  await expect(tile(page, '租赁用车申请')).toBeVisible()
  await expect(tile(page, '保存')).toHaveCount(0)
  release()
  await expect(tile(page, '保存')).toBeVisible()

  await tile(page, '租赁用车申请').click()
  await expect(page.getByText('常用功能最多添加7个！')).toBeVisible()
  await tile(page, '紧急用车申请').first().click()
  await tile(page, '租赁用车申请').click()
  await tile(page, '保存').click()
  await expect(tile(page, '编辑')).toBeVisible()
  await back(page)
  await expect(tile(page, '租赁用车申请')).toBeVisible()
  await page.reload()
  await expect(tile(page, '租赁用车申请')).toBeVisible()
  await expect(tile(page, '紧急用车申请')).toHaveCount(0)
})

test('a notice is shown without what could harm', async ({ platform }) => {
  const page = await platform.phone()
  const harm = `<p>正文</p><script>harmed()</script><img src="x" onerror="harmed()"><a href="javascript:harmed()">链接</a>`
  await page.route('**/api/talNotificationsByCriteria*', async (route) => {
    const reply = await (await route.fetch()).json()
    reply.data[0].richSnippets = harm
    await route.fulfill({ json: reply })
  })
  await enter(page, '王芳')
  await page.getByRole('button', { name: '未读' }).first().click()
  await expect(page.getByText('正文')).toBeVisible()
  expect(await page.locator('script:text("harmed"), [onerror], [href^="javascript"]').count()).toBe(0)
})

for (const [home, user, notices] of [
  ['provincial', '王芳', / (未读|已读) /],
  ['standard', '孙丽', /^信息公开 /],
] as const) {
  test(`a notice of the ${home} home is read once`, async ({ platform }) => {
    const page = await platform.signIn(user)
    const notice = page.getByRole('button', { name: notices }).first()
    const reads: string[] = []
    page.on('request', (request) => request.url().endsWith('/insertRead') && reads.push(request.url()))
    await notice.waitFor()
    // When the home is shown again, it reloads the notices. These responses are delayed.
    await hold(page, '**/api/talNotificationsByCriteria*')
    for (let visit = 0; visit < 2; visit++) {
      await notice.click()
      await expect(page.getByText('发布时间')).toBeVisible()
      await back(page)
    }
    expect(reads).toHaveLength(1)
  })
}

test('the costs of one kind', async ({ platform }) => {
  const page = await platform.signIn('孙丽')
  await page.getByText('总计').click()
  const asked = page.waitForRequest('**/api/carCostSummary')
  await page.getByRole('button', { name: '停车' }).click()
  expect((await asked).postDataJSON()).toMatchObject({ type: '6' })
  await expect(page.getByText(/^0\.\d+万元$/)).toBeVisible()
  await expect(page.locator('svg text', { hasText: '4月' })).toBeVisible()
})

test('a menu that got lost is asked for again by the screens that need it', async ({ platform }) => {
  for (const [user, door] of [
    ['孙丽', (page: Page) => tab(page, '全部')],
    ['周强', todo],
    ['周强', (page: Page) => tile(page, '更多')],
  ] as const) {
    const page = await platform.phone()
    await page.route('**/vornMenus', (route) => route.abort())
    await enter(page, user)
    await expectText(page, '网络连接错误')
    const release = await hold(page, '**/vornMenus')
    await door(page).click()
    await expectText(page, '加载中...')
    await expect(page.getByText('暂无数据')).toBeHidden()
    release()
    await expect(tile(page, '车辆回场').last()).toBeVisible()
    await expect(page.getByText('加载中...')).toBeHidden()
  }
})

test('a home lets a success be read before it says what it lacks, and says it nowhere else', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  await page.route('**/establishAdjust/apply', json({ data: { id: '1' } }))
  for (const [home, reading] of [
    ['index', '**/vornMenus'],
    ['indexPEL', '**/retrieve_userByID'],
  ]) {
    await open(page, home)
    await open(page, 'carEstablishAdjustCarStatusApply')
    await fill(page, { '现有编制数：': '12', '编制数拟调整为：': '13' })
    await upload(page, '申请函')
    await page.route(reading, (route) => route.abort())
    const failed = page.waitForEvent('requestfailed')
    await page.clock.pauseAt(await page.evaluate(() => Date.now() + 10_000))
    await button(page, '提交').click()
    await failed
    await expectText(page, '申请提交成功')
    await page.clock.runFor(2200)
    await expectText(page, '网络连接错误')
    await open(page, 'aboutus')
    await page.clock.runFor(500)
    await expect(page.getByText('网络连接错误')).toBeHidden()
    await page.clock.resume()
  }
})

test('a warning that comes late waits for the home', async ({ platform }) => {
  const page = await platform.phone()
  const warning = new Promise<Route>((held) => void page.route('**/checkTalNotificationBaseInfo/*', held))
  await enter(page, '吴敏')
  const late = await warning
  await open(page, 'aboutus')
  await late.fulfill({ json: { code: '0', msg: '单位基础信息不完整', data: { isComplete: false } } })
  await page.waitForTimeout(300)
  await expect(page.getByText('单位基础信息不完整')).toBeHidden()
  await back(page)
  await expectText(page, '单位基础信息不完整')
})

test('no part of the provincial home waits for another', async ({ platform }) => {
  const page = await platform.phone()
  await hold(page, '**/queryMenuQuicks')
  await page.route('**/talNotificationsByCriteria*', (route) => route.abort())
  await enter(page, '王芳')
  await expect(tile(page, '车辆总数')).toBeVisible()
  await expect(page.locator('.notices .van-skeleton')).toHaveCount(0)
})

test('a notice can neither restyle nor replace the app', async ({ platform }) => {
  const richSnippets = `<p>正文</p><style>.screen-bar { display: none }</style>
    <form action="/pages/privacy"><input name="password"><button>提交</button></form>
    <p class="van-overlay"><img src="x" onerror="location = 'about:blank'"></p><a href="/pages/privacy">条款</a>`
  for (const { id } of notifications(platform).rows) notifications(platform).change(id, { richSnippets })
  const page = await platform.signIn('王芳')
  await page.locator('.notices button').first().click()
  await expectText(page, '正文')
  await expect(page.locator('article').locator('style, form, input, button, .van-overlay')).toHaveCount(0)
  const [outside] = await Promise.all([page.context().waitForEvent('page'), page.getByText('条款').click()])
  await expect(outside).toHaveURL(/pages\/privacy/)
  await back(page)
  await expect(page).toHaveURL(/#\/indexQE/)
})

async function editQuickFunctions(page: Page) {
  await open(page, 'qeModuleEdit')
  if (await button(page, '保存').isHidden()) await button(page, '编辑').click()
  await page.locator('.chosen .minus').first().click()
}

drills([
  {
    name: 'qeModuleEdit',
    user: '王芳',
    ready: editQuickFunctions,
    tap: '保存',
    path: '/addMenuQuick',
    repeats: true,
  },
])
