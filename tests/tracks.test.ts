/*
 * Checks the map, the player, the speed chart and the trip lists that show where vehicles drove.
 * Expected cars and times come from the server's tables, found by `twoCars` for a finished trip
 * and by `openOfMovingCar` for a vehicle under way. `sentTo` collects the requests to one path,
 * which shows both what was asked and that nothing was asked twice. Where the order of replies
 * matters, the test holds the requests itself and answers them one by one.
 */
import type { Page, Route } from '@playwright/test'
import { vehicles } from '../server/areas/fleet/vehicles.ts'
import { isLease, sentCars, sentCarsOf, trips } from '../server/areas/vehicle-use/trips.ts'
import { back, button, cards, expect, expectText, open, type Platform, sentTo, test } from './fixture'

const map = (page: Page) => page.getByRole('application')
const infoWindow = (page: Page) => map(page).getByRole('dialog')
const stops = (page: Page) => map(page).getByRole('button', { name: /^停车/ })
const player = (page: Page) => page.locator('main footer')
const position = async (page: Page) => Number(await page.getByRole('slider').getAttribute('aria-valuenow'))

/** Returns the two cars of a finished trip of 省财政厅. */
function twoCars(platform: Platform) {
  // Takes the last row that fits: both cars must have returned and belong to vehicles with a
  // `keyId`. If no trip fits, the destructuring throws.
  const { bizid } = trips(platform).rows.findLast((trip) => {
    const cars = sentCarsOf(platform, trip.bizid)
    const tracked = cars.filter((car) => car.returndate && vehicles(platform).find(car.carid)?.keyId)
    return trip.parentOrgName === '省财政厅' && !isLease(trip) && cars.length === 2 && tracked.length === 2
  })!
  return sentCarsOf(platform, bizid)
}

/** Opens a moving vehicle on the map tab, and then the screen behind the button `way`. */
async function openOfMovingCar(platform: Platform, way: string) {
  const page = await platform.signIn('吴敏')
  await page.getByRole('tab', { name: '定位' }).tap()
  const car = map(page).locator('button.moving').first()
  await page.getByRole('button', { name: '行驶在线' }).tap()
  await page.getByRole('checkbox').first().tap()
  await button(page, '确认').tap()
  // Once no parked vehicles and clusters are left, the filter has taken effect and a moving marker
  // stands on its own.
  await expect(map(page).locator('.parked, .cluster')).toHaveCount(0)
  const plate = (await car.getAttribute('aria-label'))!
  // Finds the marker by its plate, because another one may be the first by now.
  await map(page).locator(`button[aria-label="${plate}"]`).dispatchEvent('click')
  await button(page, way).tap()
  return { page, plate, carid: vehicles(platform).rows.find(({ carNo }) => carNo === plate)!.carId }
}

/** Selects a day of the current month in a time picker. */
async function pickDay(page: Page, label: string, day: number) {
  await page.getByLabel(label).tap()
  const picker = page.locator('.van-picker').filter({ visible: true })
  // Compares part of the text, so day 1 would also find 11日, 21日 and 31日; use a day whose number
  // occurs once. The event is dispatched, as the option may be out of view in the wheel.
  await picker.getByText(`${day}日`).dispatchEvent('click')
  await picker.getByText('确认').tap()
  return picker
}

