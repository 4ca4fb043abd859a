/*
 * Drives the home screen and its tabs in a real browser against the local platform of the test,
 * mostly to check what users see when responses are late, missing, odd or refused. Tests that must
 * shape the home's first requests start at the login screen with `phone`, register their routes
 * and then call `enter`; the others start with `signIn`, which lands on the home at once. When
 * several routes match a request, Playwright uses the one registered last, so a test can change a
 * reply halfway by adding another route. The phones run on an installed clock, which some tests
 * move forward or stop to control how long messages stay.
 */
import type { Page, Route } from '@playwright/test'
import { notifications } from '../server/areas/news/publications.ts'
import { upload } from './applications'
import { drills } from './drills'
import { back, button, enter, expect, expectText, hold, open, tab, test } from './fixture'
import { fill } from './forms'

/**
 * The name matches any part of the button's label, unlike `button`, which needs the whole. A tile
 * is therefore found even with a figure in its label, but 用车申请 also matches 租赁用车申请, so some
 * callers need `first()` or `last()`.
 */
const tile = (page: Page, name: string) => page.getByRole('button', { name })
const todo = (page: Page) => page.getByRole('button', { name: /^待办事项/ })

/**
 * Returns a handler for `page.route`, which answers without asking the server. It can also be
 * applied later to a route that was caught earlier.
 */
const json = (body: unknown) => (route: Route) => route.fulfill({ json: body })

test('the next user on the same phone sees no data of the previous user', async ({ platform }) => {
  const page = await platform.signIn('周强')
  // These checks wait until the figures of the first user have arrived; without them there would
  // be nothing that could leak to the next user.
  await expect(tile(page, '车辆回场')).toContainText(/\d/)
  await expect(todo(page)).toContainText(/[1-9]/)
  await expect(tile(page, '车辆总数')).toContainText('23')

  // The responses for the first user arrive after the second one has signed in.
  await page.clock.fastForward(30_000)
  // The route stays in place after the change of user, so the requests of both users wait for the
  // same release.
  const release = await hold(page, '**/api/{todoTask,getMapDetailInfo,menuquick/*}')
  await tab(page, '我的').click()
  await tab(page, '首页').click()
  await tab(page, '我的').click()
  await page.getByText('退出登录').click()
  await enter(page, '何婷')
  await tab(page, '首页').click()
  // No response has got through yet, so a number here could only be left over from the first user.
  // The dash shows that the count was reset.
  await expect(todo(page)).toHaveText(/待办事项\s*–/)
  await expect(tile(page, '车辆回场')).toHaveCount(0)
  // Lets the delayed responses of both users through together. The totals tell them apart: 23
  // vehicles for the first user, 9 for the second.
  release()
  await expect(tile(page, '租赁用车回场')).toBeVisible()
  await expect(tile(page, '车辆总数')).toContainText('9')
  await expect(todo(page)).toHaveText(/待办事项\s*3/)
  // Checked last, when the figures are in, because a check for absence would also pass on a home
  // that is still loading.
  await expect(tile(page, '车辆分派')).toHaveCount(0)
})

