/*
 * Draws fences on the map with simulated touches, saves them through the form and compares them
 * with the server's data. The map hands a shape to the form in `history.state.records`, where the
 * tests read it too. From the list, a fence returns to the map or the form, or gets its vehicles.
 * Gestures use fixed pixel positions, so they depend on the screen size and on the map's initial
 * view.
 */
import type { Page } from '@playwright/test'
import { fences } from '../server/areas/fences/fences.ts'
import { drills } from './drills'
import {
  back,
  button,
  card,
  cards,
  expect,
  expectText,
  hold,
  open,
  type Platform,
  renew,
  test,
} from './fixture'

type Pixel = [x: number, y: number]

/** Moves one or more fingers across the screen. */
async function pull(page: Page, ...fingers: [from: Pixel, to: Pixel][]) {
  // Playwright's touchscreen can only tap, so drags go through the DevTools protocol, which works
  // in Chromium only.
  const touch = await page.context().newCDPSession(page)
  // A drag from x = 180 to 260 touches 180, 200, 220, 240 and 260. Share 0 starts the touch and
  // the others move it, so the last move ends exactly at the target.
  for (const share of [0, 0.25, 0.5, 0.75, 1]) {
    const touchPoints = fingers.map(([from, to], id) => {
      // The index serves as the finger's id and stays the same in all events, so that each finger
      // is followed separately.
      const [x, y] = from.map((start, axis) => start + (to[axis] - start) * share)
      return { id, x, y }
    })
    await touch.send('Input.dispatchTouchEvent', { type: share ? 'touchMove' : 'touchStart', touchPoints })
  }
  // The protocol requires an empty list of points when a touch ends.
  await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}
const drag = (page: Page, from: Pixel, to: Pixel) => pull(page, [from, to])

/** The centre of the map, in pixels. */
const middle: Pixel = [180, 414]
const onCard = (page: Page, name: string, action: string) =>
  card(page, name).getByRole('button', { name: action }).tap()
/**
 * Returns undefined if no fence has the name, which the test of deletion relies on.
 */
const stored = (platform: Platform, name: string) => fences(platform).by('eName', name)[0]
const plates = (page: Page) => page.getByRole('treeitem').filter({ hasText: /^赣/ })

/**
 * Returns the picker without checking that it has closed, because a refused choice leaves it open.
 * `pick` is for choices that must be accepted.
 */
async function choose(page: Page, label: string, ...texts: string[]) {
  await page.getByLabel(label).tap()
  const picker = page.locator('.van-picker').filter({ visible: true })
  // If several columns contain the same text, `first` takes the earliest: choosing 18 as a start
  // time gives 18:00.
  for (const text of texts) await picker.getByText(text, { exact: true }).first().dispatchEvent('click')
  await picker.getByText('确认').tap()
  return picker
}
const pick = async (page: Page, label: string, text: string) =>
  expect(await choose(page, label, text)).toBeHidden()

async function fill(page: Page, name: string) {
  await page.getByLabel('围栏名称：').fill(name)
  await pick(page, '预警类型：', '驶出报警')
}

/**
 * Leaving the form shows that the request is done, so callers can read the stored fence at once.
 */
async function submit(page: Page, done: string) {
  await button(page, '提交').tap()
  await expectText(page, `${done}提交成功`)
  await expect(page).not.toHaveURL(/edit/)
}

async function drawCircle(page: Page) {
  await open(page, 'carFenceIndex')
  await button(page, '圆形').tap()
  // Draws a radius of 80 pixels, from the centre to x = 260.
  await drag(page, middle, [260, 414])
  await expectText(page, '新增电子围栏')
}

async function openVehicles(page: Page, fence: string) {
  await onCard(page, fence, '车辆选择')
  await expectText(page, '已选')
  // `count` doesn't wait, so the text 已选 has to appear first. The locator is evaluated anew in
  // each round, which also finds branches that an earlier tap has revealed.
  for (const closed = button(page, '展开'); await closed.count();) await closed.first().tap()
}