test('a user can open the track of one car of a trip, play it, move along it and return to the trip', async ({
  platform,
}) => {
  const [first, second] = twoCars(platform)
  const page = await platform.signIn('吴敏')
  const asked = sentTo(page, 'getCarTrailInfo')
  await open(page, 'orderList', { bizid: first.bizid })
  await cards(page).tap()
  await expectText(page, second.driverName)
  await page.evaluate(() => scrollTo(0, 150))
  await button(page, '轨迹').tap()
  await expectText(page, `${first.carno},${second.carno}`)

  await button(page, '订单轨迹').tap()
  await expect(cards(page)).toHaveCount(2)
  await button(page, first.bizid).first().tap()
  await expectText(page, '订单查询')
  await back(page)
  await cards(page).filter({ hasText: second.carno }).getByText('总起始时').tap()
  await expect(player(page)).toContainText(`${second.carno} ${second.totalmileage!.toFixed(1)}km`)
  // Only the tapped car is requested, from its departure to its return, although the trip has two.
  expect(asked).toEqual([
    { carid: second.carid, startDateStr: second.startusetime, endDateStr: second.returndate },
  ])
  expect(await page.evaluate(() => sessionStorage['info-pathData'])).toBeUndefined()
  await expect(map(page).locator('.marker.car')).toHaveCount(0)

  await stops(page).first().dispatchEvent('click')
  await expect(infoWindow(page)).toContainText(/停车时长：\d+小时\d+分钟.*江西省/s)
  await button(page, '播放').tap()
  await expect(infoWindow(page)).toContainText(`车牌号：${second.carno}`)
  await button(page, '暂停').tap()
  await button(page, '关闭').tap()
  await button(page, second.carno).tap()
  await expect(infoWindow(page)).toContainText('距离起点里程')

  // Playwright's touchscreen can only tap, so the drag is sent as raw touch events through the
  // DevTools protocol, which needs Chromium.
  const finger = await page.context().newCDPSession(page)
  const { x, y } = (await page.getByRole('slider').boundingBox())!
  const touch = (type: 'touchStart' | 'touchMove', right: number) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x: x + right, y: y + 22 }] })
  await touch('touchStart', 22)
  await touch('touchMove', 170)
  await expect(page.locator('output')).toHaveText(/^\d\d+$/)
  await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await expect(page.locator('output')).toBeHidden()
  // Kept to prove that the map returns in the same state, without a second request for the track.
  const [dragged, shown] = [await position(page), await infoWindow(page).textContent()]

  await button(page, '订单轨迹').tap()
  await expectText(page, '没有更多了')
  await back(page)
  await expect(infoWindow(page)).toHaveText(shown!)
  expect([await position(page), asked.length]).toEqual([dragged, 1])

  // Leaves the screen while the track is playing; after the return the slider must have moved on.
  await button(page, '播放').tap()
  await button(page, '订单轨迹').tap()
  await expectText(page, '没有更多了')
  await back(page)
  await expect.poll(() => position(page)).not.toBe(dragged)
  await button(page, '暂停').tap()

  for (let step = 0; step < 5; step++) await button(page, '加速').tap()
  await button(page, '播放').tap()
  await expect(infoWindow(page)).toContainText(`里程：${second.totalmileage!.toFixed(1)}km`, {
    timeout: 20_000,
  })
  await expect(button(page, '播放')).toBeVisible()

  // The wait has to start before going back, as the trip may be requested again at once.
  const order = page.waitForRequest('**/api/**')
  await back(page)
  await order
  await expectText(page, second.driverName)
  await expect.poll(() => page.evaluate(() => scrollY)).toBe(150)
})

test('the track of a vehicle can be shown for up to seven days, or for a trip that has not ended', async ({
  platform,
}) => {
  const { page, plate, carid } = await openOfMovingCar(platform, '历史轨迹')
  const asked = sentTo(page, 'getCarParking')
  await expectText(page, `车辆轨迹(${plate})`)
  // The 19th lies after the end, the 18th, so the picker refuses it and stays open.
  const picker = await pickDay(page, '开始时间', 19)
  await expectText(page, '开始时间不能大于结束时间！')
  await picker.getByText('取消').tap()
  await expect(picker).toBeHidden()
  // The picker accepts the 11th, but the search does not: from there to the 18th at 23:59 it is
  // almost eight days. From the 12th it is almost seven.
  await expect(await pickDay(page, '开始时间', 11)).toBeHidden()
  await button(page, '历史轨迹').tap()
  await expectText(page, '查询间隔时间不能超过7天！')
  await expect(await pickDay(page, '开始时间', 12)).toBeHidden()
  await button(page, '历史轨迹').tap()
  await expect(player(page)).toContainText(plate)

  await button(page, '订单轨迹').tap()
  await expectText(page, `订单轨迹(${plate})`)
  await cards(page).filter({ hasText: '未回场' }).getByText('总起始时').tap()
  const { startusetime } = sentCars(platform)
    .by('carid', carid)
    .find(({ returndate }) => !returndate)!
  // A trip under way has no return time, so its track ends at the current time, shortly after
  // nine.
  await expect
    .poll(() => asked)
    .toMatchObject([
      { carid, startDateStr: '2026-03-12 00:00', endDateStr: '2026-03-18 23:59' },
      { startDateStr: startusetime, endDateStr: expect.stringMatching(/^2026-03-18 09:0\d:\d\d$/) },
    ])
  await expect(page.getByLabel('开始时间')).toHaveValue(startusetime!.slice(0, 16))
  await expect(page.getByLabel('结束时间')).toHaveValue(/^2026-03-18 09:0/)
  await expect(player(page)).toContainText(startusetime!)
})

