import type { Page, Request, Route } from '@playwright/test'
import { button, cards, expect, open, type Platform, says, test } from './fixture'

/** A write of a screen. */
export interface Drill {
  name: string
  user: string
  /** Makes the record that the sample world lacks. */
  given?: (platform: Platform) => Promise<unknown>
  /** Leads from the home to where only the tap is missing. It runs twice; nothing is written in between. */
  ready: (page: Page, platform: Platform) => Promise<unknown>
  /** The button, or the buttons that lead through a dialog. */
  tap: string | string[]
  /** The end of the path that is written to; of several calls, the first. No reading shares it. */
  path: string
  /** The decision on a task: after a lost answer its history tells how it ended. Any other write asks before it is repeated. */
  decides?: boolean
  /** Unless that does no harm, as where a question of its own comes first anyway. */
  repeats?: boolean
  /** Once it is done, the screen shows so, and has nothing left to send. */
  settles?: boolean
  /** Buttons that must send nothing meanwhile. */
  others?: string[]
  /** The end of a path that is posted to, and only reads. */
  reads?: string
}

/** Opens a list, and in it the first record that shows the text. */
export const openFirst =
  (list: string, text = '') =>
  async (page: Page) => {
    await open(page, list)
    await cards(page).filter({ hasText: text }).first().click()
    await page.waitForURL(({ hash }) => !hash.startsWith(`#/${list}`))
  }

/** The server gets what the tap sends to this path; then the line is dead until the screen has given up. */
export async function loseAnswer(page: Page, name: string, path: string) {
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

/** The server has answered: it is not the network that is to blame. */
const serversFault = /^(?!.*网络)[^]*(失败|错误|异常)/

/** Nobody is told that something has failed which may have succeeded. */
const unheard = /^(?!.*失败)[^]*(网络|异常)/

const refusals: { status: number; json?: object; said: string | RegExp }[] = [
  { status: 200, json: { code: '1', msg: '演练中的拒绝' }, said: '演练中的拒绝' },
  { status: 200, json: { code: '500' }, said: serversFault },
  { status: 500, said: serversFault },
]

/** Takes each write through the bad days, one after the other on one phone. The server is reached once. */
export function drills(table: Drill[]) {
  for (const drill of table) test(`drills: ${drill.name}`, ({ platform }) => run(drill, platform))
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

  /** The message of the drill before goes. */
  async function goOn() {
    await page.clock.fastForward(6000)
    await expect(message(page)).toBeHidden()
  }

  /** Taps, and gives the one request that this sends. */
  async function send(...more: string[]) {
    await goOn()
    for (const name of [...taps, ...more]) await button(page, name).last().click()
    await expect.poll(() => held.length).toBe(1)
    return held.pop()!
  }

  await test.step('left by the back key, a refusal is still said', async () => {
    await ready(page, platform)
    const screen = page.url()
    const request = await send()
    await expect(async () => {
      if (page.url() === screen) await page.goBack()
      await expect(page).not.toHaveURL(screen, { timeout: 2000 })
    }).toPass()
    await request.fulfill(refusals[0])
    await says(page, '演练中的拒绝')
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
    await test.step(`answered with ${JSON.stringify(reply)}`, async () => {
      await (await send()).fulfill(reply)
      await expect(message(page)).toContainText(said)
      await staysAsItWas()
    })
  }

  await test.step('the session has ended', async () => {
    // The pel service leaves it to the main backend to say so.
    await page.route('**/vornCurrentUserDetails', (route) => route.fulfill({ status: 401 }))
    await (await send()).fulfill({ status: 401 })
    await expect(
      page.locator('.van-dialog').filter({ hasText: '身份认证信息已失效，请重新登录。' }),
    ).toBeVisible()
    await page.unroute('**/vornCurrentUserDetails')
    await button(page, '稍后再说').click()
    await staysAsItWas()
  })

  await test.step('no answer for a minute, while everything is tapped', async () => {
    await send()
    const sent: string[] = []
    // Some lists are read by a POST.
    const writes = (request: Request) =>
      request.method() !== 'GET' && !/\/query\w*(\.aspx)?$/i.test(request.url())
    page.on('request', (request) => writes(request) && sent.push(request.url()))
    for (const name of others) await button(page, name).dispatchEvent('click')
    // A busy button has lost its name.
    await page
      .locator('.van-button--loading')
      .evaluateAll((busy) => busy.forEach((it) => (it as HTMLElement).click()))
    await page.clock.fastForward(61_000)
    await expect(message(page)).toContainText(unheard)
    expect([...sent.filter((url) => !reads || !url.endsWith(reads)), ...held]).toEqual([])
    await staysAsItWas()
  })

  await test.step('whatever else is read meanwhile is refused', async () => {
    const refuse = (route: Route, request: Request) =>
      /fetch|xhr/.test(request.resourceType()) && !new URL(request.url()).pathname.endsWith(path)
        ? route.fulfill({ status: 403, json: {} })
        : route.fallback()
    await page.route('**', refuse)
    await (await send(...doubts)).fulfill(refusals[0])
    await page.unroute('**', refuse)
  })

  await test.step('the answer gets lost after the server has written', async () => {
    const request = await send()
    expect((await request.fetch()).ok()).toBe(true)
    await request.abort()
    if (decides) return says(page, /成功/)
    await expect(message(page)).toContainText(unheard)
    await goOn()
    // The screen shows what stands by now, and may not offer it any more.
    if (!doubts.length || settles || (await button(page, taps[0]).isHidden())) return
    await staysAsItWas()
    await button(page, taps[0]).last().click()
    await expect(button(page, '仍要提交')).toBeVisible()
    expect(held).toEqual([])
  })
}
