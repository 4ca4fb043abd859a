/*
 * Prepares the form for a trip that is already over, with one of the unit's own cars or a leased
 * one. `idleCars` reads the platform's data directly, while `fillPastTrip` and `chooseCar` work
 * through the page, so a test can predict which car the form will show.
 */
import type { Page } from '@playwright/test'
import { vehicles } from '../server/areas/fleet/vehicles.ts'
import { leasingCompanies } from '../server/areas/lease/companies.ts'
import { sentBetween } from '../server/areas/vehicle-use/outings.ts'
import { cards, expect, open, type Platform } from './fixture'
import { chooseVehicle, field, fill, ownVehicles } from './forms'

/** Returns the cars with a driver that were not on a trip before 08:00 today. */
export function idleCars(platform: Platform, route: string) {
  const leased = vehicles(platform).by('orgId', leasingCompanies(platform)[0].orgId)
  // The form gets the hours 05 to 07, so a car without a trip before 08 is free for the whole
  // entered trip.
  return (route === 'repairList' ? ownVehicles(platform) : leased).filter(
    ({ carId, driverId }) => driverId && !sentBetween(platform, carId, '2026-03-18', '2026-03-18 08').length,
  )
}

export async function chooseCar(page: Page, carNo: string) {
  await chooseVehicle(page, carNo)
  // The check waits until the form shows the plate, so later steps do not act too early.
  await expect(field(page, '车牌号：').last()).toHaveValue(carNo)
}

/** Fills the form. The pickers come last, to test that they keep the typed values. */
export async function fillPastTrip(page: Page, platform: Platform, route: string) {
  await open(page, route)
  await fill(page, {
    用车事由: { choice: '机要通信' },
    '用车人：': '钱进',
    '出发地址：': '省财政厅',
    '到达地址：': '省医院',
    '出发时间：': { hour: '05' },
    '用车人数：': '3',
    '回场时间：': { hour: '07' },
    '服务里程(km)：': '36.5',
  })
  await field(page, '使用部门：').click()
  await page.getByRole('treeitem').filter({ hasText: '办公室' }).first().click()
  await field(page, '联系人：').click()
  await cards(page).first().click()
  await chooseCar(page, idleCars(platform, route)[0].carNo)
}
