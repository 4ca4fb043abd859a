/*
 * Drives the pages for leased vehicles, from the request and its two approvals to the bill that
 * the using unit disputes or accepts, and checks the outcome in the platform's trips, sent cars
 * and confirmations. Helpers fill the form in two ways, as a new request or as the conversion of
 * an existing trip, and the tests and drills share them. Tests either walk through the pages or
 * start from a stored trip picked by status. Several put two users on the same record or break one
 * request, to see what a stale page does. Listeners and routes are set up before the action that
 * triggers them.
 */
import type { Page } from '@playwright/test'
import { confirmations } from '../server/areas/lease/confirmations.ts'
import { isLease, sentCars, sentCarsOf, trips } from '../server/areas/vehicle-use/trips.ts'
import { settings } from '../server/core/dictionaries.ts'
import { drills } from './drills'
import {
  ask,
  back,
  button,
  cards,
  enter,
  expect,
  expectText,
  loseResponse,
  open,
  pickTime,
  type Platform,
  renew,
  sentBy,
  setOut,
  test,
} from './fixture'
import { attach, fieldAsking, file } from './forms'

/**
 * Matches any card containing the text and takes the first, so a check that it is hidden means
 * that no card with this text is visible.
 */
const card = (page: Page, text: string) => cards(page).filter({ hasText: text }).first()
const press = (page: Page, name: string) => button(page, name).click()

/** Returns the newest trip of 李明 with this status. */
const tripAt = (platform: Platform, isapproval: string, leased = true) =>
  trips(platform).rows.findLast(
    (trip) =>
      trip.isapproval === isapproval &&
      isLease(trip) === leased &&
      trip.username === '李明' &&
      Boolean(trip.usernum),
  )!
/**
 * Takes the first car sent for the newest leased trip with status '6', the status a trip has once
 * its return is entered. A trip without a sent car would make this throw.
 */
const openBill = (platform: Platform) => sentCarsOf(platform, tripAt(platform, '6').bizid)[0].carSendId

/**
 * The hours 10 and 13 give a use time of 3, which the test of the whole process expects in the
 * request. Callers that need another duration change the return time afterwards.
 */
async function fillCommon(page: Page) {
  await fieldAsking(page, '请输入候车地').fill('省财政厅')
  await fieldAsking(page, '请输入目的地').fill('滨江宾馆')
  await fieldAsking(page, '请输入用车人数').fill('6')
  await pickTime(page, '出发时间：', '10')
  await pickTime(page, '预计回场时间：', '13')
}

/**
 * The last row is used if its type is still empty, and a new one is added only if it is filled. On
 * a fresh form this therefore yields one row and not an empty one followed by a filled one.
 */
async function addType(page: Page, type: string) {
  if (await fieldAsking(page, '车辆类型').last().inputValue()) await press(page, '新增')
  await fieldAsking(page, '车辆类型').last().click()
  await page.locator('.van-popup:visible').getByText(type, { exact: true }).click()
  await fieldAsking(page, '车辆台数').last().fill('1')
}

async function chooseCompanyAndReason(page: Page) {
  await fieldAsking(page, '请选择租赁公司').click()
  // Waiting for the card first lets the list of companies load. The last check of this helper
  // likewise waits until the form is back with the chosen reason, so that callers can go on at
  // once.
  await expect(card(page, '安行')).toBeVisible()
  await card(page, '安行').click()
  await fieldAsking(page, '请选择用车事由').click()
  await page.getByText('集体活动').click()
  await expect(fieldAsking(page, '请选择用车事由')).toHaveValue('集体活动')
}

async function fillByTypes(page: Page) {
  await open(page, 'socialborrowApply')
  // The same placeholder can belong to a field that opens a list. Requiring :read-write makes sure
  // that the name can be typed here, without a choice from the contacts.
  await fieldAsking(page, '请选择联系人').and(page.locator(':read-write')).fill('王芳')
  await fieldAsking(page, '请输入手机号').first().fill('13900001111')
  await fillCommon(page)
  await addType(page, '轿车')
  await chooseCompanyAndReason(page)
}

/**
 * Opens the newest ordinary trip with status '4' and turns its assignment into a lease form.
 * Submitting is left to the caller, because the drill for this action makes that tap itself.
 */
