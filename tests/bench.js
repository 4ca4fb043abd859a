/*
 * Measures how fast the built app feels on a slow phone, using Vite's preview server and a
 * throttled Chromium with a phone-sized screen, and prints one line per result. The measurements
 * run one after another on a single page: the first leaves the login screen open, the second signs
 * in, and the rest need that session. The long list and the big tree are answered by routes in the
 * browser, so their times leave out the server's work. Limits named in the labels are for the
 * reader, as no code compares against them.
 */
import { gzipSync } from 'node:zlib'
import { chromium } from '@playwright/test'
import { preview } from 'vite'
import { findChromium } from './chromium.js'

const slowdown = 4
const password = process.env.PLATFORM_PASSWORD ?? 'Gwyc@2024'

/**
 * Port 0 lets the system pick a free port, which is why the address is read from the running
 * server.
 */
const server = await preview({ preview: { port: 0 }, logLevel: 'error' })
const address = `http://127.0.0.1:${server.httpServer.address().port}/`
const browser = await chromium.launch({ executablePath: findChromium() })
const context = await browser.newContext({
  viewport: { width: 360, height: 780 },
  isMobile: true,
  hasTouch: true,
})

const print = (what, value) => console.log(`${what.padEnd(58)}${value}`)
const kilobytes = (bytes) => `${(bytes / 1024).toFixed(0)} KB`
const milliseconds = (time) => `${time.toFixed(0)} ms`
/**
 * Sorts a copy. For an even count it takes the upper of the two middle values: of 24 times, the
 * 13th.
 */
const median = (numbers) => numbers.toSorted((a, b) => a - b)[Math.floor(numbers.length / 2)]

/**
 * The throttling belongs to the page's own session, so a page opened any other way would run at
 * full speed.
 */
async function slowPage() {
  const page = await context.newPage()
  const session = await context.newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowdown })
  return page
}

async function measureStart() {
  const page = await slowPage()
  const sizes = { script: 0, stylesheet: 0 }
  const bodies = []
  page.on('response', (response) => {
    const type = response.request().resourceType()
    if (type in sizes) {
      // Compresses the body here, so the size doesn't depend on how the server sent it. Reading is
      // asynchronous, so the promises are collected and awaited before the sums are printed.
      bodies.push(response.body().then((body) => (sizes[type] += gzipSync(body).length)))
    }
  })
  await page.goto(address, { waitUntil: 'commit' })
  // A trial click waits until the button is visible, stable and not covered, but doesn't press it.
  // `performance.now()` then gives the time since the navigation began.
  await page.getByText('立即登录').click({ trial: true })
  const usable = await page.evaluate(() => performance.now())
  await Promise.all(bodies)
  print('Script before the login screen works (at most 120 KB)', kilobytes(sizes.script))
  print('Style sheets before the login screen works', kilobytes(sizes.stylesheet))
  print('Login screen can be used after', milliseconds(usable))
  return page
}

