/*
 * Plays applicants and approvers of vehicle trips in the browser and compares the screens with the
 * records in `trips(platform)`. A decision takes two requests: `completion` finishes the workflow
 * task, then `recordUpdate` writes the result to the trip. Several tests cut or delay one of them
 * and check that the app finishes the decision later without overwriting what somebody else
 * decided. `openList` yields the id under which both the card and the stored record are found. A
 * route must be set before the tap whose request it catches. The table at the end hands the
 * buttons of these screens to `drills`.
 */
import type { Page, Route } from '@playwright/test'
import { settings } from '../server/core/dictionaries.ts'
import { trips } from '../server/areas/vehicle-use/trips.ts'
import { drills, openFirst, tapAndLoseResponse } from './drills'
import {
  ask,
  back,
  button,
  card,
  cards,
  enter,
  expect,
  expectText,
  hold,
  open,
  type Platform,
  sentBy,
  test,
} from './fixture'
import { fill } from './forms'

/** Opens the list and returns the id of a normal trip request in it, not of a lease. */
async function openList(page: Page) {
  // The wait is registered before the screen opens, because the request goes out while the screen
  // loads.
  const reply = page.waitForResponse('**/api/useCarApplyList*')
  await open(page, 'approvalList')
  const { data } = await (await reply).json()
  // Model '1' marks a normal trip. If the list holds none, `find` returns undefined and the access
  // to `bizid` throws, so the test stops here and not at a missing card later.
  return (data as { bizid: string; carUseModel: string }[]).find((row) => row.carUseModel === '1')!.bizid
}

const filing = '/api/createTalOrviCarApplys'
/**
 * `carmodel` joins a vehicle type and a number of vehicles: the first test expects '3,2' to appear
 * to the approver as “商务车,2辆;”.
 */
const trip = {
  username: '李明',
  preusetime: '2026-03-19 09:00:00',
  prereturntime: '2026-03-19 12:00:00',
  carmodel: '3,2',
}
const completion = '**/api/activiti/core/complete'
/**
 * The pattern has no wildcard at its end, so it catches requests to exactly this address.
 * Addresses that continue with a slash and an id still reach the server.
 */
const recordUpdate = '**/api/talOrviCarApplys'

/** Collects the URLs of all later requests that contain `part`. */
function countRequests(page: Page, part: string) {
  // The listener goes on filling the returned array, so a caller sees the count at the moment of
  // its check. Requests that a route aborts are included, since the event fires when a request is
  // issued.
  const sent: string[] = []
  page.on('request', (request) => request.url().includes(part) && sent.push(request.url()))
  return sent
}

/**
 * The setting 是否需要车队分派 decides what the second approval leads to: with '0' the trip waits for a
 * vehicle (待派车), with '1' it is finished as 已审批.
 */
const outcomes = [
  { needsFleetStep: '0', status: '待派车' },
  { needsFleetStep: '1', status: '已审批' },
]
for (const { needsFleetStep, status } of outcomes) {
  test(`after both approvals, the applicant sees the request with the status ${status}`, async ({
    platform,
  }) => {
    settings(platform).change('是否需要车队分派', { sValue: needsFleetStep })
    const applicant = await platform.signIn('李明')
    const { data } = await ask<{ data: { bizid: string } }>(applicant, 'POST', filing, trip)
    const { bizid } = data
    await open(applicant, 'orderList')
    await expect(card(applicant, bizid)).toContainText('未审批')

    // The order matters: after 张伟 the applicant still reads 未审批, and the final status appears
    // after 刘洋, who is also the one shown the question about a leader's approval.
    for (const { user, asksForLeader, reached } of [
      { user: '张伟', asksForLeader: false, reached: '未审批' },
      { user: '刘洋', asksForLeader: true, reached: status },
    ]) {
      const approver = await platform.signIn(user)
      await open(approver, 'approvalList')
      await card(approver, bizid).click()
      await expect(approver.getByText('商务车,2辆;')).toBeVisible()
      // One assertion covers both cases: with `visible: false` it demands that the question is
      // hidden.
      await expect(approver.getByText('是否领导审批：')).toBeVisible({ visible: asksForLeader })
      if (asksForLeader) await expect(approver.getByText('是否领导审批：')).toBeInViewport()
      await button(approver, '同意').click()
      await expect(approver.getByText('操作成功！')).toBeVisible()
      // Waits until the list has cards again. An empty list that is still loading would satisfy
      // the next check although the request might yet appear in it.
      await expect(cards(approver).first()).toBeVisible()
      await expect(card(approver, bizid)).toHaveCount(0)
      await applicant.reload()
      await expect(card(applicant, bizid)).toContainText(reached)
    }
  })
}

