/*
 * Drives the cost screens in a browser page and checks the result from three sides: the requests
 * that the page sends, the texts it shows and the costs that the server's own functions find. The
 * table `roads` feeds one long test for each kind of cost, which enters, finds, opens and deletes
 * the same cost. Later tests cover single rules of the filters, the vehicle picker and the
 * uploads, and mostly prepare the platform's tables before the page reads them. The last part
 * hands `drills` a list of actions, built partly from the same forms and receipt data. Waits for a
 * request or response start before the action that causes it, since a fast answer would otherwise
 * be missed.
 */
import type { Page, Response } from '@playwright/test'
import { enterCost, findCosts } from '../server/areas/costs/costs.ts'
import { costDocuments, receipts as storedReceipts } from '../server/areas/costs/documents.ts'
import { drivers, formerVehicles, vehicles } from '../server/areas/fleet/vehicles.ts'
import { users } from '../server/core/users.ts'
import { amount, costForms, fillCostForm } from './costForms'
import { drills, openFirst } from './drills'
import {
  back,
  button,
  cards,
  expect,
  expectText,
  hold,
  loseResponse,
  open,
  type Platform,
  renew,
  test,
} from './fixture'
import { attach, chooseVehicle, field, file, fill, type Filling, ownVehicles, takeVehicle } from './forms'

/**
 * The data for one kind of cost in the long test below. The filters and texts must fit the values
 * in `costForms` for the same kind, because the test fills the form from there.
 */
interface Road {
  kind: keyof typeof costForms
  /** Names of the fields in the request body, separated by spaces. */
  sends: string
  /** Filter values. Each of them alone excludes the new cost. */
  misses: Filling
  /** Filter values that together match the new cost. */
  hits: Filling
  /** The first and last day of 2024, in the format of the list's request. */
  year: string
  /**
   * A text that the detail screen must show for the new cost, so it has to follow from the values
   * in `costForms`.
   */
  shows: string
  /** An invalid value, which the form doesn't send, and its error message. */
  fault: [label: string, typed: string, said: string]
}

/**
 * The year is left out, because the test adds it for each list.
 */
const byMonth = { '统计时间：': { choice: '按月统计' }, '月份：': { choice: '2月' } }

/**
 * Some values sit right at a limit. The cost is 321.40, so the maintenance filter `>=` must match
 * it with 321.4 and exclude it with 321.41. The fault 50000.01 is one cent over the allowed 50000,
 * and 0.005 has one decimal place too many. The insurance filter has spaces around ' 赣A ' and
 * after 'PD_77 ', which must not prevent a match. Inspections have no filter values here, so their
 * search only resets the filter.
 */
