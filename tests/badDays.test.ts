/*
 * Drives the vehicle-use app in a browser through badly timed faults: lost or late responses, a
 * reload in the middle of a request, an ended session, a colleague who acts first. A typical test
 * signs in through the `platform` fixture, intercepts an address with `hold` or `page.route`, acts
 * on the screen and then decides what the page gets back. The interception has to be in place
 * before the tap or reload that sends the request. Where the screen alone can't prove the outcome,
 * or a second person has to act, tests read or change the server's rows directly.
 */
import type { Page, Route } from '@playwright/test'
import { sentCars, trips } from '../server/areas/vehicle-use/trips.ts'
import { users } from '../server/core/users.ts'
import { openFirst } from './drills'
import {
  back,
  button,
  cards,
  enter,
  expect,
  expectText,
  open,
  password,
  pickTime,
  renew,
  setOut,
  test,
} from './fixture'
import { fieldAsking } from './forms'

/** Error cases that `drills` doesn't cover: a restart, a second phone, or two faults at once. */

/** Holds the next request to an address. The returned function resolves to its route. */
async function hold(page: Page, address: string) {
  // The promise's executor runs at once, so `arrived` is set before the route below can call it.
  let arrived: (route: Route) => void
  const request = new Promise<Route>((resolve) => (arrived = resolve))
  // With `times: 1` only the first matching request is held, and later ones pass. The held one
  // stays unanswered until the test fetches, continues, fulfils or aborts its route.
  await page.route(address, (route) => arrived(route), { times: 1 })
  // Returns a function because an async function would unwrap a bare promise: `await hold(...)`
  // would then wait for a request that the test has not yet triggered. Calling the function again
  // gives the same route.
  return () => request
}

/**
 * Stops before sending, so that a test can do something between filling in the form and submitting
 * it.
 */
async function fillRequest(page: Page, query = {}) {
  await open(page, 'carApply', query)
  const texts = { 请输入用车人: '陈静', 请输入用车人数: '2', 出发地址: '北门', 请输入到达地址: '党校' }
  for (const [placeholder, text] of Object.entries(texts)) await fieldAsking(page, placeholder).fill(text)
  await pickTime(page, '出发时间：', '10')
  await pickTime(page, '预计回场时间：', '12')
  await fieldAsking(page, '请选择用车事由').click()
  await page.getByText('接待调研').click()
}

async function fileRequest(page: Page, query = {}) {
  await fillRequest(page, query)
  await button(page, '提交').click()
}

test('if the app is restarted while it sends a trip request, it asks before sending the same request again', async ({
  platform,
}) => {
  const page = await platform.signIn('王芳')
  const filing = await hold(page, '**/createTalOrviCarApplys')
  await fileRequest(page, { indexName: '用车申请' })
  // `fetch` carries the request to the server but keeps the response from the page, so the server
  // has handled the trip while the app still waits. The reload then destroys that waiting page.
  await (await filing()).fetch()
  await page.reload()
  await back(page)
  await fileRequest(page)
  await button(page, '仍要提交').click()
  await expectText(page, '数据提交成功！')
  await expect(page).not.toHaveURL(/carApply/)
  await page.clock.runFor(6000)
  // The previous filing was confirmed, so this identical one has to succeed without a tap on
  // "仍要提交".
  await fileRequest(page)
  await expectText(page, '数据提交成功！')
})