/** Sends a request back (退回), but lets the update of its record fail. Returns the request's id. */
async function returnHalfway(page: Page) {
  const bizid = await openList(page)
  await card(page, bizid).click()
  // The failure is in the body: the HTTP status stays 200 and `code` is '500'. Because of `times:
  // 1`, the next attempt reaches the server.
  await page.route(recordUpdate, (route) => route.fulfill({ json: { code: '500' } }), { times: 1 })
  await button(page, '退回').click()
  await expectText(page, '操作失败！')
  return bizid
}

test('if returning a trip request was only half saved, the approver can complete the return but not approve the request', async ({
  platform,
}) => {
  const page = await platform.signIn('张伟')
  const completed = countRequests(page, 'core/complete')
  const bizid = await returnHalfway(page)
  await expect(button(page, '自备车保障')).toBeHidden()
  // The workflow already counts the task as returned, so the opposite decision is refused and the
  // record keeps its '0'. Repeating 退回 then writes the missing '2'.
  await button(page, '同意').click()
  await expectText(page, '该任务已按“退回”处理')
  expect(trips(platform).get(bizid).isapproval).toBe('0')
  await button(page, '退回').click()
  await expectText(page, '操作成功！')
  expect(trips(platform).get(bizid).isapproval).toBe('2')
  // Three taps, but one completion: the second 退回 sent just the update of the record. Completing
  // the task again would be wrong, because the workflow has already moved on.
  expect(completed).toHaveLength(1)
})

