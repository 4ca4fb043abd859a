/*
 * Checks that amounts and counts agree wherever the app shows them: on the analysis tab, in the
 * trees and reports it opens, and in the lists of costs behind those. A test typically reads a
 * figure on one screen, taps it, and compares it with the total or the added rows of the next one.
 * `rows` reads a whole list and `column` adds one of its columns in cents, while `tenThousands`
 * converts that to the unit of the trees. Some tests first change the server's tables directly, or
 * alter replies on the way, to set up a particular case.
 */
import type { Page, Request } from '@playwright/test'
import { organisations } from '../server/core/organisation.ts'
import { enterCost, enteredCosts } from '../server/areas/costs/costs.ts'
import { vehicles } from '../server/areas/fleet/vehicles.ts'
import { sentCars, trips } from '../server/areas/vehicle-use/trips.ts'
import { cents } from '../src/kit/money.ts'
import {
  back,
  button,
  cards,
  enter,
  expect,
  expectText,
  open,
  type Platform,
  sentTo,
  tab,
  test,
} from './fixture'
import { field, fill, type Filling, ownVehicles } from './forms'

const types = ['维保', '年检', '能耗', '保险', 'ETC', '其他']

/**
 * With no name each item matches, so the result is the first one, the root of the tree.
 */
const node = (page: Page, name = '') => page.getByRole('treeitem').filter({ hasText: name }).first()
const total = (page: Page) => page.getByRole('button', { name: '总费用 (万元)' })
const tableRow = (page: Page, type: string) => page.getByRole('row', { name: type })
const panel = (page: Page, text: string) => page.locator('section').filter({ hasText: text })
/**
 * Takes the first number only: 1.5 from `省财政厅(1.5万元)`. Text without a digit throws, so wait for
 * one where a figure may still be loading.
 */
const numberIn = (text: string) => Number(/\d[\d.]*/.exec(text)![0])
const added = (amounts: number[]) => amounts.reduce((sum, amount) => sum + amount, 0)
/**
 * Converts cents to 10,000 yuan, rounded to whole yuan: 1,234,567 cents become 12,346 and then
 * 1.2346.
 */
const tenThousands = (count: number) => Math.round(count / 100) / 10_000

async function analysis(platform: Platform, user: string) {
  const page = await platform.signIn(user)
  await tab(page, '数据分析').click()
  await expect(total(page)).toContainText(/\d/)
  return page
}

/**
 * `shown` is the text now on the button, so it has to follow earlier choices. The wait at the end
 * keeps the next call from finding the sheet that is still closing.
 */
async function choose(page: Page, section: string, shown: string, choice: string) {
  await panel(page, section).getByRole('button', { name: shown, exact: true }).click()
  await page.locator('.van-action-sheet:visible').getByText(choice, { exact: true }).click()
  await expect(page.locator('.van-action-sheet:visible')).toHaveCount(0)
}

/** Returns all cards as values by label. Scrolls to each block, because only near ones are rendered. */
async function rows(page: Page) {
  const read: Record<string, string>[] = []
  const end = page.getByText(/没有更多了|暂无数据/)
  for (let index = 0; ; index++) {
    const block = page.locator('.list .block').nth(index)
    // Each attempt scrolls down and moves the page's clock on by a second, until either this block
    // or the closing text of the list exists.
    await expect(async () => {
      await page.evaluate(() => scrollTo(0, document.body.scrollHeight))
      await page.clock.fastForward(1000)
      expect(await block.or(end).count()).toBeGreaterThan(0)
    }).toPass({ intervals: [50], timeout: 20_000 })
    // Only the closing text was found, so the list is complete. An empty list ends here at index 0
    // and gives no rows.
    if (!(await block.count())) break
    let lines: (string | null)[][][] = []
    // A block adds and removes its rows in steps, so all are read in a single call.
    await expect(async () => {
      await block.scrollIntoViewIfNeeded()
      // A block with an inline height is passed over, which leaves `lines` empty and makes the
      // check below start another attempt. `querySelectorAll` matches against the whole document,
      // so `.block` can be `drawn` itself.
      lines = await block.evaluate((drawn) =>
        [...drawn.querySelectorAll('.block:not([style*=height]) article')].map((card) =>
          [...card.querySelectorAll('dt')].map((label) => [
            label.textContent,
            label.nextElementSibling!.textContent,
          ]),
        ),
      )
      expect(lines).not.toHaveLength(0)
    }).toPass({ intervals: [50], timeout: 20_000 })
    // Keeps the order of the labels on the card, on which `column` relies for its default. If a
    // label occurs twice, the later value wins.
    read.push(...lines.map((pairs) => Object.fromEntries(pairs)))
  }
  // Callers go on to tap the first card, which may have been removed while the end of the list was
  // in view.
  await page.evaluate(() => scrollTo(0, 0))
  if (read.length) await page.locator('.list .block').first().locator('article').first().waitFor()
  return read
}

