/*
 * Tests the pickers and trees for organisations, departments, vehicles and drivers, and the forms
 * and filters that open them. A picker hands its choice back through `sessionStorage`, which is
 * why several tests read or set keys there. `row`, `current` and `search` work on the tree, while
 * `stored` and `sent` expose the storage and the request body. A wait for a request has to start
 * before the action that causes it, so its promise is created first and awaited afterwards.
 */
import type { Page } from '@playwright/test'
import { back, expect, hold, open, test } from './fixture'

/**
 * A name given as a string matches any part of the item's name, so several rows can fit and the
 * first one is taken.
 */
const row = (page: Page, name: string) => page.getByRole('treeitem', { name }).first()
const current = (page: Page) => page.getByRole('treeitem', { selected: true })

async function search(page: Page, text: string) {
  await page.getByRole('searchbox').fill(text)
  await page.getByRole('button', { name: '搜索' }).click()
}

/**
 * Spreading the storage gives a plain object, which can be passed from the browser to the test.
 */
const stored = (page: Page) => page.evaluate(() => ({ ...sessionStorage }) as Record<string, string>)

/** Returns the body of the next request whose URL ends with `part`. */
const sent = async (page: Page, part: string) =>
  (await page.waitForRequest((request) => request.url().endsWith(part))).postDataJSON()

test('a list can be filtered by department, and leaving the picker keeps the selected department', async ({
  platform,
}) => {
  const page = await platform.signIn('刘洋')
  await open(page, 'approvalList')
  await page.getByLabel('筛选').click()
  const department = page.getByPlaceholder('请输入使用部门')
  await department.click()
  await search(page, '处')
  await expect(current(page)).toHaveText('人事处')
  // Repeating the same search moves on to the next match: both names contain 处, so the selection
  // goes from 人事处 to 预算处.
  await page.getByRole('button', { name: '搜索' }).click()
  await expect(current(page)).toHaveText('预算处')
  await current(page).click()
  await expect(department).toHaveValue('预算处')

  await department.click()
  // The tree must have loaded before the user goes back, so that leaving a ready picker is what
  // gets tested.
  await expect(row(page, '省财政厅')).toBeVisible()
  await back(page)
  await expect(department).toHaveValue('预算处')
  const asked = page.waitForRequest('**/api/useCarApplyList*')
  await page.getByRole('button', { name: '查询' }).click()
  expect(new URL((await asked).url()).searchParams.get('orgId')).not.toBe('')
})

test('the Enter key starts a search, and the clear button empties the search field for a new text', async ({
  platform,
}) => {
  const page = await platform.signIn('刘洋')
  await open(page, 'deptSelect')
  const box = page.getByRole('searchbox')
  await box.fill('人事')
  await box.press('Enter')
  await expect(current(page)).toHaveText('人事处')
  // Giving up the focus closes the keyboard on a phone, so that it does not cover the results.
  await expect(box).not.toBeFocused()
  await box.tap()
  const keyboard = await page.context().newCDPSession(page)
  // Imitates an input method in the middle of a word: 'chu' is typed but not yet committed, with
  // the cursor after its third letter. The clear button has to discard this text as well.
  await keyboard.send('Input.imeSetComposition', { text: 'chu', selectionStart: 3, selectionEnd: 3 })
  await page.getByRole('button', { name: '清空' }).tap()
  await expect(box).toHaveValue('')
  // The text goes to whichever element has the focus. There is no tap before it, so this works
  // only if the clear button leaves the focus in the field.
  await page.keyboard.insertText('预算')
  await page.keyboard.press('Enter')
  await expect(current(page)).toHaveText('预算处')
})

