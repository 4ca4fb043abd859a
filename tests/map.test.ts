/*
 * Checks the vehicle map: which markers it draws, what it asks of the server and when it stops
 * asking. Markers, clusters and the info window are found by role and visible name, and car and
 * fleetOf replace the server's fleet where exact positions matter. sentTo gives lists that grow as
 * requests are sent; like the routes, they are set up before the action they observe. page.clock
 * moves the app's timers forward, while expect.poll waits in real time for redrawing and loading.
 */
import type { Locator, Page, Request } from '@playwright/test'
import { vehicles } from '../server/areas/fleet/vehicles.ts'
import { sentCars } from '../server/areas/vehicle-use/trips.ts'
import { back, button, enter, expect, expectText, hold, open, sentTo, tab, test } from './fixture'

const counter = (page: Page, name: string) => page.locator('main').getByRole('button', { name })
/**
 * Plates begin with this character and cluster names with a digit, so the two locators do not find
 * each other's markers.
 */
const cars = (page: Page) => page.getByRole('application').getByRole('button', { name: /^赣/ })
const clusters = (page: Page) => page.getByRole('button', { name: /^\d+辆车$/ })
const infoWindow = (page: Page) => page.getByRole('application').getByRole('dialog')

/**
 * Opens the list behind a counter and ticks its first box, which selects the whole list: the
 * caller then expects as many markers as the counter says.
 */
async function showOnly(page: Page, state: string) {
  await counter(page, state).click()
  await page.getByRole('checkbox').first().click()
  await button(page, '确认').click()
}

/**
 * The type of longitude is left open so that a test can pass a number, text, an empty string or
 * null. The id ends the plate: 1 gives 赣A00001, and 3001 gives 赣A00003001.
 */
const car = (carId: number, longitude: unknown, carStatus = 2) => ({
  carId,
  carNo: `赣A0000${carId}`,
  carStatus,
  longitude,
  latitude: '28.68',
})
/**
 * The answer is the same whatever filter the app sends, so tests with this fleet check filters on
 * the request and not on the markers.
 */
const fleetOf = (page: Page, carInfoVOList: object[]) =>
  page.route('**/api/getOrgByCondition', (route) =>
    route.fulfill({ json: { data: [{ orgId: 1, orgName: '车队', carInfoVOList }] } }),
  )

test('a user can select a moving vehicle, open its details and track it, and return to the same map', async ({
  platform,
}) => {
  const page = await platform.signIn('吴敏')
  const [searches, polls, points] = ['getOrgByCondition', 'getMapCarsInfo', 'getCarTrailNew'].map((end) =>
    sentTo(page, end),
  )
  await tab(page, '定位').click()
  await expect(counter(page, '车辆总数')).toContainText('23')
  await showOnly(page, '行驶在线')
  expect(searches.at(-1)).toEqual({ carNo: '', orgName: '', orgNature: '', carStatus: 1 })
  await expect(cars(page)).toHaveCount(parseInt(await counter(page, '行驶在线').innerText()))

  const plate = (await cars(page).first().getAttribute('aria-label'))!
  await cars(page).first().click()
  // The s flag lets the dots run across line breaks, and the speed must begin with a digit other
  // than 0, as the vehicle is moving.
  await expect(infoWindow(page)).toContainText(/在线.*江西省.*省财政厅.*[1-9]\d*km\/h.*启动.*出车中/s)
  await button(page, '查看订单').click()
  await expect(page.locator('article')).toHaveCount(1)
  await back(page)
  await button(page, '车辆详情').click()
  await expectText(page, '车辆识别代码')
  await expectText(page, plate)
  await back(page)

  await button(page, '车辆追踪').click()
  await expectText(page, `车辆追踪(${plate})`)
  const [first, pollsBefore] = [await page.getByText('江西省').innerText(), polls.length]
  // The real answer is fetched and just the position and speed are replaced, so the other fields
  // stay as the server sent them. The new place must also change the address shown.
  await page.route('**/api/getCarTrailNew', async (route) => {
    const [point] = await (await route.fetch()).json()
    await route.fulfill({ json: [{ ...point, longitude: 116, latitude: 29.68, speed: 77 }] })
  })
  await page.clock.fastForward(10_000)
  await expectText(page, '速度：77 km/h')
  await expect(page.getByText('江西省')).not.toHaveText(first)
  // While the tracking screen is open, the map's own request for the selected vehicle has to
  // pause.
  expect(polls).toHaveLength(pollsBefore)

  await back(page)
  await expect(infoWindow(page)).toContainText(plate)
  await button(page, '关闭').click()
  await expect(infoWindow(page)).toBeHidden()
  // With the info window closed no vehicle is selected, so 20 seconds must pass without a request
  // of either kind.
  const before = [polls.length, points.length]
  await page.clock.fastForward(20_000)
  await tab(page, '我的').click()
  expect([polls.length, points.length]).toEqual(before)
})