/** Returns the sum of a column in cents; by default of the second one, the amount of a cost. */
const column = (all: Record<string, string>[], label?: string) =>
  added(all.map((row) => cents(label ? row[label] : Object.values(row)[1])))

async function search(page: Page, filling: Filling) {
  await page.getByLabel('筛选').click()
  await fill(page, filling)
  await button(page, '查询').click()
}

test('a yearly sum on the analysis tab opens a tree of units, and each unit opens the list of its costs', async ({
  platform,
}) => {
  const page = await analysis(platform, '郑军')
  const [{ orgId }] = organisations(platform).by('orgName', '省人民检察院')
  // Seven lists are opened, one for each type and one for the total, and the last is read to its
  // end, so the timeout is tripled.
  test.slow()
  const unit = node(page, '省人民检察院')
  const amountOf = async (place = node(page)) => numberIn(await place.innerText())
  /** Taps the unit and checks that the list requests its costs of 2025. Date formats differ between lists. */
  const openUnit = async () => {
    // The filter may be in the address or in the body, so both are searched as one text.
    const text = (request: Request) => decodeURIComponent(request.url() + request.postData())
    const asked = page.waitForRequest((request) => /2025.12.31/.test(text(request)))
    await unit.click()
    expect(text(await asked)).toMatch(/2025.0?1.0?1/)
    expect(text(await asked)).toMatch(RegExp(`\\b${orgId}\\b`))
    await cards(page).first().waitFor()
  }
  for (const type of types) {
    const shown = numberIn(await tableRow(page, type).innerText())
    await tableRow(page, type).click()
    await expectText(page, `${type}费用`)
    // Allows a difference below 0.005: 12.3456 in the tree fits 12.35 in the table.
    expect(await amountOf()).toBeCloseTo(shown, 2)
    await openUnit()
    await expect(page.locator('.screen-bar h1')).toContainText(type)
    await back(page)
    await back(page)
  }
  const shown = numberIn(await total(page).innerText())
  await total(page).click()
  expect(await amountOf()).toBeCloseTo(shown, 2)
  const ofUnit = await amountOf(unit)
  await openUnit()
  expect(tenThousands(column(await rows(page), '运行总费用(元)'))).toBe(ofUnit)
})

test('the costs of a month are the same in the chart, in the reports and in the lists behind them', async ({
  platform,
}) => {
  const page = await analysis(platform, '郑军')
  await tab(page, '费用情况月统计').click()
  const chart = page.locator('figure').filter({ hasText: '能耗费用万元' })
  await chart.scrollIntoViewIfNeeded()
  const labels = chart.locator('text').filter({ hasText: /^[\d.]+$/ })
  await expect(labels).toHaveCount(6)
  const february = Number((await labels.allTextContents())[1])

  await open(page, 'unitCostList')
  const period = { '统计时间：': { choice: '按月统计' }, '年份：': { choice: '2025年' } }
  await search(page, { ...period, '月份：': { choice: '2月' } })
  const units = await rows(page)
  // A label with two decimals can be off by 0.005, as with 3.13 for 3.125. The extra 0.0001 covers
  // the inexact subtraction.
  expect(Math.abs(tenThousands(column(units, '能耗费用(元)')) - february)).toBeLessThan(0.0051)
  await cards(page).first().click()
  await expectText(page, '车辆费用报表')
  const [car] = await rows(page)
  for (const type of types) {
    const label = `${type}费用(元)`
    await cards(page).first().locator('dl > div').filter({ hasText: label }).click()
    await expect(page.locator('.screen-bar h1')).toContainText(type)
    // No label is passed to `column`, so the second value of each card is added. In `expect` the
    // label is only the message that tells which type failed.
    expect(column(await rows(page)), label).toBe(cents(car[label]))
    await back(page)
  }
})

