/*
 * Helpers for tests that open a function from its home tile, find a form field by its exact label
 * and upload a picture to it.
 */
import type { Page } from '@playwright/test'
import { expect } from './fixture'
import { attach, file } from './forms'

/** Opens a function by its tile on the standard home. */
export async function fromTile(page: Page, title: string) {
  await page.getByRole('tab', { name: '全部' }).click()
  await page.getByRole('button', { name: title }).click()
  await expect(page.locator('.screen-bar h1:visible')).toHaveText(title)
}

export const box = (page: Page, label: string) =>
  page.locator('.van-field').filter({ has: page.getByText(label, { exact: true }) })

export async function upload(page: Page, label: string, row = 0) {
  // Listening starts before the file is attached, since a quick response would otherwise be
  // missed.
  const stored = page.waitForResponse(/\/upload\w*File/i)
  await attach(box(page, label).nth(row), file(`${label}.png`))
  await stored
  await expect(box(page, label).nth(row).locator('.van-uploader__mask')).toHaveCount(0)
}