const roads: Road[] = [
  {
    kind: 'oil',
    sends:
      'carNo departmentName oilCardId carNoColor oilDate oilPrice driverId driverName driverPhone oilRise oilPlace oilType carId departmentId carNoColorstr',
    misses: { '车牌号：': '京', '加充卡号：': 'X', '能源类别：': { choice: '充电' } },
    hits: { '车牌号：': '赣A', '加充卡号：': '9030', '能源类别：': { choice: '95号汽油' } },
    year: 'starttime=2024-01-01&endtime=2024-12-31&',
    shows: '95号汽油',
    fault: ['加充数量(升/度)：', '0.005', '小数点后最多两位'],
  },
  {
    kind: 'etc',
    sends:
      'carNo carId departmentName departmentId etcNo carnoColor carnoColorstr costCreatetime amount billNumber driverName driverPhone unitName entryTime exitTime entryTimeShort exitTimeShort drivingPath',
    misses: { '车牌号：': '京', 'ETC卡号：': 'X' },
    hits: { '车牌号：': '赣A', 'ETC卡号：': '3601' },
    year: 'year=2024&session=&month=&starttime=2024-01-01&endtime=2024-12-31&',
    shows: '南昌北—永修',
    fault: ['行驶路径：', ' ', '请填写行驶路径！'],
  },
  {
    kind: 'parking',
    sends:
      'billNumber carId carNo carNoColor driverName driverPhone orgId orgName parkEndTime parkFee parkPlace parkStartTime',
    misses: {
      '车辆类型：': { choice: '货车' },
      '单位性质：': { choice: '参公事业单位' },
      '驾驶员姓名：': 'X',
    },
    hits: { '单位性质：': { choice: '党政机关' } },
    year: '"parkStartTime":"2024-01-01 00:00:00","parkEndTime":"2024-12-31 23:59:59"',
    shows: '省医院',
    fault: ['票据张数：', '02', '票据张数必须为正整数！'],
  },
  {
    kind: 'insurance',
    sends:
      'insuranceNo insuranceType insuranceCompany insuranceAmount startTime endTime remark unit unitId unitNature carId carNo carNoColor carNoColorStr carType brandName carFrameNo engineId loadNumber registerDate',
    misses: { '车牌号：': '京', '保险单号：': 'X', '保险公司：': '华信', '保险种类：': { choice: '交强险' } },
    hits: {
      '车牌号：': ' 赣A ',
      '保险单号：': 'PD_77 ',
      '保险公司：': '安平',
      '保险种类：': { choice: '商业险' },
    },
    year: '{"startTime":"2024-01-01 00:00:00","endTime":"2024-12-31 23:59:59","unit":"省财政厅"',
    shows: '加保玻璃险',
    fault: ['保险单号：', 'PD-77', '请输入正确单号'],
  },
  {
    kind: 'maintenance',
    sends:
      'carId carNo carNoColor vin carModel departmentId departmentName maintenanceType repairBeginTime repairEndTime repairCompanyName price questionDesc',
    misses: { '车牌号：': '京', '维保单号：': 'X', '维保类型：': { choice: '维修' }, '维保费用>=': '321.41' },
    hits: { '维保单号：': 'FY', '维保类型：': { choice: '保养' }, '维保费用>=': '321.4' },
    year: 'starttime=2024-01-01 00:00:00&endtime=2024-12-31 23:59:59&',
    shows: '红谷汽车维修中心',
    fault: ['维保费用(元)：', '50000.01', '金额不能大于50000'],
  },
  {
    kind: 'inspection',
    sends:
      'carId carNo carNoColor departmentId inspectionPrice inspectionValidityStarttime inspectionValidityEndtime',
    misses: {},
    hits: {},
    year: 'startTime=2024-01-01 00:00:00&endTime=2024-12-31 23:59:59&',
    shows: '2026-03-18 08:',
    fault: ['年检费用(元)：', '0', '请填写正确的费用！'],
  },
  {
    kind: 'other',
    sends:
      'billNumber carId carNo carNoColor areaCode carNoColorStr driverName driverPhone endDate orgId orgName place price reason startDate unitName',
    misses: { '车牌号：': '京' },
    hits: { '车牌号：': '赣A' },
    year: 'startTime=2024/01/01&endTime=2024/12/31&',
    shows: '更换雨刮',
    fault: ['票据张数：', '0', '请输入正确数值'],
  },
]

/** Recognises the responses of lists: only they contain `totalSize`. */
const isListing = async (response: Response) =>
  'totalSize' in Object(await response.json().catch(() => undefined))

/** Runs an action that reloads the list. Returns the request as a string, and the number of costs. */
async function searched(page: Page, action: () => Promise<unknown>) {
  // Takes the first list response from here on, so no earlier loading of a list may still be under
  // way when this is called.
  const answered = page.waitForResponse(isListing)
  await action()
  const response = await answered
  // A request without a body is described by its URL. The plus signs become spaces before
  // decoding, because decodeURIComponent leaves them alone and a real plus is still written as %2B
  // at that point. So `2024-01-01+00%3A00%3A00` becomes `2024-01-01 00:00:00`.
  const asked = response.request().postData() ?? decodeURIComponent(response.url().replace(/\+/g, ' '))
  return { asked, total: (await response.json()).totalSize as number }
}

/**
 * Starts from a reset filter, so values of an earlier search can't influence this one. It returns
 * only when the filter has closed and the list shows a card or its empty state. Without that wait,
 * a check for zero cards right afterwards could pass on a list that isn't drawn yet.
 */
async function search(page: Page, filling: Filling) {
  await button(page, '筛选').click()
  await button(page, '重置').click()
  await fill(page, filling)
  const found = await searched(page, () => button(page, '查询').click())
  await expect(button(page, '查询')).toBeHidden()
  await expect(cards(page).first().or(page.locator('.van-empty'))).toBeVisible()
  return found
}

/**
 * The text must occur in exactly one card, because Playwright refuses to click if a locator
 * matches several elements.
 */
async function remove(page: Page, text: string) {
  await cards(page).filter({ hasText: text }).getByText('删除').click()
  await page.locator('.van-dialog__confirm').click()
}

