import { gzipSync } from 'node:zlib'
import { chromium } from '@playwright/test'
import { preview } from 'vite'
import { findChromium } from './chromium.js'

const slowdown = 4
const password = process.env.PLATFORM_PASSWORD ?? 'Gwyc@2024'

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
const median = (numbers) => numbers.toSorted((a, b) => a - b)[Math.floor(numbers.length / 2)]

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
      bodies.push(response.body().then((body) => (sizes[type] += gzipSync(body).length)))
    }
  })
  await page.goto(address, { waitUntil: 'commit' })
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
    window.shown = new Promise((resolve) => {
      let start
      addEventListener('click', () => (start ??= performance.now()), { capture: true, once: true })
      const look = () => {
        const titles = [...document.querySelectorAll('.van-nav-bar__title')]
        if (start && titles.some((bar) => bar.checkVisibility() && bar.textContent.trim() === title)) {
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
  for (let round = 0; round < 3; round++) {
    for (const title of rows) {
      times.push(await timeTap(page, () => page.getByText(title).first().click(), title))
      times.push(await timeTap(page, () => page.locator('.van-nav-bar__left').click(), '我的'))
    }
  }
  print('From a tap to the next screen, median (at most 100 ms)', milliseconds(median(times)))
}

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
  await page.route('**/api/useCarApplyList*', (route) =>
    route.fulfill({ json: { data, recordsTotal: 5000 } }),
  )
  const opened = Date.now()
  await page.evaluate(() => (location.hash = '#/approvalList'))
  await page.getByText('YC0').waitFor()
  print('A list of 5,000 rows is shown after', milliseconds(Date.now() - opened))
  const gaps = await scroll(page)
  print(
    'Scrolling through it, median and longest frame',
    `${milliseconds(median(gaps))}, ${milliseconds(Math.max(...gaps))}`,
  )
}

console.log(`Chromium with the processor slowed ${slowdown} times`)
const page = await measureStart()
await measureHome(page)
await measureTaps(page)
await measureList(page)
await browser.close()
await server.close()
process.exit()