test("a form accepts a department of any organisation, not only of the user's own", async ({ platform }) => {
  const page = await platform.signIn('李明')
  await open(page, 'importantCarApply')
  const department = page.getByPlaceholder('请选择使用部门')
  await department.click()
  await expect(row(page, '机构')).toHaveAttribute('aria-expanded', 'true')
  await back(page)
  // Leaving the picker without a choice keeps the department that the form had, here the one of
  // 李明.
  await expect(department).toHaveValue('省财政厅 办公室')
  await department.click()
  await search(page, '公路处')
  await row(page, '公路处').click()
  // The field shows the organisation in front of the department, so a choice from elsewhere can be
  // told apart.
  await expect(department).toHaveValue(/^省.+ 公路处$/)
  // The draft of the form must not stay in the storage once the form has been restored.
  expect(await stored(page)).not.toHaveProperty('info-addForm')
})

test('the vehicle picker does not accept an organisation, and leaving it keeps the selected vehicle', async ({
  platform,
}) => {
  const page = await platform.signIn('李明')
  await open(page, 'otherCarApply')
  const plate = page.getByPlaceholder('车牌号')
  await plate.click()
  await expect(row(page, '省财政厅')).toBeVisible()
  await back(page)
  await expect(plate).toHaveValue('')
  await plate.click()
  await search(page, '省财政厅')
  await expect(current(page)).toHaveText('省财政厅')
  // Tapping an organisation only brings up the message. The picker stays open, as the next search
  // is made in it.
  await current(page).click()
  await expect(page.getByText('请选择车辆！')).toBeVisible()
  await search(page, '赣A')
  // Read before the tap, because the picker closes with the choice and the row is gone.
  const chosen = (await current(page).textContent())!
  await current(page).click()
  await expect(plate).toHaveValue(chosen)
  await plate.click()
  await expect(row(page, '省财政厅')).toBeVisible()
  await back(page)
  await expect(plate).toHaveValue(chosen)
})

test('the organisation picker accepts only the type of organisation that the form needs', async ({
  platform,
}) => {
  const page = await platform.signIn('孙丽')
  // `query` becomes part of the address and decides what may be chosen. With type '2', for
  // example, 办公室 is refused with a message and 车队 is accepted. Cases without `refuses` go straight
  // to the accepted row.
  const cases = [
    { query: {}, refuses: '省财政厅', says: '只可选择部门', accepts: '办公室' },
    { query: { type: '1', chooseall: 'false' }, accepts: '省财政厅' },
    { query: { type: '2', chooseall: '1' }, refuses: '办公室', says: '只可选择车队', accepts: '车队' },
    { query: { type: '5' }, accepts: '省财政厅' },
  ]
  for (const { query, refuses, says, accepts } of cases) {
    await open(page, 'deptSelect', query as Record<string, string>)
    // The refusal is tested first, since an accepted choice leaves the screen.
    if (refuses) {
      await row(page, refuses).click()
      await expect(page.getByText(says)).toBeVisible()
    }
    await row(page, accepts).click()
    // The lookahead matches any route except the picker's own, so it does not matter which screen
    // comes next.
    await page.waitForURL(/#\/(?!deptSelect)/)
    // One choice is written under several keys. The parent is 省财政厅 in each case, even where that
    // organisation itself was chosen.
    expect(await stored(page)).toMatchObject({
      'info-GroupName': accepts,
      'repair-useDepartment': accepts,
      'info-parentOrgName': '省财政厅',
    })
  }
})

test('a form can limit the department picker to departments, but this limit does not apply to the next form', async ({
  platform,
}) => {
  const page = await platform.signIn('李明')
  // Sets the limit directly in the storage, so that no form has to be opened for it.
  await page.evaluate(() => sessionStorage.setItem('groupType', 'group'))
  await open(page, 'departmentChooseList')
  await row(page, '机构').click()
  await expect(page.getByText('只能选择部门，不能选择单位或车队！')).toBeVisible()
  // The test does not remove the limit itself. Visiting another screen has to be enough to end it,
  // so the root can be chosen afterwards.
  await open(page, 'mine')
  await open(page, 'departmentChooseList')
  await row(page, '机构').click()
  // Polls because the tap returns before the choice is certain to be stored. The root's id is the
  // text '0'.
  await expect.poll(() => stored(page)).toMatchObject({ 'info-GroupId': '0', 'info-GroupName': '机构' })
})

test('a search by plate number shows only matching vehicles, starting at the top of the list', async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  await open(page, 'carChoose')
  await search(page, '赣')
  // Scrolls far down the long first result, so that the next search has to bring the list back to
  // its top.
  await page.evaluate(() => scrollTo(0, 9000))
  await search(page, '赣A1')
  await expect(row(page, '全省公务用车单位')).toBeInViewport()
  // Only items that can be opened carry `aria-expanded`, so this selects the vehicles and leaves
  // out the organisations above them.
  const leaves = page.locator('[role=treeitem]:not([aria-expanded])')
  // `allTextContents` does not wait, and the loop below would pass on an empty list. This line
  // makes sure that there is something to check.
  await expect(leaves.first()).toBeVisible()
  for (const text of await leaves.allTextContents()) expect(text).toContain('赣A1')
  await search(page, 'nothing')
  await expect(page.getByText('暂无数据')).toBeVisible()
  await search(page, '')
  await expect(row(page, '省财政厅')).toBeVisible()
})

