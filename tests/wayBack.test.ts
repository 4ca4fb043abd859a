/*
 * Checks what survives when a user goes back or changes a form: open dialogs close singly, lists
 * keep their filter and position, and chosen or typed values stay. The tests work through the
 * screens, but also record the requests that the page sends and hold back answers, to fix an order
 * of events that would otherwise depend on timing. Such listeners and holds have to be set before
 * the action that causes the request.
 */
import type { Page } from '@playwright/test'
import { trips } from '../server/areas/vehicle-use/trips.ts'
import { ask, back, button, cards, expect, expectText, hold, open, pickTime, setOut, test } from './fixture'
import { fieldAsking } from './forms'

const backKey = (page: Page) => page.evaluate(() => history.back())
/**
 * Toasts and notifications are left out, because they can appear at any time and would spoil the
 * counts.
 */
const popups = (page: Page) => page.locator('.van-popup:not(.van-toast, .van-notify):visible')
const place = (page: Page) => page.evaluate(() => Math.round(scrollY))

test('the back key closes open dialogs and pickers one by one before it leaves the screen', async ({
  platform,
}) => {
  const page = await platform.signIn('孙丽')
  // Expects the back key to close one popup and keep the address. `left` is the number that stays
  // open: `closes(1)` needs two popups before and one after.
  const closes = async (left = 0) => {
    await expect(popups(page)).toHaveCount(left + 1)
    const address = page.url()
    await backKey(page)
    await expect(popups(page)).toHaveCount(left)
    await expect(page).toHaveURL(address)
  }
  // The home is the first history entry. If the back key didn't close the popup, it would leave the app.
  for (let again = 0; again < 2; again++) {
    // The second round shows that the popup still works after the back key has closed it once.
    await page.getByLabel(/^待办事项/).click()
    await closes()
  }
  await open(page, 'carApply')
  await fieldAsking(page, '请输入用车人').fill('王芳')
  await page.getByLabel('出发时间：').click()
  await closes()
  await fieldAsking(page, '车辆类型').click()
  await closes()
  await expect(fieldAsking(page, '请输入用车人')).toHaveValue('王芳')

  await open(page, 'orderList')
  await page.getByLabel('筛选').click()
  await fieldAsking(page, '使用部门').click()
  // Without this wait, the back key could come before the tree opens, and close the filter
  // instead.
  await expect(page.getByRole('tree')).toBeVisible()
  await backKey(page)
  await fieldAsking(page, '请选择出发时间').click()
  // The time picker lies over the filter, so the first step leaves one popup and the next leaves
  // none. The two back steps after that lead to the form, still filled in, and to the home.
  await closes(1)
  await closes()
  await backKey(page)
  await expect(fieldAsking(page, '请输入用车人')).toHaveValue('王芳')
  await backKey(page)
  await expect(page).toHaveURL(/#\/index/)

  const { data } = await ask<{ data: { driverList: { driverId: string }[] } }>(
    page,
    'GET',
    `/api/getDriversList?fleetid=${await page.evaluate(() => localStorage.groupid)}`,
  )
  await open(page, 'baseInfoDriverList', { driverId: data.driverList[0].driverId })
  await page.locator('.van-image img').click()
  await closes()
  await open(page, 'assignmentList')
  await cards(page).first().click()
  await button(page, '订单终止').click()
  await closes()
})

test('after going back, a list has the same filter and scroll position and shows changed records', async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  // Collects the query of each list request in the order sent, so the last entry tells how far the
  // list has loaded.
  const asked: URLSearchParams[] = []
  page.on(
    'request',
    (sent) => sent.url().includes('ApplyList') && asked.push(new URL(sent.url()).searchParams),
  )
  // Scrolls to the bottom again and again until the last request asks for at least this page. One
  // request must have been sent before, or `at(-1)` is undefined.
  const scrollOn = (pages: number) =>
    expect
      .poll(() => page.evaluate(() => scrollTo(0, 1e6)).then(() => Number(asked.at(-1)!.get('page'))), {
        intervals: [100],
        timeout: 20_000,
      })
      .toBeGreaterThanOrEqual(pages)

  await open(page, 'orderList')
  await expect(cards(page).first()).toBeVisible()
  // Moves away from the top first; otherwise the position 0 expected after the search would prove
  // nothing.
  await scrollOn(1)
  await page.getByLabel('筛选').click()
  await fieldAsking(page, '请输入车牌号').fill('赣')
  // Holds the answer until the filter has closed, so the new list arrives afterwards and must
  // still start at the top.
  const release = await hold(page, '**/api/nomalUseCarApplyList*')
  await button(page, '查询').click()
  await expect(popups(page)).toHaveCount(0)
  release()
  await expect(cards(page).first()).toBeInViewport()
  expect(await place(page)).toBe(0)

  await scrollOn(5)
  await expect(page.locator('.list .block').last()).not.toHaveAttribute('style', /height/)
  // Takes the eighth card from the end and reads its number: optional capitals and at least eight
  // digits, so "AB12345678" matches but "1234567" doesn't.
  const bizid = (await cards(page).nth(-8).innerText()).match(/[A-Z]*\d{8,}/)![0]
  const card = cards(page).filter({ hasText: bizid })
  await card.evaluate((shown) => shown.scrollIntoView({ block: 'center' }))
  const before = await place(page)
  // A normal click may scroll the card into view first, which would change the position just
  // measured.
  await card.dispatchEvent('click')
  await expect(page.getByText('到达地址').first()).toBeVisible()
  trips(platform).change(bizid, { contactsname: '另一位' })
  // Empties the array that the listener fills, so the checks below see only requests sent after
  // going back.
  asked.length = 0
  await back(page)
  await expect(card).toContainText('另一位')
  await expect(card).toBeInViewport()
  expect(await place(page)).toBe(before)
  // `get` returns null for a missing parameter, so this fails if any request has lost the filter.
  expect(asked.map((query) => query.get('carNo'))).not.toContain(null)
  expect(asked.map((query) => query.get('page'))).not.toContain('0')

  // Opening the list anew, unlike going back to it, starts with an empty filter.
  await open(page, 'mine')
  await open(page, 'orderList')
  await page.getByLabel('筛选').click()
  await expect(fieldAsking(page, '请输入车牌号')).toHaveValue('')
})