async function convert(page: Page, platform: Platform) {
  await open(page, 'assignmentCar', { id: tripAt(platform, '4', false).bizid })
  await press(page, '租赁派车')
  await addType(page, '轿车')
  await chooseCompanyAndReason(page)
}

/** Submits the form and approves the request on both levels. */
async function fileAndApprove(page: Page, platform: Platform) {
  // The wait must start before the tap, or a quick response would be missed. The promise is
  // awaited again at the end, which yields the same response and gives access to the body that was
  // sent.
  const reply = page.waitForResponse('**/createTalOrviCarApplys')
  await press(page, '提交')
  const { bizid } = (await (await reply).json()).data as { bizid: string }
  await expectText(page, '数据提交成功！')
  // The order matters: the second approver finds the request in the list only after the first has
  // agreed, so each approval is confirmed by its message before the next sign-in.
  for (const user of ['张伟', '刘洋']) {
    const approver = await platform.signIn(user)
    await open(approver, 'approvalList')
    await card(approver, bizid).click()
    for (const text of ['集体活动', '安行汽车租赁公司', ',1辆']) await expectText(approver, text)
    await press(approver, '同意')
    await expectText(approver, '操作成功！')
  }
  return { bizid, sent: (await reply).request().postDataJSON() }
}

test('a lease goes from the request to a bill that is disputed, corrected and accepted', async ({
  platform,
}) => {
  test.slow()
  const unit = await platform.signIn('王芳')
  await fillByTypes(unit)
  const { bizid, sent } = await fileAndApprove(unit, platform)
  // The reason travels as the code '3', while trip rows hold its text. The duration 3 is derived
  // from the hours 10 to 13, and the number of people arrives as a number although it was typed as
  // text.
  expect(sent).toMatchObject({
    carUseModel: 3,
    carmodel: '1,1',
    usereason: '3',
    useTime: 3,
    usernum: 6,
    username: '王芳',
  })

  const company = await platform.signIn('何婷')
  await company.getByText('待办事项').click()
  await company
    .getByRole('button', { name: /租赁用车分派/ })
    .filter({ hasText: '3' })
    .click()
  await card(company, bizid).click()
  await expect(company.getByText('轿车,1辆').first()).toBeVisible()
  await fieldAsking(company, '请选择司机').click()
  await card(company, '空闲中').click()
  // Only the driver was chosen. The vehicle must have been filled in along with the driver, as no
  // step here selects it.
  await expect(fieldAsking(company, '请选择车辆')).not.toHaveValue('')
  await press(company, '确认分派')
  await expectText(company, '分派成功')

  setOut(platform)
  await open(company, 'rentbackList')
  await card(company, bizid).click()
  await pickTime(company, '结束时间：', '07')
  // The return time triggers the measurement. Its answer is awaited before a mileage is typed, so
  // that a late response cannot replace the typed value.
  const measured = company.waitForResponse('**/GetMileage')
  await pickTime(company, '回场时间：', '08')
  await measured
  await company.getByLabel('服务里程(KM)：').fill('60')
  // A label is matched by any part of its text, so this is the same field as before and 42
  // replaces 60. The shorter label must still match exactly one field, or Playwright reports an
  // error.
  await company.getByLabel('服务里程').fill('42')
  await company.getByLabel('过路(桥)费').fill('20.1')
  await company.getByLabel('停车费').fill('10.2')
  await press(company, '确认回场')
  await expectText(company, '数据提交成功！')

  const { carSendId, carno } = sentCarsOf(platform, bizid)[0]
  const link = await platform.phone()
  await open(link, `enterid/${carSendId}`)
  await enter(link, '王芳')
  const total = link.locator('dt:has-text("总计") + dd')
  // The toll and the parking fee add up to 20.1 + 10.2 = 30.3, so the total ends in .3 as long as
  // the other costs are whole amounts. After the correction it is 20.1 + 5.4 = 25.5, and the total
  // must end in .5.
  await expect(total).toHaveText(/^\d+\.3$/)
  await link.getByText('不同意').click()
  await fieldAsking(link, '不同意原因').fill('停车费与票据不符')
  const reread = link.waitForResponse('**/getConfirmOrderBySendId*')
  await press(link, '立即提交')
  await expectText(link, '提交成功！')
  // The page reads the bill again after the dispute. Letting that finish before the reload ensures
  // that what follows comes from a fresh load and not from the request still under way.
  await reread
  await link.reload()
  await expectText(link, '待租赁公司更正')
  await expect(link.getByRole('radio', { name: '不同意' })).not.toBeChecked()

  await company.reload()
  await expect(card(company, bizid)).toContainText('账单待更正')
  await card(company, bizid).click()
  await expectText(company, '停车费与票据不符')
  // The return form must come back with the earlier costs. Only the parking fee is retyped below,
  // so an emptied toll would be missing from the corrected total.
  await expect(company.getByLabel('过路(桥)费')).toHaveValue('20.1')
  await company.getByLabel('停车费').fill('5.4')
  await press(company, '确认回场')
  await expectText(company, '数据提交成功！')
  await expect(card(company, bizid)).toBeHidden()

  await link.reload()
  await expect(total).toHaveText(/\.5$/)
  const billed = await total.innerText()
  await press(link, '立即提交')
  await expectText(link, '请先评价')
  // Positions count from 0, so this is the fourth star and the stored rating is 4.
  await link.getByRole('radio', { name: '星' }).nth(3).click()
  await press(link, '立即提交')
  await expect(link.getByText('是否同意')).toBeHidden()
  expect(confirmations(platform).get(carSendId)).toMatchObject({ agrees: true, stars: 4 })

  await open(company, 'queryList')
  await expect(card(company, bizid)).toContainText('已评价')
  await card(company, bizid).click()
  // The bill shows one decimal and the query page two, so a total ending in .5 is expected there
  // ending in .50, hence the added 0.
  for (const text of [carno, `${billed}0 元`]) await expectText(company, text)
  await expect(company.getByText('4 星')).toHaveCount(2)
  await expect(company.getByRole('img', { name: '4星' })).toBeVisible()
})