test('a late response to an older search does not replace the results of the newer one', async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  await open(page, 'carChoose', { late: '1' })
  const release = await hold(page, '**/api/getAppOrgCarTree')
  // The array is evaluated from left to right, so the wait for the request is in place before the
  // search starts. Only its promise is kept. This plate matches nothing, so the older reply would
  // show 暂无数据 if it won.
  const [asked] = [page.waitForRequest('**/api/getAppOrgCarTree'), await search(page, '赣A00000')]
  await asked
  await search(page, '赣A1')
  const arrived = page.waitForResponse('**/api/getAppOrgCarTree')
  release()
  // `finished()` waits for the whole body, so the checks below do not run before a reply is
  // complete.
  await (await arrived).finished()
  await expect(page.getByRole('treeitem', { name: /赣A1/ }).first()).toBeVisible()
  await expect(page.getByText('暂无数据')).toBeHidden()
})

test('the organisation tree keeps its filter when the user opens an organisation or a picker', async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  const tree = '/api/getAppOrgUnitTree'
  let asked = sent(page, tree)
  await open(page, 'baseInfoOrgTree', { type: '3,4', typename: '参公群团组织,公益一类事业单位' })
  // The types from the address narrow the tree, but they do not count as a filter set by the user.
  await expect(page.getByLabel('筛选')).toHaveAttribute('aria-pressed', 'false')
  // The text '3,4' from the address is sent as a list of two values.
  expect(await asked).toEqual({ orgLevel: '', orgName: '', orgNature: ['3', '4'] })
  await expect(row(page, '全省公务用车单位')).toContainText('(2)')

  await row(page, '省地质调查院').click()
  await expect(page.getByText('公益一类事业单位')).toBeVisible()
  await back(page)
  await expect(current(page)).toContainText('省地质调查院')

  await page.getByLabel('筛选').click()
  await page.getByPlaceholder('请选择机构性质').click()
  // Both types are already ticked because of the address, so this click removes the first and
  // leaves only '4' for the request below.
  await page.getByRole('checkbox', { name: '参公群团组织' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await page.getByPlaceholder('请选择机构级别').click()
  // The level is confirmed without moving the selection, which is expected to give 省级.
  await page.getByRole('button', { name: '确认' }).last().click()
  // Takes the next request to this address, so opening the picker for the name in between must not
  // send one of its own.
  asked = sent(page, tree)
  await page.getByPlaceholder('请输入单位名称').click()
  await search(page, '省地质调查院')
  await current(page).click()
  expect(await asked).toEqual({ orgLevel: '省级', orgName: '省地质调查院', orgNature: ['4'] })
  // Keys that a choice in the picker would leave behind must be gone, or another form could take
  // them for its own.
  expect(Object.keys(await stored(page)).filter((key) => /info-(Group|dept|isApproval)/.test(key))).toEqual(
    [],
  )
})

test('the vehicle tree can be filtered by plate and status, and keeps its filter when a picker is opened', async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  const tree = '/api/getAppOrgCarTree'
  await open(page, 'baseInfoCarTree')
  await page.getByLabel('筛选').click()
  await page.getByPlaceholder('请输入车牌号').fill('赣A1')
  await page.getByPlaceholder('请选择车辆状态').click()
  await page.getByText('空闲中').click()
  await page.getByRole('button', { name: '确认' }).last().click()
  const asked = sent(page, tree)
  await page.getByRole('button', { name: '查询' }).click()
  // Filters that were not set are still sent, as empty values. `toEqual` compares the complete
  // body, so a new filter has to be added here.
  const nothing = { carType: '', powerType: '', carUseNature: '', orgName: '', orgNature: [] }
  expect(await asked).toEqual({ ...nothing, carNo: '赣A1', carStatus: '0' })

  await page.getByPlaceholder('请输入单位名称').click()
  await expect(page.getByRole('searchbox')).toBeVisible()
  await back(page)
  await expect(page.getByPlaceholder('请输入车牌号')).toHaveValue('赣A1')
})

