/*
 * Tests the life of an order in the browser: filtering, boarding, assignment, cancelling and the
 * end of the trip. `orderOf` asks the API for an order in a given status and `openOrder` brings it
 * up on the screen, so a test does not depend on fixed ids. Where a state is hard to reach, the
 * test changes the server's records or replaces a reply with `page.route`. Checks that something
 * is hidden come after a wait for visible content, because they would also pass on a screen that
 * is still loading.
 */
import type { Page } from '@playwright/test'
import { sentCars, sentCarsOf } from '../server/areas/vehicle-use/trips.ts'
import { drills } from './drills'
import { ask, back, button, card, cards, expect, expectText, open, setOut, test } from './fixture'

interface Order {
  bizid: string
  username: string
  /**
   * `orderOf` takes a missing or empty value to mean that boarding has not been confirmed yet.
   */
  useConfirmTime?: string
}

/**
 * Takes the first of up to 100 orders with this user and status. For status '5' it skips orders
 * whose boarding is already confirmed, while for '6' the first one is taken whatever its time. If
 * nothing fits, the read of `bizid` throws.
 */
async function orderOf(page: Page, username: string, status: string) {
  const path = `/api/nomalUseCarApplyList?size=100&isapproval=${status}&userName=${username}`
  const { data } = await ask<{ data: Order[] }>(page, 'GET', path)
  return data.find((order) => !order.useConfirmTime || status !== '5')!.bizid
}

/**
 * Narrows the list to one order by its id, so the first card is the right one. Waiting for both
 * texts lets callers check for hidden buttons straight away.
 */
async function openOrder(page: Page, bizid: string) {
  await open(page, 'orderList', { bizid })
  await cards(page).first().click()
  await expect(page.getByText('订单详情')).toBeVisible()
  await expect(page.getByText('出发地址：')).toBeVisible()
}

/**
 * Both lists use the same API, but their text field is sent under a different parameter, given
 * here as `name`.
 */
const lists = [
  { route: 'orderList', field: '请输入车牌号', name: 'carNo' },
  { route: 'carApplyDoneList', field: '请输入用车人', name: 'userName' },
]
for (const { route, field, name } of lists) {
  test(`${route} keeps its filter when the user opens the department picker`, async ({ platform }) => {
    const page = await platform.signIn('王芳')
    await open(page, route)
    await page.getByLabel('筛选').click()
    await page.getByPlaceholder(field).fill('王')
    const asked: URLSearchParams[] = []
    // Registered after the list was opened, so the first load is not counted in `asked`.
    page.on('request', (request) => {
      const { pathname, searchParams } = new URL(request.url())
      if (pathname === '/api/nomalUseCarApplyList') asked.push(searchParams)
    })

    await page.getByText('使用部门：').click()
    await page.getByRole('treeitem', { name: '办公室' }).click()
    await expect(page.getByPlaceholder(field)).toHaveValue('王')
    // Choosing a department must reload the list once, without a tap on the query button.
    await expect.poll(() => asked.length).toBe(1)
    const department = asked[0].get('orgId')
    // Without this check, the comparison at the end would also pass if the department were missing
    // from every request.
    expect(department).toBeTruthy()

    await page.getByText('使用部门：').click()
    await page.getByRole('treeitem').first().waitFor()
    await page.locator('.screen-bar .back').click()
    await expect(page.getByPlaceholder(field)).toHaveValue('王')
    await button(page, '查询').click()
    // One request came from choosing the department. Leaving the picker and tapping the query
    // button bring the total to three.
    await expect.poll(() => asked.length).toBe(3)
    for (const query of asked) expect([query.get('orgId'), query.get(name)]).toEqual([department, '王'])
  })
}