test('a form is not sent under the name of another user who has signed in from a second window', async ({
  platform,
}) => {
  const page = await platform.signIn('王芳')
  await fillRequest(page)
  // A page in the same context shares local storage and cookies with the first one, so the second
  // sign-in also affects the page with the filled form.
  const second = await page.context().newPage()
  await second.goto(platform.address)
  await enter(second, '李明')
  await second.waitForURL(/#\/index/)
  await button(page, '提交').click()
  await expectText(page, '李明已在此手机登录，请王芳重新登录后继续。')
  await renew(page)
  await expectText(page, '已重新登录')
  await button(page, '提交').click()
  await expectText(page, '数据提交成功！')
  const [filer] = users(platform).by('username', '王芳')
  // The success message would look the same under either name, so the newest row on the server has
  // to show whose request it is.
  expect(trips(platform).rows.at(-1)!.userid).toBe(filer.userId)
})

test('a late response about an expired session does not close a filled form', async ({ platform }) => {
  const page = await platform.signIn('王芳')
  // The request is made while the page loads, so it is held before the reload. Its 401 is
  // delivered only once the form is filled.
  const menus = await hold(page, '**/vornMenus')
  await page.reload()
  const menu = await menus()
  await expectText(page, '通知公告')
  await fillRequest(page)
  await menu.fulfill({ status: 401 })
  await renew(page)
  await expectText(page, '已重新登录')
  // Fires the page's timers for six seconds, so a delayed move away from the form would happen
  // before the submit below and make it fail.
  await page.clock.runFor(6000)
  await button(page, '提交').click()
  await expectText(page, '数据提交成功！')
})

// Two depths of failure: in the first only writing throws and reading still works, while in the
// second merely touching `localStorage` or `sessionStorage` throws.
for (const { name, breakIt } of [
  {
    name: 'full',
    breakIt: () => {
      Storage.prototype.setItem = () => {
        throw new DOMException('', 'QuotaExceededError')
      }
    },
  },
  {
    name: 'switched off',
    breakIt: () => {
      for (const storage of ['localStorage', 'sessionStorage'])
        Object.defineProperty(window, storage, {
          get() {
            throw new DOMException('', 'SecurityError')
          },
        })
    },
  },
]) {
  test(`a phone whose storage is ${name} still works`, async ({ platform }) => {
    const page = await platform.phone()
    // An init script runs before the page's own scripts, but only from the next load on, hence the
    // reload. The function is sent to the browser as text, so it can't use variables from this
    // file.
    await page.addInitScript(breakIt)
    await page.reload()
    await enter(page, '张伟')
    await page.waitForURL(/#\/index/)
    await openFirst('approvalList')(page)
    await button(page, '同意').click()
    await expectText(page, '手机存储已满或不可用')
    await expectText(page, '操作成功！')
  })
}

test('an HTML page from a gateway is reported as a network error, not as a success', async ({ platform }) => {
  const page = await platform.signIn('王芳')
  // `fulfill` answers with status 200 unless told otherwise, so the status alone looks like
  // success and only the body gives the gateway away.
  await page.route('**/createTalOrviCarApplys', (route) =>
    route.fulfill({ contentType: 'text/html', body: '<html>系统维护中</html>' }),
  )
  await fileRequest(page)
  await expectText(page, '网络连接错误')
})

for (const { user, list, text, tap } of [
  { user: '张伟', list: 'approvalList', text: '', tap: '同意' },
  { user: '王芳', list: 'scoreList', text: '已回场', tap: '确认' },
]) {
  test(`if the server does not respond, "${tap}" can be tapped again after about a minute`, async ({
    platform,
  }) => {
    const page = await platform.signIn(user)
    await openFirst(list, text)(page)
    await button(page, tap).waitFor()
    // Lets earlier requests finish, so that the waits below see the requests that follow the tap
    // and not leftovers from loading the screen.
    await page.waitForLoadState('networkidle')
    // A handler that does nothing leaves the request pending, like a server that never answers.
    await page.route('**/api/**', () => {})
    await Promise.all([page.waitForRequest('**/api/**'), button(page, tap).click()])
    // Moving the clock 61 seconds has to make the app send another request, which also gets no
    // answer. Another 11 seconds later, 72 in all, the button must be enabled again.
    await Promise.all([page.waitForRequest('**/api/**'), page.clock.fastForward(61_000)])
    await page.clock.fastForward(11_000)
    await expect(button(page, tap)).toBeEnabled()
  })
}

test('data that failed to load in an expired session are loaded after the user signs in again', async ({
  platform,
}) => {
  const page = await platform.signIn('张伟')
  async function signInAgain() {
    await fieldAsking(page, '密码').fill(password)
    await button(page, '立即登录').click()
    await expect(fieldAsking(page, '密码')).toBeHidden()
  }
  // Spoils only the stored token. The page notices nothing until its next request, so each round
  // ends the session first and then opens something that has to load data.
  const endSession = () => page.evaluate(() => (localStorage.token = 'ended'))
  await page.waitForLoadState('networkidle')
  await endSession()
  await open(page, 'approvalList')
  await signInAgain()
  await expect(cards(page).first()).toBeVisible()
  await endSession()
  await cards(page).first().click()
  await signInAgain()
  await button(page, '同意').click()
  await expectText(page, '操作成功！')
  await endSession()
  await open(page, 'carChooseList')
  await signInAgain()
  await expect(page.getByRole('treeitem').first()).toBeVisible()
})

test('a row disappears from the list if its decision completes after the user has left the screen', async ({
  platform,
}) => {
  const page = await platform.signIn('张伟')
  await open(page, 'approvalList')
  await cards(page).first().waitFor()
  const waiting = await cards(page).count()
  await cards(page).first().click()
  const completion = await hold(page, '**/core/complete')
  await button(page, '同意').click()
  // Only makes sure that the decision has been sent. It stays unanswered while the user goes back,
  // so the list reloads with the row still in it, and the later `continue` has to remove it.
  await completion()
  await Promise.all([page.waitForResponse('**/useCarApplyList*'), back(page)])
  await (await completion()).continue()
  await expectText(page, '操作成功！')
  await expect(cards(page)).toHaveCount(waiting - 1)
})

test('a decision is saved even if the first request reaches the server just before the retry', async ({
  platform,
}) => {
  const page = await platform.signIn('刘洋')
  await openFirst('approvalList')(page)
  // This 504 comes from the test and never reaches the server. The route is used up by it, so the
  // second tap meets the new `hold` instead.
  await page.route('**/core/complete', (route) => route.fulfill({ status: 504 }), { times: 1 })
  await button(page, '同意').click()
  await expectText(page, '网络连接错误')
  const completion = await hold(page, '**/core/complete')
  await button(page, '同意').click()
  // The server gets the same decision twice: `fetch` delivers it and drops the response, then
  // `continue` sends it again. The app sees only the second answer and must still report success.
  await (await completion()).fetch()
  await (await completion()).continue()
  await expectText(page, '操作成功！')
})

test('opening a request that was cancelled meanwhile shows that it is already processed', async ({
  platform,
}) => {
  const page = await platform.signIn('张伟')
  const listed = page.waitForResponse('**/useCarApplyList*')
  await open(page, 'approvalList')
  const { data } = await (await listed).json()
  // Changes the row behind the page's back, so the card that is tapped next still shows the old
  // state.
  trips(platform).change(data[0].bizid, { isapproval: '7' })
  await cards(page).first().click()
  await expectText(page, '该申请已处理')
})

test('trying to approve a request that was already approved on another phone removes the button', async ({
  platform,
}) => {
  const phones = [await platform.signIn('张伟'), await platform.signIn('张伟')]
  for (const page of phones) await openFirst('approvalList')(page)
  const [first, second] = phones
  // The second phone must have loaded the request while it was still open. Otherwise it could load
  // after the approval and the test would not exercise a late tap.
  await button(second, '同意').waitFor()
  await button(first, '同意').click()
  await expectText(first, '操作成功！')
  await button(second, '同意').click()
  await expect(button(second, '同意')).toHaveCount(0)
  await expect(second).toHaveURL(/approvalDetail/)
})

test("after a network error, a car return entered by a colleague is not reported as the user's own", async ({
  platform,
}) => {
  const page = await platform.signIn('周强')
  setOut(platform)
  await openFirst('backList')(page)
  await pickTime(page, '结束时间：', '07')
  await pickTime(page, '回场时间：', '08')
  const sending = await hold(page, '**/returnCar')
  await button(page, '确认回场').click()
  // The held request's body tells which sent car is being returned. The colleague's return is
  // written to that row first, and then the request is aborted without reaching the server.
  const { carSendId } = (await sending()).request().postDataJSON()
  sentCars(platform).change(carSendId, { returndate: '2026-03-18 08:30:00', totalmileage: 3 })
  await (await sending()).abort()
  await expectText(page, '数据接口异常！')
  await expect(button(page, '确认回场')).toBeHidden()
})

test("a late response with a vehicle's data does not replace what the user has chosen since", async ({
  platform,
}) => {
  const page = await platform.signIn('王芳')
  const [plate, driver] = [fieldAsking(page, '车牌号'), fieldAsking(page, '司机姓名')]
  async function chooseCar(place: number) {
    await plate.click()
    await page.getByRole('searchbox').fill('赣')
    await button(page, '搜索').click()
    await page.getByRole('treeitem', { name: '赣' }).nth(place).click()
    await expect(plate).not.toHaveValue('')
  }
  async function chooseDriver() {
    await driver.click()
    await cards(page).last().click()
  }
  await open(page, 'otherCarApply')
  // Each round holds the first car's details, then changes the choice in another way: a second
  // car, or only another driver. The second car's own request passes, because the hold is already
  // used up.
  for (const chooseAgain of [() => chooseCar(1), chooseDriver]) {
    const card = await hold(page, '**/getCarDetail*')
    await chooseCar(0)
    await card()
    await chooseAgain()
    await expect(driver).not.toHaveValue('')
    const chosen = [await plate.inputValue(), await driver.inputValue()]
    // Starts listening before the release, so the end of the late response can't be missed. The
    // fields are then compared with the values read before it.
    await Promise.all([page.waitForEvent('requestfinished'), (await card()).continue()])
    await expect(button(page, '提交')).toBeEnabled()
    expect([await plate.inputValue(), await driver.inputValue()]).toEqual(chosen)
  }
})

test("the applicant sees the driver's phone number, but the app does not load the driver's record", async ({
  platform,
}) => {
  const page = await platform.signIn('李明')
  const asked: string[] = []
  page.on('request', (request) => asked.push(request.url()))
  await openFirst('orderList', '已派车')(page)
  // Waits for the phone number first: checking the addresses earlier would pass simply because
  // nothing had been requested yet.
  await expect(page.getByText('司机电话：').first()).toBeVisible()
  expect(asked.join()).not.toContain('talDrivers')
})

test('if a password reset gets no response, the app asks before it sends the reset again', async ({
  platform,
}) => {
  const page = await platform.phone()
  await button(page, '忘记密码').click()
  await page.waitForURL(/forgetPassword/)
  for (const name of ['手机号', '验证码', '用户名']) await fieldAsking(page, name).fill('13800000000')
  // Aborts each reset, so the app can't know whether it took effect. The second tap must therefore
  // bring up the question.
  await page.route('**/resetUserDetails', (route) => route.abort())
  await button(page, '重置密码').click()
  await expectText(page, '网络连接错误')
  await button(page, '重置密码').click()
  await expect(button(page, '仍要提交')).toBeVisible()
})