test("vehicles close together form a cluster, and only the selected vehicle's position is updated", async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  // Neighbours are 1/500 = 0.002 degrees apart, close enough to be drawn as one cluster of four at
  // first.
  const near = [3001, 3002, 3003, 3004].map((carId, index) => car(carId, 115.87 + index / 500))
  // 3005 has its longitude as text and must still be drawn. The empty, zero and null longitudes
  // are no positions, so those three vehicles must not appear.
  await fleetOf(page, [...near, car(3005, '116.4', 4), car(3006, ''), car(3007, 0), car(3008, null)])
  // This response has GCJ-02 coordinates, unlike the vehicle tree above (WGS-84).
  let LONGITUDE = 116
  // Each answer lies 0.002 degrees further east than the one before, whichever vehicle was asked
  // for.
  await page.route('**/api/getMapCarsInfo', (route) =>
    route.fulfill({ json: { carinfo: { dept: '车队', LONGITUDE: (LONGITUDE += 0.002), LATITUDE: '29' } } }),
  )
  const polls = sentTo(page, 'getMapCarsInfo')
  await page.getByRole('button', { name: '车辆总数' }).click()
  // The map's code is loaded when the map is first opened.
  await expect(clusters(page)).toHaveText(['4'], { timeout: 15_000 })
  await expect(cars(page)).toHaveClass([/offline/])

  await clusters(page).click()
  await expect(cars(page)).toHaveCount(4)
  const [left, right] = [3001, 3003].map((carId) => button(page, `赣A0000${carId}`))
  // A marker has no position while it is redrawn.
  const at = async (marker: Locator) => (await marker.boundingBox())?.x ?? NaN
  const apart = async () => (await at(right)) - (await at(left))
  let before = 0
  // Returns the change since the last measurement and stores the new distance in before. The old
  // value is read first, as operands are evaluated from left to right. A missing marker gives NaN,
  // which does not equal 0, so polling goes on.
  const moves = async () => -before + (before = await apart())
  // Advances the fake clock until the animation of the map has ended.
  async function standStill() {
    await page.clock.runFor(1000)
    await expect.poll(moves, { intervals: [300] }).toBe(0)
  }
  await standStill()
  await button(page, '赣A00003002').click()
  await expect(infoWindow(page)).toContainText('所属单位')
  await button(page, '赣A00003003').click()
  await expect.poll(() => polls).toContainEqual({ carid: 3003 })
  // Emptying the array in place keeps it the one that sentTo fills. What follows must be a single
  // request for 3003, and none for 3002, selected earlier.
  polls.length = 0
  await standStill()
  await page.clock.fastForward(10_000)
  await expect.poll(() => polls).toEqual([{ carid: 3003 }])
  // The markers were 0.004 degrees apart. One more answer adds 0.002, and 0.006 / 0.004 is 1.5.
  // This fits a move by the difference between two answers, not a jump to the answered place. It
  // holds while the zoom stays unchanged, hence the standStill before.
  await expect.poll(async () => (await apart()) / before).toBeCloseTo(1.5, 1)
  await page.getByRole('application').click({ position: { x: 3, y: 450 } })
  await expect(infoWindow(page)).toBeHidden()
})