test('a leasing company can correct a return that it entered with 0 km by mistake', async ({ platform }) => {
  const { bizid } = tripAt(platform, '5')
  setOut(platform)
  const page = await platform.signIn('何婷')
  await open(page, 'rentbackList')
  await card(page, bizid).click()
  await pickTime(page, '结束时间：', '07')
  const measured = page.waitForResponse('**/GetMileage')
  await pickTime(page, '回场时间：', '08')
  await measured
  await page.getByLabel('服务里程(KM)：').fill('0')
  await press(page, '确认回场')
  await expectText(page, '数据提交成功！')

  await page.getByLabel('筛选').click()
  await fieldAsking(page, '请输入状态').click()
  const picker = page.locator('.van-picker:visible')
  await picker.getByText('已回场').dispatchEvent('click')
  await picker.getByText('确认').click()
  await press(page, '查询')
  // With 0 km the trip counts as returned for the filter, yet its card says that it never set out.
  // It must still open with an editable mileage, or the mistake could not be corrected.
  await expect(card(page, bizid)).toContainText('未出车')
  await card(page, bizid).click()
  const mileage = page.getByLabel('服务里程(KM)：')
  await expect(mileage).toBeVisible()
  // A second page for the same company opens the form before the correction is saved. Its 50 km
  // are based on the old state, so submitting them must show the 42 already stored and remove the
  // button.
  const colleague = await platform.signIn('何婷')
  await colleague.goto(page.url())
  await colleague.getByLabel('服务里程(KM)：').fill('50')
  await mileage.fill('42')
  await press(page, '确认回场')
  await expect(card(page, bizid)).toContainText('已回场')
  await press(colleague, '确认回场')
  await expectText(colleague, '42')
  await expect(button(colleague, '确认回场')).toHaveCount(0)
  expect(trips(platform).get(bizid).isapproval).toBe('6')
})

