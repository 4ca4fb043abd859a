/*
 * Drives the screens for trips with a unit's own cars, from the request through approval, choice
 * of a fleet and assignment of cars to return and rating. The first tests follow a whole trip,
 * handing its id from one signed-in user to the next. Later ones replace, delay or abort server
 * replies, or let two dispatchers act on the same trip, to check that input is kept and that
 * outdated pages cannot overwrite newer data. Waits for requests and replies are set up before the
 * tap that causes them, or they could miss the event. The drills at the end reuse the small
 * preparation helpers.
 */
import type { Page } from '@playwright/test'
import { vehicles } from '../server/areas/fleet/vehicles.ts'
import { drills, openFirst } from './drills'
import {
  ask,
  back,
  button,
  card,
  expect,
  expectText,
  hold,
  open,
  pickTime,
  type Platform,
  setOut,
  test,
} from './fixture'
import { fill, findDriver } from './forms'

const press = (page: Page, name: string) => button(page, name).click()

/** Submits a trip request and returns its id. `types` is empty if the form has no vehicle types. */
async function fileRequest(page: Page, passenger: string, types: string[]) {
  await open(page, 'carApply')
  const texts = {
    请输入用车人: passenger,
    出发地址: '省财政厅',
    请输入到达地址: '滨江宾馆',
    请输入用车人数: '6',
  }
  // The match must be exact, since the placeholder 请输入用车人 is also the beginning of 请输入用车人数.
  for (const [placeholder, text] of Object.entries(texts)) {
    await page.getByPlaceholder(placeholder, { exact: true }).fill(text)
  }
  // The hours 10 and 15 are also the period for which the full test asks for drivers.
  await pickTime(page, '出发时间：', '10')
  await pickTime(page, '预计回场时间：', '15')
  for (const [index, type] of types.entries()) {
    // The form starts with one row, so only further types add one. The new row is the last, hence
    // `last()` below.
    if (index) await press(page, '新增')
    await page.getByPlaceholder('车辆类型').last().click()
    await page.getByText(type, { exact: true }).last().click()
    await page.getByPlaceholder('车辆台数').last().fill('1')
  }
  await page.getByPlaceholder('请选择用车事由').click()
  await page.getByText('接待调研').click()
  const reply = page.waitForResponse('**/api/createTalOrviCarApplys')
  await press(page, '提交')
  return (await (await reply).json()).data.bizid as string
}

/**
 * The first way asks for two vehicle types and the second for none, which makes the dispatcher add
 * the second car. The dispatcher who handles the trip differs as well.
 */
