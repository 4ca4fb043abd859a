/*
 * Tests trip requests from the applicant's form to the last approval: ordinary, urgent and
 * inspection trips, returned requests, attachments and failures. Applicants and approvers work in
 * separate signed-in pages on one platform, so a decision made in one is seen in the other.
 * Helpers find fields by their placeholder, open the first waiting request and take a decision on
 * it. Where timing or a failure matters, a test replaces or delays single replies, then checks
 * what the page shows and which requests it has sent.
 */
import type { Page } from '@playwright/test'
import { drills } from './drills'
import {
  ask,
  back,
  button,
  card,
  cards,
  expect,
  expectText,
  open,
  pickTime,
  sentBy,
  sentTo,
  test,
} from './fixture'
import { fieldAsking } from './forms'

/**
 * Finds fields by placeholder, unlike the helper of the same name in `forms`, which other tests
 * call with labels.
 */
async function fill(page: Page, texts: Record<string, string>) {
  for (const [placeholder, text] of Object.entries(texts)) await fieldAsking(page, placeholder).fill(text)
}

async function search(page: Page, placeholder: string, text: string) {
  await fieldAsking(page, placeholder).fill(text)
  await page.locator('button').filter({ hasText: '搜索' }).click()
}

/**
 * `plate` is a position in the list of search results, counted from 0, and not a plate number. The
 * plate is read before the click, since the click leaves the list, and is returned for later
 * checks.
 */
async function chooseCar(page: Page, plate: number) {
  await fieldAsking(page, '车牌号').click()
  await search(page, '请输入车牌号', '赣')
  const car = page.getByRole('treeitem', { name: '赣' }).nth(plate)
  const carNo = await car.innerText()
  await car.click()
  return carNo
}

/** Opens the newest request that waits for this user. */
async function openNewest(page: Page, ...texts: string[]) {
  await open(page, 'approvalList')
  await cards(page).first().click()
  // The route is in the part after the #, so the hash is compared. Without this wait, a text on
  // the list itself could satisfy the checks that follow.
  await page.waitForURL((url) => !url.hash.startsWith('#/approvalList'))
  for (const text of texts) await expectText(page, text)
}

/**
 * `line` is the text on the decision's button. Success includes the return to the list, so the
 * next step can start from there.
 */