test('in a request for a vehicle inspection, the chosen driver stays until another car is chosen', async ({
  platform,
}) => {
  const page = await platform.signIn('王芳')
  const driver = fieldAsking(page, '司机姓名')
  const chooseCar = async (place: number) => {
    await fieldAsking(page, '车牌号').click()
    await page.getByRole('searchbox').fill('赣')
    await button(page, '搜索').click()
    await page.getByRole('treeitem', { name: '赣' }).nth(place).click()
  }
  await open(page, 'otherCarApply')
  await chooseCar(0)
  await expect(driver).not.toHaveValue('')
  const own = await driver.inputValue()
  await driver.click()
  // Leaves out the car's own driver, so that the choice is sure to differ from the value filled in
  // with the car.
  await cards(page).filter({ hasNotText: own }).last().click()
  await expect(driver).not.toHaveValue(own)
  const picked = await driver.inputValue()

  // Opens the choice of cars and leaves it without choosing, which must not reset the driver.
  await fieldAsking(page, '车牌号').click()
  await expect(page.getByRole('tree')).toBeVisible()
  await back(page)
  await fieldAsking(page, '请选择事由').click()
  await page.getByText('确认').click()
  await pickTime(page, '出发时间：', '10')
  await pickTime(page, '预计回场时间：', '12')
  await expect(driver).toHaveValue(picked)
  await chooseCar(1)
  await expect(driver).not.toHaveValue(picked)

  // The blank after the name is intended: the request below must contain it without the blank.
  for (const name of ['请输入报到地点', '请输入目的地', '请输入联系人'])
    await fieldAsking(page, name).fill('王芳 ')
  const filed = page.waitForRequest('**/api/startOtherUserApply')
  await button(page, '提交').dispatchEvent('click')
  expect((await filed).postDataJSON()).toMatchObject({ contactsname: '王芳' })
  await expectText(page, '申请成功！')
})

test('the mileage of a trip is calculated after its car is loaded, and never replaces a typed value', async ({
  platform,
}) => {
  setOut(platform)
  const page = await platform.signIn('孙丽')
  const mileage = page.getByLabel('服务里程(KM)：')
  const measured: { keyid?: string; startDateStr?: string }[] = []
  page.on('request', (sent) => sent.url().endsWith('GetMileage') && measured.push(sent.postDataJSON()))
  await open(page, 'backList')
  const showCars = await hold(page, '**/api/talOrviCarSendsListByBizId*')
  await cards(page).first().click()
  await expect(page.locator('.van-skeleton').first()).toBeVisible()
  // While the car's data is held back, the skeleton shows and no mileage may be requested.
  expect(measured).toEqual([])
  showCars()
  await pickTime(page, '回场时间：', '07')
  await expect(mileage).not.toHaveValue('0')
  // Exactly one request is allowed, and its start date must already be filled in.
  expect(measured).toEqual([expect.objectContaining({ startDateStr: expect.stringMatching(/^2026/) })])

  // Holds the second calculation while 77 is typed, so its answer comes late and must not replace
  // the typed value.
  const answer = await hold(page, '**/api/GetMileage')
  await pickTime(page, '回场时间：', '08')
  await mileage.fill('77')
  const answered = page.waitForResponse('**/api/GetMileage')
  answer()
  await (await answered).finished()
  await pickTime(page, '结束时间：', '07')
  await expect(mileage).toHaveValue('77')
})
