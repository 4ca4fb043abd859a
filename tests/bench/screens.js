import { figure, median, quiet, spread, timeTap } from './tools.js'

/** This user has all functions, so new screens are measured automatically. */
const user = '吴敏'

async function allFunctions(phone) {
  const page = await phone({ user, isNetworkWeak: true })
  await page.getByRole('tab', { name: '全部' }).tap()
  await page.getByRole('button', { name: '用车申请', exact: true }).waitFor()
  return page
}

/**
 * Measures the first opening of a screen, and the median of three more, since a single one can take twice as long by
 * chance. `inside` runs while the screen is open for the first time.
 */
async function openAgain(page, door, { first, again }, inside) {
  const goBack = () => timeTap(page, page.locator('.screen-bar .back:visible'))
  const opened = await timeTap(page, door, true)
  // The tap has opened a popup instead of a screen. Close it.
  if (!opened)
    return page
      .locator('.van-overlay:visible')
      .first()
      .tap({ position: { x: 5, y: 5 }, timeout: 300 })
      .catch(() => {})
  await quiet(page, 600)
  await inside?.()
  await goBack()
  const times = []
  while (times.length < 3) {
    // Responses for the screen before would delay the next one.
    await quiet(page, 600)
    times.push((await timeTap(page, door)).time)
    await goBack()
  }
  if (!first.has(opened.name)) first.set(opened.name, opened.time)
  again.set(opened.name, median(times))
}

export default async function ({ phone }) {
  // Taps while the app still preloads files after the login: first those for trips, last those for costs.
  for (const [name, what] of Object.entries({ 车辆回场: 'a list of trips', 能耗费用: 'a list of costs' })) {
    const hurried = await allFunctions(phone)
    const { time } = await timeTap(hurried, hurried.getByRole('button', { name, exact: true }))
    figure(`Weak network, very first run: ${what} tapped at once`, time, 'ms', 1000)
    await hurried.context().close()
  }

  const page = await allFunctions(phone)
  await quiet(page)
  const [lists, forms, details] = [0, 1, 2].map(() => ({ first: new Map(), again: new Map() }))
  const card = page.locator('article').first()
  const openRecord = async () => (await card.isVisible()) && openAgain(page, card, details)
  for (const tile of await page.locator('section.card button:enabled').all()) {
    await openAgain(page, tile, /申请$/.test(await tile.innerText()) ? forms : lists, openRecord)
  }
  for (const [kind, { first, again }] of Object.entries({ Lists: lists, Forms: forms, Details: details })) {
    spread(`${kind}: first opening`, first, 1000)
    spread(`${kind}: again`, again, 100)
  }
}