test('a fleet in the cost tree opens its own parking fees, and the tree is reloaded after going back', async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  await open(page, 'carCostTree', { type: '停车', year: '2024' })
  await node(page, '省教育厅').getByLabel('展开').click()
  await node(page, '省财政厅').getByLabel('展开').click()
  const fleet = node(page, '省财政厅车队')
  const before = numberIn(await fleet.innerText())
  await fleet.click()
  expect(tenThousands(column(await rows(page)))).toBe(before)

  const { carId } = ownVehicles(platform)[0]
  // Written straight into the server's table while the list is open, so only a reloaded tree can
  // contain it. The time is the last second of 2024, so the end of the year must be included;
  // 10,000 yuan add exactly 1 to the figure.
  enterCost(platform, { kind: 'parking', carId, time: '2024-12-31 23:59:59', amount: 10_000 })
  await back(page)
  // `toFixed` removes the binary error that an addition can leave, and `Number` removes trailing
  // zeros: 13.3000 is expected as 13.3. The fleet is not unfolded again, so the tree must also
  // keep its open units.
  await expect(fleet).toContainText(`(${Number((before + 1).toFixed(4))}万元)`)

  await Promise.all([page.waitForRequest(/date=2023/), search(page, { '年份：': { choice: '2023年' } })])
  const asked = page.waitForRequest(/queryByOrg/)
  await field(page, '单位名称：').click()
  await page.getByRole('treeitem', { name: '省委办公厅' }).click()
  // Picking the unit sends the request by itself, with no tap on 查询, and must carry along the year
  // 2023 chosen before.
  expect((await asked).url()).toMatch(/date=2023-01-01.*orderType=&orgId=2&orgName=.+&institutionalNature=$/)
  await expect(node(page)).toContainText('省委办公厅')
  await expect(button(page, '查询')).toBeHidden()

  await page.getByLabel('筛选').click()
  await button(page, '重置').click()
  await expect(field(page, '年份：')).toHaveValue('2024年')
  await expect(node(page)).toContainText('全省公务用车单位')

  await page.route(/queryByOrg/, (route) => route.abort())
  await button(page, '查询').click()
  await expectText(page, '获取数据失败！')
  await expect(page.getByRole('treeitem')).toHaveCount(0)
})

test('a cost report keeps its filter when a picker is opened, and a figure opens the costs of the same period', async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  // Starts listening when called, so call it before the action that sends the request and await
  // its result afterwards.
  const sent = async () => (await page.waitForRequest(/carAnalysis/)).postDataJSON()
  const today = { startTime: '2026-03-18 00:00:00', endTime: '2026-03-18 23:59:59' }
  const first = { isExport: 0, pageNum: 1, pageSize: 10 }
  let asked = sent()
  await open(page, 'unitCostList')
  expect(await asked).toEqual({ ...today, ...first, carType: '', orgName: '' })

  await page.getByLabel('筛选').click()
  await fill(page, { '车辆类型：': { choice: '轿车' }, '统计时间：': { choice: '请选择' } })
  await field(page, '单位名称：').click()
  asked = sent()
  await page.getByRole('treeitem', { name: '省委办公厅' }).click()
  // The times are empty because 请选择 was chosen as the period. The filter had not been submitted
  // when the picker was opened, yet the request must contain it.
  const always = { startTime: '', endTime: '', ...first }
  expect(await asked).toEqual({ ...always, carType: '1', orgName: '省委办公厅' })

  // The filter panel is reset, but the list still shows the previous results.
  await button(page, '重置').click()
  await expect(field(page, '结束时间：')).toHaveValue('2026-03-18')
  await page.touchscreen.tap(10, 400)
  asked = sent()
  await cards(page).first().click()
  // The period is the empty one of the results on screen, not today, which the reset panel now
  // holds.
  expect(await asked).toEqual({ ...always, carNo: '', orgId: '2', carType: '' })
  const [vehicle] = await rows(page)
  const listed = sentTo(page, '/insurance/query')
  await cards(page).first().getByRole('button').first().click()
  await page.waitForURL(/insuranceCostList/)
  expect(column(await rows(page))).toBe(cents(vehicle['保险费用(元)']))
  expect(listed[0]).toEqual({ carNo: vehicle['车牌号'], pageNum: 1, pageSize: 10 })

  asked = page.waitForRequest(/carAllCost/).then((request) => request.postDataJSON())
  await open(page, 'carCostList')
  expect(await asked).toMatchObject({ ...today, startTime: '2026-03-01 00:00:00', orgId: '' })
})