test('returning to the map keeps the selected vehicles for a minute, and shows all vehicles after that', async ({
  platform,
}) => {
  const page = await platform.signIn('周强')
  // The third vehicle has no position: it can be selected in the list but has no marker.
  await fleetOf(page, [car(1, 115.8), car(2, 115.9), car(3, '')])
  const [searches, counts] = ['getOrgByCondition', 'getMapDetailInfo'].map((end) => sentTo(page, end))
  await tab(page, '定位').click()
  await expect(cars(page)).toHaveCount(2)
  expect(counts).toHaveLength(1)

  await counter(page, '停车在线').click()
  await button(page, '筛选').click()
  await page.getByLabel('车牌号：').fill('赣A')
  await button(page, '重置').click()
  await button(page, '查询').click()
  // The map's own first request is skipped. The two left are the opening of the list and the query
  // after the reset, which clears the typed plate but keeps state 2.
  await expect
    .poll(() => searches.slice(1))
    .toEqual(Array(2).fill({ carNo: '', orgName: '', orgNature: '', carStatus: 2 }))
  await back(page)
  await expect(cars(page)).toHaveCount(2)

  await button(page, '搜索').click()
  for (const plate of ['赣A00002', '赣A00003']) await page.getByText(plate).click()
  await button(page, '确认').click()
  await expect(cars(page)).toHaveText(['赣A00002'])

  // After 5 seconds on another tab the selected vehicle is still the one shown; after 60 more the
  // selection has expired and both markers return.
  for (const [wait, shown] of [
    [5_000, 1],
    [60_000, 2],
  ]) {
    await tab(page, '我的').click()
    await page.clock.fastForward(wait)
    await tab(page, '定位').click()
    await expect(cars(page)).toHaveCount(shown)
  }

  // Selecting just the vehicle without a position leaves nothing to draw, and the user needs a way
  // back to the full map.
  await button(page, '搜索').click()
  await page.getByText('赣A00003').click()
  await button(page, '确认').click()
  await button(page, '显示全部').click()
  await expect(cars(page)).toHaveCount(2)

  await button(page, '搜索').click()
  // The reload takes away what the map screen held in memory, so the selection list has to work
  // from a fresh start.
  await page.reload()
  await page.getByText('赣A00001').click()
  await button(page, '确认').click()
  await expect(cars(page)).toHaveText(['赣A00001'])
})

test('vehicles parked at the same place do not overlap on the map', async ({ platform }) => {
  const page = await platform.signIn('郑军')
  const plates = [9001, 9002, 9003, 9004, 9005].map((carId) => `赣A0000${carId}`)
  // A millionth of a degree is about 10 centimetres, so at street level all five would be drawn on
  // the same spot.
  await fleetOf(
    page,
    plates.map((_, index) => car(9001 + index, 115.87 + index / 1e6)),
  )
  await tab(page, '定位').click()
  await cars(page).first().waitFor()
  // The order of markers in the page is not part of the test, so the names are sorted before they
  // are compared.
  await expect.poll(async () => (await cars(page).allInnerTexts()).sort()).toEqual(plates)
  const places = await cars(page).evaluateAll((markers) =>
    markers.map((marker) => marker.getBoundingClientRect()).map(({ x, y }) => [x, y]),
  )
  // Compares each marker with those after it. The larger of the two offsets counts, since boxes
  // stay clear if they are far enough apart in one direction. For the last marker the list is
  // empty and Math.min gives Infinity, which passes.
  for (const [index, [x, y]] of places.entries()) {
    const others = places
      .slice(index + 1)
      .map((other) => Math.max(Math.abs(other[0] - x), Math.abs(other[1] - y)))
    expect(Math.min(...others)).toBeGreaterThan(43)
  }

  await button(page, plates[1]).click()
  await button(page, '车辆追踪').click()
  await expectText(page, '车辆追踪')
  // Two minutes are longer than the map keeps selected vehicles while another tab is open, yet on
  // return from tracking the info window must still show this one.
  await page.clock.fastForward(120_000)
  await back(page)
  await expect(infoWindow(page)).toContainText(plates[1])
  // The first step back closes the info window and leaves the map itself open.
  await page.goBack()
  await expect(infoWindow(page)).toBeHidden()
  await expect(cars(page)).toHaveCount(5)
})