const ways = [
  { chosen: 'for the requested types', passenger: '李明', types: ['轿车', '商务车'], sender: '孙丽' },
  { chosen: 'freely by the dispatcher', passenger: '王芳', types: [], sender: '周强' },
]
for (const { chosen, passenger, types, sender } of ways) {
  test(`a trip with two cars, chosen ${chosen}, goes from the request to the rating`, async ({
    platform,
  }) => {
    test.slow()
    // Gives every vehicle a terminal, so that the mileage of any free car is measured.
    for (const { carId } of vehicles(platform).by('keyId', ''))
      vehicles(platform).change(carId, { keyId: carId })
    const applicant = await platform.signIn(passenger)
    const bizid = await fileRequest(applicant, passenger, types)
    // The order matters, since the second approver can act only after the first. The history
    // checked near the end shows the second level on top.
    for (const user of ['张伟', '刘洋']) {
      const approver = await platform.signIn(user)
      await open(approver, 'approvalList')
      await card(approver, bizid).click()
      await press(approver, '同意')
      await expectText(approver, '操作成功！')
    }

    const manager = await platform.signIn('赵磊')
    await open(manager, 'deptAssignmentList')
    await card(manager, bizid).click()
    await expectText(manager, '滨江宾馆')
    // Submitting without a fleet must be refused, and so must choosing a unit in place of a fleet.
    await press(manager, '提交')
    await expectText(manager, '请选择车队！')
    await manager.getByPlaceholder('请选择车队').click()
    await manager.getByText('省财政厅').click()
    await expectText(manager, '只可选择车队')
    // The exact match skips longer texts that contain the word, such as the message 只可选择车队.
    await manager.getByText('车队', { exact: true }).first().click()
    await expect(manager.getByPlaceholder('请选择车队')).toHaveValue('车队')
    await press(manager, '提交')
    await expectText(manager, '分派成功')

    const dispatcher = await platform.signIn(sender)
    await open(dispatcher, 'assignmentList')
    await card(dispatcher, bizid).click()
    // Two requested types give two rows from the start. Without types there is just one row, so
    // both ways now continue with two.
    if (!types.length) await press(dispatcher, '新增')
    await expect(dispatcher.getByPlaceholder('请选择司机')).toHaveCount(2)
    await press(dispatcher, '确认分派')
    await expectText(dispatcher, '请至少分派一辆车')

    const { data: fleet } = await ask<{ data: { driverList: { name: string }[] } }>(
      dispatcher,
      'GET',
      '/api/getDriversList?startTime=2026-03-18 10:00:00&endTime=2026-03-18 15:00:00&pageSize=100',
    )
    // The test relies on the order of this list: the first driver must be free for the period and
    // the last one must be on a trip.
    const [first, ...others] = fleet.driverList.map(({ name }) => name)
    const cars = dispatcher.getByPlaceholder('请选择车辆')
    const drivers = dispatcher.getByPlaceholder('请选择司机')
    // Choosing a driver also fills in the car, whose plate is then used to try the same car in the
    // second row.
    await drivers.first().click()
    await findDriver(dispatcher, first)
    await expect(drivers.first()).toHaveValue(first)
    const plate = await cars.first().inputValue()

    await cars.last().click()
    await card(dispatcher, plate).click()
    await expectText(dispatcher, '这辆车已经被选啦！')
    // The car of the first row may still be listed as free, so it is excluded by its plate.
    await card(dispatcher, '空闲中').filter({ hasNotText: plate }).first().click()
    // The plate must be there before the next line reads it, because `inputValue` does not wait
    // for a value.
    await expect(cars.last()).not.toHaveValue('')
    const [picked, brought] = [await cars.last().inputValue(), await drivers.last().inputValue()]
    await drivers.last().click()
    // `pop` removes the busy driver as well, so the search for a free one below cannot find this
    // name again.
    await findDriver(dispatcher, others.pop()!)
    await expectText(dispatcher, '司机正在出车中')
    await findDriver(dispatcher, first)
    await expectText(dispatcher, '这个司机已经被选啦！')
    // Leaves out the driver who came with the car, so that the driver really changes.
    await findDriver(
      dispatcher,
      others.find((name) => name !== brought)!,
    )
    // Changing the driver must not change the car that was picked before.
    await expect(cars.last()).toHaveValue(picked)
    await press(dispatcher, '确认分派')
    await expectText(dispatcher, '分派成功')

    // A set counts each terminal once, so the size of 2 checked below proves that the mileage was
    // requested for two different cars.
    const terminals = new Set<string>()
    dispatcher.on('request', (request) => {
      if (request.url().endsWith('GetMileage')) terminals.add(request.postDataJSON().keyid)
    })
    // Each car is returned separately. The first card of the trip is the first car, and after its
    // return the second one.
    const bringBack = async () => {
      setOut(platform)
      await open(dispatcher, 'backList')
      await card(dispatcher, bizid).first().click()
    }
    await bringBack()
    await press(dispatcher, '确认回场')
    await expectText(dispatcher, '请选择结束时间')
    // An end at 05 lies before the start of the trip and is refused, while 07 is accepted.
    await pickTime(dispatcher, '结束时间：', '05')
    await pickTime(dispatcher, '回场时间：', '08')
    await press(dispatcher, '确认回场')
    await expectText(dispatcher, '结束时间要大于开始时间')
    await pickTime(dispatcher, '结束时间：', '07')
    // The mileage is filled in from the terminal, so it has to become something other than 0
    // without any typing.
    await expect(dispatcher.getByLabel('服务里程(KM)：')).not.toHaveValue('0')
    // Three decimals are one too many, so 12.345 is refused and 12.5 goes through.
    await dispatcher.getByLabel('过路(桥)费(元)：').fill('12.345')
    await press(dispatcher, '确认回场')
    await expectText(dispatcher, '过路(桥)费请输入整数部位7位，小数部位最多两位的数字')
    await dispatcher.getByLabel('过路(桥)费(元)：').fill('12.5')
    await press(dispatcher, '确认回场')
    await expectText(dispatcher, '数据提交成功！')

    await open(applicant, 'scoreList')
    // Some card must be visible first. Otherwise the next check would also pass on a list that is
    // still empty.
    await expect(card(applicant, '单据号').first()).toBeVisible()
    // One of the two cars is still out, so the trip cannot be rated yet.
    await expect(card(applicant, bizid)).toBeHidden()
    await bringBack()
    await pickTime(dispatcher, '结束时间：', '07')
    await pickTime(dispatcher, '回场时间：', '08')
    await press(dispatcher, '确认回场')
    await expectText(dispatcher, '数据提交成功！')
    expect(terminals.size).toBe(2)
    await open(dispatcher, 'backList')
    await expect(card(dispatcher, bizid)).toBeHidden()

    // Searching again reloads the list, which now has to contain the trip.
    await applicant.getByLabel('筛选').click()
    await press(applicant, '查询')
    await card(applicant, bizid).click()
    await expect(applicant.locator('.history li').first()).toContainText('二级审批')
    // Index 2 is the third star of the first car. The second car is left at its preset 5, which
    // gives the scores 3 and 5 below.
    await applicant.getByRole('radio').nth(2).click()
    await press(applicant, '确认')
    await expectText(applicant, '评价成功！')
    await expect(card(applicant, bizid)).toContainText('已评价')
    const path = `/api/talOrviCarSendsListByBizId?bizid=${bizid}`
    const rated = await ask<{ data: { driverscore: number }[] }>(applicant, 'GET', path)
    expect(rated.data.map(({ driverscore }) => driverscore)).toEqual([3, 5])
  })
}