async function measureHome(page) {
  await page.getByPlaceholder('用户名').fill('王芳')
  await page.getByPlaceholder('密码').fill(password)
  const tapped = Date.now()
  await page.getByText('立即登录').click()
  await page.waitForURL(/#\/index/)
  await page.locator('.van-nav-bar').first().waitFor()
  print('From signing in to the usable home', milliseconds(Date.now() - tapped))
}

/** From the tap until the next screen has been painted. */
async function timeTap(page, tap, title) {
  await page.evaluate((title) => {
    // The promise is parked on `window` so that this call returns before the tap. The clock starts
    // at the click event itself, which leaves out the time Playwright needs to deliver it.
    window.shown = new Promise((resolve) => {
      let start
      addEventListener('click', () => (start ??= performance.now()), { capture: true, once: true })
      const look = () => {
        const titles = [...document.querySelectorAll('.van-nav-bar__title')]
        if (start && titles.some((bar) => bar.checkVisibility() && bar.textContent.trim() === title)) {
          // The title is found before its frame is painted, so the time is taken one frame later.
          requestAnimationFrame(() => resolve(performance.now() - start))
        } else requestAnimationFrame(look)
      }
      look()
    })
  }, title)
  await tap()
  return page.evaluate(() => window.shown)
}

async function measureTaps(page) {
  const rows = ['用户设置', '账号管理', '服务承诺', '版权信息']
  const times = []
  await page.evaluate(() => (location.hash = '#/mine'))
  // Three rounds of four rows, each with a tap in and a tap back, give 24 times.
  for (let round = 0; round < 3; round++) {
    for (const title of rows) {
      times.push(await timeTap(page, () => page.getByText(title).first().click(), title))
      times.push(await timeTap(page, () => page.locator('.van-nav-bar__left').click(), '我的'))
    }
  }
  print('From a tap to the next screen, median (at most 100 ms)', milliseconds(median(times)))
}

const printScrolling = (gaps) =>
  print(
    'Scrolling through it, median and longest frame',
    `${milliseconds(median(gaps))}, ${milliseconds(Math.max(...gaps))}`,
  )

/** Scrolls as fast as a thumb can and looks at the time between two frames. */
async function scroll(page) {
  return page.evaluate(async () => {
    const gaps = []
    let last = performance.now()
    for (let frame = 0; frame < 240; frame++) {
      scrollBy(0, 160)
      await new Promise(requestAnimationFrame)
      const now = performance.now()
      gaps.push(now - last)
      last = now
    }
    return gaps
  })
}

async function measureList(page) {
  const data = Array.from({ length: 5000 }, (_, index) => ({
    bizid: `YC${index}`,
    isapproval: '0',
    isapprovalName: '未审批',
    username: '王芳',
    contactsname: '王芳',
    contactsmobile: '13800000000',
    parentOrgName: '省财政厅',
    orgName: '办公室',
    preusetime: '2026-03-18 09:00:00',
    prereturntime: '2026-03-18 12:00:00',
  }))
  // Register this before the hash changes, or the list would load the server's own rows.
  await page.route('**/api/useCarApplyList*', (route) =>
    route.fulfill({ json: { data, recordsTotal: 5000 } }),
  )
  const opened = Date.now()
  await page.evaluate(() => (location.hash = '#/approvalList'))
  await page.getByText('YC0').waitFor()
  print('A list of 5,000 rows is shown after', milliseconds(Date.now() - opened))
  printScrolling(await scroll(page))
}

/** 20,000 nodes: a province of 20 units, each with 20 fleets of 49 vehicles. */
function province() {
  const many = (count, make) => Array.from({ length: count }, (_, index) => make(index))
  const fleet = (unit) => (number) => ({
    orgId: `fleet-${unit}-${number}`,
    orgName: `第${number + 1}车队`,
    orgType: 2,
    carInfoVOList: many(49, (car) => ({
      carId: `${unit}-${number}-${car}`,
      carNo: `赣A${unit}${number}${car}`,
    })),
  })
  const unit = (unit) => ({
    orgId: `unit-${unit}`,
    orgName: `第${unit + 1}单位`,
    orgType: 0,
    childOrgList: many(20, fleet(unit)),
  })
  return [{ orgId: 1, orgName: '全省', orgType: 0, childOrgList: many(20, unit) }]
}

/** From the step until the tree has been painted in another height. */
const timeTree = (page, selector) =>
  page.evaluate(async (selector) => {
    // A missing tree counts as height 0. Opening the screen therefore ends at the first height
    // above 0, and unfolding ends when the height differs from the one before the click.
    const height = () => document.querySelector('[role=tree]')?.offsetHeight ?? 0
    const before = height()
    const start = performance.now()
    if (selector) document.querySelector(selector).click()
    else location.hash = '#/carChoose'
    while (height() === before || !height()) await new Promise(requestAnimationFrame)
    await new Promise(requestAnimationFrame)
    return performance.now() - start
  }, selector)

/** No screen ticks a tree of this size yet, so the picker's tree is given its boxes here. */
const timeTick = (page) =>
  page.evaluate(async () => {
    // Walks Vue's internal nodes depth first, through a component's `subTree` or a node's
    // children, to the first component with a `tree` prop. Children can also be text, hence the
    // array check.
    const find = (vnode) => {
      if (vnode?.component?.props.tree) return vnode.component
      const below = vnode?.component ? [vnode.component.subTree] : vnode?.children
      return Array.isArray(below) ? below.map(find).find(Boolean) : undefined
    }
    // A component's props are reactive inside Vue, so setting this one redraws the tree with
    // checkboxes. The loop below waits for them before timing starts.
    find(document.querySelector('#app')._vnode).props.ticks = true
    const isTicked = () => document.querySelector('[role=checkbox][aria-checked=true]')
    while (!document.querySelector('[role=checkbox]')) await new Promise(requestAnimationFrame)
    const start = performance.now()
    document.querySelector('[role=checkbox]').click()
    while (!isTicked()) await new Promise(requestAnimationFrame)
    await new Promise(requestAnimationFrame)
    return performance.now() - start
  })

async function measureTree(page) {
  await page.route('**/api/getOrgByCondition', (route) => route.fulfill({ json: { data: province() } }))
  print('A tree of 20,000 nodes is shown after', milliseconds(await timeTree(page)))
  await page.getByRole('searchbox').fill('赣')
  // Every plate in `province` starts with the searched character, so the search has to unfold all
  // the fleets.
  print('Everything in it is unfolded after', milliseconds(await timeTree(page, '.search button')))
  print('Its root is ticked, with all below, after', milliseconds(await timeTick(page)))
  printScrolling(await scroll(page))
}

console.log(`Chromium with the processor slowed ${slowdown} times`)
const page = await measureStart()
await measureHome(page)
await measureTaps(page)
await measureList(page)
await measureTree(page)
await browser.close()
await server.close()
// Ends the process even if something still keeps the event loop busy.
process.exit()
