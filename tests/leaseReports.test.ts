/*
 * Drives the lease report screens as a signed-in user and checks both sides of a step: queryOf
 * catches the request that an action causes, so filters are compared as they were sent, and the
 * page's text shows the result. Replies are replaced through page.route where a test needs empty,
 * failed or made-up data. The expected default period ends on 2026-03-18, so the app must run on a
 * fixed date.
 */
import type { Page } from '@playwright/test'
import { back, button, cards, expect, expectText, open, test } from './fixture'
import { field } from './forms'

const queryOf = async (page: Page, path: string, act: () => Promise<unknown>) => {
  // The wait starts before act runs, as a request sent during the action would otherwise be
  // missed.
  const [request] = await Promise.all([page.waitForRequest(new RegExp(path)), act()])
  return Object.fromEntries(new URL(request.url()).searchParams)
}

async function pickDay(page: Page, label: string, day: number) {
  await field(page, label).click()
  // The exact match keeps day 1 from also finding 10 or 21.
  await page.locator('.van-calendar__day:visible').getByText(String(day), { exact: true }).click()
}

test('a tile of the lease report opens a list of departments with their orders, and going back keeps the period', async ({
  platform,
}) => {
  const page = await platform.signIn('吴敏')
  expect(await queryOf(page, 'getIndexLeaseInfo', () => open(page, 'dataCarRent'))).toEqual({
    startTime: '2026-02-16 00:00:00',
    endTime: '2026-03-18 23:59:59',
  })
  await button(page, '筛选').click()
  await pickDay(page, '开始时间：', 1)
  await button(page, '查询').click()
  await expectText(page, '2026-02-01 至 2026-03-18')

  const tile = page.getByRole('button', { name: /其他$/ })
  // parseInt stops at the first character that is no digit, so the tile's leading number is what
  // the first tree item must repeat.
  const count = parseInt(await tile.innerText())
  await tile.click()
  await expect(page.getByRole('treeitem').first()).toContainText(new RegExp(`省财政厅.*\\(${count}次,`))
  const department = page.getByRole('treeitem').nth(1)
  // An empty orgId would fail here too: the parameter has to be absent.
  expect(await queryOf(page, 'nomalUseCarApplyList', () => department.click())).not.toHaveProperty('orgId')
  await expect(cards(page).first()).toBeVisible()
  await back(page)
  await back(page)
  await expectText(page, '2026-02-01 至 2026-03-18')

  await page.route('**/api/getAppLeaseCount?*', (route) => route.fulfill({ json: { data: [] } }))
  await tile.click()
  await expectText(page, '获取数据失败！')
})

test('the report of leases by department keeps its filter when the user selects a department', async ({
  platform,
}) => {
  const page = await platform.signIn('吴敏')
  const asked = (act: () => Promise<unknown>) => queryOf(page, 'getDeptUseInfo', act)
  const all = { orgId: '', orgName: '', parentOrgName: '', dimension: '1', pageNum: '1', pageSize: '10' }
  const days = { startTime: '2026-02-16', endTime: '2026-03-18' }
  expect(await asked(() => open(page, 'socialmoneyList'))).toEqual({ ...all, ...days })
  await button(page, '筛选').click()
  expect(await asked(() => button(page, '重置').click())).toEqual({ ...all, startTime: '', endTime: '' })

  await field(page, '单位名称').fill('财政')
  await field(page, '使用部门').click()
  await page.getByRole('treeitem').filter({ hasText: '办公室' }).click()
  expect(await asked(() => button(page, '查询').click())).toMatchObject({
    orgName: '办公室',
    parentOrgName: '财政',
  })
  await expect(cards(page).first()).toContainText('办公室')
  // On an empty list this line would pass by itself, so the check of the first card above is
  // needed.
  await expect(cards(page).filter({ hasNotText: '办公室' })).toHaveCount(0)
})

test('lease charts show company names as plain text, and stay visible if a later request fails', async ({
  platform,
}) => {
  const page = await platform.signIn('何婷')
  const orgName = '<i>很长的租赁公司</i>'
  const data = {
    useCarTotal: 7,
    totalMileage: 12.34,
    totalCharge: 5,
    rentScoreCount: [{ orgName, driverScore: -50 }],
  }
  await page.route('**/api/getUseReportInfo?*', (route) => route.fulfill({ json: { code: '1' } }))
  // Playwright tries the route added last first: this one answers the opening request and is then
  // used up, so later requests get code '1'.
  await page.route('**/api/getUseReportInfo?*', (route) => route.fulfill({ json: { code: '0', data } }), {
    times: 1,
  })
  await open(page, 'leaseAnalysisReport')
  await expectText(page, '总里程12.3公里 总费用5.0元')

  await button(page, '筛选').click()
  await button(page, '重置').click()
  await pickDay(page, '结束时间', 9)
  await expectText(page, '开始时间不能为空！')
  await button(page, '查询').click()
  await expectText(page, '数据加载错误！')
  // The failed request leaves the old total and period in place, although the start was cleared
  // and the end moved to day 9.
  await expectText(page, '总次数：7')
  await expectText(page, '2026-02-16 至 2026-03-18')

  await page.locator('.chart').last().scrollIntoViewIfNeeded()
  await page.getByText('<i>很...').hover()
  await expectText(page, orgName)
  await page.goBack()
  await expect(page.getByText(orgName)).toHaveCount(0)
})