test('if the mileage of a returned car fails to load, the dispatcher has to enter it', async ({
  platform,
}) => {
  const page = await platform.signIn('周强')
  setOut(platform)
  await openFirst('backList')(page)
  await pickTime(page, '结束时间：', '07')
  let fail = () => {}
  // A promise runs its callback at once, so `fail` is the real function before anything can call
  // it.
  const held = new Promise<void>((resolve) => (fail = resolve))
  // Requests wait until `fail` is called. The promise stays resolved afterwards, so later requests
  // are aborted immediately.
  await page.route('**/GetMileage', (route) => held.then(() => route.abort()))
  await page.getByLabel('回场时间：').click()
  const picker = page.locator('.van-picker').filter({ visible: true })
  // The refused hour 22 leaves the picker open, so the second pass can choose 08 in it.
  for (const hour of ['22时', '08时']) {
    await picker.getByText(hour).dispatchEvent('click')
    await picker.getByText('确认').click()
    if (hour === '22时') await expectText(page, '回场时间不能大于当前时间！')
  }
  // The form cannot be submitted while the mileage is still being loaded.
  await expect(page.locator('.van-button--loading')).toBeDisabled()
  fail()
  await expectText(page, '未能获取服务里程，请填写')
  await press(page, '确认回场')
  await expectText(page, '请输入正确服务里程')
  const mileage = page.getByLabel('服务里程(KM)：')
  await mileage.fill('12')
  // Changing the time asks for the mileage again. That request fails too, and must not wipe out
  // the 12 typed by hand.
  const asked = page.waitForEvent('requestfailed')
  await pickTime(page, '回场时间：', '08')
  await asked
  await expect(mileage).toHaveValue('12')
  await press(page, '确认回场')
  await expectText(page, '数据提交成功！')
})

/** Opens an applicant's request that waits for cars. */
async function openWaiting(page: Page, applicant: string) {
  // The first card for the applicant must be a trip without cars, so the users passed in have to
  // have one.
  await open(page, 'assignmentList')
  await card(page, applicant).first().click()
}

test('a car whose details fail to load can be assigned, but a driver without a car is left out', async ({
  platform,
}) => {
  const page = await platform.signIn('周强')
  await openWaiting(page, '王芳')
  // A reply of null must be treated as a failure and not break the page.
  await page.route('**/api/systemCar2other', (route) => route.fulfill({ json: null }))
  await press(page, '自备车保障')
  await expectText(page, '操作失败')

  // The reply has no car details, so the plate has to come from the list that was already loaded.
  await page.route('**/api/getCarDetail*', (route) => route.fulfill({ json: { code: '1' } }))
  await page.getByPlaceholder('请选择司机').click()
  await card(page, '空闲中').first().click()
  await expect(page.getByPlaceholder('请选择车辆')).not.toHaveValue('')
  await press(page, '新增')
  // An empty reply means that no car is found for the second driver, whose row therefore stays
  // incomplete.
  await page.route('**/api/getDriverCarList*', (route) => route.fulfill({ body: '' }))
  await page.getByPlaceholder('请选择司机').last().click()
  await card(page, '空闲中').nth(1).click()
  await expect(page.getByPlaceholder('请选择司机').last()).not.toHaveValue('')

  const sent: { carUseModel: string; carmodel: string }[] = []
  page.on('request', (request) => request.url().includes('assignCar') && sent.push(request.postDataJSON()))
  // A double click must still send a single request, as `sent` shows below.
  await page.getByRole('button', { name: '确认分派' }).dblclick()
  await expectText(page, '请分派完整车辆或司机')
  await expectText(page, '分派成功')
  expect(sent).toHaveLength(1)
  // The pattern allows exactly one car: `,11,赣A11111,21,王刚` fits, but a second car after a
  // semicolon would not. The driver without a car is thus missing from the request.
  expect(sent[0]).toMatchObject({
    carUseModel: '1',
    carmodel: expect.stringMatching(/^,\d+,[^,;]+,\d+,[^,;]+$/),
  })
})

