/*
 * Checks what users see and touch: whether fields line up and fit on the screen, how pickers
 * correct or refuse a date, and how failed files are retried. Where a test needs a particular
 * record, it reads or changes the server's tables directly through trips, users and drivers, then
 * looks at that record through the page. Positions are compared with bounding boxes and
 * toBeInViewport, so the viewport size and the text size are part of the test data.
 */
import type { Page } from '@playwright/test'
import { drivers } from '../server/areas/fleet/vehicles.ts'
import { users } from '../server/core/users.ts'
import { trips } from '../server/areas/vehicle-use/trips.ts'
import { button, cards, expect, expectText, open, password, test } from './fixture'

const red = (page: Page) => page.locator('[data-refused]')
/**
 * Hidden sheets are filtered out, so toBeHidden on this locator passes whether a closed sheet
 * stays in the page or is removed.
 */
const popup = (page: Page) => page.locator('.van-popup--bottom').filter({ visible: true })

test('the return time opens one hour after departure, and day 31 becomes 30 in a month with 30 days', async ({
  platform,
}) => {
  const page = await platform.signIn('李明')
  await open(page, 'carApply')
  const [start, end] = [page.getByLabel('出发时间：'), page.getByLabel('预计回场时间：')]
  async function pick(field: typeof start, ...turns: string[]) {
    await field.click()
    for (const turn of turns) {
      // dispatchEvent sends the click straight to the item, even if the picker column has scrolled
      // it out of view or something covers it.
      await popup(page).getByText(turn).dispatchEvent('click')
      // The column must settle on one choice before the next is made, because turning the month
      // changes which days exist.
      await expect(popup(page).locator('.van-picker-column__item--selected', { hasText: turn })).toHaveCount(
        1,
      )
    }
    await popup(page).getByText('确认').click()
    await expect(popup(page)).toBeHidden()
  }

  await pick(start)
  await expect(start).toHaveValue(/^2026-03-18 09:/)
  // The picker stands in March, so day 31 can be chosen first; turning to April then has to bring
  // it down to 30.
  await pick(start, '31日', '04月', '15时', '30分')
  await expect(start).toHaveValue('2026-04-30 15:30')
  await pick(end)
  await expect(end).toHaveValue('2026-04-30 16:30')
  // This makes the return 14:30, an hour before the departure at 15:30. The field is emptied and
  // marked until a later time, 17:30, is accepted.
  await pick(end, '14时')
  await expectText(page, '回场时间不能小于出发时间！')
  await expect(end).toHaveValue('')
  await expect(red(page)).toContainText('预计回场时间')
  await pick(end, '17时')
  await expect(red(page)).toHaveCount(0)
})