async function search(page: Page, text: string) {
  await page.getByPlaceholder('请输入车牌号').fill(text)
  await button(page, '搜索').tap()
}

test('a circular fence can be drawn, saved, bound to vehicles, changed and deleted', async ({ platform }) => {
  const page = await platform.signIn('吴敏')
  await drawCircle(page)
  await back(page)
  await expectText(page, '去提交')
  await button(page, '编辑').tap()
  // Takes the circle by its edge and reduces the radius from 80 to 60 pixels. `drawn` is read
  // after this but before the shift, so it has the final radius and the old position.
  await drag(page, [260, 414], [240, 414])
  await expectText(page, '新增电子围栏')
  const drawn = await page.evaluate(() => history.state.records)
  await back(page)
  await button(page, '拖拽').tap()
  await drag(page, middle, [220, 414])
  await expectText(page, '新增电子围栏')
  // The browser keeps `history.state` during a reload, so the form must still have the shape.
  await page.reload()
  await fill(page, '省政府周边')
  await submit(page, '新增电子围栏')
  const saved = stored(platform, '省政府周边')
  expect(saved).toMatchObject({ areatype: 3, radius: drawn.radius, eAlarmtype: '2', eOn: 1, timeOn: 1 })
  // The radius is 60 pixels and the shift 40 pixels, at zoom level 12.
  expect(saved.radius! / 1000).toBeCloseTo(2.01, 1)
  // At zoom level 12 the world is 256 × 4096 pixels wide, so 40 pixels are 40 × 360 / 1048576, or
  // about 0.0137 degrees of longitude.
  expect(saved.outline[0][0] - drawn.pointList[0].lng).toBeCloseTo(0.0137, 3)

  await button(page, '电子围栏列表').tap()
  await expect(cards(page).first()).toContainText(/省政府周边.*驶出报警.*开启.*圆形.*00:00-23:59/)
  await openVehicles(page, '省政府周边')
  // `allInnerTexts` doesn't wait for rows, so the twentieth has to be there first.
  await plates(page).nth(19).waitFor()
  const all = (await plates(page).allInnerTexts()).slice(0, 20)
  for (const plate of all.slice(0, 19)) await plates(page).filter({ hasText: plate }).tap()
  // The last vehicle is chosen from a search result. The total of 20 shows that the 19 hidden by
  // the search still count.
  await search(page, all[19])
  await expect(plates(page)).toHaveCount(1)
  await plates(page).tap()
  await expectText(page, '已选 20 辆')
  await button(page, '确认').tap()
  await expectText(page, '关联车辆成功')
  await back(page)

  await onCard(page, '省政府周边', '地图显示')
  await expect(page.getByRole('status').filter({ hasText: '省政府周边' })).toBeVisible()
  expect(await page.evaluate(() => localStorage.fenceInfo)).toBeUndefined()
  await button(page, '拖拽').tap()
  // Moves the fence up by 54 pixels, so its latitude must rise while its id, radius and vehicles
  // stay.
  await drag(page, middle, [180, 360])
  await expect(page.getByLabel('预警类型：')).toHaveValue('驶出报警')
  await submit(page, '修改电子围栏')
  await expect(button(page, '编辑')).toBeDisabled()
  const changed = stored(platform, '省政府周边')
  expect(changed).toMatchObject({ eId: saved.eId, radius: saved.radius, carIds: { length: 20 } })
  expect(changed.outline[0][1]).toBeGreaterThan(saved.outline[0][1])

  await button(page, '电子围栏列表').tap()
  // The fence is shown on the map before it is deleted from the list. Back on the map, it must no
  // longer be editable.
  await onCard(page, '省政府周边', '地图显示')
  await button(page, '电子围栏列表').tap()
  await onCard(page, '省政府周边', '删除')
  await button(page, '确认').tap()
  await expectText(page, '删除成功')
  expect(stored(platform, '省政府周边')).toBeUndefined()
  await back(page)
  await expect(button(page, '编辑')).toBeDisabled()
})