test('a dispatcher can choose vehicles only after the trip is loaded, because the list needs its fleet and period', async ({
  platform,
}) => {
  const page = await platform.signIn('孙丽')
  // The reply for the trip is held back until the list of assigned cars has been answered. At that
  // moment no vehicle field may exist yet.
  const held = page.waitForRequest('**/api/talOrviCarSendsListByBizId*')
  await page.route('**/api/talOrviCarApplys/*', async (route) => {
    await (await held).response()
    await expect(page.getByPlaceholder('请选择车辆')).toHaveCount(0)
    await route.continue()
  })
  await openWaiting(page, '李明')
  const asked = page.waitForRequest('**/api/getCarList*')
  await page.getByPlaceholder('请选择车辆').first().click()
  // The request for vehicles has to carry the unit and the start time, both of which come from the
  // trip.
  expect(Object.fromEntries(new URL((await asked).url()).searchParams)).toMatchObject({
    orgId: expect.stringMatching(/\d/),
    startTime: expect.stringMatching(/^2026-03/),
  })
})

test('a dispatcher sees that a colleague has already assigned a car, and must confirm an additional one', async ({
  platform,
}) => {
  const [slow, quick] = [await platform.signIn('周强'), await platform.signIn('孙丽')]
  await openWaiting(slow, '王芳')
  // The list of drivers is opened before the colleague assigns a car, so this page keeps working
  // with the earlier state.
  await slow.getByPlaceholder('请选择司机').click()

  await openWaiting(quick, '王芳')
  await quick.getByPlaceholder('请选择司机').click()
  await card(quick, '空闲中').first().click()
  const car = quick.getByPlaceholder('请选择车辆').first()
  await expect(car).toHaveValue(/赣/)
  const plate = await car.inputValue()
  await press(quick, '确认分派')
  await expectText(quick, '分派成功')

  // The colleague took the first free entry, so this page takes the second. The refusal is then
  // due to the changed trip and not to the same car.
  await card(slow, '空闲中').nth(1).click()
  await press(slow, '确认分派')
  await expectText(slow, '该订单的派车情况已有变化')
  await expectText(slow, plate)
  // The refused choice is gone, and an additional car needs a row that the dispatcher adds on
  // purpose.
  await expect(slow.getByPlaceholder('请选择车辆')).toHaveCount(0)
  await press(slow, '新增')
  await slow.getByPlaceholder('请选择司机').click()
  await card(slow, '空闲中').nth(1).click()
  await press(slow, '确认分派')
  // The plate is matched without its first character, so 赣A12345 is looked for as A12345 and `.+`
  // covers whatever stands before it.
  await expect(slow.getByRole('dialog')).toContainText(
    new RegExp(`该订单已派出.+${plate.slice(1)}，确定再派车？.+原车未出车的，里程填0。`),
  )
  await press(slow, '再派车')
  await expectText(slow, '分派成功')
})

