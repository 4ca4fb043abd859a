/*
 * Drives the app in a browser through trouble that no single screen owns: files that fail to load,
 * a newer version on the server, an ended session, odd addresses, and form data that must or must
 * not survive. The tests sign a user in, disturb something through a Playwright route,
 * `localStorage` or the history, and then check what the user sees. A route has to be in place
 * before the tap that sends the request, and without `times` it stays until `unroute`.
 * `openOwnData` and `update` set up states that several tests share.
 */
import type { Page } from '@playwright/test'
import { applications } from '../server/areas/assets/applications.ts'
import { openFirst } from './drills'
import { back, button, enter, expect, expectText, open, type Platform, tab, test } from './fixture'
import { field, fieldAsking, ownVehicles } from './forms'

async function openOwnData(page: Page) {
  await page.getByText('我的').click()
  await page.getByText('用户设置').click()
  await expect(page.getByText('所属部门')).toBeVisible()
}

test('if the files of a screen cannot be loaded, a message appears and the user can try again', async ({
  platform,
}) => {
  const page = await platform.signIn('王芳')
  await openOwnData(page)
  // The reload drops the scripts that the home loaded at sign-in. Without it, going back would
  // need no file, and the aborted route would never be hit.
  await page.reload()
  await expect(page.getByText('所属部门')).toBeVisible()
  await page.route('**/assets/*.js', (route) => route.abort())
  // `back` would wait for the URL to change, and the message would be gone by then.
  await page.locator('.screen-bar .back').click()
  await expect(page.getByText('网络连接错误，请检查网络环境！')).toBeVisible()
  await expect(page.getByText('所属部门')).toBeVisible()
  await page.unroute('**/assets/*.js')
  await back(page)
  await expect(page).toHaveURL(/#\/indexQE/)
})

test('after an app update, a reload opens the chosen screen in the new version and keeps the form data', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  const lost = '**/organisation-screens-*'
  await page.route(lost, (route) => route.fulfill({ status: 404 }))
  await open(page, 'repairapply')
  await field(page, '仪表盘里程：').fill('4200')
  await field(page, '车牌号：').click()
  await expectText(page, '网络连接错误，请检查网络环境！')

  // A start page that names another entry script is what turns the next failure into the update
  // message; the tap before it gave a plain network error. With `times: 1` the fake page is used
  // up by then, so the reload gets the real one.
  const body = '<script type="module" src="./assets/index-newer.js"></script>'
  await page.route(platform.address, (route) => route.fulfill({ contentType: 'text/html', body }), {
    times: 1,
  })
  await field(page, '车牌号：').click()
  await expectText(page, /应用已更新/)
  await page.unroute(lost)
  await button(page, '重新加载').click()
  // The field is not tapped again after the reload: the search box must already be there, because
  // the reload opens the picker that was chosen before.
  const { carNo } = ownVehicles(platform)[0]
  await page.getByRole('searchbox').fill(carNo)
  await button(page, '搜索').click()
  await page.getByRole('treeitem').filter({ hasText: carNo }).click()
  await expect(field(page, '仪表盘里程：')).toHaveValue('4200')
  await expect(field(page, '车牌号：')).toHaveValue(carNo)
})

/** Simulates a new version on the server: the files of the running version are gone. */
async function update(page: Page, { address }: Platform) {
  const body = '<script type="module" src="./assets/index-newer.js"></script>'
  await page.route('**/assets/*', (route) => route.fulfill({ status: 404 }))
  // There is no `times` here, so the start page keeps naming the newer script however often the
  // app asks.
  await page.route(address, (route) => route.fulfill({ contentType: 'text/html', body }))
}

test('after an app update, the map tab offers the new version only once, although it keeps trying to load', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  await update(page, platform)
  await tab(page, '定位').click()
  await expectText(page, /应用已更新/)
  await button(page, '稍后').click()
  // The wait starts before the clock moves, or a request sent during the jump could be missed. Its
  // response must also arrive before the second jump, so that the failed retry has had its chance
  // to show the message again.
  const again = page.waitForRequest('**/assets/*')
  await page.clock.fastForward(3100)
  await (await again).response()
  await page.clock.fastForward(3100)
  await expect(page.getByText(/应用已更新/)).toBeHidden()
})

test('after an app update, each tap on the login button or a PDF offers the new version', async ({
  platform,
}) => {
  // The message must be hidden before the next tap; otherwise the second round could pass on the
  // message left over from the first.
  const declineTwice = async (page: Page, tap: () => Promise<void>) => {
    await update(page, platform)
    for (let taps = 0; taps < 2; taps++) {
      await tap()
      await expectText(page, /应用已更新/)
      await button(page, '稍后').click()
      await expect(page.getByText(/应用已更新/)).toBeHidden()
    }
    await expect(page.getByText('网络连接错误')).toHaveCount(0)
  }
  const phone = await platform.phone()
  await declineTwice(phone, () => enter(phone, '王芳'))

  // All applications get the letter, so it doesn't matter which one the approver's list shows
  // first.
  for (const { number } of applications(platform).rows)
    applications(platform).change(number, { letters: [{ annexurl: '/letter', annexname: '申请函.pdf' }] })
  const approver = await platform.signIn('高琳')
  await openFirst('carPurchaseApprovalList')(approver)
  const letter = approver.getByText('申请函.pdf')
  // The letter must be on the screen before `declineTwice` cuts off the files that the screen
  // itself needs.
  await letter.waitFor()
  await declineTwice(approver, () => letter.click())
})