test('the map keeps the track of the last successful search if other responses arrive late or fail', async ({
  platform,
}) => {
  const page = await platform.signIn('吴敏')
  const [trails, parkings]: Route[][] = [[], []]
  // Requests are only stored here and wait until the test answers them. `void` drops the number
  // that `push` returns.
  await page.route('**/api/getCarTrailInfo', (route) => void trails.push(route))
  await page.route('**/api/getCarParking', (route) => void parkings.push(route))
  const ask = async (tap = '历史轨迹') => {
    // Each search sends both requests, so the new pair has the index `before` in both arrays.
    // Waiting for both keeps the arrays in step for the next call.
    const before = trails.length
    await button(page, tap).tap()
    await expect.poll(() => [trails.length, parkings.length]).toEqual([before + 1, before + 1])
    const [trail, parking] = [trails[before], parkings[before]]
    const points = (carno: string) =>
      [115.8, '115.9', ''].map((longitude) => ({ longitude, latitude: 28.6, carno }))
    const stop = (parkingLastTime: number) => ({ i_longitude: 115.85, i_latitude: '28.6', parkingLastTime })
    return {
      trail,
      parking,
      drove: (carno: string) => trail.fulfill({ json: points(carno) }),
      stood: (minutes: number) => parking.fulfill({ json: [stop(minutes)] }),
    }
  }
  await open(page, 'carHistory', { carId: '1' })

  const [older, newer] = [await ask(), await ask()]
  await expectText(page, '加载中...')
  // The later search is answered first. The replies to the earlier one must then be ignored, so
  // the 75 minutes remain as 1小时15分钟 and its 5 minutes do not show.
  await newer.stood(75)
  await newer.drove('<b>新</b>')
  await older.drove('旧')
  await older.stood(5)
  await expect(stops(page)).toHaveText([/1小时15分钟/])

  // Fails once in the network and once with a successful status but an error code in the body. The
  // stop of 6 minutes did arrive, yet must not be mixed with the old track.
  for (const fail of [
    (route: Route) => route.abort(),
    (route: Route) => route.fulfill({ json: { code: 1 } }),
  ]) {
    const failing = await ask()
    await failing.stood(6)
    await fail(failing.trail)
    await expectText(page, '获取数据失败！')
    await expect(player(page)).toContainText('<b>新</b>')
    await expect(stops(page)).toHaveText([/1小时15分钟/])
  }

  const again = await ask('重试')
  await again.drove('再')
  // The track itself is new, so the old stops must go even though no others could be loaded.
  await again.parking.fulfill({ status: 500 })
  await expectText(page, '停车记录获取失败！')
  await expect(stops(page)).toHaveCount(0)

  // An empty track is a valid answer and clears the map, unlike a failure. The request for stops
  // stays unanswered.
  await (await ask('重试')).trail.fulfill({ json: [] })
  await expectText(page, '未查询到轨迹信息！')
  await expect(map(page).locator('.marker')).toHaveCount(0)
})

test('the speed chart appears without a search, and a failed search leaves it unchanged', async ({
  platform,
}) => {
  const { page, plate, carid } = await openOfMovingCar(platform, '车速分析')
  const line = page.getByRole('img', { name: '车速分析图' }).locator('path[stroke^="rgb"][fill=none]')
  // A curve command in the path shows that the chart has been drawn. `sentTo` starts after it, so
  // this first request is not in `asked`.
  await expect(line).toHaveAttribute('d', /C/)
  const asked = sentTo(page, 'getCarSpeedAndTime')
  const search = async (speed: string) => {
    await page.getByLabel('速度>=').fill(speed)
    await button(page, '查询').tap()
  }
  await button(page, '筛选').tap()
  await expect(page.getByLabel('车牌号')).toHaveValue(plate)
  await expect(await pickDay(page, '开始时间', 11)).toBeHidden()
  await search('5')
  await expectText(page, '查询间隔时间不能超过7天！')
  await button(page, '重置').tap()
  await search('30.5')
  await expectText(page, '30km/h')

  const drawn = await line.getAttribute('d')
  await page.route('**/api/getCarSpeedAndTime', (route) => route.abort())
  await button(page, '筛选').tap()
  await search('')
  await expectText(page, '获取数据失败！')
  await expectText(page, '30km/h')
  await expect(line).toHaveAttribute('d', drawn!)
  const today = { carid, startDateStr: '2026-03-18 00:00', endDateStr: '2026-03-18 23:59' }
  // The refused search from the 11th sent nothing, 30.5 went out as 30, and the empty field as
  // null. The aborted request is listed too.
  expect(asked).toEqual([30, null].map((speed) => ({ ...today, speed })))
})

test('trip lists show different messages for no trips and for a failed request', async ({ platform }) => {
  const [{ carid, carno, startusetime = '', returndate = '' }] = twoCars(platform)
  const page = await platform.signIn('吴敏')
  await open(page, 'orderPathList', {
    carId: carid,
    startDate: '2011-01-01 00:00',
    endDate: '2011-01-02 00:00',
  })
  await expectText(page, '无订单数据！')
  await back(page)
  // A trip that does not exist makes the list report a failure, whereas the period without trips
  // above is a normal empty answer.
  await open(page, 'orderPathList', { bizid: 'none' })
  await expectText(page, '加载失败，请下拉刷新')
  await back(page)

  await open(page, 'tripPathList', { carid, carNo: carno, starttime: startusetime, endtime: returndate })
  await cards(page)
    .filter({ hasText: /起点江西省.*终点江西省.*分钟/ })
    .first()
    .tap()
  // Waits until the list is left, since the storage is read only once.
  await expect(cards(page)).toHaveCount(0)
  const [start] = JSON.parse(await page.evaluate(() => sessionStorage['info-pathData']))
  expect(start).toMatchObject({ carno, time: startusetime })
})