for (const [user, colleague, applicant] of [
  ['孙丽', '周强', '李明'],
  ['周强', '孙丽', '王芳'],
]) {
  test(`${user} cannot replace the new assignment of a colleague, even if the list of assigned cars fails to load`, async ({
    platform,
  }) => {
    const [slow, quick] = [await platform.signIn(user), await platform.signIn(colleague)]
    for (const [index, page] of [slow, quick].entries()) {
      await openWaiting(page, applicant)
      await page.getByPlaceholder('请选择司机').first().click()
      // The index gives the two dispatchers different drivers, 0 for the first free one and 1 for
      // the next.
      await card(page, '空闲中').nth(index).click()
    }
    const car = slow.getByPlaceholder('请选择车辆')
    const picked = await car.first().inputValue()
    // Coming back from the lease screen makes the page read the trip again. The wait ensures that
    // this has happened before the next step.
    async function lookIntoLease() {
      await press(slow, '租赁派车')
      await expectText(slow, '租赁用车申请')
      const read = slow.waitForResponse('**/api/talOrviCarApplys/*')
      await back(slow)
      await read
    }
    async function isRefused() {
      const reply = slow.waitForResponse('**/api/assignCar')
      await press(slow, '确认分派')
      // The refusal comes from the server, so the request has to be sent. The page must keep the
      // chosen car meanwhile.
      expect((await (await reply).json()).msg).toContain('该订单的派车情况已有变化')
      await expect(car.first()).toHaveValue(picked)
    }

    await lookIntoLease()
    await press(quick, '确认分派')
    await expectText(quick, '分派成功')
    const list = '**/api/talOrviCarSendsListByBizId*'
    // The page can now learn that the trip has changed, but not which cars were assigned. It must
    // not take the newer trip data as permission to overwrite them.
    await slow.route(list, (route) => route.abort())
    await lookIntoLease()
    await isRefused()
    // The list fails in three ways in turn: aborted, answered with an error code, and left without
    // a reply. Each newer route takes precedence over the previous one.
    await slow.route(list, (route) => route.fulfill({ json: { code: '500', msg: '演练中的拒绝' } }))
    await isRefused()
    const release = await hold(slow, list)
    await isRefused()
    // A second attempt while the list is still pending must be refused just like the first.
    await isRefused()
    release()
    const plates = () => car.evaluateAll((fields) => fields.map((field) => (field as HTMLInputElement).value))
    // Once the list arrives, the car chosen here must disappear. The check is repeated because the
    // page updates some time after the release.
    await expect.poll(plates).not.toContain(picked)
  })
}

/**
 * These records hold just the fields that the screens need. The tests combine them and override
 * single fields.
 */
const trip = { bizid: 'YC1', carUseModel: '1', toplace: '党校', preusetime: '2026-03-18 10:00:00' }
const record = { carSendId: 'PC1', bizid: 'YC1', carModel: '1', startusetime: '2026-03-18 10:00:00' }
const car = { carid: '11', carno: '赣A11111', driverId: '21', driverName: '王刚' }

/** Makes the server return only these fields of the trip and its cars. */
async function tell(page: Page, told: object, cars: object[]) {
  // Fields in `told` replace those of `trip`. Playwright prefers the newest route, so a later call
  // overrides the replies of an earlier one.
  const json = { ...trip, ...told }
  await page.unroute('**/api/talOrviCar*')
  await page.route('**/api/talOrviCar*/**', (route) => route.fulfill({ json }))
  await page.route('**/api/talOrviCarSendsListByBizId*', (route) => route.fulfill({ json: { data: cars } }))
}

test('the dispatcher sees the assigned cars, and buttons for other providers before and after assignment', async ({
  platform,
}) => {
  const page = await platform.signIn('周强')
  // The three cases are a car without a start time, one with a start time, and a record without
  // any car. In the last case nothing can be listed, so an empty vehicle field must be offered.
  for (const [isapproval, sent, isListed] of [
    ['5', { ...record, ...car, startusetime: undefined }, true],
    ['4', { ...record, ...car }, true],
    ['4', record, false],
  ] as const) {
    await tell(page, { isapproval }, [sent])
    // Visiting the list in between makes the details load again with the new replies.
    await open(page, 'assignmentList')
    await open(page, 'assignmentCar', { id: 'YC1' })
    await expect(button(page, '确认分派')).toBeVisible()
    await expect(page.getByText(car.carno)).toBeVisible({ visible: isListed })
    await expect(page.getByPlaceholder('请选择车辆')).toHaveCount(isListed ? 0 : 1)
    for (const help of ['租赁派车', '澄泓保障', '自备车保障']) await expect(button(page, help)).toBeVisible()
  }
})