async function decide(page: Page, line: string) {
  await button(page, line).click()
  await expectText(page, '操作成功！')
  await expect(page).toHaveURL(/#\/approvalList/)
}

test('a trip request keeps its data after a reload, and waits for a car after two approvals', async ({
  platform,
}) => {
  const applicant = await platform.signIn('李明')
  await applicant.getByText('全部').click()
  await applicant.getByText('用车申请', { exact: true }).click()
  const filed = sentTo(applicant, 'createTalOrviCarApplys')
  await fill(applicant, { 请输入用车人: '李明', 出发地址: '省财政厅', 请输入到达地址: '滨江宾馆' })
  // The return time is chosen first on purpose: without a departure time the form refuses it.
  await pickTime(applicant, '预计回场时间：', '12')
  await expectText(applicant, '出发时间不能为空！')
  await pickTime(applicant, '出发时间：', '10')
  await pickTime(applicant, '预计回场时间：', '13')
  // From 10 to 13 o'clock are three hours, shown and later sent as '3.0'.
  await expect(fieldAsking(applicant, '自动计算')).toHaveValue('3.0')
  await fieldAsking(applicant, '车辆类型').click()
  await applicant.getByText('商务车').click()
  await fieldAsking(applicant, '车辆台数').fill('2')

  await applicant.locator('.van-field__right-icon').first().click()
  await expect(cards(applicant).first()).toBeVisible()
  // Leaving the contacts without a choice must keep the contact that the form already had.
  await back(applicant)
  await expect(fieldAsking(applicant, '请输入联系人')).toHaveValue('李明')
  await applicant.locator('.van-field__right-icon').first().click()
  await expect(cards(applicant).first()).toBeVisible()
  // The reload clears the app's memory while the contacts are open, so the form's data must be
  // restored from elsewhere when a contact is chosen.
  await applicant.reload()
  await search(applicant, '请输入联系人姓名', '王芳')
  await cards(applicant).filter({ hasText: '王芳' }).click()
  await fieldAsking(applicant, '请选择用车事由').click()
  await applicant.getByText('接待调研').click()
  await expect(fieldAsking(applicant, '请输入联系人')).toHaveValue('王芳')

  // The number of passengers is still missing, so this tap must not send anything.
  await button(applicant, '提交').click()
  expect(filed).toHaveLength(0)
  await fieldAsking(applicant, '请输入用车人数').fill('6')
  // Two quick taps must lead to one request, which the length of `filed` confirms below.
  await button(applicant, '提交').dblclick()
  await expectText(applicant, '数据提交成功！')
  await expect(applicant).toHaveURL(/#\/index/)
  expect(filed).toHaveLength(1)
  await button(applicant, '用车申请').click()
  // Data kept for a reload must be dropped after a successful submission, or the next request
  // would start with them.
  await expect(fieldAsking(applicant, '请输入用车人')).toHaveValue('')
  // Type and number of vehicles share one string: 商务车 and 2 give '3,2', which approvers see as
  // '商务车,2辆;'. The typed '6' is sent as a number.
  expect(filed[0]).toMatchObject({ carmodel: '3,2', usernum: 6, usereason: '接待调研', useTime: '3.0' })

  // The second approver finds the request only once the first has agreed, so the order matters.
  for (const user of ['张伟', '刘洋']) {
    const approver = await platform.signIn(user)
    await approver.route('**/api/getTalSettingssList*', (route) => route.fulfill({ json: { sValue: '0' } }))
    await openNewest(approver, '滨江宾馆', '商务车,2辆;')
    await decide(approver, '同意')
  }
  await open(applicant, 'orderList')
  await expect(cards(applicant).first()).toContainText('待派车')
})

test('an urgent trip can be requested after it has begun, even if the first attempt ends with a network error', async ({
  platform,
}) => {
  const applicant = await platform.signIn('王芳')
  await applicant.getByText('紧急用车申请').click()
  const filed = sentTo(applicant, 'urgentApply')
  await pickTime(applicant, '出发时间：', '08')
  await pickTime(applicant, '预计回场时间：', '11')
  await fill(applicant, {
    请输入联系人: '王芳',
    请输入联系人手机号: '12900001111',
    请输入用车人: '陈静',
    请输入报到地点: '省财政厅',
    请输入目的地: '省人民医院',
    请输入用车人数: '2',
  })
  await fieldAsking(applicant, '请选择使用部门').click()
  await expect(applicant.getByRole('treeitem').first()).toBeVisible()
  // Leaving the tree without a choice must keep the department that the form shows.
  await back(applicant)
  await expect(fieldAsking(applicant, '请选择使用部门')).toHaveValue('省财政厅 办公室')
  await fieldAsking(applicant, '请选择用车事由').click()
  await applicant.getByText('干部职工因病紧急送医').click()
  await expect(fieldAsking(applicant, '请输入目的地')).toHaveValue('省人民医院')

  await fieldAsking(applicant, '请输入用车人手机号').fill('139')
  await button(applicant, '提交').click()
  await expectText(applicant, '手机号格式不正确！')
  expect(filed).toHaveLength(0)
  // Only the first request is cut off; later ones reach the server.
  await applicant.route('**/api/urgentApply', (route) => route.abort(), { times: 1 })
  await button(applicant, '提交').click()
  await expectText(applicant, '网络连接错误')
  // After a network error, the applicant cannot know whether the request has arrived, so the next
  // submission first points to the list of trips. Opening the reasons and coming back must not
  // make the form forget this.
  await fieldAsking(applicant, '请选择用车事由').click()
  await back(applicant)
  await button(applicant, '提交').click()
  await expectText(applicant, '用车查询')
  // After the back key has closed the confirmation, the form can be submitted again.
  await applicant.evaluate(() => history.back())
  await expect(button(applicant, '仍要提交')).toBeHidden()
  await button(applicant, '提交').click()
  await button(applicant, '仍要提交').click()
  await expectText(applicant, '数据提交成功！')
  // Entry 0 is the request that was cut off. The submissions that stopped at the confirmation sent
  // nothing, so the confirmed one is entry 1. Unlike the ordinary form, this one sends the number
  // of passengers as text.
  expect(filed[1]).toMatchObject({
    usereason: '9',
    usernum: '2',
    preusetime: '2026-03-18 08:00:00',
    contactsmobile: '12900001111',
  })

  const approver = await platform.signIn('张伟')
  await openNewest(approver, '省人民医院', '干部职工因病紧急送医')
  await decide(approver, '同意')
})

test('a returned trip request for a vehicle inspection can be sent again with another car and approved', async ({
  platform,
}) => {
  // Triples the time limit, since this test goes through five decisions and two submissions.
  test.slow()
  const applicant = await platform.signIn('王芳')
  await applicant.getByText('其他用车申请').click()
  await fieldAsking(applicant, '请选择事由').click()
  await applicant.getByText('年检').click()
  await applicant.getByText('确认').click()
  await pickTime(applicant, '出发时间：', '10')
  await pickTime(applicant, '预计回场时间：', '12')
  await fill(applicant, { 请输入联系人: '王芳', 请输入报到地点: '车队', 请输入目的地: '第一检测站' })
  const first = await chooseCar(applicant, 0)
  await expect(fieldAsking(applicant, '车牌号')).toHaveValue(first)
  // The driver comes with the car's data, so this wait ensures that they have arrived before the
  // form is sent.
  await expect(fieldAsking(applicant, '司机姓名')).not.toHaveValue('')
  await button(applicant, '提交').click()
  await expectText(applicant, '申请成功！')

  const approver = await platform.signIn('张伟')
  await openNewest(approver, '第一检测站', '年检', first)
  await decide(approver, '退回')

  await open(applicant, 'orderList')
  await card(applicant, '第一检测站').click()
  await button(applicant, '修改后重新提交').click()
  await fieldAsking(applicant, '请输入目的地').fill('第二检测站')
  let showCard = () => {}
  // The promise's function runs at once, so `showCard` already releases the reply when the route
  // is set up. The empty function above only gives the variable a value from the start.
  const held = new Promise<void>((resolve) => (showCard = resolve))
  await applicant.route('**/api/getCarDetail*', async (route) => {
    await held
    await route.continue()
  })
  const second = await chooseCar(applicant, 1)
  await expect(fieldAsking(applicant, '车牌号')).toHaveValue(second)
  // While the car's data are missing, the form must not be sent, as it could pair the new car with
  // the old driver.
  await expect(applicant.locator('.van-button--disabled')).toBeVisible()
  showCard()
  await expect(fieldAsking(applicant, '请选择事由')).toHaveValue('年检')
  await button(applicant, '提交').click()
  await expectText(applicant, '操作成功！')

  // The second level returns the request to the first, which then sees that comment and agrees
  // again before the final approval. Each entry depends on the one before it.
  for (const [user, line, seen] of [
    ['张伟', '同意', '年检'],
    ['刘洋', '退回一级审批', '年检'],
    ['张伟', '同意', '刘洋的审批意见'],
    ['刘洋', '同意', '年检'],
  ] as const) {
    const next = await platform.signIn(user)
    await openNewest(next, '第二检测站', seen, second)
    await decide(next, line)
  }
})

test('an applicant can change a returned trip request, take the destination from a contact, and send it again', async ({
  platform,
}) => {
  const approver = await platform.signIn('张伟')
  await open(approver, 'approvalList')
  await cards(approver).filter({ hasText: '李明' }).first().click()
  await fieldAsking(approver, '请输入审批意见').fill('请写明用车人')
  await decide(approver, '退回')

  const applicant = await platform.signIn('李明')
  // A returned request waits in the applicant's own list, so the approvers' helper works here too.
  await openNewest(applicant)
  await expectText(applicant, '请写明用车人')
  await fieldAsking(applicant, '请输入用车人').fill('陈静')
  // The first contact brings a destination, which the form takes over. The second has none, so the
  // destination already entered must stay.
  for (const endPlace of ['省委党校', undefined]) {
    const contact = { contactName: '王芳', contactMobile: '13900001111', startPlace: '东门', endPlace }
    // In Playwright a route added later comes first, so the second round replaces the contact of
    // the first.
    await applicant.route('**/getUserContactlist*', (route) => route.fulfill({ json: { data: [contact] } }))
    await applicant.locator('.van-field__right-icon').first().click()
    await expectText(applicant, '13900001111')
    // A phone may unload the app while the list of contacts is open.
    if (!endPlace) await applicant.reload()
    await cards(applicant).first().click()
    await expect(fieldAsking(applicant, '请输入用车人')).toHaveValue('陈静')
    await expect(fieldAsking(applicant, '请输入到达地址')).toHaveValue('省委党校')
  }
  // Typed places must win over those taken from the contact. The remark in the request follows the
  // typed destination as well.
  await fill(applicant, { 请输入出发地址: '北门', 请输入到达地址: '党校' })
  const written = applicant.waitForRequest('**/api/talOrviCarApplys')
  await button(applicant, '提交').click()
  await expectText(applicant, '操作成功！')
  expect((await written).postDataJSON()).toMatchObject({
    username: '陈静',
    toplace: '党校',
    useReasonRemark: '党校',
    isapproval: '0',
  })
  await approver.reload()
  await expect(cards(approver).filter({ hasText: '党校' })).toBeVisible()
})

test("if a car's data cannot be loaded, the previous car's driver is removed and the user can choose a driver", async ({
  platform,
}) => {
  const page = await platform.signIn('王芳')
  // Locators look the field up at each use, so both stay valid after the car list has been opened
  // and closed.
  const [plate, driver] = [fieldAsking(page, '车牌号'), fieldAsking(page, '司机姓名')]
  await open(page, 'otherCarApply')
  await chooseCar(page, 0)
  await expect(driver).not.toHaveValue('')
  await page.route('**/api/getCarDetail*', (route) => route.fulfill({ status: 500 }))
  const second = await chooseCar(page, 1)
  await expect(plate).toHaveValue(second)
  // This driver belonged to the first car, so keeping the name would pair it with the wrong
  // vehicle.
  await expect(driver).toHaveValue('')
  await driver.click()
  await cards(page).first().click()
  await expect(driver).not.toHaveValue('')
  const chosen = await driver.inputValue()
  const third = await chooseCar(page, 2)
  await expect(plate).toHaveValue(third)
  // The button is enabled once the attempt to load the car has ended. Checking the driver earlier
  // could miss a late change.
  await expect(button(page, '提交')).toBeEnabled()
  // This driver was chosen by hand and did not come with a car, so another failed load must leave
  // the choice alone.
  await expect(driver).toHaveValue(chosen)
})

test('when a returned trip request is sent again, the fields that the user did not change stay the same', async ({
  platform,
}) => {
  const page = await platform.signIn('王芳')
  // The nulls and the numeric values matter: `toEqual` below compares the whole body, so a null
  // turned into an empty text or a 3 into '3' would fail.
  const data = {
    bizid: 'YC1',
    isapproval: '2',
    carUseModel: '4',
    usereason: '年检',
    usernum: 3,
    endusetime: null,
    contactsname: '王芳',
    contactsmobile: null,
    carNo: '赣A1',
    driverId: 21,
    driverName: '李强',
  }
  await page.route('**/getCarApplyByInstanceId/P1/0,2', (route) =>
    route.fulfill({ json: { code: '0', data } }),
  )
  // This line has no `lineKey`. JSON would drop an undefined value, so the request must state null
  // explicitly.
  const line = { name: '提交', expressionMap: { level: null } }
  await page.route('**/getLineList/T1', (route) => route.fulfill({ json: [line] }))
  await page.route('**/core/complete', (route) => route.fulfill({ json: true }))
  await page.route('**/api/getCarDetail*', (route) => route.fulfill({ status: 500 }))
  await open(page, 'otherUserCarApplyAgain', { id: 'YC1', taskId: 'T1', processInstanceId: 'P1' })
  await fieldAsking(page, '请输入目的地').fill('第二检测站')
  const carNo = await chooseCar(page, 1)
  await expect(fieldAsking(page, '车牌号')).toHaveValue(carNo)
  // Both waits start before the tap, because one submission sends both requests.
  const completed = page.waitForRequest('**/core/complete')
  const written = page.waitForRequest('**/api/talOrviCarApplys')
  await button(page, '提交').click()
  expect((await completed).postDataJSON().data).toMatchObject({
    lineKey: null,
    expressionMap: { level: null },
  })
  // Besides the destination and the car, the reason changes its form: '年检' moves to
  // `usereasonvalue`, and its code '17' takes its place. The driver is emptied because the new
  // car's data failed to load.
  expect((await written).postDataJSON()).toEqual({
    ...data,
    isapproval: '0',
    usereason: '17',
    usereasonvalue: '年检',
    toplace: '第二检测站',
    carNo,
    driverId: '',
    driverName: '',
  })
})

test('an approver cannot decide on a trip request until its data are loaded', async ({ platform }) => {
  const approver = await platform.signIn('张伟')
  const completed = sentTo(approver, 'core/complete')
  // Cuts off every attempt to load the request, until `unrouteAll` lets the retry through.
  await approver.route('**/api/getCarApplyByInstanceId/**', (route) => route.abort())
  await openNewest(approver, '获取失败！')
  await expect(button(approver, '加载失败，点击重试')).toBeVisible()
  await expect(button(approver, '同意')).toBeHidden()
  await approver.unrouteAll()
  await button(approver, '加载失败，点击重试').click()
  await expect(button(approver, '同意')).toBeVisible()
  expect(completed).toHaveLength(0)
})

test('after a failed approval, a different decision is sent with its own comment', async ({ platform }) => {
  const approver = await platform.signIn('张伟')
  const completed = sentTo(approver, 'core/complete')
  // The reply arrives normally but says false, which the app must treat as a failed decision. It
  // applies once, so the next decision reaches the server.
  await approver.route('**/api/activiti/core/complete', (route) => route.fulfill({ json: false }), {
    times: 1,
  })
  await openNewest(approver)
  await button(approver, '同意').click()
  await expectText(approver, '操作失败')
  await decide(approver, '退回')
  // No comment was typed, so the button's text serves as one. The second request must carry its
  // own text and not the one left from the failed attempt.
  expect(completed).toMatchObject([{ data: { comment: '同意' } }, { data: { comment: '退回' } }])
})

test('a returned trip request accepts only pictures as attachments, and is sent without a failed one only if the user agrees', async ({
  platform,
}) => {
  const [applicant, approver] = [await platform.signIn('李明'), await platform.signIn('张伟')]
  // Returns the first request in the list that the given page's user receives, with the ids of its
  // current step.
  const waiting = async (page: Page) => {
    const { data } = await ask<{ data: Record<string, string>[] }>(
      page,
      'GET',
      '/api/useCarApplyList?userName=李明',
    )
    return data[0]
  }
  // Sends the return directly to the server, as the approver's screens are not the subject here.
  await ask(approver, 'POST', '/api/activiti/core/complete', {
    data: { taskId: (await waiting(approver)).taskId, lineKey: '退回' },
  })
  // The ids are read again after the return, because the form needs those of the step that now
  // waits for the applicant.
  const { bizid: id, taskId, processInstanceId } = await waiting(applicant)
  await open(applicant, 'carApplyAgain', { id, taskId, processInstanceId })
  // The default content is one byte, which counts as a file; passing an empty text creates a file
  // of length 0.
  const choose = (name: string, mimeType: string, content = 'x') =>
    applicant.locator('input[type=file]').setInputFiles({ name, mimeType, buffer: Buffer.from(content) })
  await choose('setup.exe', 'application/octet-stream')
  await expectText(applicant, '上传文件只能是图片!')
  await choose('照片.heic', 'image/heic')
  await expectText(applicant, '不支持 HEIC 图片')
  await choose('照片.jpg', 'image/jpeg', '')
  await expectText(applicant, '文件是空的')
  // The first upload fails and the retry succeeds.
  await applicant.route('**/uploadFile*', (route) => route.abort(), { times: 1 })
  await choose('通知.png', 'image/png')
  await expectText(applicant, '点击重试')
  await button(applicant, '提交').click()
  await expectText(applicant, '文件上传失败，点击它可重试。')
  // Cancelling keeps the applicant on the form, where a tap on the preview uploads the picture
  // again. After that, the submission goes through without a question.
  await button(applicant, '取消').click()
  await applicant.locator('.van-uploader__preview').click()
  await expectText(applicant, '图片上传成功！')
  await sentBy(applicant, '提交', '/complete')
})

test('pickers also offer days after the last one that the province has specified', async ({ platform }) => {
  const page = await platform.signIn('王芳')
  // The clock is changed after the sign-in and before the form opens, so the pickers build their
  // days from the new date.
  await page.clock.setSystemTime(new Date('2031-01-15T09:00:00+08:00'))
  await open(page, 'carApply')
  await pickTime(page, '出发时间：', '10')
  await expect(page.getByLabel('出发时间：')).toHaveValue(/^2031-01-15 10:/)
  await open(page, 'orderList')
  await button(page, '筛选').click()
  await fieldAsking(page, '请选择出发时间').click()
  await page.locator('.van-calendar__day').getByText('15', { exact: true }).click()
  await expect(fieldAsking(page, '请选择出发时间')).toHaveValue('2031-01-15')
})

/** Opens a form, fills in the times and texts, and runs `choose` for the other fields. */
const filledIn =
  (route: string, texts: Record<string, string>, choose: (page: Page) => Promise<unknown>) =>
  async (page: Page) => {
    // The outer call fixes route, texts and choices; the returned function takes just the page, as
    // a drill's `ready` needs. The times are set before the choices, so they must outlast the
    // visits to other lists.
    await open(page, route)
    await pickTime(page, '出发时间：', '10')
    await pickTime(page, '预计回场时间：', '12')
    await fill(page, texts)
    await choose(page)
  }
async function chooseReason(page: Page) {
  await fieldAsking(page, '请选择用车事由').click()
  await page.getByText('接待调研').click()
  // Waits until the form shows the choice, so the drill's tap does not come too early.
  await expect(fieldAsking(page, '请选择用车事由')).toHaveValue('接待调研')
}
async function chooseErrand(page: Page) {
  await fieldAsking(page, '请选择事由').click()
  await page.getByText('年检').click()
  await button(page, '确认').last().click()
  await chooseCar(page, 0)
  // The driver arrives with the car's data, and the form is not ready to be sent before that.
  await expect(fieldAsking(page, '司机姓名')).not.toHaveValue('')
}
const passengers = { 请输入用车人: '陈静', 请输入用车人数: '2' }
/**
 * Shared by the urgent and the inspection form; the ordinary trip form uses other placeholders for
 * its places.
 */
const places = {
  请输入联系人: '王芳',
  请输入报到地点: '北门',
  请输入目的地: '党校',
}
const filing = { user: '王芳', tap: '提交' }

// Each form is tried with the user and button from `filing`, and differs in its path and in the
// way it is filled.
drills([
  {
    ...filing,
    name: 'requesting a trip',
    path: '/createTalOrviCarApplys',
    ready: filledIn('carApply', { ...passengers, 出发地址: '北门', 请输入到达地址: '党校' }, chooseReason),
  },
  {
    ...filing,
    name: 'requesting an urgent trip',
    path: '/urgentApply',
    ready: filledIn(
      'importantCarApply',
      { ...passengers, ...places, 请输入联系人手机号: '13900001111' },
      chooseReason,
    ),
  },
  {
    ...filing,
    name: 'requesting a trip for a vehicle inspection',
    path: '/startOtherUserApply',
    ready: filledIn('otherCarApply', places, chooseErrand),
  },
])