// The steps depend on each other: the cost entered first is the one that the filters look for, and
// it is deleted before the totals are compared.
for (const { kind, sends, misses, hits, year, shows, fault } of roads) {
  test(`"${kind}" costs are entered, found, shown and deleted`, async ({ platform }) => {
    const page = await platform.signIn('赵磊')
    const [user] = users(platform).by('username', '赵磊')
    // A locator is evaluated anew at each use, so it can be defined before the list is open. It
    // recognises the new cost by its amount alone.
    const own = cards(page).filter({ hasText: amount })

    await fillCostForm(page, platform, kind)
    const [label, typed, said] = fault
    // Remembers the valid value, so that the same form can be sent after the fault. For oil, 41.2
    // is replaced by 0.005 and then restored.
    const right = await field(page, label).inputValue()
    await field(page, label).fill(typed)
    await button(page, '提交').click()
    await expectText(page, said)
    await field(page, label).fill(right)

    // Waits only from here, after the attempt with the invalid value, and takes the first POST
    // request that follows.
    const sent = page.waitForRequest((request) => request.method() === 'POST')
    await button(page, '提交').click()
    // The body can be an object or a list with an object in it. Wrapping and flattening turns both
    // into a list, whose first element is the cost.
    const [body] = [(await sent).postDataJSON()].flat()
    // Both sides are sorted, so the order of the fields doesn't matter, but a missing or
    // additional field fails the test.
    expect(Object.keys(body).sort()).toEqual(sends.split(' ').sort())
    // The comparison is strict: the amount must be sent as the string '321.40', not as the number
    // 321.4.
    expect(Object.values(body)).toContain(amount)
    await expectText(page, kind === 'etc' ? '新增成功' : '添加成功！')

    await own.click()
    await page.waitForURL(/Detail/)
    await expectText(page, shows)
    await back(page)

    // Applies one filter value at a time. Together, a single working filter would hide the cost
    // and conceal that another one has no effect.
    for (const [label, value] of Object.entries(misses)) {
      await search(page, { [label]: value })
      await expect(own).toHaveCount(0)
    }
    await search(page, hits)
    // This also proves that the filter values in `hits` match, because the card has to be in the
    // filtered list to be clicked.
    await remove(page, amount)
    await expectText(page, '删除成功')
    await expect(own).toHaveCount(0)

    await test.step('a cost list opened from the total of a unit or vehicle shows only its costs', async () => {
      // Goes through a screen without cards first, so that the list is opened afresh with the
      // given query and no card of the previous list remains.
      const fromSums = async (query: Record<string, string>) => {
        await open(page, 'aboutus')
        await expect(cards(page)).toHaveCount(0)
        return searched(page, () => open(page, `${kind}CostList`, query))
      }
      const [from, to] = ['2024-01-01', '2024-12-31']
      const unit = { orgId: user.unitId, orgName: '省财政厅' }
      const ofUnit = await fromSums({ ...unit, selectyearvalue: '2024', startDate: from, endDate: to })
      expect(ofUnit.asked).toContain(year)
      // The server counts the costs for the same user, kind and period, so the expected number
      // follows the test data instead of being fixed here.
      expect(ofUnit.total).toBe(findCosts(platform, user, { kind, from, to }).length)

      const { carNo } = ownVehicles(platform)[0]
      // The period covers only nine months, so the list must take over the exact days and not just
      // the year.
      const ofCar = await fromSums({ carNo, beginTime: '2025-04-01', endTime: '2025-12-31' })
      expect(ofCar.total).toBe(
        findCosts(platform, user, { kind, carNo, from: '2025-04-01', to: '2025-12-31' }).length,
      )
    })
  })
}

test('a filter by month sends the first and last day in the date format of each cost list', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  // The formats differ: for February 2024, a leap year, the oil list sends `2024-2-29` and the
  // list of other costs sends `2024/2/29`, both with a month of one digit.
  const months = [
    ['oil', '2024年', 'starttime=2024-2-01&endtime=2024-2-29&'],
    ['other', '2024年', 'startTime=2024/2/01&endTime=2024/2/29&'],
    ['etc', '2023年', 'year=2023&session=&month=02-01,02-29&starttime=2023-02-01&endtime=2023-02-29&'],
  ]
  for (const [kind, choice, sent] of months) {
    await open(page, `${kind}CostList`)
    // The bar must name the new list before the search starts, so that the filter of the previous
    // list isn't used by mistake.
    await expect(page.locator('.screen-bar')).toContainText({ oil: '能耗', other: '其他', etc: 'ETC' }[kind]!)
    expect((await search(page, { ...byMonth, '年份：': { choice } })).asked).toContain(sent)
  }
})