test('tabs appear even if the menu loads late, but a menu item whose id is a string does not unlock its shortcut', async ({
  platform,
}) => {
  const page = await platform.phone()
  // Both ids are strings. The tab 定位 must still appear, but 用车审批 must answer with the message
  // about the missing permission and stay on the home.
  const menu = [
    { id: '2067', parentId: 0, type: 'menu', title: '北斗监控', orderby: 1 },
    { id: '2010', parentId: 0, type: 'menu2', title: '用车审批', orderby: 2 },
  ]
  // Does nothing until the request for the menu is caught, then becomes the function that answers
  // it. Calling it earlier would leave the request open for good.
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

test('users keep their functions if the server changes the titles in the menu', async ({ platform }) => {
  const page = await platform.phone()
  // Asks the real server and changes nothing but the titles, so 能耗费用 becomes 能耗费用（新） while ids and
  // types stay. `tile` still finds it, since it matches part of the name.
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

test('no error is shown if the user has no quick functions or the check for unrecorded trips returns an error code', async ({
  platform,
}) => {
  const page = await platform.phone()
  // An empty body is not valid JSON, so the home has to cope with a reply that it cannot parse.
  await page.route('**/queryMenuQuicks', (route) => route.fulfill({ body: '' }))
  // The reply names a vehicle although its code is '1'. The list of unrecorded trips must go by
  // the code and stay empty.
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

test('figures, lists and trees are shown even if the response contains an unexpected code', async ({
  platform,
}) => {
  const page = await platform.phone()
  // The code is the number 1 in all these replies, next to usable data. The trailing `*` lets the
  // pattern match addresses with a query too.
  const answer = (path: string, data: unknown) =>
    page.route(`**/${path}*`, json({ code: 1, data, recordsTotal: 1 }))
  // The values differ so that each text points to its reply: 7 appears as 7元, 8 as 8万元.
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
    // The path itself serves as the name in the record, so seeing it on the screen proves that the
    // list shows this very reply.
    await answer(path, [{ orgName: path, companyName: path }])
    await open(page, screen)
    await expect(page.getByText(path).first()).toBeVisible()
  }
})

test('the task counts on the home match the number of tasks in the lists', async ({ platform }) => {
  const approver = await platform.signIn('张伟')
  const row = (page: Page, name: string) => page.locator('.van-popover').getByRole('button', { name })
  const countBehind = async (page: Page, name: string) => {
    await todo(page).click()
    await expect(row(page, name)).toContainText(/[1-9]/)
    // Keeps just the digits of the row's text, so a label followed by 12 gives 12. The check
    // before it waits for a count above zero, as reading the text does not wait for one.
    const count = Number((await row(page, name).innerText()).replace(/\D/g, ''))
    await row(page, name).click()
    // The list loads more as it is scrolled, so the block scrolls again and again until the end
    // marker shows. The short timeout ends a failed attempt quickly, so that the next scroll
    // follows soon.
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
  // One approval must shorten the list by one, and the count on the home must follow: with 5
  // waiting tasks, both show 4.
  await expect(approver.locator('article')).toHaveCount(waiting - 1)
  await back(approver)
  await todo(approver).click()
  await expect(row(approver, '用车审批')).toContainText(String(waiting - 1))

  const dispatcher = await platform.signIn('孙丽')
  await countBehind(dispatcher, '车辆分派')
})

test('a count that is missing in the response has no badge and is shown as a dash, not as 0', async ({
  platform,
}) => {
  const page = await platform.signIn('李明')
  // The dash is part of the accessible name, while the visible text is empty. Screen readers thus
  // learn that the count is unknown, and no badge appears.
  const alarms = page.getByRole('button', { name: '智能预警 –' })
  await expect(alarms).toBeVisible()
  await expect(alarms).toHaveText('')
  await tab(page, '定位').click()
  await expect(alarms).toBeVisible()
})

test('a count stays as it was if a later response leaves it out', async ({ platform }) => {
  const page = await platform.signIn('孙丽')
  await expectText(page, /共[1-9]\d*辆/)
  // One valid count comes with a null and an object in place of a number, both of which must be
  // treated as left out.
  await page.route('**/getMapDetailInfo', json({ alarmCount: 42, installCount: null, onlineCount: {} }))
  await tab(page, '我的').click()
  await tab(page, '首页').click()
  // Seeing 42 proves that the new response has been processed. Without this step, the check of the
  // old total could pass before the response arrives.
  await expect(page.getByRole('button', { name: '智能预警 42' })).toBeVisible()
  await expectText(page, /共[1-9]\d*辆/)
})

test('the bell shows the number of tasks even if the check for unrecorded trips fails', async ({
  platform,
}) => {
  const page = await platform.phone()
  // Here the request gets no response at all, whereas an earlier test covers a response with an
  // error code.
  await page.route('**/checkTalNotificationSupplement/*', (route) => route.abort())
  await page.route('**/todoTask', json({ sum: 4 }))
  await enter(page, '孙丽')
  await expect(todo(page)).toHaveText('4')
})

test('a user with an empty menu sees no functions and cannot open the alarms', async ({ platform }) => {
  const page = await platform.phone()
  // The release function is dropped on purpose of the setup: this request for the menu stays open,
  // and while the menu is unknown the alarms can still be opened.
  await hold(page, '**/vornMenus')
  await enter(page, '孙丽')
  const alarms = page.getByRole('button', { name: /^智能预警/ })
  await alarms.click()
  await expect(page).toHaveURL(/#\/alarmList/)
  // Takes precedence over the held route, so when the home is shown again it receives an empty
  // menu. From then on the same button must refuse.
  await page.route('**/vornMenus', json([]))
  await back(page)
  await tab(page, '全部').click()
  await expectText(page, '暂无数据')
  await tab(page, '首页').click()
  await alarms.click()
  await expectText(page, '当前账号没有该功能权限！')
})

test('the home shows its functions even if the counts fail to load', async ({ platform }) => {
  const page = await platform.phone()
  await page.route('**/api/todoTask', (route) => route.abort())
  await enter(page, '王芳')
  await expect(tile(page, '用车查询')).toBeVisible()
  await expect(tile(page, '更多')).toBeVisible()
})

test('going back returns to the previous tab and scroll position', async ({ platform }) => {
  const page = await platform.signIn('孙丽')
  // Browsers may report fractions of a pixel, which would break the comparison with whole numbers.
  const scrolled = () => page.evaluate(() => Math.round(scrollY))
  await page.evaluate(() => scrollTo(0, 120))
  await tab(page, '全部').click()
  await expect.poll(scrolled).toBe(0)
  // The tab must have its content before it can be scrolled; on a shorter page the browser would
  // stop before 200.
  await tile(page, '用车查询').waitFor()
  await page.evaluate(() => scrollTo(0, 200))
  await tile(page, '用车查询').click()
  await page.waitForURL(/#\/orderList/)
  await back(page)
  await expect(tab(page, '全部')).toHaveAttribute('aria-selected', 'true')
  await expect.poll(scrolled).toBe(200)
  await tab(page, '首页').click()
  // The home kept its own 120 while the other tab was scrolled to 200 and another screen was open,
  // so positions are held per tab.
  await expect.poll(scrolled).toBe(120)
})

test('a tab that failed to load appears when the network is back', async ({ platform }) => {
  const page = await platform.phone()
  // The script of this tab is loaded separately, and the `*` stands for the changing part of its
  // file name.
  await page.route('**/assets/account-screens-*.js', (route) => route.abort())
  await enter(page, '王芳')
  await tab(page, '我的').click()
  await expect(page.getByText('加载中...')).toBeVisible()
  // Nothing is tapped after this, so the app has to try the script again by itself.
  await page.unrouteAll()
  await expect(page.getByText('退出登录')).toBeVisible()
})

test('a tap beside the open to-do list only closes it', async ({ platform }) => {
  const page = await platform.signIn('孙丽')
  // Measured while the list is still closed. The tap goes to coordinates because a click on the
  // element would wait until nothing covers it. The unchanged URL shows that the tap did not open
  // what lies beneath.
  const place = await page.getByText('当日出车情况').boundingBox()
  await todo(page).click()
  await page.getByText('无单用车').waitFor()
  await page.touchscreen.tap(place!.x + 5, place!.y + 5)
  await expect(page.getByText('无单用车')).toBeHidden()
  await expect(page).toHaveURL(/#\/index$/)
})

test('the search in the list of functions is kept while a function is open, and cleared after leaving the list', async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  await tile(page, '更多').click()
  await page.getByPlaceholder('请输入功能名称').fill('查询')
  await tile(page, '用车查询').click()
  await page.waitForURL(/#\/orderList/)
  await back(page)
  await expect(page.getByPlaceholder('请输入功能名称')).toHaveValue('查询')
  // The step back before this one returned from the function to the list; this one leaves the list
  // itself, which clears the search.
  await back(page)
  await tile(page, '更多').click()
  await expect(page.getByPlaceholder('请输入功能名称')).toHaveValue('')
})

test('a user can choose up to seven functions for the home, and the choice is kept after a reload', async ({
  platform,
}) => {
  const page = await platform.signIn('王芳')
  // Until the current choice has arrived, the screen must offer no button to save, even in edit
  // mode.
  const release = await hold(page, '**/api/menuquick/queryMenuQuicks')
  await tile(page, '更多').click()
  await tile(page, '编辑').click()
  await expect(tile(page, '租赁用车申请')).toBeVisible()
  await expect(tile(page, '保存')).toHaveCount(0)
  release()
  await expect(tile(page, '保存')).toBeVisible()

  // Seven functions are already chosen, so an eighth is refused. Tapping 紧急用车申请 takes it out,
  // which leaves six and makes room for this one.
  await tile(page, '租赁用车申请').click()
  await expect(page.getByText('常用功能最多添加7个！')).toBeVisible()
  await tile(page, '紧急用车申请').first().click()
  await tile(page, '租赁用车申请').click()
  await tile(page, '保存').click()
  await expect(tile(page, '编辑')).toBeVisible()
  await back(page)
  await expect(tile(page, '租赁用车申请')).toBeVisible()
  // A reload discards what the page holds in memory, so the choice has to come from where it was
  // stored.
  await page.reload()
  await expect(tile(page, '租赁用车申请')).toBeVisible()
  await expect(tile(page, '紧急用车申请')).toHaveCount(0)
})

test('scripts in a notice are removed before it is shown', async ({ platform }) => {
  const page = await platform.phone()
  // Combines a script element, an event handler and a script link with plain text. The text has to
  // survive, which shows that the notice was cleaned and not just left out.
  const harm = `<p>正文</p><script>harmed()</script><img src="x" onerror="harmed()"><a href="javascript:harmed()">链接</a>`
  await page.route('**/api/talNotificationsByCriteria*', async (route) => {
    const reply = await (await route.fetch()).json()
    reply.data[0].richSnippets = harm
    await route.fulfill({ json: reply })
  })
  await enter(page, '王芳')
  await page.getByRole('button', { name: '未读' }).first().click()
  // Has to come before the count below, which reads the page once without retrying and would give
  // 0 on a notice that is not yet shown.
  await expect(page.getByText('正文')).toBeVisible()
  expect(await page.locator('script:text("harmed"), [onerror], [href^="javascript"]').count()).toBe(0)
})

// The two homes label their notices differently. The first pattern accepts both unread and read,
// so it still finds the same notice after its mark has changed.
for (const [home, user, notices] of [
  ['provincial', '王芳', / (未读|已读) /],
  ['standard', '孙丽', /^信息公开 /],
] as const) {
  test(`a notice on the ${home} home is marked as read once, even if the user opens it twice`, async ({
    platform,
  }) => {
    const page = await platform.signIn(user)
    const notice = page.getByRole('button', { name: notices }).first()
    const reads: string[] = []
    page.on('request', (request) => request.url().endsWith('/insertRead') && reads.push(request.url()))
    await notice.waitFor()
    // When the home is shown again, it reloads the notices. These responses are delayed.
    await hold(page, '**/api/talNotificationsByCriteria*')
    // As the reloaded notices are held back, the second visit works with the list from before the
    // notice was read. The app must remember the reading itself: two visits, one request.
    for (let visit = 0; visit < 2; visit++) {
      await notice.click()
      await expect(page.getByText('发布时间')).toBeVisible()
      await back(page)
    }
    expect(reads).toHaveLength(1)
  })
}

test('choosing a kind of cost on the home shows its total and a chart by month', async ({ platform }) => {
  const page = await platform.signIn('孙丽')
  await page.getByText('总计').click()
  // Starts waiting before the tap; otherwise the request could be sent before anyone listens for
  // it.
  const asked = page.waitForRequest('**/api/carCostSummary')
  await page.getByRole('button', { name: '停车' }).click()
  expect((await asked).postDataJSON()).toMatchObject({ type: '6' })
  await expect(page.getByText(/^0\.\d+万元$/)).toBeVisible()
  await expect(page.locator('svg text', { hasText: '4月' })).toBeVisible()
})

test('if the menu failed to load, it is loaded again when the user opens a part of the home that needs it', async ({
  platform,
}) => {
  // Every round opens a new phone, so no menu loaded in an earlier round can help.
  for (const [user, door] of [
    ['孙丽', (page: Page) => tab(page, '全部')],
    ['周强', todo],
    ['周强', (page: Page) => tile(page, '更多')],
  ] as const) {
    const page = await platform.phone()
    await page.route('**/vornMenus', (route) => route.abort())
    await enter(page, user)
    await expectText(page, '网络连接错误')
    // Registered after the aborting route, so it handles the next request. On release it continues
    // to the server and does not fall back to the abort.
    const release = await hold(page, '**/vornMenus')
    await door(page).click()
    await expectText(page, '加载中...')
    // While the menu is loading, the screen must not claim that there is nothing to show.
    await expect(page.getByText('暂无数据')).toBeHidden()
    release()
    await expect(tile(page, '车辆回场').last()).toBeVisible()
    await expect(page.getByText('加载中...')).toBeHidden()
  }
})

test('if the home fails to load after a form was sent, the error appears only after the success message', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  await page.route('**/establishAdjust/apply', json({ data: { id: '1' } }))
  // Pairs each home with a request that it sends when shown again. The home is opened before the
  // form, so that the app returns to it after sending.
  for (const [home, reading] of [
    ['index', '**/vornMenus'],
    ['indexPEL', '**/retrieve_userByID'],
  ]) {
    await open(page, home)
    await open(page, 'carEstablishAdjustCarStatusApply')
    await fill(page, { '现有编制数：': '12', '编制数拟调整为：': '13' })
    await upload(page, '申请函')
    await page.route(reading, (route) => route.abort())
    // Set up before the tap so that the failure cannot be missed. Awaiting it later ensures that
    // the error already exists while the success message is showing.
    const failed = page.waitForEvent('requestfailed')
    // Stops the page's timers at a moment ahead of its current time, since the clock cannot be
    // paused in the past. The success message then stays until the test moves the clock.
    await page.clock.pauseAt(await page.evaluate(() => Date.now() + 10_000))
    await button(page, '提交').click()
    await failed
    await expectText(page, '申请提交成功')
    await page.clock.runFor(2200)
    await expectText(page, '网络连接错误')
    await open(page, 'aboutus')
    await page.clock.runFor(500)
    await expect(page.getByText('网络连接错误')).toBeHidden()
    // The next round needs running timers to open screens and fill in the form.
    await page.clock.resume()
  }
})

test('a warning that arrives after the user has left the home is shown when the user returns', async ({
  platform,
}) => {
  const page = await platform.phone()
  // Registering the promise's resolver as the handler catches the request and leaves it
  // unanswered, so the test can reply once the user is on another screen.
  const warning = new Promise<Route>((held) => void page.route('**/checkTalNotificationBaseInfo/*', held))
  await enter(page, '吴敏')
  const late = await warning
  await open(page, 'aboutus')
  await late.fulfill({ json: { code: '0', msg: '单位基础信息不完整', data: { isComplete: false } } })
  // Real waiting time is needed here: a check that something is hidden passes at once, even if the
  // message were about to appear.
  await page.waitForTimeout(300)
  await expect(page.getByText('单位基础信息不完整')).toBeHidden()
  // The message closes after a second, so the clock has to stand still.
  await page.clock.pauseAt(await page.evaluate(() => Date.now() + 10_000))
  await back(page)
  await expectText(page, '单位基础信息不完整')
})

test('a slow or failed request does not keep the rest of the provincial-level home from loading', async ({
  platform,
}) => {
  const page = await platform.phone()
  // Never released in this test, so the quick functions stay pending while the other parts have to
  // finish.
  await hold(page, '**/queryMenuQuicks')
  await page.route('**/talNotificationsByCriteria*', (route) => route.abort())
  await enter(page, '王芳')
  await expect(tile(page, '车辆总数')).toBeVisible()
  // The placeholders must go even though the request for the notices failed.
  await expect(page.locator('.notices .van-skeleton')).toHaveCount(0)
})

test('a notice cannot change the style of the app, and its links open in a new page', async ({
  platform,
}) => {
  const richSnippets = `<p>正文</p><style>.screen-bar { display: none }</style>
    <form action="/pages/privacy"><input name="password"><button>提交</button></form>
    <p class="van-overlay"><img src="x" onerror="location = 'about:blank'"></p><a href="/pages/privacy">条款</a>`
  // Changes all notices in the tables before the user signs in, so it does not matter which one is
  // listed first.
  for (const { id } of notifications(platform).rows) notifications(platform).change(id, { richSnippets })
  const page = await platform.signIn('王芳')
  await page.locator('.notices button').first().click()
  await expectText(page, '正文')
  await expect(page.locator('article').locator('style, form, input, button, .van-overlay')).toHaveCount(0)
  // Waits and taps together, because the new page may open before a later wait could notice it.
  const [outside] = await Promise.all([page.context().waitForEvent('page'), page.getByText('条款').click()])
  await expect(outside).toHaveURL(/pages\/privacy/)
  // Needs a visible back arrow, which the notice's style would have hidden, and shows that the
  // link left the app on its screen.
  await back(page)
  await expect(page).toHaveURL(/#\/indexQE/)
})

/**
 * Brings the screen into edit mode unless it is there already, then removes the first chosen
 * function so that the choice differs from the stored one.
 */
async function editQuickFunctions(page: Page) {
  await open(page, 'qeModuleEdit')
  if (await button(page, '保存').isHidden()) await button(page, '编辑').click()
  await page.locator('.chosen .minus').first().click()
}

// Saving follows `editQuickFunctions`, so a tap on 保存 has a real change to send.
drills([
  {
    name: 'saving the functions chosen for the home',
    user: '王芳',
    ready: editQuickFunctions,
    tap: '保存',
    path: '/addMenuQuick',
    repeats: true,
  },
])
