/*
 * Drives the browser screens on which a unit asks other units for cars and those units assign
 * them, record their return and get them rated. The helpers carry a page through one stage and,
 * for the stages that send data, stop just before the request that stores it, so the tests can
 * submit and the drills at the end can reuse them as preparation. The stages depend on one
 * another: a car must be dispatched before it can be returned, and returned before it is rated.
 * The platform's records are read directly to find free number plates, while progress is checked
 * on the screens of both sides.
 */
import type { Page } from '@playwright/test'
import { vehicles } from '../server/areas/fleet/vehicles.ts'
import { sentCars } from '../server/areas/vehicle-use/trips.ts'
import { users } from '../server/core/users.ts'
import { drills } from './drills'
import { button, card, cards, expect, expectText, open, type Platform, sentBy, test } from './fixture'
import { field, fill } from './forms'

/**
 * The keys are the stages that `standing` and `openRequest` accept, so a misspelt stage is a type
 * error.
 */
const lists = {
  dispatch: 'pelCrossDeptCarAssignmentList',
  return: 'pelCrossDeptCarReturnList',
  rating: 'pelCrossDeptCarScoreList',
}

/**
 * The destination identifies the new request in the lists. It must stay unique there, because a
 * status check on two matching cards fails in Playwright.
 */
const place = '庐山会议中心'

/** Returns the plates of the user's vehicles that are not on a trip. */
const plates = (platform: Platform, user: string) =>
  vehicles(platform)
    .by('orgId', users(platform).by('username', user)[0].orgId)
    .filter(({ carId }) =>
      sentCars(platform)
        .by('carid', carId)
        .every(({ returndate }) => returndate),
    )
    .map(({ carNo }) => carNo)

/**
 * Leaves the page on the summary that follows the form. The first tap on 提交 only leads there, and
 * the caller's second tap sends the request.
 */
async function fillRequest(page: Page) {
  await open(page, 'pelCrossDeptCarApply')
  await expect(field(page, '申请单位：')).toHaveValue('省机关事务管理局')
  await fill(page, {
    '现场联系人：': '王芳',
    '现场联系人电话：': '13800000002',
    '出车时间：': { hour: '08' },
    '出发地点：': '省行政中心',
    '目的地：': place,
    '申请事由：': '全省会议',
    '车型：': '商务车',
    '数量：': '3',
  })
  await button(page, '选择派车单位').click()
  // The 3 entered in the form must carry over as the number that the units have to cover together.
  await expect(field(page, '所需车辆数：')).toHaveValue('3')
  for (const [row, unit, count] of [
    [0, '省财政厅', '2'],
    [1, '省教育厅', '1'],
  ] as const) {
    // The form already has a row for the first unit, so only the second pass adds one.
    if (row) await button(page, '增加').click()
    await field(page, '派车单位：').nth(row).click()
    // Each row can have a picker of its own in the page, so only the visible one is used.
    const picker = page.locator('.van-picker').filter({ visible: true })
    // The event goes straight to the option, without Playwright's checks that it is in view and
    // not covered.
    await picker.getByText(unit, { exact: true }).dispatchEvent('click')
    await picker.getByText('确认').click()
    // Without this wait, the picker of the first row could still be visible when the second pass
    // looks for its own.
    await expect(picker).toBeHidden()
    await field(page, '数量：').nth(row).fill(count)
  }
  // The counts 2 and 1 add up to the 3 requested cars. The full test expects the same split in
  // `lenders`.
  await expect(field(page, '已选车辆数：')).toHaveValue('3')
  await button(page, '提交').click()
  await expectText(page, '省教育厅')
}

/**
 * Fills in the cars and stops on the details screen, where the caller's tap on 提交 sends them.
 */
async function enterCars(page: Page, platform: Platform, user: string, goal = place) {
  await open(page, lists.dispatch)
  await card(page, goal).getByText('派车', { exact: true }).click()
  await button(page, '填写车辆信息').click()
  // The button on the previous screen has the same text.
  await page.getByRole('heading', { name: '填写车辆信息' }).waitFor()
  // `count` does not wait for elements, so the heading must have appeared first. The form decides
  // how many cars are needed.
  const count = await field(page, '车牌号：').count()
  // A vehicle without trips counts as free too, since `every` holds for an empty list. With fewer
  // free plates than rows, the remaining rows stay blank.
  for (const [row, carNo] of plates(platform, user).slice(0, count).entries()) {
    await field(page, '车牌号：').nth(row).fill(carNo)
    await field(page, '司机：').nth(row).fill(`司机${row}`)
    await field(page, '联系方式：').nth(row).fill('13800000003')
  }
  await button(page, '确认').click()
  await expectText(page, '派车详情')
}