test('choosing a vehicle or unit in the filter starts the search and keeps the other filter values', async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  const { carNo } = ownVehicles(platform)[0]
  await open(page, 'parkingCostList')
  await button(page, '筛选').click()
  await fill(page, {
    '时间：': { choice: '按季度统计' },
    '年份：': { choice: '2023年' },
    '季度：': { choice: '第3季度' },
  })
  // Nothing clicks 查询 here. The choice of the vehicle alone has to cause the request, otherwise
  // the wait for the response times out.
  const { asked } = await searched(page, () => chooseVehicle(page, carNo))
  // The third quarter of 2023 runs from 1 July to 30 September. Other fields of the request are
  // ignored by this comparison.
  expect(JSON.parse(asked)).toMatchObject({
    carNo,
    parkStartTime: '2023-07-01 00:00:00',
    parkEndTime: '2023-09-30 23:59:59',
  })
  await expect(field(page, '季度：')).toHaveValue('第3季度')

  await open(page, 'oilCostList')
  // While the filter is closed, the list has no such field. The field used below therefore belongs
  // to the filter that the next click opens.
  await expect(field(page, '单位名称：')).toHaveCount(0)
  await button(page, '筛选').click()
  await field(page, '单位名称：').click()
  await page.getByRole('treeitem').getByText('省水利厅').click()
  await expect(cards(page).first()).toContainText('省水利厅')
  await expect(button(page, '查询')).toBeHidden()
})

// Each entry blanks one property of the vehicle record and names the message that the form must
// then show.
for (const [kind, lacks, said] of [
  ['etc', { etcNumber: '' }, '该车辆没有ETC卡号'],
  ['insurance', { initalldate: '' }, '该车辆没有初次登记日期'],
] as const) {
  test(`a new "${kind}" cost is not sent if the record of the vehicle lacks required data`, async ({
    platform,
  }) => {
    const page = await platform.signIn('赵磊')
    // Must happen before the form is filled, because the form receives the vehicle's data when the
    // vehicle is chosen.
    vehicles(platform).change(ownVehicles(platform)[0].carId, lacks)
    await fillCostForm(page, platform, kind)
    const sent: string[] = []
    // Listens only after the form is filled, so that requests made while filling it don't count.
    page.on('request', (request) => request.method() === 'POST' && sent.push(request.url()))
    await button(page, '提交').click()
    await expectText(page, said)
    // The message above shows that the click has been handled, so an empty list means that the
    // form was held back and not just slow.
    expect(sent).toEqual([])
  })
}

test('a vehicle that has left the fleet can still be chosen for new costs by searching for its full plate number', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  const [vehicle] = ownVehicles(platform)
  // Copies the record to the former vehicles and then removes it from the fleet, so the plate
  // number can only be found among the former ones.
  formerVehicles(platform).add({ ...vehicle, leftOn: '2026-03-17 10:00:00' })
  vehicles(platform).remove(vehicle.carId)
  for (const kind of ['etc', 'other']) {
    await open(page, `${kind}CostAdd`)
    await chooseVehicle(page, vehicle.carNo)
    await expect(field(page, '车牌颜色：')).not.toBeEmpty()
  }
  // These two forms are checked by the unit name instead of the plate colour, to see that the
  // vehicle's data has arrived.
  for (const kind of ['roadBridge', 'illegal']) {
    await open(page, `${kind}CostAdd`)
    await chooseVehicle(page, vehicle.carNo)
    await expect(field(page, '单位名称：')).toHaveValue('省财政厅')
  }
})

