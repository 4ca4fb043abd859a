import { test as base, type BrowserContext, expect, type Page } from '@playwright/test'
import express from 'express'
import type { Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { createPlatform } from '../server/index.ts'
import { signIn as startSession } from '../server/areas/account/index.ts'
import type { WithTables } from '../server/core/records.ts'
import { sentCars } from '../server/areas/vehicle-use/trips.ts'
import { sharedSeed } from '../server/sharedSeed.ts'
import { details, users } from '../server/core/users.ts'
import { loginKeys } from '../src/features/account/user.ts'

export { expect }

/** The time at which each test starts, for the server and the phones. */
export const today = new Date('2026-03-18T09:00:00+08:00')
export const password = 'Gwyc@2024'

/** The local platform of a test, with its tables and the phones (browser contexts) of its users. */
export interface Platform extends WithTables {
  address: string
  /** Opens a new phone at the user's home, as after a login. */
  signIn: (user: string) => Promise<Page>
  /** Opens a new phone at the login screen. */
  phone: () => Promise<Page>
}

/** Each test has its own local platform with fresh tables and the built client, on a port of its own. */
export const test = base.extend<{ platform: Platform }>({
  platform: async ({ browser, contextOptions }, use) => {
    const started = Date.now()
    const now = () => new Date(today.getTime() + Date.now() - started)
    const { app: platform, records } = createPlatform({ seeding: sharedSeed, now })
    const app = express()
      .use(platform)
      .use(express.static(process.env.DIST ?? 'dist'))
    const server = await new Promise<Server>((resolve) => {
      const listening = app.listen(0, '127.0.0.1', () => resolve(listening))
    })
    const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`
    const phones: BrowserContext[] = []

    const switchOn = async (route = '', kept: Record<string, string> = {}) => {
      const context = await browser.newContext(contextOptions)
      phones.push(context)
      await context.clock.install({ time: now() })
      await context.addInitScript((kept) => {
        const isNew = window === top && location.protocol === 'http:' && !localStorage.length
        if (isNew) Object.assign(localStorage, kept)
      }, kept)
      const page = await context.newPage()
      await page.goto(address + route)
      return page
    }
    const phone = () => switchOn()
    const signIn = async (account: string) => {
      const user = users({ records }).by('username', account)[0]
      const page = await switchOn(user.menuType === '2' ? '#/indexQE' : '#/index', {
        ...Object.fromEntries(loginKeys(details({ records }, user))),
        token: startSession({ records }, user),
        userManage: JSON.stringify([{ account }]),
      })
      await page.locator('#app > *').first().waitFor({ state: 'attached' })
      return page
    }
    await use({ records, address, phone, signIn })
    await Promise.all(phones.map((context) => context.close()))
    server.closeAllConnections()
    server.close()
  },
})

export async function enter(page: Page, user: string, secret = password) {
  await page.getByPlaceholder('用户名').fill(user)
  await page.getByPlaceholder('密码').fill(secret)
  await page.getByText('立即登录').click()
}

/** Opens a screen by its route, from whatever screen is shown. */
export async function open(page: Page, route: string, query: Record<string, string> = {}) {
  const text = new URLSearchParams(query).toString()
  await page.evaluate((hash) => void (location.hash = hash), `#/${route}${text && `?${text}`}`)
  // The URL changes at once, but the app sets `depth` only when the screen is open.
  await page.waitForFunction(() => history.state?.depth)
}

/** Taps the back arrow and waits up to two seconds until the URL changes. */
export async function back(page: Page) {
  const shown = page.url()
  await page.locator('.screen-bar .back:visible').click()
  await page.waitForURL(({ href }) => href !== shown, { timeout: 2000, waitUntil: 'commit' }).catch(() => {})
}

/** The records of a list. Long lists render only the records near the visible part. */
export const cards = (page: Page) => page.locator('article')
export const card = (page: Page, text: string) => cards(page).filter({ hasText: text })
export const tab = (page: Page, name: string) => page.getByRole('tab', { name })
export const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
export const expectText = (page: Page, text: string | RegExp) =>
  expect(page.getByText(text).filter({ visible: true })).toBeVisible()

/** Sends a request to the server as the phone's user. */
export const ask = <Body>(page: Page, method: string, path: string, body?: object): Promise<Body> =>
  page.evaluate(
    async ([method, path, body]) => {
      const headers = { Authorization: localStorage.token, 'Content-Type': 'application/json' }
      return (await fetch(path, { method, headers, body: body && JSON.stringify(body) })).json()
    },
    [method, path, body] as const,
  )

/** Moves the departure of all cars on a trip to 06:00 today, so that they can already be back. */
export function setOut(platform: WithTables) {
  for (const { carSendId, startusetime, returndate } of sentCars(platform).rows) {
    if (startusetime && !returndate)
      sentCars(platform).change(carSendId, { startusetime: '2026-03-18 06:00:00' })
  }
}

/** Delays all requests to an address until the returned function is called. */
export async function hold(page: Page, address: string) {
  let release = () => {}
  const released = new Promise<void>((resolve) => (release = resolve))
  await page.route(address, (route) => released.then(() => route.continue()).catch(() => {}))
  return release
}

/** Lets the next request to an address reach the server, but drops the response. */
export const loseResponse = (page: Page, address: RegExp) =>
  page.route(address, (route) => route.fetch().then(() => route.abort()), { times: 1 })

/** Signs in again in the dialog that appears when the session has ended. */
export async function renew(page: Page) {
  await page.locator('.van-dialog input[type=password]').fill(password)
  await button(page, '立即登录').click()
}

/** Collects the bodies of all later requests whose URL ends with `end`. */
export function sentTo(page: Page, end: string) {
  const bodies: Record<string, unknown>[] = []
  page.on('request', (request) => request.url().endsWith(end) && bodies.push(request.postDataJSON()))
  return bodies
}

/** Taps a button and returns the body of the request that it sends to a URL ending with `end`. */
export async function sentBy(page: Page, name: string, end: string) {
  const [request] = await Promise.all([
    page.waitForRequest((request) => request.url().endsWith(end)),
    button(page, name).click(),
  ])
  return request.postDataJSON()
}

/** Selects an hour of today in a time picker. */
export async function pickTime(page: Page, label: string, hour: string) {
  await page.getByLabel(label).click()
  const picker = page.locator('.van-picker').filter({ visible: true })
  await picker.getByText(`${hour}时`).dispatchEvent('click')
  await picker.getByText('确认').click()
  await expect(picker).toBeHidden()
}