test('after a failed rating, the chosen stars stay unless somebody else has rated the trip meanwhile', async ({
  platform,
}) => {
  const page = await platform.signIn('王芳')
  // An empty `driverscore` marks a car that is not rated yet.
  const served = { returndate: '2026-03-18 12:00:00', totalmileage: 0, driverscore: '' }
  // An outside provider may send no data about its car.
  const cars = [
    { ...record, ...car, ...served },
    { carSendId: 'PC2', bizid: 'YC1', ...served },
  ]
  await tell(page, { isapproval: '6', carUseModel: '3' }, cars)
  await page.route('**/api/carScore*', (route) => route.fulfill({ json: null }))
  await open(page, 'scoreDetail', { id: 'YC1' })
  // A locator is evaluated anew at each use, so this one finds the stars chosen later.
  const stars = page.getByRole('radio', { checked: true })
  await page.getByRole('radio').nth(2).click()
  const asked = page.waitForRequest('**/api/carScore*')
  await press(page, '确认')
  // The first car gets the chosen 3, and the second one its preset 5, even though nothing but its
  // id is known.
  expect((await asked).url()).toMatch(/score=PC1,3;PC2,5$/)
  await expectText(page, '评价失败！')
  await expect(stars.first()).toHaveAccessibleName(/3/)

  // Now the server reports both cars as rated with 4. Confirming again must show these scores and
  // not send the 3 and 5.
  await tell(
    page,
    { isapproval: '9' },
    cars.map((one) => ({ ...one, driverscore: 4 })),
  )
  await press(page, '确认')
  await expect(button(page, '确认')).toBeHidden()
  await expect(page.getByRole('img', { name: '4星' })).toHaveCount(2)
})

test('after a network error, the input for an assignment, return or rating stays, even if the trip has changed', async ({
  platform,
}) => {
  const sent = { ...record, ...car }
  // Each entry names the screen, the state of the trip, the input, the request that fails and the
  // check that the input survived.
  for (const { user, route, told, enter, button: name, path, kept } of [
    {
      user: '周强',
      route: 'assignmentCar',
      told: { isapproval: '4' },
      enter: async (page: Page) => {
        await page.getByPlaceholder('请选择司机').click()
        await card(page, '空闲中').first().click()
      },
      button: '确认分派',
      path: '**/api/assignCar',
      kept: (page: Page) => expect(page.getByPlaceholder('请选择车辆')).toHaveValue(/赣/),
    },
    {
      user: '周强',
      route: 'backDetail',
      told: { isapproval: '5' },
      enter: async (page: Page) => {
        await pickTime(page, '结束时间：', '07')
        await pickTime(page, '回场时间：', '08')
        await page.getByLabel('服务里程(KM)：').fill('25')
      },
      button: '确认回场',
      path: '**/api/returnCar',
      kept: (page: Page) => expect(page.getByLabel('服务里程(KM)：')).toHaveValue('25'),
    },
    {
      user: '王芳',
      route: 'scoreDetail',
      told: { isapproval: '6' },
      enter: (page: Page) => page.getByRole('radio').nth(2).click(),
      button: '确认',
      path: '**/api/carScore*',
      kept: (page: Page) => expect(page.getByRole('radio', { checked: true })).toHaveAccessibleName(/3/),
    },
  ]) {
    const page = await platform.signIn(user)
    // An assignment starts without cars. The other screens get one that started at 06:00, so that
    // the end at 07 entered below is valid.
    const cars = route === 'assignmentCar' ? [] : [{ ...sent, startusetime: '2026-03-18 06:00:00' }]
    await tell(page, told, cars)
    // The three screens read different parameters, so all of them are passed each time.
    await open(page, route, { id: 'YC1', carSendId: 'PC1', isreturn: '0' })
    await enter(page)
    // While the user is typing, the trip gets a new modification time and its car a mileage of
    // 3.1. The typed 25 must not be replaced by it.
    await tell(
      page,
      { ...told, modifedon: '2026-03-18 09:01:00' },
      cars.map((one) => ({ ...one, totalmileage: 3.1 })),
    )
    await page.route(path, (route) => route.abort())
    await press(page, name)
    await expectText(page, /网络连接错误|数据接口异常/)
    await kept(page)
    // After the failure the page can notice the change, so the second attempt has to ask before it
    // sends.
    await press(page, name)
    await expect(button(page, '仍要提交')).toBeVisible()
  }
})