test('the costs of a vehicle include those that another unit entered for it', async ({ platform }) => {
  const [{ carId, carNo }] = ownVehicles(platform)
  const [{ orgId }] = organisations(platform).by('orgName', '省教育厅')
  const repair = { kind: 'maintenance', carId, time: '2026-03-18 08:00:00', amount: 5000 } as const
  // The cost is moved to another unit while the vehicle stays in its own, so a report that
  // selected costs by their unit would miss it.
  enteredCosts(platform).change(enterCost(platform, repair).costId, { orgId })
  const page = await platform.signIn('郑军')
  await open(page, 'caruseCostList')
  await search(page, { '车牌号：': carNo })
  await cards(page).first().locator('dl > div').filter({ hasText: '运行总费用' }).click()
  await cards(page).locator('dl > div').filter({ hasText: '维保费用' }).click()
  await expect(cards(page).first()).toContainText('5000')
})

test('choosing a fleet in the filter of a cost report shows the costs of its unit', async ({ platform }) => {
  const page = await platform.signIn('郑军')
  await open(page, 'unitCostList')
  await page.getByLabel('筛选').click()
  await fill(page, { '统计时间：': { choice: '按年统计' } })
  await field(page, '单位名称：').click()
  await node(page, '省委办公厅').getByLabel('展开').click()
  await node(page, '车队').click()
  await button(page, '查询').click()
  await expect(cards(page)).toContainText(['省委办公厅'])
  await expect(cards(page)).toHaveCount(1)
})

test('each count on the analysis tab equals the total of the tree it opens, and a slice of the chart opens its costs', async ({
  platform,
}) => {
  const page = await analysis(platform, '郑军')
  for (const [shown, group] of [
    ['合计', '合计'],
    ['合计', '其他事业单位'],
  ]) {
    await choose(page, '基础信息', shown, group)
    for (const name of ['单位总数', '车辆总数', '驾驶员总数']) {
      const count = page.getByRole('button', { name })
      await expect(count).toContainText(/[1-9]/)
      const number = numberIn(await count.innerText())
      await count.click()
      await expect(node(page)).toContainText(`(${number})`)
      await back(page)
    }
  }

  await choose(page, '类别', '2025年', '2023年')
  const ring = page.locator('.doughnut .chart')
  await ring.evaluate((element) => element.scrollIntoView({ block: 'center' }))
  const { width, height } = (await ring.boundingBox())!
  await expect(async () => {
    // The point lies about 72 pixels from the centre, to the lower left, on the slice 保险. It
    // depends on the order and the shares of the types in 2023. Taps are repeated until one opens
    // the tree.
    await ring.tap({ position: { x: width / 2 - 63, y: height / 2 + 35 }, timeout: 1000 })
    await page.waitForURL(/carCostTree/, { timeout: 1000 })
  }).toPass()
  expect(decodeURI(page.url())).toMatch(/year=2023&type=保险&cost=\d+\.\d\d$/)
})

