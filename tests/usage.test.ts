/*
 * Checks in the browser that a finished trip reaches the reports, and that two reports reject bad
 * periods. `drive` prepares the trip: it picks trip, car and driver from the server's tables,
 * assigns and returns the car through the API, and hands back the values by which the tests find
 * the trip on the screens. Its date and its 123.4 km are repeated in the expectations, so they
 * have to change together.
 */
import type { Page } from '@playwright/test'
import { drivers, vehicles } from '../server/areas/fleet/vehicles.ts'
import { openOutings } from '../server/areas/vehicle-use/outings.ts'
import { sentCars, sentCarsOf, trips, tripStatus } from '../server/areas/vehicle-use/trips.ts'
import { users } from '../server/core/users.ts'
import { ask, back, button, card, cards, expect, expectText, open, type Platform, test } from './fixture'
import { field, fill } from './forms'

/** Finds the value for a label on the first card that contains the text. */
const figure = (page: Page, text: string, label: string) =>
  card(page, text)
    .first()
    .locator('dl > div')
    .filter({ has: page.getByText(label, { exact: true }) })
    .locator('dd')

/** 孙丽 assigns a free car to a waiting trip, and records its return after 123.4 km. */
async function drive(page: Page, platform: Platform) {
  const { orgId } = users(platform).by('username', '孙丽')[0]
  // The unit must be 省财政厅, because the first test compares the count of this unit before and
  // after.
  const trip = trips(platform).rows.find(
    ({ isapproval, parentOrgName, assignTeam }) =>
      isapproval === tripStatus.awaitsCars && parentOrgName === '省财政厅' && !assignTeam,
  )!
  // A car is free if `openOutings` finds nothing for its id. A trip without `fleetid` gets a car
  // of 孙丽's own unit.
  const car = vehicles(platform)
    .by('orgId', trip.fleetid || orgId)
    .find(({ carId }) => !openOutings(platform, 'carid', carId).length)!
  const driver = drivers(platform)
    .by('orgId', car.orgId)
    .find(({ driverId }) => !openOutings(platform, 'driverId', driverId).length)!
  const carmodel = `1,${car.carId},${car.carNo},${driver.driverId},${driver.name}`
  await ask(page, 'POST', '/api/assignCar', { bizid: trip.bizid, carmodel })
  // Read after the assignment, because the return names the sent car and not the trip.
  const { carSendId } = sentCarsOf(platform, trip.bizid)[0]
  // Sets the start directly in the table, before the end at 07:30. The track test expects its
  // first point in this hour.
  sentCars(platform).change(carSendId, { startusetime: '2026-03-18 06:00:00' })
  const times = { endusetime: '2026-03-18 07:30:00', returndate: '2026-03-18 08:00:00' }
  await ask(page, 'POST', '/api/returnCar', { carSendId, ...times, totalmileage: 123.4, etccharge: 20 })
  return { bizid: trip.bizid, carNo: car.carNo, driver: driver.name, carSendId }
}

test('a trip counts in the reports by unit, vehicle, driver and month, and each figure opens a list with this trip', async ({
  platform,
}) => {
  const page = await platform.signIn('孙丽')
  await open(page, 'departmentUseCarAnalysis')
  // A locator is looked up anew at each use, so `count` still works after the report is reopened.
  const count = figure(page, '省财政厅', '用车总次数')
  // Has to be read before `drive`. The unit may already have other trips, so the test expects one
  // more, such as 5 after 4.
  const before = Number(await count.textContent())
  await open(page, 'index')
  const { bizid, carNo, driver, carSendId } = await drive(page, platform)
  // Expects the trip on the list that a figure has opened, then goes back.
  const leadsToIt = async (row = card(page, bizid)) => {
    await expect(row).toContainText('123.4')
    await expect(row).toContainText(carNo)
    await back(page)
  }

  await open(page, 'departmentUseCarAnalysis')
  await expect(count).toHaveText(String(before + 1))
  await count.click()
  await leadsToIt()

  await open(page, 'caruseCostList')
  await button(page, '筛选').click()
  await fill(page, { '车牌号：': carNo })
  await button(page, '查询').click()
  await expect(cards(page)).toHaveCount(1)
  await figure(page, carNo, '服务总里程(KM)').click()
  await leadsToIt()

  await open(page, 'departmentUseCarOutAnalysis')
  await button(page, '筛选').click()
  await fill(page, { '驾驶员姓名：': driver })
  await button(page, '查询').click()
  // The click below fails if several cards match, so the filter must have left just one.
  await expect(cards(page)).toHaveCount(1)
  await cards(page).click()
  await leadsToIt()

  await open(page, 'departmentUseCarTrend')
  await button(page, '筛选').click()
  await fill(page, { '统计维度：': { choice: '用车次数' } })
  await button(page, '查询').click()
  // The row's name also contains its other cells, so `3月` matches only a part of it. The times in
  // `drive` are in March.
  const march = page.getByRole('row', { name: '3月', exact: false }).getByRole('button').first()
  await march.click()
  await leadsToIt()

  await open(page, 'departmentUseCarOutStatement')
  await button(page, '筛选').click()
  await fill(page, { '派车单号：': carSendId })
  await button(page, '查询').click()
  await expect(cards(page)).toHaveCount(1)
  await expect(cards(page)).toContainText(driver)
})

test('a trip appears in the daily mileage of its vehicle, and its route appears in the list of track points', async ({
  platform,
}) => {
  const page = await platform.signIn('孙丽')
  const { carNo } = await drive(page, platform)
  await open(page, 'carLongOil')
  await expect(card(page, carNo).first()).toContainText('123.4')
  await expect(card(page, carNo).first()).toContainText('2026-03-18')

  await open(page, 'carTrajectory')
  await button(page, '筛选').click()
  await button(page, '查询').click()
  await expectText(page, '请选择车辆！')
  await page.goBack()
  await button(page, '选择车辆').click()
  // Choosing the vehicle is enough to show its points; no second search follows.
  await card(page, carNo).getByText('选择').click()
  await expect(cards(page).first()).toContainText(/2026-03-18 06:\d\d:\d\d/)
  await expect(cards(page).first()).toContainText(carNo)
  await button(page, '筛选').click()
  // No point may be this fast, so an empty list shows that the filter is applied.
  await fill(page, { '速度>=': '300' })
  await button(page, '查询').click()
  await expect(cards(page)).toHaveCount(0)
})

test('the driver report needs an end date, and the department report accepts at most 90 days', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  await open(page, 'departmentUseCarOutAnalysis')
  await cards(page).first().waitFor()
  await button(page, '筛选').click()
  await field(page, '出车时间：').click()
  // Picks a single day, so the period has a start but no end.
  await page.locator('.van-calendar__day').getByText('10', { exact: true }).click()
  await button(page, '查询').click()
  await expectText(page, '结束时间不能为空！')

  await open(page, 'departmentUseCarAnalysis')
  await cards(page).first().waitFor()
  await button(page, '筛选').click()
  await field(page, '开始时间：').click()
  const calendar = page.locator('.van-popup--bottom:visible')
  await calendar.locator('.van-calendar__header-action').first().click()
  // The message must appear as soon as the day is chosen, without a search.
  await calendar.getByText('20', { exact: true }).click()
  await expectText(page, '时间跨度不可大于90天！')
})