test('a passenger can confirm boarding and, after the car is returned, the end of the trip', async ({
  platform,
}) => {
  const passenger = await platform.signIn('王芳')
  const bizid = await orderOf(passenger, '王芳', '5')
  await openOrder(passenger, bizid)
  // The trip cannot be ended yet, since no car has been returned.
  await expect(button(passenger, '行程结束')).toBeHidden()
  await button(passenger, '确认上车').click()
  await expect(passenger.getByText('确认成功')).toBeVisible()
  await expect(button(passenger, '确认上车')).toBeHidden()

  const dispatcher = await platform.signIn('周强')
  const path = `/api/talOrviCarSendsListByBizId?bizid=${bizid}`
  const { data } = await ask<{ data: { carSendId: string }[] }>(dispatcher, 'GET', path)
  const times = { endusetime: '2026-03-18 07:00:00', returndate: '2026-03-18 08:00:00' }
  setOut(platform)
  // An order can have several cars, so each one is returned before the passenger ends the trip.
  for (const { carSendId } of data) {
    await ask(dispatcher, 'POST', '/api/returnCar', { carSendId, ...times })
  }

  // The passenger's screen was loaded before the return, so the order is opened again to get its
  // new state.
  await openOrder(passenger, bizid)
  await button(passenger, '行程结束').click()
  await expect(button(passenger, '行程结束')).toBeHidden()
  await openOrder(passenger, bizid)
  // The track button shows that the buttons have been drawn. Only then does the hidden end button
  // prove anything.
  await expect(button(passenger, '轨迹')).toBeVisible()
  await expect(button(passenger, '行程结束')).toBeHidden()
})

test('if only one of two cars is assigned, the order shows that the other one is missing', async ({
  platform,
}) => {
  const page = await platform.signIn('李明')
  const bizid = await orderOf(page, '李明', '5')
  const [sent] = sentCarsOf(platform, bizid)
  // Copies the assigned car under a new id but without a vehicle or plate. The order then has two
  // entries, one with a car and one still waiting for it.
  sentCars(platform).add({ ...sent, carSendId: 'PC1', carid: '', carno: '', startusetime: undefined })
  await open(page, 'orderList', { bizid })
  await expect(card(page, bizid)).toContainText('部分派车')
  await card(page, bizid).click()
  for (const text of ['部分派车', '待派车', sent.carno]) await expectText(page, text)
})

test('an approved order shows the next step with the name from the server, and no step if the names fail to load', async ({
  platform,
}) => {
  const page = await platform.signIn('李明')
  const Bizid = await orderOf(page, '李明', '1')
  const data = [{ dicValue: '1', dicDisplay: '待车队分派' }]
  // The first round supplies the name of the step, the second a failed reply without names. The
  // handler registered last takes precedence, so the second round replaces the first.
  for (const json of [{ code: '0', data }, { code: '1' }]) {
    await page.route('**/getDicByType?dicType=35', (route) => route.fulfill({ json }))
    // Passing through the list leaves the detail screen, so the second round opens it afresh
    // although the address is the same.
    await open(page, 'orderList')
    await open(page, 'orderDetail', { Bizid })
    await expectText(page, Bizid)
    // `visible: false` turns this into a check that the text is hidden, which is what the second
    // round expects.
    await expect(page.getByText('待车队分派')).toBeVisible({ visible: json.code === '0' })
    await expect(page.getByText('已审批')).toBeHidden()
  }
})