test('after a restart, a half-saved decision is completed as soon as the same user signs in again', async ({
  platform,
}) => {
  const before = await platform.signIn('张伟')
  const bizid = await returnHalfway(before)
  await before.close()
  // A new page in the same browser context shares its local storage, so a decision remembered
  // there outlives the closed page.
  const page = await before.context().newPage()
  const written = countRequests(page, 'talOrviCarApplys')
  await page.goto(platform.address)
  // Another user signs in first. The half-saved decision belongs to 张伟, so nothing may be written
  // in this session.
  await enter(page, '刘洋')
  await page.waitForURL(/#\/index/)
  await openList(page)
  await page.goto(platform.address)
  expect(written).toHaveLength(0)
  await enter(page, '张伟')
  await expectText(page, '已补交')
  expect(trips(platform).get(bizid).isapproval).toBe('2')
})

test('a half-saved decision is completed later, but does not overwrite the changes of others', async ({
  platform,
}) => {
  const page = await platform.signIn('张伟')
  const written = countRequests(page, 'talOrviCarApplys')
  async function approve() {
    const bizid = await openList(page)
    await card(page, bizid).click()
    await page.route(recordUpdate, (route) => route.abort(), { times: 1 })
    await button(page, '同意').click()
    await expectText(page, '“同意”已提交但可能尚未保存')
    return bizid
  }
  // Leaves out addresses that go on with a slash after the name, so that what remains are requests
  // to the address that stores a decision.
  const approved = () => written.filter((url) => !/talOrviCarApplys\//.test(url)).length

  const bizid = await approve()
  // '11:00' means eleven minutes of page time, not hours. The unfinished decision must still be
  // completed after such a pause.
  await page.clock.fastForward('11:00')
  await back(page)
  await expectText(page, '已补交')
  expect(trips(platform).get(bizid).approvalTime).toBeTruthy()

  // Leaves the list first, so that `openList` enters it anew and has a fresh response to wait for.
  await open(page, 'mine')
  const sent = await approve()
  // Stands for a change by somebody else between the failed update and the retry. The retry has to
  // notice it and leave the '5' in place.
  trips(platform).change(sent, { isapproval: '5' })
  await button(page, '同意').click()
  await expectText(page, '该任务已处理，请返回查看')
  expect(trips(platform).get(sent).isapproval).toBe('5')
  // The three are the aborted update of the first trip, its successful repetition and the aborted
  // update of the second trip. The last tap adds none.
  expect(approved()).toBe(3)
})

test('if the first approval is saved late, the second approver can still complete a half-saved approval', async ({
  platform,
}) => {
  const [first, second] = await Promise.all(['张伟', '刘洋'].map(platform.signIn))
  await ask(await platform.signIn('李明'), 'POST', filing, { ...trip, toplace: '党校' })
  // The request filed just before is the last row, which is why the filing is awaited first.
  const { bizid } = trips(platform).rows.at(-1)!
  async function approve(page: Page) {
    await page.route(recordUpdate, (route) => route.abort(), { times: 1 })
    await button(page, '同意').click()
    await expectText(page, '可能尚未保存')
  }
  await openFirst('approvalList', bizid)(first)
  await approve(first)
  // The workflow has passed the task on although the record still lacks the first approval, so the
  // second approver must already get the button.
  await openFirst('approvalList', bizid)(second)
  await expect(button(second, '同意')).toBeVisible()
  // Leaving the screen sends the first approver's missing update while the second approver has the
  // request open. This late change must not be mistaken for a competing decision below.
  await back(first)
  await expectText(first, '已补交')

  await approve(second)
  await button(second, '同意').click()
  await expectText(second, '操作成功！')
  expect(trips(platform).get(bizid).isapproval).toBe('1')
})

test('a half-saved decision can be completed even if the server denies access to the history of the request', async ({
  platform,
}) => {
  const page = await platform.signIn('张伟')
  // No `times` here: the history stays unavailable for the first attempt and for the repetition,
  // so neither may depend on it.
  await page.route('**/getHistoryList/**', (route) => route.fulfill({ json: { code: '500', msg: '无权限' } }))
  const bizid = await returnHalfway(page)
  await button(page, '退回').click()
  await expectText(page, '操作成功！')
  expect(trips(platform).get(bizid).isapproval).toBe('2')
})

test('if an approver adds an opinion after a lost response, retrying asks them to check the saved decision', async ({
  platform,
}) => {
  const page = await platform.signIn('张伟')
  const bizid = await openList(page)
  await card(page, bizid).click()
  await tapAndLoseResponse(page, '退回', 'core/complete')
  // This opinion is typed after the first attempt, so the decision that the server holds does not
  // include it. That is why the final message asks the user to check.
  await page.getByPlaceholder('请输入审批意见').fill('当天车辆不足')
  // The handler has a name so that `unroute` can remove exactly this one later.
  const cut = (route: Route) => route.abort()
  await page.route('**/api/**', cut)
  // All requests to the API fail now, so the app cannot find out what became of its first attempt.
  // The wait starts together with the tap, so the request cannot slip past it.
  await Promise.all([page.waitForRequest(completion), button(page, '退回').click()])
  await button(page, '退回').waitFor()
  await page.unroute('**/api/**', cut)
  // The server can be reached again, but the update of the record fails once more. This takes the
  // app to the state in which it asks for another tap.
  await page.route(recordUpdate, (route) => route.abort(), { times: 1 })
  await button(page, '退回').click()
  await expectText(page, '请再点一次“退回”')
  await button(page, '退回').click()
  await expectText(page, '该任务已处理，请核对')
  expect(trips(platform).get(bizid).isapproval).toBe('2')
})

test('if saving a decision fails halfway after the user has left the screen, the app completes it later', async ({
  platform,
}) => {
  const page = await platform.signIn('张伟')
  await openFirst('approvalList')(page)
  // The completion is held back until the user has gone back to the list. The failure of the
  // update thus happens when the approval screen is no longer shown.
  const release = await hold(page, completion)
  await page.route(recordUpdate, (route) => route.abort(), { times: 1 })
  await button(page, '同意').click()
  await back(page)
  release()
  await expectText(page, '“同意”已提交但可能尚未保存，稍后将自动重试')
  await open(page, 'index')
  await expectText(page, '上次的“同意”已补交')
})

test('an approved trip goes to the dispatcher even if the workflow setting fails to load at first', async ({
  platform,
}) => {
  settings(platform).change('是否需要车队分派', { sValue: '0' })
  const page = await platform.signIn('刘洋')
  // `searchParams` returns decoded text, so the name can be compared directly although the address
  // contains it in percent encoding.
  const isSetting = ({ searchParams }: URL) => searchParams.get('modulename') === '是否需要车队分派'
  await page.route(isSetting, (route) => route.abort(), { times: 1 })
  await openFirst('approvalList')(page)
  // '4' is the value for a trip that needs a vehicle. The setting failed to load once, so the app
  // must have asked again before it wrote the decision.
  expect(await sentBy(page, '同意', '/api/talOrviCarApplys')).toMatchObject({ isapproval: '4' })
})

for (const way of ['another tap', 'the list']) {
  test(`a retry after a network error, started by ${way}, does not replace a decision from a second phone`, async ({
    platform,
  }) => {
    const [page, second] = [await platform.signIn('刘洋'), await platform.signIn('刘洋')]
    const bizid = await openList(page)
    await card(page, bizid).click()
    // Without `times`, the first phone never gets a completion through. Whatever the server holds
    // later was decided on the second phone.
    await page.route(completion, (route) => route.abort())
    await page.getByPlaceholder('请输入审批意见').fill('按规定办理')
    await button(page, '同意').click()
    await expectText(page, '网络连接错误')

    await openList(second)
    await card(second, bizid).click()
    // Both phones enter the same opinion on purpose, so the two decisions differ in the button
    // alone and the app cannot tell them apart by the text.
    await second.getByPlaceholder('请输入审批意见').fill('按规定办理')
    await button(second, '退回').click()
    await expectText(second, '操作成功！')

    const written: string[] = []
    page.on('request', (request) => request.method() === 'PUT' && written.push(request.url()))
    if (way === 'the list') await back(page)
    else {
      await button(page, '同意').click()
      await expectText(page, '该任务已处理')
    }
    // While a key with 'unfinished' exists, the retry is not settled, and counting the writes now
    // would pass too early.
    await expect.poll(() => page.evaluate(() => Object.keys(localStorage).join())).not.toContain('unfinished')
    expect(written).toHaveLength(0)
  })
}

test('a double tap sends one decision, and its late response does not change the screen', async ({
  platform,
}) => {
  const page = await platform.signIn('张伟')
  await open(page, 'mine')
  await card(page, await openList(page)).click()
  const completed = countRequests(page, 'core/complete')
  let release = () => {}
  // The executor runs at once, so `release` already resolves this promise when the route is set.
  // Until then it is an empty function.
  const held = new Promise<void>((resolve) => (release = resolve))
  await page.route(completion, async (route) => {
    await held
    await route.continue()
  })
  const agree = page.getByRole('button', { name: '同意' })
  await agree.dblclick()
  await page.locator('.screen-bar .back').click()
  // The list must be on screen before the response is released; otherwise the test would not show
  // that a late response leaves the user where they are.
  await expect(cards(page).first()).toBeVisible()
  release()
  await expect(page.getByText('操作成功！')).toBeVisible()
  await expect(page).toHaveURL(/#\/approvalList/)
  expect(completed).toHaveLength(1)
})

test('a list stays as it is if its next page fails to load or the response to an older search arrives late', async ({
  platform,
}) => {
  const page = await platform.signIn('张伟')
  const row = (bizid: string) => ({ bizid, isapproval: '0', isapprovalName: '未审批', carUseModel: '1' })
  const pageOf = (prefix: string) => Array.from({ length: 10 }, (_, index) => row(`${prefix}${index}`))
  let fails = true
  await page.route('**/api/useCarApplyList*', async (route) => {
    const query = new URL(route.request().url()).searchParams
    // Pages count from 0, so page 1 is the second one. It fails until `fails` is reset below.
    if (query.get('page') === '1' && fails) return route.abort()
    const isOld = query.get('bizid') === ''
    if (isOld && query.get('userName') === '慢') await new Promise((resolve) => setTimeout(resolve, 800))
    // The ids tell which query they answer: a search for number Q gets Q0-0 to Q0-9 on its first
    // page, one without a number gets P0-0 to P0-9. A total of 20 makes the list ask for a second
    // page.
    await route.fulfill({
      json: { data: pageOf(`${query.get('bizid') || 'P'}${query.get('page')}-`), recordsTotal: 20 },
    })
  })
  await open(page, 'approvalList')
  await expect(card(page, 'P0-9')).toBeAttached()
  await page.mouse.wheel(0, 5000)
  await expect(page.getByText('数据接口异常！')).toBeVisible()
  await expect(cards(page)).toHaveCount(10)
  fails = false

  await page.getByLabel('筛选').click()
  await page.getByPlaceholder('请输入用车人').fill('慢')
  await page.getByRole('button', { name: '查询' }).click()
  await page.getByLabel('筛选').click()
  await page.getByPlaceholder('请输入申请单号').fill('Q')
  await page.getByRole('button', { name: '查询' }).click()
  await expect(card(page, 'Q0-0')).toBeVisible()
  // The older response is delayed by 800 ms, so after 1000 ms it has arrived and would have
  // replaced the rows if the list accepted it.
  await page.waitForTimeout(1000)
  await expect(card(page, 'P0-0')).toHaveCount(0)
})

test('tapping a trip in the approval list opens the screen for its kind, status and step, if there is one', async ({
  platform,
}) => {
  const page = await platform.signIn('张伟')
  // Each row holds the kind of trip, its status, its step and the expected screen. Where the
  // screen is undefined, the tap must leave the user on the list.
  const opened = [
    ['1', '0', '一级审批', 'approvalDetail'],
    ['1', '1', '二级审批', undefined],
    ['1', '2', '一级审批', undefined],
    ['1', '2', '申请人修改', 'carApplyAgain'],
    ['4', '0', '二级审批', 'otherUserCarApproval'],
    ['6', '2', '一级审批', 'otherUserCarApproval'],
    ['7', '2', '申请人修改', 'otherUserCarApplyAgain'],
    ['4', '1', '一级审批', undefined],
  ] as const
  const data = opened.map(([carUseModel, isapproval, nodeName], place) => ({
    bizid: `YC${place}`,
    taskId: 'T',
    processInstanceId: 'P',
    carUseModel,
    isapproval,
    nodeName,
  }))
  await page.route('**/api/useCarApplyList*', (route) => route.fulfill({ json: { data, recordsTotal: 8 } }))
  await open(page, 'approvalList')
  for (const [place, [, , , screen = 'approvalList']] of opened.entries()) {
    await card(page, `YC${place}`).click()
    // The pattern ends at a question mark or the end of the address, so a screen whose name merely
    // begins the same way does not match.
    await expect(page).toHaveURL(new RegExp(`#/${screen}(\\?|$)`))
    if (screen !== 'approvalList') await back(page)
  }

  await page.getByLabel('筛选').click()
  await fill(page, { '状态：': { choice: '已审批' } })
  await button(page, '查询').click()
  // YC3 opened carApplyAgain above. Under the filter 已审批 the same row, which the route returns
  // unchanged, must not open anything.
  await card(page, 'YC3').click()
  await expect(page).toHaveURL(/#\/approvalList/)
})

test('leaving a picker without a choice keeps the other values of the filter', async ({ platform }) => {
  const page = await platform.signIn('张伟')
  await open(page, 'approvalList')
  await page.getByLabel('筛选').click()
  await page.getByPlaceholder('请输入用车人').fill('王芳')
  await page.getByPlaceholder('请输入使用部门').click()
  await expect(page).toHaveURL(/#\/deptSelect/)
  await page.locator('.screen-bar .back').click()
  await expect(page.getByPlaceholder('请输入用车人')).toHaveValue('王芳')
  await expect(page.getByPlaceholder('请输入使用部门')).toHaveValue('')
})

/** Creates a trip request of 李明. If `line` is given, 张伟 decides on it with the button of this name. */
const filed = (path: string, line?: string) => async (platform: Platform) => {
  await ask(await platform.signIn('李明'), 'POST', path, { ...trip, toplace: '党校' })
  if (!line) return
  const approver = await platform.signIn('张伟')
  await openFirst('approvalList')(approver)
  await button(approver, line).click()
  await expectText(approver, '操作成功！')
}
const otherFiling = '/api/startOtherUserApply'
/**
 * Entries below spread this first and may then replace members: the one for 自备车保障 sets its own
 * `path` and turns `decides` off. Placed after them, the spread would undo that.
 */
const decision = { ready: openFirst('approvalList'), path: '/core/complete', decides: true }

// The two entries that send a request again let 张伟 return it as part of `given`, so that it is
// back with 李明 when 提交 is tapped.
drills([
  {
    ...decision,
    name: 'approving a trip',
    user: '张伟',
    given: filed(filing),
    tap: '同意',
    others: ['退回', '自备车保障'],
  },
  {
    ...decision,
    name: 'switching a trip to a car that the unit arranges itself',
    user: '张伟',
    given: filed(filing),
    tap: '自备车保障',
    path: '/systemCar2other',
    decides: false,
    others: ['同意'],
  },
  {
    ...decision,
    name: 'returning a request for an errand',
    user: '张伟',
    given: filed(otherFiling),
    tap: '退回',
    others: ['同意'],
  },
  {
    ...decision,
    name: 'sending a returned trip request again',
    user: '李明',
    given: filed(filing, '退回'),
    tap: '提交',
  },
  {
    ...decision,
    name: 'sending a returned request for an errand again',
    user: '李明',
    given: filed(otherFiling, '退回'),
    tap: '提交',
  },
])