test('submitting a lease request with a failed upload shows one warning, even after a lost response, and the upload can be retried', async ({
  platform,
}) => {
  const page = await platform.signIn('李明')
  await fillByTypes(page)
  // Only the first upload fails, so the retry further down reaches the server.
  await page.route('**/uploadFile*', (route) => route.fulfill({ status: 401 }), { times: 1 })
  await attach(page, file('notice.png'))
  await renew(page)
  await expectText(page, '已重新登录')
  await press(page, '提交')
  await expectText(page, '文件上传失败，点击它可重试。')
  await page.route('**/createTalOrviCarApplys', (route) => route.abort(), { times: 1 })
  await press(page, '仍要提交')
  await expectText(page, '网络连接错误')
  await press(page, '提交')
  // One dialog has to carry both warnings: the dot does not cross a line break, \s matches the one
  // between them, and $ leaves no room for a repeated warning after it.
  await expectText(page, /可能已经成功.*\s文件上传失败，点击它可重试。$/)
  await press(page, '取消')
  await page.locator('.van-uploader__preview').click()
  await expectText(page, '图片上传成功！')
  await press(page, '提交')
  // The upload now works, but the question still appears because the earlier request got no
  // answer. The body must contain the file name this time.
  expect(await sentBy(page, '仍要提交', '/createTalOrviCarApplys')).toMatchObject({ annexName: 'notice.png' })
})

test('a lease request for specific cars accepts each car and driver only once, and its approval assigns them', async ({
  platform,
}) => {
  test.slow()
  // Switches the form from vehicle types to specific cars, so it has to be set before the page is
  // opened.
  settings(platform).change('租赁流程类型', { sValue: '2' })
  const page = await platform.signIn('李明')
  await open(page, 'socialborrowApply')
  await fieldAsking(page, '请选择租赁公司').click()
  // The choices depend on each other: a company needs the departure time, and a car needs the
  // company. Both are tried too early here before the form is filled in the right order.
  await expectText(page, '请先选择出发时间')
  await fieldAsking(page, '请选择车辆').click()
  await expectText(page, '请先选择租赁公司')
  await fillCommon(page)
  await fieldAsking(page, '请选择联系人').click()
  await cards(page).first().click()
  await chooseCompanyAndReason(page)

  await press(page, '新增')
  await fieldAsking(page, '请选择车辆').first().click()
  await card(page, '空闲中').click()
  await fieldAsking(page, '请选择车辆').last().click()
  await card(page, '已经选择').click()
  await expectText(page, '这辆车已经被选啦！')
  // The refused choice leaves the list open, so another card can be tapped without opening the
  // field again.
  await card(page, '空闲中').click()
  await fieldAsking(page, '请选择司机').first().click()
  await card(page, '空闲中').click()
  await press(page, '提交')
  await expectText(page, '第2行请先选择司机')
  await fieldAsking(page, '请选择司机').last().click()
  // Unlike the car list, the driver list still shows the driver of the first row as free. Its
  // first free card is therefore refused, and the second card is taken instead.
  await card(page, '空闲中').click()
  await expectText(page, '这个司机已经被选啦！')
  await cards(page).nth(1).click()

  const { bizid, sent } = await fileAndApprove(page, platform)
  // Two entries are expected, one for each row, with five parts separated by commas and a closing
  // semicolon. The status '5' below shows that approval alone assigns the cars, with no step by
  // the leasing company.
  expect(sent.carmodel).toMatch(/^(\d,\d+,赣\w+,\d+,[^,;]+;){2}$/)
  expect(trips(platform).get(bizid).isapproval).toBe('5')
  for (const { carno } of sentCarsOf(platform, bizid)) expect(sent.carmodel).toContain(carno)
})

test('a lease form keeps its values if the page is reloaded while a picker is open', async ({ platform }) => {
  const page = await platform.signIn('王芳')
  await fillByTypes(page)
  await fieldAsking(page, '请选择用车事由').click()
  await page.waitForURL(/socialapplyReason/)
  await page.reload()
  // After the reload the picker has no form in memory to return to, so the values checked next
  // must have been kept elsewhere. The new reason also has to replace the one chosen before.
  await page.getByText('下乡检查指导').click()
  await expect(fieldAsking(page, '车辆台数')).toHaveValue('1')
  await press(page, '提交')
  await expectText(page, '数据提交成功！')
  expect(trips(platform).rows.at(-1)).toMatchObject({ toplace: '滨江宾馆', usereason: '下乡检查指导' })
})

