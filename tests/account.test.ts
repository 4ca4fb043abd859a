/*
 * Tests signing in and out, the end of a session and the ways into the app from outside, by what
 * the user sees and by what remains in `localStorage` and the browser history. Failures are
 * produced by intercepting requests: a route is set before the step that sends the request, and
 * removed where the test goes on to show that the app recovers. Several tests read the stored
 * `token` or `loginerrorNum` directly, so they depend on these names.
 */
import { openFirst } from './drills'
import { back, button, enter, expect, expectText, open, password, test } from './fixture'

test('after three wrong passwords, the login requires a captcha until a sign-in succeeds', async ({
  platform,
}) => {
  const page = await platform.phone()
  const captcha = page.getByPlaceholder('验证码')
  // The stored number is one higher than the count of failures: the first wrong password stores
  // `2`, the third `4`. The captcha must be hidden before each of these attempts and appear after
  // the third.
  for (const attempt of ['2', '3', '4']) {
    await expect(captcha).toBeHidden()
    await enter(page, '王芳', 'wrong')
    await expect.poll(() => page.evaluate(() => localStorage.getItem('loginerrorNum'))).toBe(attempt)
  }
  await expect(captcha).toBeVisible()
  // The count is in `localStorage`, so a reload must not lift the requirement. Even the right
  // password is then refused without a captcha.
  await page.reload()
  await enter(page, '王芳')
  await expect(page.getByText('请输入验证码')).toBeVisible()
  const picture = page.getByAltText('验证码')
  // The pattern matches any address that isn't empty, so this waits until the picture has been
  // loaded.
  await expect(picture).toHaveAttribute('src', /./)
  const used = await picture.getAttribute('src')
  await captcha.fill('wrong')
  await page.getByText('立即登录').click()
  // A wrong captcha counts as a failed attempt too, from `4` to `5`, and the used picture must be
  // replaced.
  await expect.poll(() => page.evaluate(() => localStorage.getItem('loginerrorNum'))).toBe('5')
  await expect(picture).not.toHaveAttribute('src', used!)

  // Starts to wait before the click, because the response could otherwise arrive unnoticed.
  const renewed = page.waitForResponse('**/digitalCaptcha')
  await picture.click()
  const [drawn] = Object.values((await (await renewed).json()) as Record<string, string>)
  await expect(picture).toHaveAttribute('src', drawn)
  // The picture is a data URL: the part after the comma is decoded from Base64 to markup.
  const drawing = Buffer.from(drawn.split(',')[1], 'base64').toString()
  // Takes each single digit that stands alone between two tags, so `>4<` and `>7<` give `47`.
  await captcha.fill([...drawing.matchAll(/>(\d)</g)].map(([, digit]) => digit).join(''))
  await page.getByText('立即登录').click()
  await page.waitForURL(/#\/indexQE/)
  await expect(page.locator('.van-toast--fail')).toBeHidden()
  expect(await page.evaluate(() => localStorage.getItem('loginerrorNum'))).toBeNull()
})

test('after a wrong password, a user can sign in even if the server issues the same token as before', async ({
  platform,
}) => {
  const page = await platform.signIn('王芳')
  // Keeps a token that the server really issued, so that requests after the second sign-in are
  // accepted.
  const token = await page.evaluate(() => localStorage.token)
  await page.route('**/loginNoValidate', (route) => route.fulfill({ json: { token } }))
  // Playwright asks the route added last first. This one answers once with 401, and the next
  // sign-in falls through to the route above, which returns the old token.
  await page.route('**/loginNoValidate', (route) => route.fulfill({ status: 401 }), { times: 1 })
  await open(page, '')
  await enter(page, '王芳', 'wrong')
  await expectText(page, '用户名或密码不正确')
  await enter(page, '王芳')
  await page.waitForURL(/#\/indexQE/)
  // Lets three seconds of timers run, so that a delayed return to the login screen would be
  // noticed by the checks below.
  await page.clock.runFor(3000)
  await expectText(page, '通知公告')
  await expect(page).toHaveURL(/#\/indexQE/)
})

test('signing out removes the token, but the login screen keeps the remembered user name', async ({
  platform,
}) => {
  const page = await platform.phone()
  await page.getByText('记住用户名').click()
  await enter(page, '王芳')
  await page.waitForURL(/#\/indexQE/)
  await open(page, 'mine')
  await page.getByText('用户设置').click()
  await expect(page.getByText('王芳').first()).toBeVisible()
  await page.locator('.screen-bar .back').click()
  await page.getByText('退出登录').click()
  await expect(page.getByPlaceholder('用户名')).toHaveValue('王芳')
  expect(await page.evaluate(() => localStorage.getItem('token'))).toBeNull()
  // After the reload, the name can only come from storage, not from the state of the running app.
  await page.reload()
  await expect(page.getByPlaceholder('用户名')).toHaveValue('王芳')
})

test('signing in without a connection shows a network error', async ({ platform }) => {
  const page = await platform.phone()
  // Intercepts just the system API, so the login screen itself still loads.
  await page.route('**/api/system/**', (route) => route.abort())
  await enter(page, '王芳')
  await expect(page.getByText('网络连接错误，请检查网络环境！')).toBeVisible()
})

for (const [what, address] of [
  ['the settings', '**/settings.js'],
  ['the encryption code', '**/assets/jsencrypt*'],
] as const) {
  test(`if ${what} cannot be loaded, the login shows a network error and counts no failed attempt`, async ({
    platform,
  }) => {
    const page = await platform.phone()
    await page.route(address, (route) => route.abort())
    // Loads the app again with the route in place, so that the blocked file isn't left over from
    // the first load.
    await page.reload()
    await enter(page, '王芳')
    await expectText(page, '网络连接错误')
    // A wrong password would have stored a count. A failed download must not bring the user closer
    // to the captcha.
    expect(await page.evaluate(() => localStorage.getItem('loginerrorNum'))).toBeNull()
    await page.unroute(address)
    // Tries again without a reload, so the app must request the file anew instead of keeping the
    // failed attempt.
    await button(page, '立即登录').click()
    await expect(page).toHaveURL(/#\/indexQE/)
  })
}

test('the app sends no requests until the settings with the server addresses are loaded', async ({
  platform,
}) => {
  const page = await platform.signIn('李明')
  await open(page, 'applyReason')
  await page.route('**/settings.js', (route) => route.abort())
  // Filled by the listener from before the reload on, so it also catches requests sent early in
  // the start.
  const sent: string[] = []
  page.on('request', (request) => void (request.url().includes('/api/') && sent.push(request.url())))
  await page.reload()
  // The retry button shows that loading the settings has failed. Without this wait, the list could
  // be empty just because the app had not got that far.
  await button(page, '加载失败，点击重试').waitFor()
  expect(sent).toEqual([])
  await page.unroute('**/settings.js')
  await button(page, '加载失败，点击重试').click()
  await expectText(page, '接待调研')
})

test('a form keeps its values if the session ends and the user signs in again', async ({ platform }) => {
  const page = await platform.signIn('张伟')
  await openFirst('approvalList')(page)
  await page.getByPlaceholder('请输入审批意见').fill('请按时返回')
  // Replaces the token with one that the server doesn't know, so the next request is refused as if
  // the session had ended.
  await page.evaluate(() => (localStorage.token = 'ended'))
  await button(page, '同意').click()
  // Only the password is entered here: the login relies on the user name being filled in already.
  await page.getByPlaceholder('密码').fill(password)
  await button(page, '立即登录').click()
  await expectText(page, '已重新登录')
  await expect(page.getByPlaceholder('请输入审批意见')).toHaveValue('请按时返回')
  // Signing in again doesn't repeat the refused approval, so the user has to press the button once
  // more.
  await button(page, '同意').click()
  await expectText(page, '操作成功！')
})

test("after switching accounts, the back key does not open the previous user's screens", async ({
  platform,
}) => {
  const page = await platform.signIn('王芳')
  await page.getByText('我的').click()
  await page.getByText('账号管理').click()
  await page.getByText('王芳').click()
  await enter(page, '孙丽')
  await page.waitForURL(/#\/index$/)
  await page.goBack()
  // The blank page is the tab's entry from before the app was opened, so no screen of the first
  // user is left in between.
  await expect(page).toHaveURL('about:blank')
})

test('after following a link in an embedded page, the back arrow still returns step by step', async ({
  platform,
}) => {
  const page = await platform.signIn('王芳')
  // Replaces the embedded page with a single link. Its relative address leads to
  // `pages/serviceLine`, which is not intercepted.
  await page.route('**/pages/privacy', (route) =>
    route.fulfill({ contentType: 'text/html', body: '<a href="serviceLine">more</a>' }),
  )
  await page.getByText('更多').click()
  await page.waitForURL(/qeModuleEdit/)
  await open(page, 'privacy')
  const frame = page.frameLocator('iframe')
  await frame.getByText('more').click()
  await frame.getByText('服务电话').waitFor()
  // The first step back stays inside the frame and returns to the page with the link. Only the
  // second leaves the screen.
  await back(page)
  await frame.getByText('more').waitFor()
  await back(page)
  await expect(page).toHaveURL(/qeModuleEdit/)
})

test('a link to a bill opens the bill after the user has signed in', async ({ platform }) => {
  const page = await platform.phone()
  // Opened before the sign-in, so the app has to remember the target across the login.
  await open(page, 'enterid/7')
  await enter(page, '何婷')
  await expect(page).toHaveURL(/#\/rentDetail\?id=7$/)
})

test('a link from the office system signs the user in, and its token is not stored', async ({ platform }) => {
  const page = await platform.phone()
  // Signs in to the office page and returns the address of its link to the app, which contains the
  // token.
  const enterOffice = async () => {
    await page.goto(`${platform.address}pages/office`)
    await page.getByPlaceholder('用户名').fill('李明')
    await page.getByPlaceholder('密码').fill(password)
    await page.getByText('登录').click()
    return page.getByText('公务用车').getAttribute('href')
  }
  const link = (await enterOffice())!
  await page.getByText('公务用车').click()
  await expect(page).toHaveURL(/#\/carApply$/)
  expect(await page.evaluate(() => localStorage.name)).toBe('李明')
  // Joins the history state and both storages into one text, so a single search finds the token
  // wherever it was kept.
  const held = await page.evaluate(() =>
    JSON.stringify([history.state, { ...localStorage }, { ...sessionStorage }]),
  )
  expect(held).not.toContain(link.match(/token=(\w+)/)![1])

  // Uses the same link a second time, which must be refused. `slice(1)` drops the link's first
  // character, because the platform's address already ends with a slash.
  await page.goto(platform.address + link.slice(1))
  await expectText(page, '登录凭证已失效，请从办公系统重新进入')
  // The token must disappear from the address even when it was refused.
  expect(page.url()).not.toContain('token')
  await button(page, '登录').click()
  await expect(page.getByPlaceholder('密码')).toBeVisible()
})

test('a user without a role cannot sign in, and no token is stored', async ({ platform }) => {
  const page = await platform.phone()
  // The sign-in itself succeeds and returns a token. Only the user details below, with their empty
  // `roleIds`, make the app refuse the user.
  await page.route('**/api/system/single*', (route) => route.fulfill({ json: { token: 'theirs' } }))
  await page.route('**/vornCurrentUserDetails', (route) =>
    route.fulfill({ json: { username: '某人', roleIds: [] } }),
  )
  await page.goto(`${platform.address}#/target?token=a&source=b`)
  await expectText(page, '该账户未设置角色，无法登陆系统！')
  // Reading a missing key as a property gives `undefined`, whereas `getItem` would give `null`.
  expect(await page.evaluate(() => localStorage.token)).toBeUndefined()
})

test('both routes for external pages show web pages, but never run a "javascript:" address', async ({
  platform,
}) => {
  const page = await platform.signIn('李明')
  const url = `${platform.address}pages/privacy`
  for (const route of ['outsidePage', 'framePage']) {
    await open(page, route, { titleName: '说明', url })
    await expect(page.frameLocator('iframe').getByRole('heading', { name: '隐私条款' })).toBeVisible()
    await back(page)
    await open(page, route, { titleName: '说明', url: 'javascript:alert(1)' })
    // Waits for the title, so the count of zero below is taken on the opened screen and not before
    // it appears.
    await expectText(page, '说明')
    await expect(page.locator('iframe')).toHaveCount(0)
  }
})