test('the dispatcher can replace a car that broke down, and the applicant sees both cars', async ({
  platform,
}) => {
  setOut(platform)
  const [dispatcher, applicant] = [await platform.signIn('孙丽'), await platform.signIn('李明')]
  await open(dispatcher, 'assignmentList')
  await dispatcher.getByLabel('筛选').click()
  // The filter narrows the list to trips that already have cars, as there must be one to replace.
  await fill(dispatcher, { '用车人：': '李明', '状态：': { choice: '已分派' } })
  await press(dispatcher, '查询')
  await card(dispatcher, '已派车').first().click()
  const car = dispatcher.getByPlaceholder('请选择车辆').first()
  await expect(car).toHaveValue(/赣/)
  const broken = await car.inputValue()
  // The card was found by its applicant, so the id of the trip has to be taken from the page
  // address.
  const bizid = new URLSearchParams(dispatcher.url().split('?')[1]).get('id')!
  await car.click()
  await card(dispatcher, '空闲中').first().click()
  // Waits until the old plate is gone, as `next` could otherwise hold the plate of the broken car.
  await expect(car).not.toHaveValue(broken)
  const next = await car.inputValue()
  await press(dispatcher, '确认分派')
  await expectText(dispatcher, '分派成功')

  await open(applicant, 'orderDetail', { Bizid: bizid })
  // The same locator serves both visits to the details, because it looks for the cards at each
  // use.
  const cars = applicant.locator('.card')
  await expect(cars.filter({ hasText: next })).toBeVisible()
  await expect(cars.filter({ hasText: '车辆类型：' }).last()).toContainText(broken)

  await open(dispatcher, 'backList')
  // The plate alone could match a return for another trip, so the card must also contain the trip
  // id.
  await card(dispatcher, broken).filter({ hasText: bizid }).click()
  await pickTime(dispatcher, '回场时间：', '09')
  await press(dispatcher, '确认回场')
  await expectText(dispatcher, '数据提交成功！')
  // Leaving the details and opening them again loads the return that was just entered.
  await open(applicant, 'orderList')
  await open(applicant, 'orderDetail', { Bizid: bizid })
  await expect(cars.filter({ hasText: broken })).toContainText('已回场')
  // Returning the broken car must not mark its replacement as returned.
  await expect(cars.filter({ hasText: next })).not.toContainText('已回场')
})

test('assigning a fleet to a trip that was cancelled meanwhile shows a message with this reason', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  await open(page, 'deptAssignmentList')
  const read = page.waitForResponse('**/api/talOrviCarApplys/*')
  await card(page, '待派车').first().click()
  // The trip is cancelled after the page has read it, so the page still believes that a fleet can
  // be assigned.
  await ask(page, 'POST', `/api/returnApply?bizid=${(await (await read).json()).bizid}`)
  // The fleet is already filled in, so the refusal cannot come from an empty field.
  await expect(page.getByPlaceholder('请选择车队')).toHaveValue('车队')
  await press(page, '提交')
  await expectText(page, '该订单已取消，不能分派车队')
})

test('a fleet can be chosen and submitted even if the trip fails to load', async ({ platform }) => {
  const page = await platform.signIn('赵磊')
  await page.route('**/api/talOrviCarApplys/*', (route) => route.abort())
  await open(page, 'deptAssignmentDetail', { id: 'YC1' })
  await page.getByPlaceholder('请选择车队').click()
  await page.getByText('车队', { exact: true }).first().click()
  // This pattern has no part after the name, so it stops the submission, while the route above
  // stops the reading of a single trip.
  await page.route('**/api/talOrviCarApplys', (route) => route.abort())
  const asked = page.waitForRequest('**/api/talOrviCarApplys')
  await press(page, '提交')
  // The id comes from the page address and the fleet from the choice, so the request is complete
  // without the trip's data.
  expect((await asked).postDataJSON()).toMatchObject({ bizid: 'YC1', isapproval: '4', fleetname: '车队' })
  await expectText(page, '网络连接错误')
})

test('if a trip fails to load, the dispatcher can reload or end it, but not assign cars', async ({
  platform,
}) => {
  const page = await platform.signIn('孙丽')
  await page.route('**/api/talOrviCarApplys/*', (route) => route.abort())
  await openWaiting(page, '李明')
  await expectText(page, '数据接口异常！')
  await expect(button(page, '确认分派')).toBeHidden()
  await expect(page.getByText('澄泓保障')).toBeHidden()
  // A colleague assigns a car while this page has no data. The retry must therefore show the
  // colleague's car and not an empty form.
  const colleague = await platform.signIn('周强')
  await openWaiting(colleague, '李明')
  await colleague.getByPlaceholder('请选择司机').first().click()
  await card(colleague, '空闲中').first().click()
  await press(colleague, '确认分派')
  await expectText(colleague, '分派成功')
  await page.unroute('**/api/talOrviCarApplys/*')
  await press(page, '加载失败，点击重试')
  await expect(page.getByPlaceholder('请选择车辆').first()).toHaveValue(/赣/)
  // Loading is blocked again before the page is reloaded, to prove that a trip can be ended
  // without its data.
  await page.route('**/api/talOrviCarApplys/*', (route) => route.abort())
  await page.reload()

  await press(page, '订单终止')
  await page.getByPlaceholder('请输入终止原因').fill('行程取消')
  const ended = page.waitForRequest('**/api/returnApply*')
  await press(page, '终止')
  // The typed reason is sent with the prefix 终止：, so 行程取消 arrives as 终止：行程取消.
  expect(new URL((await ended).url()).searchParams.get('comments')).toBe('终止：行程取消')
  await expectText(page, '终止成功！')
})