test('a lease form keeps its values if a late response adds fields to it', async ({ platform }) => {
  const page = await platform.signIn('王芳')
  let release = () => {}
  // The executor runs at once, so release already resolves the promise when it is called later.
  // Until then the settings response is held back and the form lacks its vehicle types.
  const released = new Promise<void>((resolve) => (release = resolve))
  await page.route('**/getTalSettingssList*', (route) => released.then(() => route.continue()))
  await open(page, 'socialborrowApply')
  await fieldAsking(page, '请输入目的地').fill('党校')
  const cars = page.getByText('车型选择')
  await expect(cars).toBeHidden()
  release()
  await expect(cars).toBeVisible()
  await expect(fieldAsking(page, '请输入目的地')).toHaveValue('党校')
  await expect(fieldAsking(page, '请输入目的地')).toBeEditable()
})

test('a trip can be converted into a lease, found with the filter for leasing companies, and cancelled', async ({
  platform,
}) => {
  const { bizid, toplace } = tripAt(platform, '4', false)
  // Removes the duration and stores the number of people as text, so the conversion must cope with
  // a trip in this form and still leave it with a use time.
  trips(platform).change(bizid, { useTime: undefined, usernum: '2' })
  const page = await platform.signIn('孙丽')
  await convert(page, platform)
  await expect(page.getByLabel('目的地：')).toHaveValue(toplace)
  await expect(page.getByLabel('目的地：')).not.toBeEditable()
  await press(page, '提交')
  await expect(card(page, bizid)).toContainText('待派车')
  expect(trips(platform).get(bizid)).toMatchObject({ useTime: '8', orgName: '办公室', usereason: '集体活动' })

  await back(page)
  await expect(page).toHaveURL(/assignmentCar/)
  await expectText(page, '安行汽车租赁公司')
  const offered = page.waitForRequest('**/getCarList*')
  await fieldAsking(page, '请选择车辆').click()
  // After the conversion cars must come from the team now assigned to the trip. The trailing &
  // ends the id, so that 12 would not be accepted where 123 was sent.
  expect((await offered).url()).toContain(`orgId=${trips(platform).get(bizid).assignTeam}&`)
  await open(page, 'queryList')

  await page.getByLabel('筛选').click()
  await fieldAsking(page, '租赁公司').click()
  await expect(page.getByText('畅达')).toBeVisible()
  await page.getByText('畅达').click()
  await expect(card(page, bizid)).toBeHidden()
  await fieldAsking(page, '租赁公司').click()
  await page.getByText('安行').click()
  await press(page, '查询')

  await card(page, bizid).getByText('取消订单').click()
  // The reason is sent in the address, where an unencoded & would end the value after "a" and a #
  // would cut off the rest. Reading it back through searchParams shows that it was encoded.
  await fieldAsking(page, '请填写终止原因').fill('会议改期 a&b=#')
  const sent = page.waitForRequest('**/cancelOrder*')
  await press(page, '终止订单')
  expect(new URL((await sent).url()).searchParams.get('comments')).toBe('会议改期 a&b=#')
  await expect(card(page, bizid)).toContainText('已取消')
  await expect(card(page, bizid).getByText('取消订单')).toBeHidden()
  await card(page, bizid).click()
  await expectText(page, '集体活动')
})

test('the applicant can edit a returned lease request and choose from the reasons for leases', async ({
  platform,
}) => {
  const page = await platform.signIn('王芳')
  await fillByTypes(page)
  await press(page, '提交')
  await expectText(page, '数据提交成功！')
  const { bizid } = trips(platform).rows.at(-1)!
  const approver = await platform.signIn('张伟')
  await open(approver, 'approvalList')
  await card(approver, bizid).click()
  await press(approver, '退回')
  await expectText(approver, '操作成功！')

  await open(page, 'approvalList')
  await card(page, bizid).click()
  await expect(page.getByLabel('租赁公司：')).toHaveValue('安行汽车租赁公司')
  await fieldAsking(page, '请选择事由').click()
  await page.getByText('下乡检查指导').dispatchEvent('click')
  await press(page, '确认')
  // The picker must be gone before the time picker opens, so that the next choice is not made in
  // the wrong one.
  await expect(page.locator('.van-picker')).toBeHidden()
  await pickTime(page, '预计回场时间：', '15')
  await press(page, '提交')
  await expectText(page, '操作成功！')
  // Moving the return from 13 to 15 changes the duration from 3 to 5, and resubmitting sets the
  // returned request to status '0'.
  expect(trips(platform).get(bizid)).toMatchObject({
    isapproval: '0',
    usereason: '下乡检查指导',
    useTime: '5',
  })
})