test('the first request of a screen is sent before the screen is rendered, and contains the XSRF token', async ({
  platform,
}) => {
  const page = await platform.signIn('刘洋')
  await page.evaluate(() => {
    // The wrapper notes, at the moment of sending, whether a tree is in the document. Storage
    // keeps strings, so the expected value is 'false' in quotes; if no body contained `orgName`,
    // the value would be undefined and the test would fail.
    const { send } = XMLHttpRequest.prototype
    XMLHttpRequest.prototype.send = function (body) {
      if (String(body).includes('orgName'))
        sessionStorage.wasDrawn = Boolean(document.querySelector('[role=tree]'))
      send.call(this, body)
    }
  })
  await open(page, 'deptSelect')
  await expect(page.getByRole('treeitem').first()).toBeVisible()
  expect(await page.evaluate(() => sessionStorage.wasDrawn)).toBe('false')

  await page.evaluate(() => (document.cookie = 'XSRF-TOKEN=proof'))
  const asked = page.waitForRequest('**/api/getOrgByCondition')
  await open(page, 'carChoose')
  expect((await asked).headers()['x-xsrf-token']).toBe('proof')
})

test('a user whose session has ended is asked to sign in again', async ({ platform }) => {
  const page = await platform.signIn('王芳')
  await openOwnData(page)
  // The token changes while the app keeps running, so the app has to notice it on the way back to
  // the home, not at startup.
  await page.evaluate(() => (localStorage.token = 'ended'))
  await back(page)
  await expect(page.getByText('身份认证信息已失效，请重新登录。')).toBeVisible()
  await expect(page.getByPlaceholder('密码')).toBeVisible()
})

test('without a session, the home redirects to the login, but the pel home stays open', async ({
  platform,
}) => {
  const page = await platform.signIn('王芳')
  for (const token of ['ended', '']) {
    await open(page, 'indexPEL')
    await page.evaluate((token) => (localStorage.token = token), token)
    await page.reload()
    await expectText(page, '编制申请')
    // The URL is already right at this point, so the check would pass at once. Running the timers
    // of ten seconds first gives a late redirect time to happen.
    await page.clock.runFor(10_000)
    await expect(page).toHaveURL(/#\/indexPEL$/)
    await open(page, 'indexQE')
    await expect(page).toHaveURL(/#\/$/, { timeout: 15_000 })
  }
})

test('an unknown address opens the home, and so does the back arrow on a screen that was opened by its address', async ({
  platform,
}) => {
  const page = await platform.signIn('李明')
  await page.goto(`${platform.address}#/nowhere/at/all`)
  await expect(page).toHaveURL(/#\/index$/)
  // A new page in the same context shares the session but has no earlier screen in its history, so
  // the back arrow has nothing to return to.
  const direct = await page.context().newPage()
  await direct.goto(`${platform.address}#/orderList`)
  await expect(direct.locator('.screen-bar h1')).toHaveText('订单查询')
  await back(direct)
  await expect(direct).toHaveURL(/#\/index$/)
})

test('a form that the user left from its picker is empty when it is opened again', async ({ platform }) => {
  const page = await platform.signIn('王芳')
  const remark = page.getByPlaceholder('请输入备注信息')
  await page.getByText('用车申请', { exact: true }).click()
  await remark.fill('随车带水')
  await page.getByPlaceholder('请选择用车事由').click()
  await expect(page).toHaveURL(/#\/applyReason/)
  // Two steps back skip the form and land on the home in one go. A single step would return to the
  // form, which is a different case.
  await page.evaluate(() => history.go(-2))
  await page.getByText('用车申请', { exact: true }).click()
  await expect(remark).toHaveValue('')
})

test('data that one user has typed into a form are not shown to another user', async ({ platform }) => {
  const page = await platform.signIn('李明')
  const other = await (await platform.signIn('孙丽')).evaluate(() => ({ ...localStorage }))
  // The empty object changes nothing, so 李明 finds the address again after the reload. The second
  // round puts the storage of 孙丽 over his, and the same field must be empty.
  for (const kept of [{}, other]) {
    await open(page, 'carApply')
    await fieldAsking(page, '出发地址').fill('李明家')
    await fieldAsking(page, '请选择用车事由').click()
    await expectText(page, '接待调研')
    await page.evaluate((kept) => void Object.assign(localStorage, kept), kept)
    await page.reload()
    await back(page)
    await expect(fieldAsking(page, '出发地址')).toHaveValue(kept === other ? '' : '李明家')
    await back(page)
  }
})
