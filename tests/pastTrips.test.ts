/*
 * Checks how trips are entered after they took place, with own and with leased cars, and how cars
 * driven without an order are listed. The tests act in the browser, then compare the requests sent
 * and the server's tables with what was typed. `entered` finds the stored trips, and its exact
 * counts rely on a platform that starts without any.
 */
import { drivers } from '../server/areas/fleet/vehicles.ts'
import { sentCarsOf, trips } from '../server/areas/vehicle-use/trips.ts'
import { drills } from './drills'
import { back, button, cards, expect, expectText, hold, open, type Platform, test } from './fixture'
import { chooseVehicle, field, fill, findDriver } from './forms'
import { chooseCar, fillPastTrip, idleCars } from './pastTripForm'

const entered = (platform: Platform) => trips(platform).by('ispatchorder', '1')

test('if saving the cars of a past trip fails, a retry does not create a second trip', async ({
  platform,
}) => {
  const page = await platform.signIn('孙丽')
  await fillPastTrip(page, platform, 'repairList')
  const calls: string[] = []
  // The capture group becomes the list entry: a URL with patchSend adds 'Send'. For other URLs
  // `exec` returns null, and the fallback adds nothing.
  page.on('request', (request) => calls.push(...(/patch(Apply|Send)/.exec(request.url())?.slice(1) ?? [])))
  // The first two attempts to save the cars get null as their reply; the third reaches the server.
  await page.route('**/api/patchSend?*', (route) => route.fulfill({ json: null }), { times: 2 })

  await button(page, '提交').click()
  await expectText(page, '补单失败')
  await button(page, '提交').click()
  // The second tap repeats only the failed step, because the trip itself is already stored.
  await expect.poll(() => calls).toEqual(['Apply', 'Send', 'Send'])
  // A changed form must send the trip again, so 'Apply' appears a second time below, yet the table
  // still holds one trip, now with the new destination.
  await fill(page, { '到达地址：': '省图书馆' })
  await button(page, '提交').click()
  await expectText(page, '补单成功')

  expect(calls).toEqual(['Apply', 'Send', 'Send', 'Apply', 'Send'])
  expect(entered(platform)).toMatchObject([
    { isapproval: '6', carUseModel: '1', orgName: '办公室', usereason: '机要通信', toplace: '省图书馆' },
  ])
  const [{ bizid }] = entered(platform)
  expect(sentCarsOf(platform, bizid)).toMatchObject([{ totalmileage: 36.5 }])

  await expect(page).not.toHaveURL(/repairList/)
  await open(page, 'scoreDetail', { id: bizid })
  await button(page, '确认').click()
  await expectText(page, '评价成功！')
})

test('a past trip can have up to five cars with different drivers, and incomplete data are not sent', async ({
  platform,
}) => {
  const page = await platform.signIn('孙丽')
  await open(page, 'repairList')
  await button(page, '提交').click()
  await expectText(page, '请选择使用部门')
  await fill(page, { '出发时间：': { hour: '11' } })
  await expectText(page, '出发时间不能大于当前时间！')
  await expect(field(page, '出发时间：')).toBeEmpty()
  await back(page)

  await fillPastTrip(page, platform, 'repairList')
  const [first, second] = idleCars(platform, 'repairList')
  await button(page, '新增').click()
  await expect(field(page, '车牌号：').nth(1)).toBeInViewport()
  // The form has two rows here. Three of these four taps bring it to five, and the fourth is
  // refused. Deleting three rows then leaves two.
  for (let more = 0; more < 4; more++) await button(page, '新增').click()
  await expectText(page, '最多添加5辆车！')
  for (let less = 0; less < 3; less++) await button(page, '删除').last().click()
  await chooseCar(page, second.carNo)

  await field(page, '驾驶员：').last().click()
  const taken = drivers(platform).get(first.driverId).name
  await cards(page).filter({ hasText: taken }).click()
  await expectText(page, '这个司机已经被选啦！')
  // The second car's own driver is left out too, so the value checked below can only come from
  // this choice.
  const other = cards(page)
    .filter({ hasNotText: taken })
    .filter({ hasNotText: drivers(platform).get(second.driverId).name })
    .first()
  const name = await other.locator('dd').first().innerText()
  await other.click()
  await expect(field(page, '驾驶员：').last()).toHaveValue(name)
  await expect(field(page, '驾驶员：').last()).toBeInViewport()
  await expect(field(page, '驾驶员：').first()).toHaveValue(taken)

  // `fillPastTrip` entered the times while there was one row, so the added row still lacks its
  // return time.
  await button(page, '提交').click()
  await expectText(page, '回场时间不能为空！')
  await button(page, '删除').first().click()
  // The locator must match a single field here, so this also proves that the first row is gone.
  await expect(field(page, '车牌号：')).toHaveValue(second.carNo)
  await button(page, '删除').click()
  await button(page, '提交').click()
  await expectText(page, '车辆信息不能为空！')
  expect(entered(platform)).toEqual([])
})