test('after the phone is rotated, the map shows all vehicles again, and a cluster can still be opened', async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  const [upright, wide] = [page.viewportSize()!, { width: 780, height: 310 }]
  // The vehicles share one longitude and differ in latitude, so they lie in a column: a tall
  // screen has room for four markers, a low one merges them.
  await fleetOf(
    page,
    [27, 26.3, 27.35, 27.7].map((latitude, index) => ({ ...car(index + 1, 116), latitude })),
  )
  await tab(page, '定位').click()
  await expect(cars(page)).toHaveCount(4)
  await page.setViewportSize(wide)
  await expect(clusters(page)).toHaveCount(1)
  await page.setViewportSize(upright)
  await expect(cars(page)).toHaveCount(4)
  await page.setViewportSize(wide)
  await clusters(page).click()
  await expect(cars(page)).toHaveCount(4)
})

test('a leasing company that signs in after another user sees its own vehicles on the map', async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  await tab(page, '定位').click()
  await expect(counter(page, '智能预警')).toBeVisible()
  await expect(clusters(page).first()).toBeVisible()
  // Counting starts after the first user's visit, so the two requests belong to the company. Both
  // sign in on the same page, where data left in memory by the first map could show up.
  const asked = sentTo(page, '4lease')
  await tab(page, '我的').click()
  await page.getByText('退出登录').click()
  await enter(page, '何婷')
  await tab(page, '定位').click()
  await expect(counter(page, '车辆总数')).toContainText('9')
  await expect(counter(page, '智能预警')).toBeHidden()
  await expect(cars(page).or(clusters(page)).first()).toBeVisible()
  expect(asked).toHaveLength(2)
})

test('if the map fails to load, a retry shows the vehicles as soon as the network is back', async ({
  platform,
}) => {
  const page = await platform.signIn('王芳')
  const lost = /\/assets\/ol-|getOrgByCondition/
  await page.route(lost, (route) => route.abort())
  const refused = page.waitForEvent('requestfailed', (request) => request.url().includes('/api/'))
  const missed = page.waitForEvent('requestfailed', (request) => request.url().includes('/assets/ol-'))
  await tab(page, '定位').click()
  // Both the map's code and the vehicles must have failed before the network returns, or one might
  // get through and the retry would have less to load.
  await Promise.all([missed, refused])
  await expectText(page, '加载中...')
  await page.unroute(lost)
  await page.clock.fastForward(3000)
  await expectText(page, '获取数据失败！')
  await button(page, '重试').click()
  await expect(cars(page).or(clusters(page)).first()).toBeVisible()
})

/** Returns the zoom levels of the visible map tiles. */
const streetZooms = (page: Page) =>
  page.locator('.tiles img').evaluateAll((tiles: HTMLImageElement[]) => {
    // naturalWidth is 0 until an image has loaded, and also after a failure, so the zooms count
    // tiles that are really on show. The level is the text after z=, which must therefore end the
    // address.
    const arrived = tiles.filter((tile) => tile.naturalWidth && !tile.hidden)
    return [...new Set(arrived.map(({ src }) => src.split('z=')[1]))]
  })

test('on a slow network, quick zooming loads only the last level and keeps the old tiles until it is loaded', async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  await fleetOf(page, [car(1, 115.8)])
  await tab(page, '定位').click()
  await expect.poll(() => streetZooms(page), { timeout: 15_000 }).toEqual(['16'])
  // awaited holds the requests still open, as a cancelled one is removed by requestfailed. asked
  // keeps each level once, in the order of its first request.
  const awaited = new Set<Request>()
  const asked = new Set<string>()
  page.on('request', (request) => {
    if (!request.url().includes('appmaptile')) return
    awaited.add(request)
    asked.add(request.url().split('z=')[1])
  })
  page.on('requestfailed', (request) => awaited.delete(request))
  const awaitedZooms = () => [...new Set([...awaited].map((request) => request.url().split('z=')[1]))]
  const release = await hold(page, '**/appmaptile*')

  // The next tap waits until the new level alone is pending, which shows that the requests for the
  // level before were cancelled.
  for (const zoom of ['15', '14', '13', '12']) {
    await button(page, '缩小').tap()
    await expect.poll(awaitedZooms).toEqual([zoom])
  }
  // Three clicks in one evaluate leave the app no pause between them. It goes from 12 to 9 and
  // must not ask for 11 or 10, as the list below confirms.
  await button(page, '缩小').evaluate((minus: HTMLElement) => [1, 2, 3].forEach(() => minus.click()))
  await expect.poll(awaitedZooms).toEqual(['9'])
  expect(await streetZooms(page)).toEqual(['16'])
  // Tiles at the edges of the first view (level 16) may still be requested.
  asked.delete('16')
  expect([...asked]).toEqual(['15', '14', '13', '12', '9'])
  release()
  await expect.poll(() => streetZooms(page)).toEqual(['9'])
})

