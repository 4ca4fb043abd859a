/*
 * Takes hotline complaints and vehicle checks through their whole life: entering, changing,
 * searching and deleting. The tests work through the screens and compare the requests sent with
 * what was filled in. Where a situation cannot be made on a screen, such as a vehicle that has
 * left or a record that a colleague deleted, they change the server's data directly through
 * `platform`. The drills at the end hand the same screens to a shared set of tests.
 */
import type { Page } from '@playwright/test'
import { formerVehicles, type Vehicle, vehicles } from '../server/areas/fleet/vehicles.ts'
import { checks } from '../server/areas/supervision/checks.ts'
import type { Check } from '../src/features/supervision/check.ts'
import { drills, openFirst } from './drills'
import { button, card, cards, expect, expectText, open, type Platform, sentBy, test } from './fixture'
import { chooseVehicle, field, fill, type Filling, ownVehicles } from './forms'

/**
 * The form shows labels but sends codes: the three choices below arrive as '1', '3' and '5'.
 */
const report: Filling = {
  '时间：': { hour: '08' },
  '地点：': '滨江宾馆停车场',
  '是否属实：': { choice: '属实' },
  '违规类别：': { choice: '未回场停车' },
  '投诉处理类别：': { choice: '批评教育' },
}
const check: Filling = {
  '发生时间：': { hour: '07' },
  '处理时间：': { hour: '08' },
  '问题类别：': { choice: '违规停放' },
  '检查处理类别：': { choice: '责令整改' },
  '具体处理措施：': '约谈驾驶员',
  '处理人数：': '2',
}

/**
 * Moves a vehicle from the fleet to the former ones. It leaves at 08:30, after the hours 07 and 08
 * that the forms use, so it still belonged to the fleet at the time of the event.
 */
function leave(platform: Platform, vehicle: Vehicle) {
  formerVehicles(platform).add({ ...vehicle, leftOn: '2026-03-18 08:30:00' })
  vehicles(platform).remove(vehicle.carId)
}

async function pickDriver(page: Page) {
  await field(page, '驾驶员姓名：').click()
  await cards(page).first().click()
  // Waits for the return from the list of drivers to the form. The first letter is left out so
  // that either case matches.
  await page.waitForURL(/unicipal/)
  return field(page, '驾驶员姓名：').inputValue()
}

async function pickLeader(page: Page, name: string) {
  await field(page, '检查牵头单位：').click()
  // The match is exact, since the name could also be part of a longer one in the tree.
  await page.getByRole('treeitem').getByText(name, { exact: true }).click()
  await expect(field(page, '检查牵头单位：')).toHaveValue(name)
}

async function search(page: Page, filling: Filling) {
  await button(page, '筛选').click()
  await fill(page, filling)
  await button(page, '查询').click()
}

async function remove(page: Page, text: string) {
  await card(page, text).getByText('删除').click()
  await page.locator('.van-dialog__confirm').click()
  await expectText(page, '删除成功')
  // The message alone does not prove that the list was updated. `text` must occur in no other
  // card, or this count fails.
  await expect(card(page, text)).toHaveCount(0)
}

test('a hotline complaint can be entered, assigned to a vehicle that has left the fleet, and deleted', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  const [one, other] = ownVehicles(platform)
  // The vehicle leaves before the list is opened, so it can only be found among the former ones.
  leave(platform, other)
  await open(page, 'municipalList')
  await button(page, '新增').click()
  await fill(page, report)
  await chooseVehicle(page, one.carNo)
  const driverName = await pickDriver(page)
  await expect(field(page, '车牌颜色：')).not.toBeEmpty()
  expect(await sentBy(page, '新增', '/insertCarSupervisionRecord')).toMatchObject({
    carId: one.carId,
    carNoColor: one.platecolor,
    orgId: one.orgId,
    driverName,
    time: '2026-03-18 08:00:00',
    authenticity: '1',
    violationType: '3',
    complaintHandlingType: '5',
  })
  await expectText(page, '新增成功')

  await card(page, '滨江宾馆停车场').click()
  // The code '3' that was sent must come back as its label.
  await expect(field(page, '违规类别：')).toHaveValue('未回场停车')
  await fill(page, { '地点：': '会展中心门前' })
  await chooseVehicle(page, other.carNo)
  await expect(field(page, '车牌号：')).toHaveValue(other.carNo)
  // Only the place and the vehicle were changed, so the driver and the category must be sent as
  // they were saved.
  expect(await sentBy(page, '提交', '/updateCarSupervisionRecords')).toMatchObject({
    carId: other.carId,
    driverName,
    violationType: '3',
  })
  await expectText(page, '修改成功')
  await expect(card(page, '会展中心门前')).toContainText(other.carNo)

  // A type that does not fit must empty the list and the right one must bring the complaint back,
  // which shows that the filter works both ways.
  await search(page, { '机构性质：': { choice: '参公事业单位' } })
  await expect(cards(page)).toHaveCount(0)
  await search(page, { '机构性质：': { choice: '党政机关' } })
  await remove(page, '会展中心门前')
  // Complaints that the province has received about the unit's own vehicles are read-only.
  await expect(button(page, '删除')).toHaveCount(0)
  await cards(page).first().click()
  // Waits for the form, since a button is also absent while nothing has loaded.
  await expectText(page, '投诉处理类别')
  await expect(button(page, '提交')).toHaveCount(0)
})