/** Checks the status of the request in one of the lists. */
async function standing(page: Page, view: keyof typeof lists, status: string) {
  // Going to another screen first makes this a new visit to the list, even if the page was already
  // showing it.
  await open(page, 'indexPEL')
  await open(page, lists[view])
  await expect(card(page, place).locator('.mark')).toHaveText(status)
}

/**
 * Opens the details of a request, which is where `showCars` has to start.
 */
async function openRequest(page: Page, view: keyof typeof lists, goal = place) {
  await open(page, lists[view])
  await card(page, goal).getByText(goal).click()
  await expectText(page, '申请信息')
}
async function showCars(page: Page, unit: string) {
  // The first 查看 opens a popup with the units, and the second one, inside the card of the unit,
  // leads to its cars.
  await button(page, '查看').click()
  await page.locator('.van-popup').locator(card(page, unit)).getByText('查看').click()
  await expect(cards(page).first()).toContainText('序号')
}

async function fillReturn(page: Page) {
  // Takes the first car that is still out, so repeated calls work through the cars of a unit one
  // after another.
  await card(page, '未回场').first().getByText('回场信息录入').click()
  await fill(page, { '回场里程数：': '41.5', '停车费用：': '15' })
}
async function giveStars(page: Page) {
  await button(page, '评价').first().click()
  // Four stars must appear as a score of 80, which is 20 points for a star.
  await page.getByRole('radio', { name: '4星' }).click()
  await expectText(page, '评价：80')
}

test('cars requested from two other units are assigned, returned and rated one by one', async ({
  platform,
}) => {
  // Triples the time limit, as the test goes through all stages with three users.
  test.slow()
  const asking = await platform.signIn('郑军')
  await fillRequest(asking)
  await button(asking, '提交').click()
  await expectText(asking, '提交成功！')
  await standing(asking, 'dispatch', '待分派')

  // After the first unit, 2 of 3 cars are assigned, so the request is partly dispatched. The
  // second unit supplies the last car and completes it. Ratings progress in the same way.
  const lenders = [
    { user: '孙丽', unit: '省财政厅', count: 2, dispatched: '部分分派', rated: '部分评价' },
    { user: '钱勇', unit: '省教育厅', count: 1, dispatched: '已分派', rated: '已评价' },
  ]
  for (const { user, unit, count, dispatched } of lenders) {
    const page = await platform.signIn(user)
    // The status comes from the list, as the response for a single request may omit it.
    await page.route(/queryListForDispatchById/, async (route) => {
      const { object, ...reply } = await (await route.fetch()).json()
      const typeList = object.typeList.map((demand: object) => ({ ...demand, remark: null }))
      // An undefined `state` is dropped when the reply is written as JSON, so the page receives no
      // such field.
      await route.fulfill({ json: { ...reply, object: { ...object, typeList, state: undefined } } })
    })
    await enterCars(page, platform, user)
    const { carTypeList } = await sentBy(page, '提交', '/addDispatchCar')
    await expectText(page, '提交成功！')
    // The null put into the reply above has to come back unchanged in the request.
    expect(carTypeList[0]).toHaveProperty('remark', null)
    expect(carTypeList[0].carList).toHaveLength(count)
    // The cars are sent twice, under the vehicle type and under its group, and both lists must
    // agree.
    expect(carTypeList[0].groupList[0].carList).toEqual(carTypeList[0].carList)
    // A lending unit sees its own share as finished, while the requesting unit sees the state of
    // the whole request.
    await standing(page, 'dispatch', '已分派')
    await standing(asking, 'dispatch', dispatched)

    await standing(page, 'return', '未回场')
    await openRequest(page, 'return')
    for (let car = 1; car <= count; car++) {
      await showCars(page, unit)
      // On the second pass the first car is found by its mileage. With three cars, two cards would
      // show 41.5 on the last pass and this check would fail.
      if (car > 1) await expect(card(page, '41.5')).toContainText('已回场')
      await fillReturn(page)
      await button(page, '提交').click()
      await expectText(page, '申请信息')
    }
    await standing(page, 'return', '已回场')
  }

  for (const { unit, count, rated } of lenders) {
    // Opened once for each unit, because submitting a rating leads back to these details.
    await openRequest(asking, 'rating')
    for (let car = 1; car <= count; car++) {
      await showCars(asking, unit)
      await giveStars(asking)
      await button(asking, '提交').click()
      await expectText(asking, '申请信息')
    }
    await standing(asking, 'rating', rated)
  }
})