test('after another vehicle is chosen, a cost form keeps no data of the previous one', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  const [first, second] = ownVehicles(platform)
  // The second vehicle has neither a driver nor a fuel card, so a value in these fields after the
  // change could only come from the first one.
  vehicles(platform).change(second.carId, { driverId: '', oilcardno: '' })
  await fillCostForm(page, platform, 'oil')
  await expect(field(page, '驾驶员姓名：')).not.toBeEditable()

  // Opening the picker and going back without a choice must leave the data of the first vehicle in
  // the form.
  await field(page, '车牌号：').click()
  await page.waitForURL(/carTreeSelect/)
  await page.goBack()
  await expect(field(page, '加充卡号：')).toHaveValue(first.oilcardno)

  // Only the first request for the details fails. The second choice of the same vehicle below gets
  // a real answer.
  await page.route('**/getCarDetail*', (route) => route.abort(), { times: 1 })
  await chooseVehicle(page, second.carNo)
  await expectText(page, '未能获取车辆信息，请重试或重新选择车辆')
  for (const label of ['单位名称：', '加充卡号：', '驾驶员姓名：'])
    await expect(field(page, label)).toBeEmpty()

  await chooseVehicle(page, second.carNo)
  await fill(page, { '加充卡号：': '77', '驾驶员姓名：': '临时司机', '驾驶员联系方式：': '13900000000' })
  const sent = page.waitForRequest(/insert/)
  await button(page, '提交').click()
  // The typed driver has no record, so the ID must be empty. The ID of the first vehicle's driver
  // here would assign the cost to the wrong person.
  expect((await sent).postDataJSON()).toMatchObject({ carId: second.carId, driverId: '', oilCardId: '77' })
})

test('choosing a vehicle fills in its driver and phone number, whatever the format of the stored number', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  // All three stand for 13712345678: with hyphens, as a number instead of a string, and with
  // country code and spaces. The cast is needed because the type of the field doesn't allow a
  // number.
  const numbers = ['137-1234-5678', 13712345678 as never, '+86 137 1234 5678']
  const cars = ownVehicles(platform).slice(0, numbers.length)
  await open(page, 'oilCostAdd')
  await fill(page, costForms.oil)
  // The form stays open for all vehicles, so each choice also has to replace the driver that the
  // previous one filled in.
  for (const [index, { carNo, driverId }] of cars.entries()) {
    const { name } = drivers(platform).change(driverId, { phonNum: numbers[index] })
    await chooseVehicle(page, carNo)
    await expect(field(page, '驾驶员姓名：')).toHaveValue(name)
    await expect(field(page, '驾驶员姓名：')).not.toBeEditable()
    await expect(field(page, '驾驶员联系方式：')).toHaveValue('13712345678')
  }
  const sent = page.waitForRequest(/insert/)
  await button(page, '提交').click()
  // The vehicle chosen last is the one in the form when it is sent.
  const { driverId } = cars.at(-1)!
  expect((await sent).postDataJSON()).toMatchObject({ driverId, driverPhone: '13712345678' })
})

test('choosing a vehicle keeps a driver name that the user typed, and adds no phone number of another driver', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  const [first, second] = ownVehicles(platform)
  await open(page, 'oilCostAdd')
  await fill(page, { ...costForms.oil, '驾驶员姓名：': '临时司机' })
  for (const { carNo } of [first, second]) {
    await chooseVehicle(page, carNo)
    // In the first round, this shows that the vehicle's data has arrived. Without it, the check
    // for an empty phone number could pass too early.
    await expect(field(page, '加充卡号：')).not.toBeEmpty()
    await expect(field(page, '驾驶员姓名：')).toHaveValue('临时司机')
    await expect(field(page, '驾驶员联系方式：')).toBeEmpty()
  }
  await fill(page, { '驾驶员联系方式：': '13900000000' })
  const sent = page.waitForRequest(/insert/)
  await button(page, '提交').click()
  // A typed name is sent without a driver ID, although the chosen vehicle may have a driver of its
  // own.
  expect((await sent).postDataJSON()).toMatchObject({ driverId: '', driverName: '临时司机' })
})

test('a cost form keeps the typed values after an expired session and after a reload in the vehicle picker', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  const [{ carId, carNo }, other] = ownVehicles(platform)
  vehicles(platform).change(carId, { driverId: '' })
  await open(page, 'otherCostAdd')
  await fill(page, { ...costForms.other, '驾驶员姓名：': '临时司机' })
  // Answers the first request for the vehicle's details as if the session had expired. Later ones
  // reach the server.
  await page.route('**/getCarDetail*', (route) => route.fulfill({ status: 401 }), { times: 1 })
  await chooseVehicle(page, carNo)
  await renew(page)
  // The vehicle isn't chosen again after the session is renewed, so its data must arrive by
  // itself.
  await expect(field(page, '车牌颜色：')).not.toBeEmpty()

  await field(page, '车牌号：').click()
  await page.waitForURL(/carTreeSelect/)
  // A reload discards everything that the page holds in memory, so the typed values have to
  // survive elsewhere.
  await page.reload()
  // The picker is already open here, so the vehicle is taken directly instead of through the field
  // of the form.
  await takeVehicle(page, other.carNo)
  const sent = page.waitForRequest(/insert/)
  await button(page, '提交').click()
  const kept = { price: amount, driverName: '临时司机' }
  expect((await sent).postDataJSON()).toMatchObject({ carId: other.carId, ...kept })
})

