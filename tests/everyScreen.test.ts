/*
 * Opens the app's screens one after another and fails if the browser reports an error or a screen
 * stays empty. The route names come from the running app's router, so a new route is covered
 * without a change here. Other tests alter the server's responses on their way to the page, to see
 * how lists cope with unusual codes, and the last one uses the mock-up screens.
 */
import type { Page } from '@playwright/test'
import type { Router } from 'vue-router'
import { back, card, cards, expect, expectText, open, test } from './fixture'

/**
 * Vue 3 keeps the app on the element where it is mounted. Only the part that leads to the router
 * is declared.
 */
declare global {
  interface Element {
    __vue_app__?: { config: { globalProperties: { $router: Router } } }
  }
}

/** Collects all later errors of the browser, each with the route of the open screen. */
function complaints(page: Page) {
  const heard: string[] = []
  // The route is read when the error arrives, so a late error carries the name of the next screen.
  // The returned array keeps growing, and the tests compare it at their end.
  const note = (text: unknown) => heard.push(`${page.url().split('#')[1]}: ${text}`)
  page.on('pageerror', note)
  page.on('console', (line) => line.type() === 'error' && note(`${line.text()} ${line.location().url}`))
  return heard
}

const shown = (page: Page) => page.locator('#app :is(h1, h2, button, input, .van-pull-refresh)').first()

/** Each test opens a quarter of the routes, so that they run in parallel. */
for (const quarter of [0, 1, 2, 3]) {
  test(`every screen opens without errors if its address has no query, part ${quarter + 1} of 4`, async ({
    platform,
  }) => {
    test.setTimeout(180_000)
    const page = await platform.signIn('郑军')
    const heard = complaints(page)
    const names = await page.evaluate(() => {
      const routes = document.querySelector('#app')!.__vue_app__!.config.globalProperties.$router.getRoutes()
      return routes.map(({ name }) => String(name))
    })
    // The remainder puts each route in exactly one part: quarter 1 opens places 1, 5, 9 and so on.
    for (const name of names.filter((_, place) => place % 4 === quarter)) {
      await open(page, name)
      await expect(shown(page), name).toBeVisible()
    }
    expect(heard).toEqual([])
  })
}

test("each button of the developers' launcher opens its screen, and the back arrow leads back", async ({
  platform,
}) => {
  test.setTimeout(120_000)
  const page = await platform.signIn('郑军')
  const heard = complaints(page)
  await open(page, 'HelloWorld')
  const buttons = page.locator('.launcher button')
  // The number of buttons is fixed. If one is missing, `innerText` waits until the test times out;
  // an added one is not opened until the number is raised.
  for (let place = 0; place < 61; place++) {
    const name = await buttons.nth(place).innerText()
    await buttons.nth(place).click()
    await expect(page, name).not.toHaveURL(/HelloWorld/)
    await expect(shown(page), name).toBeVisible()
    // The login screen has no back arrow.
    await (page.url().endsWith('#/') ? page.goBack() : back(page))
    await expect(page, name).toHaveURL(/HelloWorld/)
  }
  expect(heard).toEqual([])
})

test('lists are shown correctly if the server sends codes as numbers instead of strings', async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  await page.route(/establishAdjust.query|ExssiveSelect|queryListForDispatch/, async (route) => {
    const body = await (await route.fetch()).text()
    // Turns `:"12"` into `:12`, but leaves strings with four or more digits or with other
    // characters.
    await route.fulfill({ contentType: 'application/json', body: body.replace(/:"(\d{1,3})"/g, ':$1') })
  })
  for (const [list, text] of [
    ['overproofReportSelectList', '未受理'],
    ['carEstablishAdjustBaseQuery', '调整至使用性质'],
    ['pelCrossDeptCarAssignmentList', '终止'],
  ]) {
    await open(page, list)
    await expect(card(page, text).first()).toBeVisible()
  }
})

test('lists show their rows even with an unusual code, but an error code without rows as a failure', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  // The route handler reads this variable at each request. While it is undefined, the server's
  // rows pass through with code 1; `{ data: [] }` replaces them.
  let rows: object | undefined
  await page.route(
    /plateManager|talCarpass|MaintenanceApplyList|insurance.query|getViolationList|getCarNoticeDetail|parkFee/,
    async (route) => {
      const body = await (await route.fetch()).json()
      await route.fulfill({ json: { ...body, code: '1', msg: '演练', ...rows } })
    },
  )
  for (const list of [
    'carPlateQueryList',
    'carPassportQueryList',
    'repairqueryList',
    'InsurancequeryList',
    'carViolationList',
    'repairdateList',
    'parkingCostList',
  ]) {
    // Without this reset, the next list would start with the empty data of the previous one.
    rows = undefined
    await open(page, list)
    await expect(cards(page).first(), list).toBeVisible()
    rows = { data: [] }
    await page.reload()
    await expectText(page, '加载失败')
  }
})

test('on the mock-up screens, a list can be scrolled to its end, and a form adds up the entered costs', async ({
  platform,
}) => {
  const page = await platform.signIn('李明')
  await open(page, 'HelloWorld')
  await page.getByText('40 出险记录').click()
  // Reaching the end may take several scrolls, so the short timeout lets the next one follow soon.
  await expect(async () => {
    await page.mouse.wheel(0, 9000)
    await expect(page.getByText('没有更多了')).toBeVisible({ timeout: 500 })
  }).toPass()
  await page.getByRole('button', { name: '添加' }).click()
  await page.getByLabel('人损出险费用').fill('1000')
  await page.getByLabel('车损出险费用').fill('200.5')
  await page.getByText('一键计算').click()
  // The costs add up to 1200.5, and the expected words read 1200 yuan without a fraction.
  await expectText(page, '壹仟贰佰元整')
})
