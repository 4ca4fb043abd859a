/*
 * Checks the cost of loading the app: the number and gzipped size of the login's files, the
 * screens requested ahead, the recovery after aborted downloads, and the replies of the web
 * server. The last test does not use the platform of the fixture; it starts a preview server and a
 * development server of its own and closes each after its last reply.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { relative } from 'node:path'
import { gzipSync } from 'node:zlib'
import { createServer, preview } from 'vite'
import { enter, expect, expectText, test } from './fixture'

test('the login needs few and small files', async ({ platform, page }) => {
  const files: string[] = []
  // Must be attached before `goto`, or the first requests go uncounted. Addresses such as data:
  // are left out.
  page.on(
    'request',
    (request) => request.url().startsWith('http') && files.push(new URL(request.url()).pathname),
  )
  await page.goto(platform.address, { waitUntil: 'networkidle' })
  await expectText(page, '立即登录')
  // Sizes are read from the build on disk, so `DIST` must name the folder whose files the platform
  // serves.
  const kilobytes = (ending: string) =>
    files
      .filter((file) => file.startsWith('/assets/') && file.endsWith(ending))
      .reduce(
        (sum, file) => sum + gzipSync(readFileSync(`${process.env.DIST ?? 'dist'}${file}`)).length / 1024,
        0,
      )
  expect(files.length, files.join()).toBeLessThanOrEqual(8)
  expect(kilobytes('.js')).toBeLessThan(98)
  expect(kilobytes('.css')).toBeLessThan(20)
})

for (const user of ['孙丽', '周强']) {
  test(`the screens that ${user} needs are loaded in advance after the login`, async ({ platform }) => {
    const page = await platform.phone()
    await Promise.all([page.waitForRequest('**/dispatch-screens-*'), enter(page, user)])
  })
}

test('after a network error, the next tap loads the missing scripts and styles again', async ({
  platform,
}) => {
  const page = await platform.phone()
  // Set after the page was opened, so only assets requested later fail.
  await page.route('**/assets/*', (route) => route.abort())
  await page.getByText('忘记密码').click()
  await expectText(page, '网络连接错误')
  await page.unrouteAll()
  await enter(page, '王芳')
  await expect(page.locator('.notices button').first()).toHaveCSS('display', 'flex')
})

test('the web server lets browsers cache built files permanently, and serves no files outside the client', async ({
  request,
}, info) => {
  process.env.PLATFORM_FILE = info.outputPath('tables.json')
  const built = await preview({ logLevel: 'silent', preview: { port: 0, open: false } })
  const fromBuild = (path: string) => request.get(built.resolvedUrls!.local[0] + path)
  const start = await fromBuild('')
  const script = await fromBuild(/assets\/.*?\.js/.exec(await start.text())![0])
  const missing = await fromBuild('assets/gone.js')
  await built.close()
  // The start page must not be kept, as a kept one would go on naming the scripts of an older
  // build.
  const isKept = [start, script, missing].map((reply) => /immutable/.test(reply.headers()['cache-control']))
  expect([...isKept, missing.status()]).toEqual([false, true, false, 404])
  expect(script.headers().vary ?? '').not.toContain('Origin')

  const server = await createServer({ logLevel: 'silent', server: { port: 0 } })
  const address = (await server.listen()).resolvedUrls!.local[0]
  const secret = info.outputPath('secret.json')
  writeFileSync(secret, '{}')
  // The first path proves that the server answers at all, which gives the three refusals a
  // meaning.
  const paths = ['src/main.ts', relative('.', secret), `@fs${secret}?raw`, 'server/index.ts']
  const replies = await Promise.all(paths.map((path) => request.get(address + path)))
  await server.close()
  expect(replies.map((reply) => reply.ok())).toEqual([true, false, false, false])
})