test('a new cost is visible after saving, even if the list was scrolled far down', async ({ platform }) => {
  const page = await platform.signIn('赵磊')
  await open(page, 'oilCostList')
  // Repeats until the page is scrolled beyond 8000 pixels. One turn of the wheel gives at most
  // 5000, so the list has to be scrolled more than once. The page's clock is moved on by hand each
  // time, so that its timers run.
  await expect(async () => {
    await page.mouse.wheel(0, 5000)
    await page.clock.runFor(1000)
    expect(await page.evaluate(() => scrollY)).toBeGreaterThan(8000)
  }).toPass({ intervals: [100] })
  await button(page, '新增').click()
  await fill(page, costForms.oil)
  await chooseVehicle(page, ownVehicles(platform)[0].carNo)
  await button(page, '提交').click()
  // Checks the viewport, because a card far above the scrolled position would also count as
  // visible.
  await expect(cards(page).filter({ hasText: amount })).toBeInViewport()
})

test('saving a new cost clears a filter that would hide it, but going back without saving keeps the filter', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  const [{ carNo }, other] = ownVehicles(platform)
  await open(page, 'oilCostList', { carNo: other.carNo, beginTime: '2025-04-01', endTime: '2025-12-31' })
  await button(page, '新增').click()
  await fill(page, costForms.oil)
  // Going back without saving has to reload the list, and the request must still carry the plate
  // number of the filter.
  const { asked } = await searched(page, () => back(page))
  expect(asked).toContain(`carno=${other.carNo}`)

  await button(page, '新增').click()
  await fill(page, costForms.oil)
  // This is not the vehicle in the filter, so the new cost would stay hidden if the filter
  // remained.
  await chooseVehicle(page, carNo)
  await button(page, '提交').click()
  await expect(cards(page).filter({ hasText: amount })).toBeInViewport()
})

/** Creates a cost of this morning, which is the first one in its list. */
const entered = (kind: Road['kind']) => async (platform: Platform) =>
  enterCost(platform, {
    kind,
    carId: ownVehicles(platform)[0].carId,
    time: '2026-03-18 08:00:00',
    amount,
    costId: 'own',
    createby: users(platform).by('username', '赵磊')[0].userId,
  })

/**
 * One byte more than 5 MB: 5 × 1024 × 1024 is 5,242,880, and the file has 5,242,881.
 */
const large = file('large.png', 'image/png', Buffer.alloc(5 * 1024 * 1024 + 1))

/**
 * The two kinds upload at different moments. Parking uploads a picture as soon as it is chosen,
 * and its button then only saves it with the cost. For other costs, the button itself starts the
 * upload.
 */
const receipts = [
  {
    kind: 'parking',
    send: '立即提交',
    none: '请上传单据！',
    gif: '请上传png、jpg、jpeg格式的图片',
    done: '上传单据成功',
  },
  { kind: 'other', send: '提交附件', none: '请先更新附件', gif: '只可上传图片', done: '图片上传成功！' },
] as const

for (const { kind, send, none, gif, done } of receipts) {
  test(`"${kind}" costs accept a picture of the receipt, but no GIF and no file over 5 MB`, async ({
    platform,
  }) => {
    await entered(kind)(platform)
    const page = await platform.signIn('赵磊')
    const own = cards(page).filter({ hasText: amount })
    await open(page, `${kind}CostList`)
    await own.click()
    await attach(page, file('moving.gif', 'image/gif'))
    await expectText(page, gif)
    await attach(page, large)
    await expectText(page, '文件大小不能超过 5M')
    // Sending now must ask for a picture, which proves that neither of the two refused files was
    // kept.
    await button(page, send).click()
    await expectText(page, none)

    // The extension is in capitals, to test that the check of the format ignores case.
    await attach(page, file('CAMERA.PNG'))
    if (kind === 'parking') await expectText(page, '图片上传成功！')
    // Sending leads back to a reloaded list. The cost is opened again from there, to see the
    // stored picture.
    await searched(page, () => button(page, send).click())
    await expectText(page, done)
    await own.click()
    // A picture that fails to load has a natural width of 0, so this proves that the stored file
    // can really be displayed.
    await expect(page.locator('.van-uploader img')).not.toHaveJSProperty('naturalWidth', 0)
  })
}