test('the Enter key submits the login and the filter of a list, and the list then shows that it is filtered', async ({
  platform,
}) => {
  const page = await platform.phone()
  await page.getByPlaceholder('用户名').fill('张伟')
  await page.getByPlaceholder('密码').fill(password)
  await page.keyboard.press('Enter')
  await page.waitForURL(/#\/index/)
  await open(page, 'approvalList')
  await button(page, '筛选').click()
  const day = (number: string) => popup(page).getByText(number, { exact: true }).click()
  await page.getByPlaceholder('请选择开始时间').click()
  await day('12')
  await expect(popup(page)).toBeHidden()
  await page.getByPlaceholder('请选择结束时间').click()
  await day('11')
  await expectText(page, '结束时间不能小于开始时间！')
  // The sheet is still open after the refusal, so another day can be tapped at once. Day 12 equals
  // the start and is accepted; day 11 was not.
  await day('12')
  await expect(page.getByPlaceholder('请选择结束时间')).toHaveValue('2026-03-12')
  await page.getByLabel('用车人：').fill('无此人')
  await page.keyboard.press('Enter')
  await expectText(page, '已按条件筛选')
  await expect(button(page, '筛选')).toHaveAttribute('aria-pressed', 'true')
  // A bizid in the address counts as a filter as well, even if nobody typed one.
  await open(page, 'orderList', { bizid: 'none' })
  await expectText(page, '已按条件筛选')
})

test('three records of a list fit on the screen, and each can be expanded to show more fields', async ({
  platform,
}) => {
  const page = await platform.signIn('孙丽')
  const approver = await platform.signIn('张伟')
  for (const [phone, list] of [
    [approver, 'approvalList'],
    [page, 'orderList'],
    [page, 'backList'],
  ] as const) {
    await open(phone, list)
    await expect(cards(phone).nth(2)).toBeInViewport({ ratio: 1 })
    // Collects the left edges of the values in the first card, leaving out those in its footer.
    // Rounding hides differences below a pixel, and a Set of size 1 means that they all start at
    // the same place.
    const edges = await cards(phone)
      .first()
      .locator('.lead dd, .left dd, .alone:not(footer *) dd')
      .evaluateAll((values) => values.map((value) => Math.round(value.getBoundingClientRect().left)))
    expect(new Set(edges).size, `values of ${list} under one another`).toBe(1)
  }
  // The loop opened backList last on this page, so the remaining steps work on that list.
  await button(page, '展开').first().click()
  await expect(cards(page).first()).toContainText('派车单号')
  await cards(page).first().click()
  await button(page, '确认回场').click()
  await expectText(page, '请选择结束时间')
  await expect(red(page)).toContainText('结束时间')
  await expect(red(page)).toBeInViewport()
})

test("a passenger sees the trip's status, plate, driver and phone number without scrolling", async ({
  platform,
}) => {
  const page = await platform.signIn('李明')
  const { bizid } = trips(platform).rows.findLast(
    (trip) => trip.username === '李明' && trip.isapproval === '5',
  )!
  await open(page, 'orderDetail', { Bizid: bizid })
  for (const text of ['已派车', /^赣A/, '司机：', '司机电话：'])
    await expect(page.getByText(text).first()).toBeInViewport()
  await expect(page.getByRole('button', { name: /^1\d{10}$/ }).first()).toBeInViewport()
})

test("an approver sees each person's phone number beside the name, even if it is a landline or a long reason comes before it", async ({
  platform,
}) => {
  const page = await platform.signIn('张伟')
  await open(page, 'approvalList')
  await cards(page).first().click()
  await expectText(page, '用车人手机号：')
  // The id is looked up in the address of the opened card, so the test does not depend on which
  // record comes first.
  const { bizid } = trips(platform).rows.find(({ bizid }) => page.url().includes(bizid))!
  trips(platform).change(bizid, {
    contactsname: '欧阳建国',
    contactsmobile: '0791-88880123',
    usereason: '陪同外省考察团调研农村公路建设情况',
  })
  // The page was filled before the record changed, so it has to load again to show the landline
  // and the long reason.
  await page.reload()
  for (const width of [320, 360, 430]) {
    await page.setViewportSize({ width, height: 780 })
    for (const person of ['用车人', '联系人']) {
      const name = (await page.getByText(`${person}：`, { exact: true }).boundingBox())!
      const number = (await page.getByText(`${person}手机号：`).boundingBox())!
      // An equal y puts both labels on one line, and a larger x puts the number to the right of
      // the name. The message tells which person and width failed.
      expect([number.y, number.x > name.x], `${person} at ${width} px`).toEqual([name.y, true])
    }
  }
})

test('with large text on a small phone, a dispatcher sees the return time, the number of people, car and driver', async ({
  platform,
}) => {
  const page = await platform.signIn('周强')
  await page.setViewportSize({ width: 360, height: 640 })
  // The style belongs to the current document and would be lost on a full page load, so the steps
  // after it have to stay within the app.
  await page.addStyleTag({ content: 'html { -webkit-text-size-adjust: 130% !important }' })
  await open(page, 'assignmentList')
  await cards(page).first().click()
  for (const label of ['回场时间：', '用车人数（人）：', '车辆：', '司机：'])
    await expect(page.getByText(label, { exact: true }).first()).toBeInViewport({ ratio: 1 })
})

test('a record or file that fails to load shows a message, and a tap on a failed upload retries it', async ({
  platform,
}) => {
  const page = await platform.signIn('李明')
  await open(page, 'baseInfoDriverList', { driverId: 'none' })
  await expectText(page, '加载失败，点击重试')

  const [{ driverId }] = drivers(platform).by('orgId', users(platform).by('username', '赵磊')[0].orgId)
  await page.route(/showCommonImage/, (route) => route.fulfill({ body: '%PDF-1.4' }), { times: 1 })
  await open(page, 'baseInfoDriverList', { driverId })
  await expectText(page, '该文件无法在手机上打开')

  await open(page, 'socialborrowApply')
  // A screenshot gives real PNG data, so the preview has a picture it can display after the
  // upload.
  const buffer = await page.screenshot()
  await page.route(/uploadFile/, (route) => route.abort(), { times: 1 })
  await page.locator('[type=file]').setInputFiles({ name: '通知.png', mimeType: 'image/png', buffer })
  await expect(page.getByText('点击重试', { exact: true })).toBeVisible()
  // The same tap has two meanings: on a failed upload it retries and must not open the large view,
  // and after success it opens it.
  await page.locator('.van-uploader__preview').click()
  await expectText(page, '上传成功')
  await expect(page.locator('.van-image-preview')).toBeHidden()
  await page.locator('.van-uploader__preview').click()
  await expect(page.locator('.van-image-preview')).toBeVisible()
})

test('a text field grows in height but not in width, even with a very long word', async ({ platform }) => {
  const page = await platform.signIn('李明')
  await open(page, 'carApply')
  const remark = page.getByPlaceholder('请输入备注信息')
  const empty = (await remark.boundingBox())!
  // A hundred letters without a space offer no place for a normal line break, so a field that
  // cannot break words would grow wider.
  await remark.fill('W'.repeat(100))
  const filled = (await remark.boundingBox())!
  expect(filled.width).toBe(empty.width)
  expect(filled.height).toBeGreaterThan(empty.height)
})

test('while the keyboard is open, the focused field stays visible above the sticky buttons', async ({
  platform,
}) => {
  const page = await platform.signIn('张伟')
  await open(page, 'approvalList')
  await cards(page).first().click()
  const opinion = page.getByPlaceholder('请输入审批意见')
  await opinion.tap()
  // Making the viewport lower while the field has the focus stands in for the keyboard that takes
  // up the lower part of the screen.
  await page.setViewportSize({ width: 360, height: 330 })
  await page.keyboard.type('同意')
  const [field, buttons] = [await opinion.boundingBox(), await button(page, '同意').boundingBox()]
  expect(field!.y + field!.height).toBeLessThan(buttons!.y)
})