test('a lease bill cannot be accepted until it is loaded', async ({ platform }) => {
  const page = await platform.signIn('李明')
  await page.route('**/getConfirmOrderBySendId*', (route) => route.abort(), { times: 1 })
  await open(page, 'rentDetail', { id: openBill(platform) })
  await expectText(page, '网络连接错误')
  await expect(button(page, '立即提交')).toBeHidden()
  await press(page, '重新加载')
  await expect(button(page, '立即提交')).toBeVisible()
})

test('a lease can be rated and its bill opened, even if the response lacks costs and correction status', async ({
  platform,
}) => {
  const page = await platform.signIn('李明')
  const { bizid } = tripAt(platform, '6')
  // Fetches the real response and replaces only its body, so the status and headers stay as the
  // server sent them. Both replacements must be in place before a page is opened.
  const answer = (address: RegExp, told: (body: { data: object }) => object) =>
    page.route(address, async (route) => {
      const response = await route.fetch()
      await route.fulfill({ response, json: told(await response.json()) })
    })
  const shown = ['carSendId', 'carno', 'carModel', 'driverName', 'returndate']
  await answer(/SendsListByBizId/, ({ data }) => ({
    data: [data]
      .flat()
      .map((car) => Object.fromEntries(Object.entries(car).filter(([name]) => shown.includes(name)))),
  }))
  // A key with the value undefined is dropped when the response is turned into JSON, so the page
  // receives no correction status at all. It must then avoid statements about what happens to the
  // bill next.
  const disputed = { score: '', confirmRemark: '停车费与票据不符', awaitsCorrection: undefined }
  await answer(/getConfirmOrderBySendId/, ({ data }) => ({ data: { ...data, ...disputed } }))
  await open(page, `scoreDetail?id=${bizid}`)
  await press(page, '确认')
  await expectText(page, '评价成功！')
  await open(page, `querydetail?id=${bizid}`)
  await expect(page.getByText('待用车单位确认').first()).toBeVisible()
  await expect(page.getByText(/未出车|链接已发/)).toHaveCount(0)
  await open(page, 'rentDetail', { id: sentCarsOf(platform, bizid)[0].carSendId })
  await page.getByText('不同意').click()
  await expect(fieldAsking(page, '不同意原因')).toHaveValue('停车费与票据不符')
  await expect(page.getByText(/账单将退回|最终确认/)).toHaveCount(0)
})

test('after a lost response, a lease bill that was confirmed cannot be submitted again', async ({
  platform,
}) => {
  const page = await platform.signIn('李明')
  await open(page, 'rentDetail', { id: openBill(platform) })
  await page.getByRole('radio', { name: '星' }).last().click()
  await loseResponse(page, /confirmOrder/)
  await press(page, '立即提交')
  await expectText(page, '数据接口异常！')
  await expect(button(page, '立即提交')).toBeHidden()
})

test("if a colleague has already confirmed a bill, submitting it shows a message and the colleague's rating", async ({
  platform,
}) => {
  const [page, other] = [await platform.signIn('李明'), await platform.signIn('王芳')]
  const carSendId = openBill(platform)
  await open(page, 'rentDetail', { id: carSendId })
  await page.getByRole('radio', { name: '星' }).last().click()
  // Must follow the opening of the bill, so that the page still offers a form for a bill that is
  // already confirmed. The 2 stars shown at the end are the colleague's, not the last star tapped
  // here.
  await ask(other, 'POST', '/api/confirmOrder', { carSendId, flag: '0', score: '2' })
  await press(page, '立即提交')
  await expectText(page, '该账单已确认')
  await expect(page.getByRole('img', { name: '2星' })).toBeVisible()
  await expect(button(page, '立即提交')).toBeHidden()
})

