import type { Locator, Page } from '@playwright/test'
import { vehicles } from '../server/areas/fleet/vehicles.ts'
import { paperPicture } from '../server/core/drawing.ts'
import type { WithTables } from '../server/core/records.ts'
import { users } from '../server/core/users.ts'
import { button, cards, expect, pickTime } from './fixture'

/** A text is typed, an `hour` picked on the wheels, a `choice` taken from a sheet or a wheel. */
export type Filling = Record<string, string | { hour: string } | { choice: string }>

/** For a field whose label is missing, or stands twice. */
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

/** The vehicles of 赵磊's fleet whose card holds all that the forms ask for. */
export const ownVehicles = (platform: WithTables) =>
  vehicles(platform)
    .by('orgId', users(platform).by('username', '赵磊')[0].orgId)
    .filter(({ driverId, oilcardno }) => driverId && oilcardno)

/** By default for the last row of a form that has several. */
export async function chooseVehicle(page: Page, carNo: string, row = -1) {
  await field(page, '车牌号：').nth(row).click()
  await takeVehicle(page, carNo)
}

/** In the picker of vehicles. */
export async function takeVehicle(page: Page, carNo: string) {
  await page.getByRole('searchbox').fill(carNo)
  await button(page, '搜索').click()
  await page.getByRole('treeitem').filter({ hasText: carNo }).click()
  await page.waitForURL(({ hash }) => !/^#\/car(TreeSelect|SelectList|Choose)/.test(hash))
}

/** A file for an uploader; by default a picture that can be shown. */
export const file = (name: string, mimeType = 'image/png', buffer = paperPicture()) => ({
  name,
  mimeType,
  buffer,
})

export const attach = (within: Page | Locator, chosen: ReturnType<typeof file>) =>
  within.locator('input[type=file]').first().setInputFiles(chosen)

/** Searches the picker of drivers, and takes the first of that name. */
export async function findDriver(page: Page, name: string) {
  await page.getByLabel('筛选').click()
  await page.getByPlaceholder('请输入司机姓名').fill(name)
  await button(page, '查询').click()
  await button(page, '关闭').click()
  await cards(page).filter({ hasText: name }).first().click()
}
