import type { Locator, Page } from '@playwright/test'
import { vehicles } from '../server/areas/fleet/vehicles.ts'
import { paperPicture } from '../server/core/drawing.ts'
import type { WithTables } from '../server/core/records.ts'
import { users } from '../server/core/users.ts'
import { button, cards, expect, pickTime } from './fixture'

/** Values by the label of the field. Strings are typed, an `hour` or a `choice` is selected in a picker. */
export type Filling = Record<string, string | { hour: string } | { choice: string }>

/** Finds a field by its placeholder, for fields without a unique label. */
export const fieldAsking = (page: Page, placeholder: string) =>
  page.getByPlaceholder(placeholder, { exact: true })

export const field = (page: Page, label: string) =>
  page.getByLabel(label, { exact: true }).and(page.locator(':not([role=dialog])')).filter({ visible: true })

export async function fill(page: Page, filling: Filling) {
  for (const [label, value] of Object.entries(filling)) {
    if (typeof value === 'string') await field(page, label).fill(value)
    else if ('hour' in value) await pickTime(page, label, value.hour)
    else await choose(page, label, value.choice)
  }
}

async function choose(page: Page, label: string, text: string) {
  await field(page, label).click()
  const popup = page.locator('.van-popup--bottom:visible')
  await popup.getByText(text, { exact: true }).dispatchEvent('click')
  if (await popup.locator('.van-picker').count()) await popup.getByText('确认', { exact: true }).click()
  await expect(popup).toBeHidden()
}

/** The vehicles of 赵磊's fleet that have a driver and a fuel card, which some forms need. */
export const ownVehicles = (platform: WithTables) =>
  vehicles(platform)
    .by('orgId', users(platform).by('username', '赵磊')[0].orgId)
    .filter(({ driverId, oilcardno }) => driverId && oilcardno)

/** Chooses the vehicle of a form's row, by default the last one. */
export async function chooseVehicle(page: Page, carNo: string, row = -1) {
  await field(page, '车牌号：').nth(row).click()
  await takeVehicle(page, carNo)
}

/** Searches the open vehicle picker and takes the vehicle. */
export async function takeVehicle(page: Page, carNo: string) {
  await page.getByRole('searchbox').fill(carNo)
  await button(page, '搜索').click()
  await page.getByRole('treeitem').filter({ hasText: carNo }).click()
  await page.waitForURL(({ hash }) => !/^#\/car(TreeSelect|SelectList|Choose)/.test(hash))
}

/** A file for an uploader; by default a valid picture. */
export const file = (name: string, mimeType = 'image/png', buffer = paperPicture()) => ({
  name,
  mimeType,
  buffer,
})

export const attach = (within: Page | Locator, chosen: ReturnType<typeof file>) =>
  within.locator('input[type=file]').first().setInputFiles(chosen)

/** Searches the driver picker and takes the first match. */
export async function findDriver(page: Page, name: string) {
  await page.getByLabel('筛选').click()
  await page.getByPlaceholder('请输入司机姓名').fill(name)
  await button(page, '查询').click()
  await button(page, '关闭').click()
  await cards(page).filter({ hasText: name }).first().click()
}
