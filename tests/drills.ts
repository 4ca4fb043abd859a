import type { Page, Request, Route } from '@playwright/test'
import { button, cards, expect, expectText, open, type Platform, test } from './fixture'

/** A write request of a screen, and how to trigger it. */
export interface Drill {
  name: string
  user: string
  /** Creates a record that the sample data lack. */
  given?: (platform: Platform) => Promise<unknown>
  /** Opens and fills the screen, up to the tap. Runs twice, so it must not write anything. */
  ready: (page: Page, platform: Platform) => Promise<unknown>
  /** The button that sends the request. If it opens a dialog first, all buttons to tap, in order. */
  tap: string | string[]
  /** The end of the path of the (first) write request. No read request may have the same end. */
  path: string
  /** True for a decision on a task, whose result the app can look up after a lost response. */
  decides?: boolean
  /** True if the app doesn't ask "仍要提交" before it repeats the request. */
  repeats?: boolean
  /** True if the screen shows the result after the request and has nothing left to send. */
  settles?: boolean
  /** Buttons that must not send anything while the request is pending. */
  others?: string[]
  /** The end of a path where a POST only reads data. */
  reads?: string
}

/** Opens a list and its first record that contains the text. */
export const openFirst =
  (list: string, text = '') =>
  async (page: Page) => {
    await open(page, list)
    await cards(page).filter({ hasText: text }).first().click()
    await page.waitForURL(({ hash }) => !hash.startsWith(`#/${list}`))
  }

/** Taps the button and drops the response. All later requests fail until the app shows an error. */
export async function tapAndLoseResponse(page: Page, name: string, path: string) {
  let isDead = false
  async function cut(route: Route) {
    if (!isDead && !route.request().url().endsWith(path)) return route.fallback()
    if (!isDead) await route.fetch()
    isDead = true
    await route.abort()
  }
  await page.route('**/api/**', cut)
  await button(page, name).click()
  await expect(page.getByText(/网络连接错误|数据接口异常/)).toBeVisible()
  await page.unroute('**/api/**', cut)
}

const message = (page: Page) => page.locator('.van-toast:visible, .van-notify:visible').first()
const typed = (page: Page) =>
  page
    .locator('input, textarea')
    .evaluateAll((fields) => fields.map((field) => (field as HTMLInputElement).value))

/** After a server error, the message has to report a failure without blaming the network. */
const serversFault = /^(?!.*网络)[^]*(失败|错误|异常)/

/** After a lost response, the message must not call the request failed, because it may have succeeded. */
const unheard = /^(?!.*失败)[^]*(网络|异常)/

const refusals: { status: number; json?: object; said: string | RegExp }[] = [
  { status: 200, json: { code: '1', msg: '演练中的拒绝' }, said: '演练中的拒绝' },
  { status: 200, json: { code: '500' }, said: serversFault },
  { status: 500, said: serversFault },
]

/** Creates a test for each write, with all errors in turn. Only the last request reaches the server. */
export function drills(table: Drill[]) {
  for (const drill of table)
    test(`${drill.name}: errors are shown, entered data are kept, and taps during a request send nothing`, ({
      platform,
    }) => run(drill, platform))
}

async function run(
  { user, given, ready, tap, path, decides, repeats, settles, others = [], reads }: Drill,
  platform: Platform,
) {
  await given?.(platform)
  const page = await platform.signIn(user)
  const home = page.url()
  const taps = [tap].flat()
  const doubts = decides || repeats || taps.length > 1 ? [] : ['仍要提交']
  const held: Route[] = []
  await page.route(
    ({ pathname }) => pathname.endsWith(path),
    (route) => void held.push(route),
  )

  /** Waits until the previous message has disappeared. */
  async function goOn() {
    await page.clock.fastForward(6000)
    await expect(message(page)).toBeHidden()
  }

  /** Taps the button and returns the request that it sends. */
  async function send(...more: string[]) {
    await goOn()
    for (const name of [...taps, ...more]) await button(page, name).last().click()
    await expect.poll(() => held.length).toBe(1)
    return held.pop()!
  }

  await test.step('an error message from the server is shown even if the user has left the screen with the back key', async () => {
    await ready(page, platform)
    const screen = page.url()
    const request = await send()
    await expect(async () => {
      if (page.url() === screen) await page.goBack()
      await expect(page).not.toHaveURL(screen, { timeout: 2000 })
    }).toPass()
    await request.fulfill(refusals[0])
    await expectText(page, '演练中的拒绝')
    await page.goto(home)
  })

  await ready(page, platform)
  const [screen, fields] = [page.url(), await typed(page)]
  const staysAsItWas = async () => {
    await expect(page).toHaveURL(screen)
    await expect
      .poll(async () => (await typed(page)).filter(Boolean))
      .toEqual(expect.arrayContaining(fields.filter(Boolean)))
  }

  for (const { said, ...reply } of refusals) {
    await test.step(`after the response ${JSON.stringify(reply)}, a message appears and the entered data stay`, async () => {
      await (await send()).fulfill(reply)
      await expect(message(page)).toContainText(said)
      await staysAsItWas()
    })
  }

  await test.step('if the session has ended, the user is asked to sign in again and the entered data stay', async () => {
    // If the pel service returns 401, the app asks the main backend whether the session has ended.
    await page.route('**/vornCurrentUserDetails', (route) => route.fulfill({ status: 401 }))
    await (await send()).fulfill({ status: 401 })
    await expect(
      page.locator('.van-dialog').filter({ hasText: '身份认证信息已失效，请重新登录。' }),
    ).toBeVisible()
    await page.unroute('**/vornCurrentUserDetails')
    await button(page, '稍后再说').click()
    await staysAsItWas()
  })

  await test.step('while a request is pending, no button sends another one; after a minute, a message appears', async () => {
    await send()
    const sent: string[] = []
    // Some lists are read by POST.
    const writes = (request: Request) =>
      request.method() !== 'GET' && !/\/query\w*(\.aspx)?$/i.test(request.url())
    page.on('request', (request) => writes(request) && sent.push(request.url()))
    for (const name of others) await button(page, name).dispatchEvent('click')
    // A loading button has no text, so it can't be found by name.
    await page
      .locator('.van-button--loading')
      .evaluateAll((busy) => busy.forEach((it) => (it as HTMLElement).click()))
    await page.clock.fastForward(61_000)
    await expect(message(page)).toContainText(unheard)
    expect([...sent.filter((url) => !reads || !url.endsWith(reads)), ...held]).toEqual([])
    await staysAsItWas()
  })

  await test.step('the request is sent even if the server refuses all other requests', async () => {
    const refuse = (route: Route, request: Request) =>
      /fetch|xhr/.test(request.resourceType()) && !new URL(request.url()).pathname.endsWith(path)
        ? route.fulfill({ status: 403, json: {} })
        : route.fallback()
    await page.route('**', refuse)
    await (await send(...doubts)).fulfill(refusals[0])
    await page.unroute('**', refuse)
  })

  await test.step('after a lost response, the app does not say that the request has failed', async () => {
    const request = await send()
    expect((await request.fetch()).ok()).toBe(true)
    await request.abort()
    if (decides) return expectText(page, /成功/)
    await expect(message(page)).toContainText(unheard)
    await goOn()
    // The screen may have reloaded the record and no longer show the button.
    if (!doubts.length || settles || (await button(page, taps[0]).isHidden())) return
    await staysAsItWas()
    await button(page, taps[0]).last().click()
    await expect(button(page, '仍要提交')).toBeVisible()
    expect(held).toEqual([])
  })
}