test('the data of a chosen car fill the right row of the form, even after a reload or a late response', async ({
  platform,
}) => {
  const page = await platform.signIn('孙丽')
  const [first, second] = idleCars(platform, 'repairList')
  await open(page, 'repairList')
  await button(page, '新增').click()
  await field(page, '服务里程(km)：').last().fill('7')
  await field(page, '车牌号：').last().click()
  await page.waitForURL(/carChoose/)
  // The reload happens while the car list is open, so the added row and its typed 7 must outlive
  // the page's memory.
  await page.reload()
  const release = await hold(page, '**/api/getCarDetail*')
  await page.getByRole('treeitem').filter({ hasText: second.carNo }).click()
  await expect(field(page, '车牌号：').last()).toHaveValue(second.carNo)
  // The second car's data are still held back while the first car goes into row 0 and that row is
  // deleted. The late data must then reach the row that has moved from index 1 to index 0.
  await chooseVehicle(page, first.carNo, 0)
  await button(page, '删除').first().click()
  await release()
  await expect(field(page, '驾驶员：')).toHaveValue(drivers(platform).get(second.driverId).name)
  await expect(field(page, '服务里程(km)：')).toHaveValue('7')
})

test('the fees of a past lease appear on its bill and in the lease report', async ({ platform }) => {
  const page = await platform.signIn('孙丽')
  // Reads the report's total. The test compares the totals before and after, so fees that were
  // already in the report do not matter.
  const charged = async () => {
    await open(page, 'leaseAnalysisReport')
    const text = await page.getByText(/总费用.+元/).innerText()
    await back(page)
    return Number(/总费用(.+)元/.exec(text)![1])
  }
  const before = await charged()
  await fillPastTrip(page, platform, 'rentrepairList')
  const [car, { driverId }] = idleCars(platform, 'rentrepairList')
  await field(page, '驾驶员：').click()
  await findDriver(page, drivers(platform).get(driverId).name)
  // '.5' is refused and becomes 0, so the total is 300 + 0.1 + 0.2 = 300.3. Floating-point
  // remainders, as in 0.1 + 0.2, must not show.
  await fill(page, { '租车费用：': '300', '过路过桥费用：': '0.1', '停车费用：': '0.2', '住宿费用：': '.5' })
  await field(page, '住宿费用：').blur()
  await expectText(page, '请输入数字！')
  await expect(field(page, '住宿费用：')).toHaveValue('0')
  await expect(field(page, '总计租车费：')).toHaveValue('300.3')
  // The fee counts even though its field still has the focus.
  await field(page, '餐补费用：').fill('40')
  // The wait starts before the tap, or the request could pass unnoticed. The expected sum is 300.3
  // + 40 = 340.3.
  const sent = page.waitForRequest(/patchSend/)
  await button(page, '提交').click()
  expect((await sent).postDataJSON()).toMatchObject([{ oilcharge: 340.3, othercharge: '300' }])
  await expectText(page, '补单成功')
  await expect(page).not.toHaveURL(/repairList/)
  // With 0 digits, `toBeCloseTo` accepts a difference below 0.5, so a report in rounded amounts
  // also passes.
  expect((await charged()) - before).toBeCloseTo(340.3, 0)

  const [{ bizid }] = entered(platform)
  expect(sentCarsOf(platform, bizid)).toMatchObject([{ carid: car.carId, driverId }])
  await open(page, 'rentDetail', { id: sentCarsOf(platform, bizid)[0].carSendId })
  await expectText(page, '340.3')
  const company = await platform.signIn('何婷')
  await open(company, 'queryList')
  await expect(cards(company).first()).toContainText(bizid)
})

test("vehicles driven without a trip order are listed, and a row opens the vehicle's previous trip", async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  await open(page, 'nosupplumentCar')
  await expect(cards(page)).toHaveCount(3)
  await expectText(page, '没有更多了')
  const plate = await cards(page).first().locator('dd').first().innerText()
  await cards(page).first().click()
  await page.waitForURL(/scoreDetail\?id=YC\d+$/)
  await expectText(page, plate)
})

// Both routes run the same drill; the route's name serves as part of the title and as the argument
// of `fillPastTrip`.
drills(
  Object.entries({ repairList: '用车查询', rentrepairList: '租赁订单查询' }).map(([name, asks]) => ({
    name: `entering a past trip in ${name}`,
    user: '孙丽',
    ready: (page, platform) => fillPastTrip(page, platform, name),
    tap: '提交',
    path: '/patchApply',
    asks,
  })),
)
