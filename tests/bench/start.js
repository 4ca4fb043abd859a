/*
 * Compares the very first start of the app with a restart on the same page, whose browser context
 * keeps its cache.
 */
import { figure, quiet, signIn } from './tools.js'

/** Opens the app. Returns the time until the login works, and the files loaded over the network. */
async function start(page, address) {
  // Leaving the app makes the next `goto` load a new document.
  await page.goto('about:blank')
  await page.goto(address, { waitUntil: 'commit' })
  // The page's clock starts with the navigation, so its reading is the time sought, without
  // Playwright's delays.
  const shown = await page.waitForFunction(() => document.querySelector('form button') && performance.now())
  await quiet(page)
  const files = await page.evaluate(() =>
    ['navigation', 'resource'].flatMap((type) =>
      performance.getEntriesByType(type).map((one) => one.toJSON()),
    ),
  )
  // A file from the cache has a `transferSize` of 0.
  const fetched = files.filter(({ transferSize }) => transferSize)
  const kilobytes = (ending) =>
    fetched.reduce((sum, one) => sum + (one.name.endsWith(ending) ? one.transferSize / 1024 : 0), 0)
  return { time: await shown.jsonValue(), fetched, kilobytes }
}

export default async function ({ phone, address }) {
  const page = await phone({ isNetworkWeak: true })
  const first = await start(page, address)
  figure('First start on a weak network: the login works after', first.time, 'ms', 4000)
  figure('  requests', first.fetched.length, '', 8)
  figure('  script', first.kilobytes('.js'), 'KB', 98)
  figure('  styles', first.kilobytes('.css'), 'KB', 20)
  figure('  from the tap to the home', await signIn(page, '王芳'), 'ms')
  // Files still loading now would otherwise be fetched during the restart and count against its
  // goal of 0.
  await quiet(page)

  const again = await start(page, address)
  figure('Restart: the login works after', again.time, 'ms', 2000)
  figure(
    '  built files asked for',
    again.fetched.filter(({ name }) => name.includes('/assets/')).length,
    '',
    0,
  )
  figure('  from the tap to the home', await signIn(page, '王芳'), 'ms')
}