test('the analysis tab shows only the figures of the chosen period and the current user', async ({
  platform,
}) => {
  const page = await analysis(platform, '郑军')
  const outings = page.getByRole('button', { name: '出车次数' })
  await expect(outings).toContainText(/\d+\s*次/)
  const ofYear = await outings.innerText()
  await choose(page, '保障信息', '按年统计', '按月统计')
  // No month has been chosen yet, so the figures of the year must remain.
  expect(await outings.innerText()).toBe(ofYear)

  const uses = new Map(vehicles(platform).rows.map(({ carId, carUseid }) => [carId, carUseid]))
  // Works out the expected count from the tables. It counts cars, not trips, so a trip with two
  // cars adds 2; a car without a departure time or with an unknown vehicle adds nothing.
  const february = sentCars(platform).rows.filter(({ bizid, carid, startusetime }) => {
    const { isapproval, carUseModel } = trips(platform).get(bizid)
    const counts = isapproval === '9' && carUseModel !== '3' && /^(1|2|7|8|9|12)$/.test(uses.get(carid) ?? '')
    return counts && startusetime?.startsWith('2026-02')
  })
  await choose(page, '保障信息', '请选择', '2月')
  await expectText(page, '2026-02-01 至 2026-02-28')
  await expect(outings.locator('b')).toHaveText(String(february.length))

  const ofProvince = await total(page).innerText()
  // A successful reply that lacks nearly all figures has to be treated like a failed one.
  await page.route(/costSummaryMsg/, (route) => route.fulfill({ json: { data: { oilAmount: 1 } } }))
  await choose(page, '类别', '2025年', '2023年')
  await expectText(page, '加载失败，点击重试')
  await expect(total(page)).not.toContainText(/\d/)
  await page.unrouteAll()
  await button(page, '加载失败，点击重试').click()
  await expect(total(page)).toContainText(/\d/)
  expect(await total(page).innerText()).not.toBe(ofProvince)
  await choose(page, '类别', '2023年', '2025年')
  // `ofProvince` was read as inner text; the default comparison uses the text content, whose line
  // breaks can differ.
  await expect(total(page)).toHaveText(ofProvince, { useInnerText: true })

  await tab(page, '我的').click()
  await page.getByText('退出登录').click()
  await enter(page, '陈静')
  await tab(page, '数据分析').click()
  await expect(page.getByRole('button', { name: '单位总数' }).locator('b')).toHaveText('1')
})

test('the costs of a year are shown even if the server sends no comparison with the previous year', async ({
  platform,
}) => {
  const page = await platform.signIn('陈静')
  await page.route('**/costSummaryMsg/query?*dimension=1', async (route) => {
    const { data } = await (await route.fetch()).json()
    // All other figures stay as the server sent them, so only the missing comparison can hide the
    // total.
    for (const name of Object.keys(data)) if (name.startsWith('yearGrowth')) data[name] = null
    await route.fulfill({ json: { data } })
  })
  await tab(page, '数据分析').click()
  await expect(total(page)).toContainText(/\d/)
})

test('the trip count on the analysis tab opens a tree, and then a list, with the same number of trips', async ({
  platform,
}) => {
  const page = await analysis(platform, '陈静')
  const outings = page.getByRole('button', { name: '出车次数' })
  await choose(page, '保障信息', '按年统计', '按月统计')
  await choose(page, '保障信息', '请选择', '2月')
  await expectText(page, '2026-02-01 至 2026-02-28')
  const count = await outings.locator('b').innerText()
  await outings.click()
  await expectText(page, '出车次数，2026-02-01 至 2026-02-28')
  const root = page.getByText(`(${count}次)`).first()
  await expect(root).toBeVisible()

  const listed = page.waitForResponse('**/ensureMsgDetail/query*')
  await page.getByText('省财政厅').first().click()
  expect(await (await listed).json()).toMatchObject({ recordsTotal: Number(count) })
  await cards(page).first().click()
  await expectText(page, '租车评价')
  await back(page)
  await back(page)
  await expect(root).toBeVisible()
  await page.getByLabel('筛选').click()
  await test.step('after a reload in the unit picker, the tree still shows the same number of trips', async () => {
    await field(page, '使用部门：').click()
    await page.waitForURL(/deptSelect/)
    // Clears what the page holds in memory, so the tree has to find its period again in some other
    // way.
    await page.reload()
    await page.getByText('省财政厅', { exact: true }).click()
    await expect(root).toBeVisible()
  })
  await page.getByLabel('筛选').click()
  await button(page, '重置').click()
  await expectText(page, '请选择时间')
  // The reset only empties the form, so the tree keeps its trips.
  await expect(root).toBeVisible()
})