test('after a failed upload, the previous picture is not sent again and the user is asked for a new one', async ({
  platform,
}) => {
  const { costId } = await entered('parking')(platform)
  // Gives the cost an earlier picture, which the form could wrongly send in place of the failed
  // one.
  storedReceipts(platform).add({ costId, annexUrl: 'former.png' })
  const page = await platform.signIn('赵磊')
  // Both showing and uploading pictures fail, with status 500 and a JSON body.
  await page.route(/showImage|uploadFile/, (route) => route.fulfill({ json: { result: '1' }, status: 500 }))
  await openFirst('parkingCostList', amount)(page)
  const answered = page.waitForResponse(/uploadFile/)
  await attach(page, file('receipt.png'))
  // The checks below apply to the state after the failure, so the answer has to be there first.
  await answered
  await expect(page.locator('.van-uploader__preview')).toHaveCount(0)
  await button(page, '立即提交').click()
  await expectText(page, '请上传单据！')
})

test('documents can be added to a vehicle inspection and deleted again', async ({ platform }) => {
  const page = await platform.signIn('赵磊')
  await open(page, 'inspectionCostList')
  await button(page, '上传单据').first().click()
  await expectText(page, '暂无数据')
  await button(page, '新增').click()
  // The characters #, & and + have a meaning in URLs, so the title only survives if it is encoded
  // correctly.
  await fill(page, { '文档标题：': '报告 #1&2+' })
  await attach(page, file('scan.pdf', 'application/pdf'))
  await expectText(page, '请上传限定的格式')
  await button(page, '立即提交').click()
  await expectText(page, '请先上传附件')
  // The heading is marked after an attempt to submit without a file, and a valid file must remove
  // the mark.
  const refused = page.locator('h2[data-refused]')
  await expect(refused).toBeVisible()
  await attach(page, file('first.png'))
  await expect(refused).toHaveCount(0)
  await attach(page, file('REPORT.DOCX', 'application/msword'))
  await expectText(page, 'REPORT.DOCX')
  await button(page, '立即提交').click()
  // With a list, this requires exactly one card, so the two accepted files result in one document.
  await expect(cards(page)).toContainText(['报告 #1&2+'])
  await remove(page, '赵磊')
  await expectText(page, '附件删除成功！')
  await expectText(page, '暂无数据')
})

test('an upload that finishes after the user has left the screen shows no success message', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  await openFirst('parkingCostList')(page)
  // Holds the upload back until `release` is called, so that the user can leave while it is still
  // running.
  const release = await hold(page, '**/uploadFile*')
  await page.locator('.van-uploader__upload').waitFor()
  await attach(page, file('receipt.png'))
  await button(page, '立即提交').click()
  await expectText(page, '文件正在上传，请稍候')
  await back(page)
  await expect(cards(page).first()).toBeVisible()
  // Waits from before the release, because the upload may finish immediately afterwards.
  const stored = page.waitForEvent('requestfinished', (request) => request.url().includes('uploadFile'))
  release()
  await stored
  await cards(page).first().click()
  // Counts once, without retrying. An assertion that retries would wait until a wrongly shown
  // message had disappeared, and then pass.
  expect(await page.getByText('图片上传成功！').count()).toBe(0)
})

test('after a lost response to an upload for one cost, an upload for another cost does not ask "submit anyway?"', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  await open(page, 'otherCostList')
  await loseResponse(page, /uploadFile/)
  // The first cost gets the error of the lost response, and the second must succeed at once,
  // without a question in between.
  for (const [index, said] of ['数据接口异常！', '图片上传成功！'].entries()) {
    await cards(page).nth(index).click()
    await attach(page, file('receipt.png'))
    await button(page, '提交附件').click()
    await expectText(page, said)
    if (!index) await back(page)
  }
})