test('a search by period needs a valid start and end date, and sends a single request', async ({
  platform,
}) => {
  const page = await platform.signIn('吴敏')
  // Collects the parameters of each list request, so that refused searches would show up as extra
  // entries.
  const asked: object[] = []
  page.on('request', (request) => {
    const { pathname, searchParams } = new URL(request.url())
    if (pathname.endsWith('nomalUseCarApplyList')) asked.push(Object.fromEntries(searchParams))
  })
  await open(page, 'deptAssignmentList')
  const chooseDay = async (placeholder: string, day: number) => {
    await page.getByPlaceholder(placeholder).click()
    await page
      .locator('.van-calendar__day')
      .filter({ visible: true })
      .getByText(String(day), { exact: true })
      .click()
  }
  await page.getByLabel('筛选').click()
  // The end date cannot be chosen first. The later search still complains about a missing end, so
  // the 10 was not kept.
  await chooseDay('请输入申请结束时间', 10)
  await expectText(page, '申请开始时间不能为空！')
  await chooseDay('请输入申请开始时间', 12)
  await press(page, '查询')
  await expectText(page, '申请结束时间不能为空！')
  // The 11th lies before the start on the 12th and is refused, whereas the same day as start and
  // end is allowed.
  await chooseDay('请输入申请结束时间', 11)
  await expectText(page, '申请结束时间不能小于申请开始时间！')
  await chooseDay('请输入申请结束时间', 12)
  await press(page, '查询')
  const day = '2026-03-12 00:00:00'
  await expectText(page, '暂无数据')
  const always = { isapproval: '1,3,4', size: '10' }
  // Exactly two requests are expected: the first load without dates and the one valid search.
  expect(asked).toEqual([always, { ...always, startTime: day, endTime: day }])
})

async function chooseFleet(page: Page) {
  await openFirst('deptAssignmentList', '已审批')(page)
  await page.getByPlaceholder('请选择车队').click()
  await page.getByText('车队', { exact: true }).first().click()
  await expect(page.getByPlaceholder('请选择车队')).toHaveValue('车队')
}
async function chooseDriver(page: Page) {
  await openWaiting(page, '王芳')
  await page.getByPlaceholder('请选择司机').click()
  await card(page, '空闲中').first().click()
  // The car is filled in after the driver is chosen, and an assignment without it would be
  // incomplete.
  await expect(page.getByPlaceholder('请选择车辆')).not.toHaveValue('')
}
async function enterReturn(page: Page, platform: Platform) {
  setOut(platform)
  await openFirst('backList')(page)
  await pickTime(page, '结束时间：', '07')
  await pickTime(page, '回场时间：', '08')
  // Waits for the measured mileage, because the button is disabled while it is loading.
  await expect(page.getByLabel('服务里程(KM)：')).not.toHaveValue('0')
}

// Each drill repeats one submission of the tests above. A `tap` with two names covers a button
// that opens a further step, and the rating needs no input because the stars are preset.
drills([
  {
    name: 'assigning a fleet to a trip',
    user: '赵磊',
    ready: chooseFleet,
    tap: '提交',
    path: '/talOrviCarApplys',
  },
  {
    name: 'assigning a car to a trip',
    user: '周强',
    ready: chooseDriver,
    tap: '确认分派',
    path: '/assignCar',
    settles: true,
    others: ['自备车保障'],
  },
  {
    name: 'ending a trip before a car is assigned',
    user: '周强',
    ready: chooseDriver,
    tap: ['订单终止', '终止'],
    path: '/returnApply',
    others: ['确认分派'],
  },
  {
    name: 'entering the return of a car',
    user: '周强',
    ready: enterReturn,
    tap: '确认回场',
    path: '/returnCar',
  },
  {
    name: 'rating a trip',
    user: '王芳',
    ready: openFirst('scoreList', '已回场'),
    tap: '确认',
    path: '/carScore',
  },
])