test('if map tiles fail to load, the old tiles stay visible and the new ones are requested again', async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  const zooms = () => streetZooms(page)
  await fleetOf(page, [car(1, 115.8)])
  await tab(page, '定位').click()
  await expect.poll(zooms, { timeout: 15_000 }).toEqual(['16'])
  await page.route('**/appmaptile*', (route) => route.abort())
  await button(page, '缩小').click()
  // The tiles of the new level are in the page but hidden, so the check is for attached and not
  // for visible.
  await expect(page.locator('.tiles img[hidden]').first()).toBeAttached()
  expect(await zooms()).toEqual(['16'])

  await page.unroute('**/appmaptile*')
  await page.clock.fastForward(2000)
  const polls = sentTo(page, 'getMapCarsInfo')
  // The drag starts on the marker itself. It must move the map without selecting the vehicle,
  // which would start requests for its position.
  await cars(page).hover()
  await page.mouse.down()
  await page.mouse.move(200, 400, { steps: 4 })
  await page.mouse.up()
  await expect.poll(zooms).toEqual(['15'])
  expect(polls).toEqual([])

  await page.route('**/appmaptile*', (route) => route.abort())
  await button(page, '缩小').click()
  await expect(page.locator('.tiles img[hidden]').first()).toBeAttached()
  await page.unroute('**/appmaptile*')
  await page.clock.fastForward(6000)
  // The app retries by itself. The timeout leaves time for a second retry.
  await expect.poll(zooms, { timeout: 15_000 }).toEqual(['14'])
})

test('vehicle diagnostics show a value without its unit, and only the unit if the value is missing', async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  const line = (label: string) => page.locator('.van-cell', { hasText: label })
  // every is true for an empty list, so a vehicle that was never sent out counts as back too.
  const isBack = (carId: string) =>
    sentCars(platform)
      .by('carid', carId)
      .every(({ returndate }) => returndate)
  const { carId } = vehicles(platform).rows.find(({ carId, keyId }) => keyId && isBack(carId))!
  await open(page, 'obdCarStatistics', { carId })
  // The end of the pattern allows nothing after the digits, so a unit behind the value would fail.
  await expect(line('累计行驶时间')).toHaveText(/：\d+\.\d\d$/)
  await open(page, 'obdCarData', { carId })
  await expect(line('电瓶电压')).toHaveText(/：1\d(\.\d)?$/)
  await expect(line('瞬时速度')).toContainText('KM/h')
})

test('the picker for a single vehicle returns the plate number and the plate colour', async ({
  platform,
}) => {
  const page = await platform.signIn('何婷')
  await open(page, 'carChooseList', { flag: '2' })
  const plate = await page.getByText(/^赣/).first().innerText()
  // There is no button to confirm, because a tap on a vehicle is already the answer.
  await expect(button(page, '确认')).toBeHidden()
  await page.getByText(plate).click()
  // A key not yet written reads as the text "undefined", which does not fit the pattern, so
  // polling lasts until both values are stored.
  const answer = () =>
    page.evaluate(() => `${sessionStorage['info-CarNo']} ${sessionStorage['info-CarColor']}`)
  await expect.poll(answer).toMatch(new RegExp(`^${plate} .+牌$`))
})