test('if a lease bill is corrected while the user has it open, accepting it shows the changes first', async ({
  platform,
}) => {
  const page = await platform.signIn('李明')
  const carSendId = openBill(platform)
  const total = page.locator('dt:has-text("总计") + dd')
  const dispute = { carSendId, flag: '1', score: '', confirmMark: '停车费与票据不符' }
  // The bill is disputed first, as in the whole process above, where the company corrects a bill
  // only after an objection.
  await ask(page, 'POST', '/api/confirmOrder', dispute)
  await open(page, 'rentDetail', { id: carSendId })
  const before = Number(await total.innerText())

  const company = await platform.signIn('何婷')
  const { endusetime, returndate, totalmileage } = sentCars(platform).get(carSendId)
  // Times and mileage stay as they were, while the old total is entered as an additional hotel
  // charge, which makes the bill differ from the one on screen.
  const corrected = { carSendId, endusetime, returndate, totalmileage, hotelcharge: before }
  await ask(company, 'POST', '/api/returnCar', corrected)
  await page.getByRole('radio', { name: '星' }).last().click()
  await press(page, '立即提交')
  await expectText(page, /账单已有更新：[^]*总计/)
  await button(page, '取消').click()
  // Cancelling must not store a rating, but the page keeps the chosen star and shows the new
  // total, so the user can decide again.
  expect(confirmations(platform).get(carSendId).stars).toBeUndefined()
  await expect(total).not.toHaveText(String(before))
  await expect(page.getByRole('radio', { name: '星' }).last()).toBeChecked()
})

test('if a trip fails to load, the user can load it again before converting it into a lease', async ({
  platform,
}) => {
  const page = await platform.signIn('孙丽')
  const { bizid, toplace } = tripAt(platform, '4', false)
  await page.route(/talOrviCarApplys\//, (route) => route.abort(), { times: 1 })
  await open(page, 'socialborrowApply', { bizId: bizid })
  await press(page, '重新加载')
  await expect(page.getByLabel('目的地：')).toHaveValue(toplace)
})

test("the login for lease bills requires a captcha, and a failed login keeps the previous user's session", async ({
  platform,
}) => {
  const page = await platform.signIn('李明')
  // Copies the storage into a plain object, so that the state before and after a failed login can
  // be compared as a whole.
  const kept = () => page.evaluate(() => ({ ...localStorage }) as Record<string, string>)
  const before = await kept()
  await open(page, 'rentLogin')
  await enter(page, '何婷')
  await expectText(page, '请输入验证码')

  const picture = page.getByAltText('验证码')
  async function signIn() {
    const drawn = (await picture.getAttribute('src'))!
    // The picture is a data address holding a base64 text, in which a digit stands alone between >
    // and <. The g flag is required, because matchAll throws without it.
    const digits = Buffer.from(drawn.split(',')[1], 'base64')
      .toString()
      .matchAll(/>(\d)</g)
    await fieldAsking(page, '验证码').fill([...digits].map(([, digit]) => digit).join(''))
    await press(page, '立即登录')
    return drawn
  }
  await page.route('**/vornCurrentUserDetails', (route) => route.abort(), { times: 1 })
  // The argument is evaluated first, so the login is tried before the check starts. The returned
  // picture is the one just used, and a failed attempt must replace it with another.
  await expect(picture).not.toHaveAttribute('src', await signIn())
  expect(await kept()).toEqual(before)
  await signIn()
  await expectText(page, '请通过账单链接打开')
  expect(await kept()).toMatchObject({ username: '何婷', leaseduser: '1' })
})

drills([
  {
    name: 'submitting a lease request',
    user: '王芳',
    ready: fillByTypes,
    tap: '提交',
    path: '/createTalOrviCarApplys',
  },
  {
    name: 'converting a trip into a lease',
    user: '孙丽',
    ready: convert,
    tap: '提交',
    path: '/normalToLease',
  },
  {
    name: 'cancelling a lease',
    user: '孙丽',
    // The trip number narrows the list to one trip, so the drill taps the cancel button of the
    // right card.
    ready: (page, platform) => open(page, 'queryList', { bizid: tripAt(platform, '4').bizid }),
    tap: ['取消订单', '终止订单'],
    path: '/cancelOrder',
  },
  {
    name: 'confirming a lease bill',
    user: '李明',
    async ready(page, platform) {
      await open(page, 'rentDetail', { id: openBill(platform) })
      // A rating is needed beforehand, because an accepted bill without one is stopped by a
      // message and no request would be sent.
      await page.getByRole('radio', { name: '星' }).last().click()
    },
    tap: '立即提交',
    path: '/confirmOrder',
  },
])