test('the details of drivers and vehicles include photos of their documents', async ({ platform }) => {
  const page = await platform.signIn('孙丽')
  for (const [tree, label, value] of [
    ['baseInfoDriverTree', '是否专职：', /[是否]$/],
    ['baseInfoCarTree', '购置价格：', /\d万$/],
  ] as const) {
    // Drivers and vehicles are both on the third level of their tree, so the same steps serve for
    // both.
    await open(page, tree)
    const leaf = page.locator('[role=treeitem][aria-level="3"]').first()
    const name = (await leaf.textContent())!
    await leaf.click()
    await expect(page.locator('.lead', { hasText: name })).toBeVisible()
    // The parent element holds the label and its value. The label ends in a colon, so the pattern
    // fits only when a value follows: 是 or 否 for the driver, a digit and 万 for the vehicle.
    await expect(page.getByText(label).locator('..')).toHaveText(value)
    await expect(page.locator('.van-image img').first()).toBeVisible()
  }
})

test("an organisation's codes are shown as text, whichever response arrives first", async ({ platform }) => {
  const page = await platform.signIn('郑军')
  // The screen needs two replies, the names of the codes and the organisation itself. Each round
  // holds back one of them, so both orders of arrival are covered.
  for (const late of ['**/api/getDicByType?dicType=25', '**/api/system/vornOrgs/*']) {
    let release = () => {}
    // The function passed to a promise runs at once, so `release` is the real one before any
    // request can arrive.
    const held = new Promise<void>((resolve) => (release = resolve))
    await page.route(late, async (route) => {
      await held
      await route.continue()
    })
    await open(page, 'baseInfoOrgList', { orgId: '1' })
    // One reply alone is not enough to show the text.
    await expect(page.getByText('党政机关')).toBeHidden()
    release()
    await expect(page.getByText('党政机关')).toBeVisible()
    // Removes this hold, so that the next round delays only its own request.
    await page.unroute(late)
    await open(page, 'mine')
  }
  await page.route('**/api/getDicByType*', (route) => route.abort())
  await open(page, 'baseInfoOrgList', { orgId: '1' })
  // If the names cannot be loaded, the plain code is shown instead of an empty field.
  await expect(page.getByText('机构性质：').locator('..')).toHaveText('机构性质：1')
})

test('an organisation or vehicle tree shows a message if it fails to load', async ({ platform }) => {
  const page = await platform.signIn('郑军')
  // The pattern covers the trees of both organisations and vehicles.
  await page.route('**/api/get*Tree', (route) => route.abort())
  for (const screen of ['deptSelect', 'baseInfoCarTree']) {
    await open(page, screen)
    await expect(page.getByText('获取数据失败！')).toBeVisible()
    await expect(page.getByText('加载中...')).toBeHidden()
    // Moves the page's clock forward, so the message runs out without a real wait of five seconds.
    await page.clock.fastForward(5000)
    await expect(page.getByText('获取数据失败！')).toBeHidden()
  }
})
