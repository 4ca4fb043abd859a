import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from '@playwright/test'
import { preview } from 'vite'
import { launchOptions } from '../chromium.js'
import { measureEmpty, quiet, signIn, slowDown } from './tools.js'

/** Each other file in this folder measures one subject. `npm run bench -- start` runs only start.js. */
const subjects = readdirSync(new URL('.', import.meta.url))
  .flatMap((file) => /^(.*)\.js$/.exec(file)?.[1] ?? [])
  .filter((name) => !['index', 'tools'].includes(name))
  .filter((name) => process.argv.length < 3 || process.argv.includes(name))

const tables = mkdtempSync(join(tmpdir(), 'bench-'))
process.env.PLATFORM_FILE = join(tables, 'tables.json')
/** Large responses, served over HTTP. Playwright's `route` would slow them down and turn off the cache. */
const replies = new Map()
const answer = (path, body) => replies.set(path, Buffer.from(JSON.stringify(body)))
const largeReplies = {
  name: 'large-replies',
  enforce: 'pre',
  configurePreviewServer({ middlewares }) {
    middlewares.use(({ url }, response, next) => {
      const body = replies.get(url.split('?')[0])
      if (body) response.setHeader('Content-Type', 'application/json').end(body)
      else next()
    })
  },
}
const server = await preview({
  plugins: [largeReplies],
  preview: { port: 0, open: false },
  logLevel: 'error',
})
const browser = await chromium.launch(launchOptions())
const address = server.resolvedUrls.local[0]

/** Opens a page with a slow processor: signed in at the home of `user`, or empty. */
async function phone({ user, isNetworkWeak = false } = {}) {
  const context = await browser.newContext({
    viewport: { width: 360, height: 780 },
    isMobile: true,
    hasTouch: true,
  })
  const page = await context.newPage()
  await slowDown(page, isNetworkWeak)
  if (user) {
    await page.goto(address)
    await signIn(page, user)
  }
  return page
}

console.log('Processor slowed four times; a weak network has 400 ms round trip and 400 kbit/s.')
console.log('A goal is for what a time has beyond that of an empty screen, measured before each subject.')
for (const name of subjects) {
  console.log(`\n${name}`)
  // After an error, the other subjects are still measured.
  try {
    const idle = await phone({ user: '王芳' })
    await quiet(idle)
    await measureEmpty(idle)
    await idle.context().close()
    await (await import(`./${name}.js`)).default({ phone, address, answer })
  } catch (error) {
    console.error(`  ${name} broke off:`, error)
    process.exitCode = 1
  }
  replies.clear()
  await Promise.all(browser.contexts().map((context) => context.close()))
}
await browser.close()
await server.close()
rmSync(tables, { recursive: true })
process.exit()