test('if the server leaves out fields, the screens for borrowed cars still open and ask for required data', async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  const list = [{ id: '1', toPlace: '党校', startDate: '2026-03-20T08:00:00' }]
  // One object answers the user, list and detail requests alike, so it mixes the fields of all
  // three.
  const object = { user_id: 7, GROUPNAME: '省财政厅', toPlace: '党校', list, pages: 1 }
  await page.route(/retrieve_userByID|queryListFor(DispatchById|Return)$/, (route) =>
    route.fulfill({ json: { result: 0, object } }),
  )
  await open(page, lists.return)
  await expectText(page, '03-20 08:00')
  await open(page, 'pelCrossDeptCarReturnDetail', { bizId: '1', state: '0' })
  await expectText(page, '所需车辆')
  await open(page, 'pelCrossDeptCarApply')
  await button(page, '提交').click()
  await expectText(page, '请填写发起人电话！')

  const car = { id: 1, carNo: '赣A12345', driver: '钱进', phone: null }
  const typeList = [{ id: 1, carType: '商务车', groupList: [{ id: 1, carNum: 1, carList: [car] }] }]
  // The route below reads this variable at each request, so assigning null later changes the reply
  // without a new route.
  let known: object | null = { ...object, typeList }
  // Playwright tries the newest route first, so this one takes over the detail requests from the
  // route above.
  await page.route(/queryListForDispatchById$/, (route) =>
    route.fulfill({ json: { result: 0, message: '操作成功', object: known } }),
  )
  await open(page, 'pelCrossDeptCarAssignmentOperation', { bizId: '1' })
  // The car has a plate and a driver but a null phone, which must count as incomplete.
  await button(page, '提交').click()
  await expectText(page, '请填写完整的车辆信息!')
  known = null
  await open(page, 'pelCrossDeptCarAssignmentOperation', { bizId: '2' })
  await expectText(page, '数据获取失败！')
})

test('if a borrowed car breaks down, its unit can send another one, or the requesting unit can end the request', async ({
  platform,
}) => {
  test.slow()
  const goal = '昌北国际机场'
  const [asking, lender] = [await platform.signIn('郑军'), await platform.signIn('孙丽')]
  await enterCars(lender, platform, '孙丽', goal)
  await button(lender, '提交').click()
  await expectText(lender, '提交成功！')

  await openRequest(lender, 'return', goal)
  await showCars(lender, '省财政厅')
  await card(lender, '未回场').first().getByText('回场信息录入').click()
  // The car that broke down is returned with a mileage of 0 and no parking fee, and this must be
  // accepted.
  await fill(lender, { '回场里程数：': '0' })
  await button(lender, '提交').click()
  await expectText(lender, '申请信息')
  await showCars(lender, '省财政厅')
  await expect(card(lender, '已回场')).toHaveCount(1)
  await open(lender, lists.dispatch)
  await card(lender, goal).getByText('派车', { exact: true }).click()
  await expectText(lender, '无法派车请致电')
  await button(lender, '填写车辆信息').click()
  await expect(field(lender, '车牌号：')).toHaveCount(3)
  // The blank last row is the place for the replacement car.
  await expect(field(lender, '车牌号：').last()).toHaveValue('')

  await open(asking, lists.dispatch)
  await card(asking, goal).getByText(goal).click()
  await button(asking, '查看').click()
  // The returned car counts as outstanding again, which is why the request can be ended below.
  await expectText(asking, '待派1辆')
  await button(asking, '关闭').click()
  await open(asking, lists.dispatch)
  await card(asking, goal).getByText('终止').click()
  await expectText(asking, '确认终止吗？')
  await button(asking, '确认').click()
  await expect(card(asking, goal).locator('.mark')).toHaveText('已终止')
})

// In each drill, `ready` brings the page to the point where the buttons in `tap` send the request
// to `path`.
drills([
  {
    name: 'requesting cars from other units',
    user: '郑军',
    ready: fillRequest,
    tap: '提交',
    path: '/addApplyInfo',
  },
  {
    name: 'ending a request for cars of other units',
    user: '郑军',
    // Nothing has to be filled in, but ending asks for confirmation, so two buttons are tapped.
    ready: (page) => open(page, lists.dispatch),
    tap: ['终止', '确认'],
    path: '/finishApply',
  },
  {
    name: 'assigning cars to another unit',
    user: '孙丽',
    ready: (page, platform) => enterCars(page, platform, '孙丽', '昌北国际机场'),
    tap: '提交',
    path: '/addDispatchCar',
  },
  {
    name: 'entering the return of a car lent to another unit',
    user: '钱勇',
    async ready(page) {
      // This request already has a car to return, so the drill does not depend on the tests above.
      // The rating drill likewise uses a finished trip.
      await openRequest(page, 'return', '九江市政府办公室')
      await showCars(page, '省教育厅')
      await fillReturn(page)
    },
    tap: '提交',
    path: '/addReturnInfo',
  },
  {
    name: 'rating a car of another unit',
    user: '郑军',
    async ready(page) {
      await openRequest(page, 'rating', '省委党校')
      await showCars(page, '省教育厅')
      await giveStars(page)
    },
    tap: '提交',
    path: '/addEvaluationInfo',
  },
])