test('the user can draw and edit a polygon or a rectangle, but a gesture with two fingers draws nothing', async ({
  platform,
}) => {
  const page = await platform.signIn('孙丽')
  // Reads what the map handed to the form, then goes back so that the next gesture can continue
  // with the same shape.
  const handed = async () => {
    await expectText(page, '新增电子围栏')
    const { shapeType, pointList } = await page.evaluate(() => history.state.records)
    await back(page)
    return [shapeType, pointList.length]
  }
  await open(page, 'carFenceIndex')
  await button(page, '多边形').tap()
  for (const x of [120, 300]) await page.touchscreen.tap(x, 300)
  for (const x of [200, 300]) await page.touchscreen.tap(x, 500)
  // Removes the fourth corner. The next tap, close to the first corner at 120, 300, closes the
  // polygon instead of adding a point, so three remain.
  await button(page, '撤销').tap()
  await page.touchscreen.tap(125, 305)
  expect(await handed()).toEqual(['Polygon', 3])
  await button(page, '编辑').tap()
  // Starts near the middle of the upper side, between x = 120 and 300, which adds a fourth corner.
  await drag(page, [215, 310], [215, 240])
  expect(await handed()).toEqual(['Polygon', 4])

  await button(page, '长方形').tap()
  // Two fingers move apart while the rectangle tool is chosen. This must not leave a shape, so the
  // edit button stays disabled.
  await pull(
    page,
    [middle, [130, 350]],
    [
      [220, 460],
      [270, 520],
    ],
  )
  await expect(button(page, '编辑')).toBeDisabled()
  await drag(page, [120, 300], [280, 480])
  expect(await handed()).toEqual(['Rectangle', 4])
  await button(page, '编辑').tap()
  await drag(page, [280, 480], [300, 520])
  expect(await handed()).toEqual(['Rectangle', 4])
  await button(page, '清除').tap()
  await page.touchscreen.tap(...middle)
  await expect(button(page, '编辑')).toBeDisabled()
})

test('editing a fence from the list changes its administrative area or its hours, but not its drawn outline', async ({
  platform,
}) => {
  const page = await platform.signIn('吴敏')
  await page.route('**/getDicByType?dicType=32', (route) => route.abort())
  await open(page, 'carFenceList')
  await expect(card(page, '省界')).toContainText('行政区域')
  await expect(card(page, '省界')).not.toContainText('地图显示')
  await onCard(page, '省界', '修改')
  await expect(page.getByLabel('省：')).toHaveValue('江西省')
  await pick(page, '市：', '九江市')
  await pick(page, '区：', '浔阳区')
  // Changing the city must clear the district, because 浔阳区 was chosen for 九江市.
  await pick(page, '市：', '南昌市')
  await expect(page.getByLabel('区：')).toHaveValue('')
  await submit(page, '修改行政区域围栏')
  expect(stored(platform, '省界')).toMatchObject({ areatype: 4, province: 360000, city: 360100, area: '' })

  const before = stored(platform, '南昌中心城区')
  await onCard(page, '南昌中心城区', '修改')
  // The start time 19:00 is after the end of this fence's hours, so the picker stays open. 18:00
  // is accepted in the same picker.
  const picker = await choose(page, '监控开始时间：', '19')
  await expectText(page, '开始时间不能大于结束时间！')
  await picker.getByText('18', { exact: true }).first().dispatchEvent('click')
  await picker.getByText('确认').tap()
  await page.getByRole('switch', { name: '启用监控时间：' }).tap()
  await submit(page, '修改电子围栏')
  // Apart from the two changed fields, the whole record must be equal, including the outline and
  // the vehicles.
  expect(stored(platform, '南昌中心城区')).toEqual({ ...before, eStartime: '18:00', timeOn: 0 })

  // Without a fence to edit, the form must not stay open.
  await open(page, 'editElectronic')
  await expect(page).not.toHaveURL(/editElectronic/)
})