test('an order is reloaded each time the user returns from its track on the map', async ({ platform }) => {
  const page = await platform.signIn('王芳')
  for (const plates of [['赣A1'], ['赣A1', '赣A2']]) {
    // The handler sends this object as it is at the time of each request. Changing `toplace` later
    // therefore changes the next reply, and the new text can appear only if the order is loaded
    // again.
    const json = { bizid: 'YC1', isapproval: '5', toplace: '党校', carNoList: plates }
    await page.route('**/api/talOrviCarApplys/*', (route) => route.fulfill({ json }))
    // The mocked reply ignores the id, so the plates serve as one: '赣A1' in the first round and
    // '赣A1,赣A2' in the second. This gives each round its own address.
    await open(page, 'orderDetail', { Bizid: plates.join() })
    await button(page, '轨迹').click()
    await page.waitForURL(/#\/carOrder/)
    json.toplace = '滨江宾馆'
    await back(page)
    await expectText(page, '滨江宾馆')
  }
})

/**
 * Each row holds the route, the title, a field label and the expected message. An empty message
 * means that no toast may appear.
 */
const unnamed = [
  ['orderDetail', '订单详情', '订单号：', '数据加载错误！'],
  ['carApplyDoneDetail', '已完结申请', '目的地：', '数据加载错误！'],
  ['orderEdit', '订单编辑', '报到地点：', '数据加载错误！'],
  ['backDetail', '车辆回场', '回场时间：', '数据加载错误！'],
  ['scoreDetail', '租车评价', '订单号：', '数据加载错误！'],
  ['approvalDetail', '用车审批', '订单号：', ''],
  ['otherUserCarApproval', '其他用车审批', '事由：', ''],
  ['otherUserCarApplyAgain', '其他用车编辑', '目的地：', ''],
  ['carApplyAgain', '用车申请编辑', '到达地址：', ''],
  ['assignmentCar', '车辆分派', '订单号：', ''],
  ['deptAssignmentDetail', '车队分派', '订单号：', ''],
] as const
test('a detail screen that is opened without a record shows empty fields and no buttons', async ({
  platform,
}) => {
  const page = await platform.signIn('王芳')
  for (const [route, title, field, fault] of unnamed) {
    await open(page, route)
    await expect(page.locator('.screen-bar')).toContainText(title)
    // The label proves that the screen has been drawn, so the missing buttons are not just late.
    await expect(page.getByText(field, { exact: true }).first()).toBeVisible()
    if (fault) await expectText(page, fault)
    else await expect(page.locator('.van-toast:visible')).toHaveCount(0)
    await expect(page.locator('.van-button:visible')).toHaveCount(0)
  }
})

test('an order can be cancelled until its cars are back', async ({ platform }) => {
  const page = await platform.signIn('李明')
  // Cancelling takes two taps, first on the button and then on the confirmation.
  const cancel = async () => {
    for (const name of ['取消', '取消订单']) await button(page, name).click()
  }
  for (const status of ['6', '7', '9']) {
    const bizid = await orderOf(page, '李明', status)
    await openOrder(page, bizid)
    await expect(page.getByText(bizid)).toBeVisible()
    await expect(button(page, '取消')).toBeHidden()
  }

  // With the details failing to load, the screen cannot know the status and still offers to
  // cancel. The order is the one left open by the loop, with status '9', so the refusal has to
  // come from the server.
  await page.route('**/api/talOrviCarApplys/*', (route) => route.abort())
  await page.reload()
  await cancel()
  await expect(page.getByText('该订单已评价，不能取消')).toBeVisible()
  await page.unrouteAll()

  await openOrder(page, await orderOf(page, '李明', '0'))
  await button(page, '取消').click()
  // Backing out of the confirmation must leave the order as it was, with the cancel button still
  // there.
  await button(page, '返回').last().click()
  await expect(button(page, '取消')).toBeVisible()
  await cancel()
  await expect(page.getByText('取消成功')).toBeVisible()
  await expect(cards(page).getByText('已取消')).toBeVisible()
})

test('each order found by a plate number shows the car with this plate', async ({ platform }) => {
  const page = await platform.signIn('王芳')
  await openOrder(page, await orderOf(page, '王芳', '5'))
  const plate = await page.locator('dd', { hasText: /^赣A/ }).first().innerText()

  await open(page, 'orderList')
  await page.getByLabel('筛选').click()
  await page.getByPlaceholder('请输入车牌号').fill(plate)
  // The wait starts before the tap so that a quick reply is not missed. The plate contains a
  // Chinese character, which is percent-encoded in the URL, so the comparison encodes it too.
  const reply = page.waitForResponse((response) => response.url().includes(encodeURIComponent(plate)))
  await button(page, '查询').click()
  const { data, recordsTotal } = await (await reply).json()
  // A page of the list holds ten cards: 23 matches show 10, and 4 matches show 4.
  await expect(cards(page)).toHaveCount(Math.min(recordsTotal, 10))
  for (const { bizid } of data.slice(0, 3)) {
    await openOrder(page, bizid)
    await expect(page.getByText(plate)).toBeVisible()
  }
})

/**
 * Shared by the two drills below. Each run looks up an order whose boarding is not confirmed, so
 * both buttons are on offer.
 */
const dispatched = {
  user: '王芳',
  ready: async (page: Page) => openOrder(page, await orderOf(page, '王芳', '5')),
}

drills([
  {
    ...dispatched,
    name: 'confirming that the passenger has boarded',
    tap: '确认上车',
    path: '/confirmUseTime',
    others: ['取消'],
  },
  {
    ...dispatched,
    name: 'cancelling an order',
    tap: ['取消', '取消订单'],
    path: '/returnApply',
    others: ['确认上车'],
  },
])