test('a check of a vehicle that has left the fleet can be entered, changed and deleted', async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  const [vehicle] = ownVehicles(platform)
  const { carNo } = vehicle
  leave(platform, vehicle)
  await open(page, 'supervisionCheckList')
  await button(page, '新增').click()
  await fill(page, check)
  await chooseVehicle(page, carNo)
  await pickLeader(page, '省水利厅')

  // 06 is before the event at 07, so the form must refuse the time and empty the field.
  await fill(page, { '处理时间：': { hour: '06' } })
  await expectText(page, '处理时间不能早于发生时间！')
  await expect(field(page, '处理时间：')).toBeEmpty()
  // 10000 is the first number above the limit. It is refused only on the tap on the button, unlike
  // the time above.
  await fill(page, { '处理时间：': { hour: '08' }, '处理人数：': '10000' })
  await button(page, '添加').click()
  await expectText(page, '请输入9999以内的数！')
  await fill(page, { '处理人数：': '3' })
  // 07:00 on 18 March in China is 23:00 UTC on the day before. The body is a list with one check,
  // and the type of problem goes out as its label, not as a code.
  expect(await sentBy(page, '添加', '/add')).toMatchObject([
    { carNo, happenTime: '2026-03-17T23:00:00Z', questionType: '违规停放' },
  ])
  await expectText(page, '提交成功')

  // Without the dictionary, the label in the form can only come from the record itself.
  await page.route('**/getDicByType*', (route) => route.abort())
  await cards(page).first().click()
  await expect(field(page, '监督检查处理类别：')).toHaveValue('责令整改')
  await fill(page, { '具体处理措施：': '全省通报' })
  await pickLeader(page, '省财政厅')
  // The time was not touched, so it must go back unchanged, not shifted by eight hours.
  expect(await sentBy(page, '提交', '/update')).toMatchObject({ happenTime: '2026-03-17T23:00:00Z' })
  await expectText(page, '修改成功')

  // Part of the name is enough, and it fits the new leader, so the change must have been saved.
  await search(page, { '检查牵头单位：': '财政' })
  await remove(page, carNo)
})

test('a check of a vehicle can be changed and deleted if the response does not contain "readOnly"', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  // Passes on the server's real reply without `readOnly`: JSON leaves out keys that are undefined.
  // The route must be set before the list is opened.
  await page.route('**/inspectionInfoManage/query', async (route) => {
    const response = await route.fetch()
    const { data, totalSize } = (await response.json()) as { data: Check[]; totalSize: number }
    await route.fulfill({
      json: { data: data.map((check) => ({ ...check, readOnly: undefined })), totalSize },
    })
  })
  await open(page, 'supervisionCheckList')
  await expect(button(page, '删除').first()).toBeVisible()
  await cards(page).first().click()
  await expect(button(page, '提交')).toBeVisible()
})

test('if a colleague has already deleted a check of a vehicle, deleting it again removes it from the list', async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  await open(page, 'supervisionCheckList')
  await expect(cards(page).first()).toBeVisible()
  // The list is already on the screen, so its cards stay there although the server no longer has
  // the records.
  for (const { id } of checks(platform).rows) checks(platform).remove(id)
  await cards(page).first().getByText('删除').click()
  await page.locator('.van-dialog__confirm').click()
  await expectText(page, '记录不存在')
  await expect(cards(page)).toHaveCount(0)
})

// `ready` brings the page to the point where `tap` sends the request to `path`.
drills([
  {
    name: 'changing a hotline complaint',
    user: '郑军',
    ready: openFirst('municipalList'),
    tap: '提交',
    path: '/updateCarSupervisionRecords',
  },
  {
    name: 'changing a check of a vehicle',
    user: '郑军',
    ready: openFirst('supervisionCheckList'),
    tap: '提交',
    path: '/update',
  },
  {
    name: 'deleting a check of a vehicle',
    user: '郑军',
    // Deleting starts in the list, not in an opened record, and takes a second tap to confirm.
    ready: (page) => open(page, 'supervisionCheckList'),
    tap: ['删除', '确认'],
    path: '/del',
    reads: '/query',
  },
])