test('if the vehicles bound to a fence fail to load, tapping the confirm button does not remove them', async ({
  platform,
}) => {
  const page = await platform.signIn('吴敏')
  // Only the first request fails. The tap on 确认 then reads the vehicles again instead of saving an
  // empty selection.
  await page.route('**/api/getCarFence/*', (route) => route.abort(), { times: 1 })
  await open(page, 'carFenceSelect', { fenceId: stored(platform, '南昌中心城区').eId })
  await expectText(page, '未能读取已关联的车辆')
  await button(page, '确认').tap()
  await expectText(page, '已选 8 辆')

  // Now each attempt fails, so the app has to ask before it replaces the vehicles. Cancelling must
  // keep all 8.
  await page.route('**/api/getCarFence/*', (route) => route.fulfill({ json: { code: '500', msg: '无权限' } }))
  await page.reload()
  await button(page, '确认').tap()
  await expectText(page, '未能读取已关联的车辆，提交后只保留本页勾选的车辆。是否提交？')
  await button(page, '取消').tap()
  expect(stored(platform, '南昌中心城区').carIds).toHaveLength(8)
})

test('the vehicles selected for a fence stay selected during a search, and cannot change while being saved', async ({
  platform,
}) => {
  const page = await platform.signIn('吴敏')
  await open(page, 'carFenceList')
  // The limit of two counts both kinds of request together.
  await page.route(/getOrgByCondition|getCarFence/, (route) => route.fulfill({ status: 401 }), { times: 2 })
  await onCard(page, '南昌中心城区', '车辆选择')
  await renew(page)
  await expectText(page, '已选 8 辆')
  await search(page, '赣')
  const bound = plates(page).filter({ has: page.locator('[aria-checked=true]') })
  // Read before the next tap, since `bound` matches only ticked vehicles and changes with it.
  const plate = await bound.last().innerText()
  await bound.first().tap()
  await expectText(page, '已选 7 辆')
  await search(page, plate)
  await expect(plates(page)).toHaveCount(1)
  await expectText(page, '已选 7 辆')
  const release = await hold(page, '**/carSelectFence')
  await button(page, '确认').tap()
  // The response is still held back. This vehicle is ticked, so an accepted tap would reduce the 7
  // to 6; `force` skips Playwright's own check that the row can be tapped.
  await plates(page).first().tap({ force: true })
  release()
  await expectText(page, '关联车辆成功')
  await expectText(page, '已选 7 辆')
})

const filing = { user: '吴敏', tap: '提交', path: '/createElectronicFence' }

drills([
  {
    ...filing,
    name: 'saving a drawn fence',
    // Each run draws a new circle. It passes from the map to the form without a write request.
    async ready(page) {
      await drawCircle(page)
      await fill(page, '演练')
    },
  },
  {
    ...filing,
    name: 'saving a fence for an administrative area',
    async ready(page) {
      await open(page, 'editAreaFence')
      await fill(page, '演练')
      await pick(page, '省：', '江西省')
    },
  },
  {
    name: 'binding vehicles to a fence',
    user: '吴敏',
    // Tapping one vehicle changes the selection, but it isn't saved before 确认.
    async ready(page) {
      await open(page, 'carFenceList')
      await openVehicles(page, '南昌中心城区')
      await plates(page).first().tap()
    },
    tap: '确认',
    path: '/carSelectFence',
  },
  {
    name: 'deleting a fence',
    user: '吴敏',
    // A drill taps the last button with the given name, so the path must contain the id of the
    // last fence in the list.
    ready: (page) => open(page, 'carFenceList'),
    tap: ['删除', '确认'],
    path: '/delElectronicFence/WL0003',
    reads: '/getElectronicFence',
  },
])