test('if deleting a cost document fails, a network error appears, even if a newer document was added meanwhile', async ({
  platform,
}) => {
  const { costId, time: createTime } = await entered('inspection')(platform)
  const add = (id: string) =>
    costDocuments(platform).add({ id, costId, path: '', annexName: id, createName: '孙丽', createTime })
  add('older')
  const page = await platform.signIn('赵磊')
  await page.route(/deleteFileRecord/, (route) => route.abort())
  await open(page, 'inspectionCostFileList', { infoId: costId })
  await button(page, '删除').click()
  // Added between the click on delete and its confirmation, so the list on the server has changed
  // by the time the deletion fails.
  add('newer')
  await button(page, '确认').click()
  await expectText(page, '网络连接错误')
})

test('a user cannot delete maintenance costs that somebody else has entered', async ({ platform }) => {
  const page = await platform.signIn('吴敏')
  await open(page, 'maintenanceCostList')
  // Waits for the list to load, because an empty screen has no delete buttons either.
  await expect(cards(page).first()).toBeVisible()
  await expect(button(page, '删除')).toHaveCount(0)
})

/**
 * The same person whom `entered` records as the creator. This matters for deleting, as the test
 * above shows for maintenance costs.
 */
const user = '赵磊'

/**
 * For each kind, the path that enters a cost and then the path that deletes it. `as const` keeps
 * the kinds as literal types, which `fillCostForm` and `entered` require.
 */
const writes = [
  ['oil', '/insertOneOilInfo', '/deleteOilInfoByPrimaryKey'],
  ['etc', '/insertOneETCCost', '/deleteETCCostByCarNoAndTime'],
  ['parking', '/parkFee/add', '/parkFee/delete'],
  ['insurance', '/insurance/add', '/insurance/delete/own'],
  ['maintenance', '/insertCarMaintenanceCost', '/deleteMaintenanceCostByMaintenanceId'],
  ['inspection', '/insertOneRecord', '/deleteOneRecord'],
  ['other', '/insertOneTalOthercostInfo', '/deleteTalOthercostInfo'],
] as const

// In each entry, `given` prepares the tables, `ready` brings the page to the point just before the
// decisive tap, `tap` names the button or buttons, and `path` belongs to the request that they
// cause.
drills([
  ...writes.map(([kind, path]) => ({
    name: `entering "${kind}" costs`,
    user,
    ready: (page: Page, platform: Platform) => fillCostForm(page, platform, kind),
    tap: '提交',
    path,
  })),
  ...writes.map(([kind, , path]) => ({
    name: `deleting "${kind}" costs`,
    user,
    given: entered(kind),
    // Narrows the list to one vehicle and one day, the day on which `entered` dates its cost.
    ready: (page: Page, platform: Platform) =>
      open(page, `${kind}CostList`, {
        carNo: ownVehicles(platform)[0].carNo,
        beginTime: '2026-03-18',
        endTime: '2026-03-18',
      }),
    tap: ['删除', '确认'],
    path,
  })),
  ...receipts.map(({ kind, send }) => ({
    name: `uploading a picture for "${kind}" costs`,
    user,
    given: entered(kind),
    // For parking, the upload must be complete before the tap, because the tap is then about
    // `/parkFee/update`. For other costs, the tap itself causes the upload.
    async ready(page: Page) {
      await openFirst(`${kind}CostList`, amount)(page)
      await attach(page, file('receipt.png'))
      if (kind === 'parking') await expectText(page, '图片上传成功！')
    },
    tap: send,
    path: kind === 'parking' ? '/parkFee/update' : '/uploadFile',
  })),
  {
    name: 'uploading a document for an inspection',
    user,
    given: entered('inspection'),
    // 'own' is the ID that `entered` gives to its cost.
    async ready(page) {
      await open(page, 'inspectionCostFileUpload', { infoId: 'own' })
      await fill(page, { '文档标题：': '报告' })
      await attach(page, file('report.png'))
    },
    tap: '立即提交',
    path: '/uploadFile',
  },
  {
    name: 'deleting a document of an inspection',
    user,
    // The cost has to exist first, because the document refers to it by its ID and takes over its
    // time.
    async given(platform) {
      const { costId, time: createTime } = await entered('inspection')(platform)
      costDocuments(platform).add({
        id: 'D',
        costId,
        path: '',
        annexName: '报告',
        createName: user,
        createTime,
      })
    },
    ready: (page) => open(page, 'inspectionCostFileList', { infoId: 'own' }),
    tap: ['删除', '确认'],
    path: '/deleteFileRecord',
  },
])
