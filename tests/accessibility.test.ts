/*
 * Checks the app with axe and then with real key presses. The first part signs in one user after
 * another, opens a list of screens and collects the violations on each, including those in an open
 * filter. The second part moves the focus by key until an element's name matches, so a step fails
 * if the keyboard can't get there. These helpers start from the current focus, which makes the
 * order of the steps matter.
 */
import { readFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import { openFirst } from './drills'
import { button, expect, expectText, open, password, test } from './fixture'
import { attach, file } from './forms'

/**
 * The path is relative to the working directory, so the tests must be started from the project's
 * root.
 */
const axe = readFileSync('node_modules/axe-core/axe.min.js', 'utf8')

interface Finding {
  id: string
  help: string
  nodes: { html: string; failureSummary: string }[]
}

/** Checks the accessibility of the screen with axe and returns the violations. */
async function findings(page: Page) {
  // Runs the library's source in the page, which defines the `window.axe` used below. A page load
  // would discard it, so each check injects it again.
  await page.evaluate(axe)
  // This invisible link covers the whole card, and axe would skip the colours below it.
  await page.addStyleTag({ content: 'article > .open { display: none }' })
  // This function runs in the browser: it can't use variables of the test, and its result must be
  // serializable.
  const found = await page.evaluate(async () => {
    const { axe } = window as unknown as {
      axe: { run: (options: object) => Promise<{ violations: Finding[] }> }
    }
    // Finishes colour transitions, such as that of a button that has just been enabled.
    const fades = document.getAnimations().filter((it) => it instanceof CSSTransition)
    for (const fade of fades) fade.finish()
    // The tags limit the check to WCAG 2.0 and 2.1, levels A and AA. Violations of axe's
    // best-practice rules don't count.
    const { violations } = await axe.run({ runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa'] })
    return violations
  })
  // Gives one text per violated rule, with every element that violates it. The HTML is cut after
  // 250 characters to keep the report readable.
  return found.map(
    ({ id, nodes }) =>
      `${id}: ${nodes.map(({ html, failureSummary }) => `${html.slice(0, 250)} ${failureSummary}`).join('\n')}`,
  )
}

for (const [user, screens] of Object.entries({
  李明: ['index', 'carApply', 'orderList', 'scoreList', 'mineSetting', 'deptSelect'],
  张伟: ['approvalList', 'carPurchaseApprovalList', 'repaircheckList'],
  孙丽: ['assignmentList', 'backList'],
  赵磊: ['carPurchaseApply', 'repairApply', 'oilCostList', 'totleIcon', 'carPlateApply', 'carTreeSelect'],
  吴敏: ['userManagementList', 'userManagementEdit'],
  郑军: [
    'indexQE',
    'dataAnalysisdetail',
    'departmentUseCarAnalysis',
    'departmentUseCarTrend',
    'pelCrossDeptCarApply',
    'pelCrossDeptCarAssignmentList',
  ],
})) {
  test(`the main screens of ${user} have no accessibility errors`, async ({ platform }) => {
    const page = await platform.signIn(user)
    // Collected over all screens before the only assertion on them, so one run reports every
    // violation instead of stopping at the first screen.
    const all: string[] = []
    for (const screen of screens) {
      await open(page, screen)
      // Fails if the app redirects elsewhere. Otherwise the findings of another screen would be
      // listed under this name.
      await expect(page).toHaveURL(new RegExp(`/${screen}$`))
      await page.waitForLoadState('networkidle')
      await page.clock.runFor(1000)
      for (const finding of await findings(page)) all.push(`${screen} ${finding}`)
      const filter = page.getByRole('button', { name: '筛选' })
      if (!(await filter.isVisible())) continue
      await filter.click()
      await page.clock.runFor(1000)
      for (const finding of await findings(page)) all.push(`the filter of ${screen} ${finding}`)
      await page.keyboard.press('Escape')
    }
    expect(all.join('\n\n')).toBe('')
  })
}

/** Presses the key until an element with this name has the focus. */
async function reach(page: Page, name: RegExp, key = 'Tab') {
  // The limit ends the search when the focus circles without a match, for example because the
  // element can't take the focus.
  for (let step = 0; step < 60; step++) {
    // Presses before it looks, so the element that already has the focus is not considered until
    // the focus comes round again.
    await page.keyboard.press(key)
    const focused = await page.evaluate(() => {
      const field = document.activeElement as HTMLInputElement
      // Without a focused element, `activeElement` is the body, whose text contains the whole
      // screen and would match almost any name.
      if (field === document.body) return ''
      // Prefers `aria-label`, then the first label, then the element's own text, and adds the
      // placeholder. The text isn't trimmed, which is why some patterns below begin with `^\s*`.
      const label = field.getAttribute('aria-label') ?? field.labels?.[0]?.textContent
      return `${label ?? field.textContent} ${field.placeholder ?? ''}`
    })
    if (name.test(focused)) return
  }
  throw new Error(`No key leads to ${name}`)
}

async function press(page: Page, name: RegExp) {
  await reach(page, name)
  await page.keyboard.press('Enter')
}

/**
 * The labels must be in the order in which the key reaches the fields, because each search goes on
 * from the field before. They are used as regular expressions.
 */
async function type(page: Page, texts: Record<string, string>) {
  for (const [label, text] of Object.entries(texts)) {
    await reach(page, new RegExp(label))
    await page.keyboard.type(text)
  }
}

/** Opens a time picker and moves its hour, using only the keyboard. */
async function chooseHour(page: Page, label: RegExp, later: number) {
  await press(page, label)
  await expect(page.getByRole('dialog')).toBeVisible()
  await reach(page, /^时/)
  for (let hour = 0; hour < later; hour++) await page.keyboard.press('ArrowDown')
  await press(page, /确认/)
  await expect(page.getByRole('dialog')).toBeHidden()
  // Closing the picker must return the focus to the field that opened it, since the next step
  // continues from there.
  await expect(page.locator(':focus')).toHaveAttribute('aria-haspopup', 'dialog')
}

test('users can request, approve and rate a trip and open a notice with the keyboard alone', async ({
  platform,
}) => {
  const applicant = await platform.signIn('李明')
  await press(applicant, /^\s*全部/)
  await press(applicant, /^\s*用车申请/)
  await expect(applicant).toHaveTitle('用车申请')
  await type(applicant, { '用车人：': '李明' })
  await chooseHour(applicant, /^出发时间/, 1)
  await chooseHour(applicant, /^预计回场时间/, 3)
  await type(applicant, { 出发地址: '省财政厅', 到达地址: '滨江宾馆' })
  await press(applicant, /^用车事由/)
  await expect(applicant).toHaveTitle('用车事由')
  await press(applicant, /接待调研/)
  await expect(applicant).toHaveTitle('用车申请')
  // Submits while a required field is still empty. The app must then focus the invalid field, and
  // the `2` below is typed without a search, so it lands there.
  await press(applicant, /提交/)
  await expect(applicant.locator(':focus')).toHaveAttribute('aria-invalid', 'true')
  await applicant.keyboard.type('2')
  await press(applicant, /车辆类型/)
  await press(applicant, /商务车/)
  await type(applicant, { 车辆台数: '1' })
  await press(applicant, /提交/)
  await expect(applicant.getByRole('status').getByText('数据提交成功！')).toBeVisible()

  const approver = await platform.signIn('张伟')
  await open(approver, 'approvalList')
  // Finds the new request by the destination that the applicant typed above.
  await press(approver, /滨江宾馆/)
  await press(approver, /^\s*同意/)
  await expect(approver.getByRole('status').getByText('操作成功！')).toBeVisible()

  await open(applicant, 'scoreList')
  // Rates another trip, not the one just approved.
  await press(applicant, /德安县人民医院/)
  await reach(applicant, /5星/)
  // Two steps to the left of the fifth star select the third.
  for (const key of ['ArrowLeft', 'ArrowLeft']) await applicant.keyboard.press(key)
  await press(applicant, /确认/)
  await expect(applicant.getByRole('status').getByText('评价成功！')).toBeVisible()

  await open(applicant, 'informationConsultant')
  await press(applicant, /节假日/)
  await expect(applicant).toHaveTitle('通知公告详情')
})

test('a PDF whose upload failed can be retried and then opened with the keyboard', async ({
  platform,
  page: printer,
}) => {
  const page = await platform.signIn('冯涛')
  await openFirst('carPurchaseApprovalList', '待业务处理人员确认')(page)
  // Aborts only the first upload, so the retry reaches the server.
  await page.route('**/uploadFile*', (route) => route.abort(), { times: 1 })
  // A second page prints a real PDF, because the app has to render the file at the end.
  await attach(page, file('批复.pdf', 'application/pdf', Buffer.from(await printer.pdf())))
  await expectText(page, '点击重试')
  await button(page, '通过').click()
  await expectText(page, '请上传批复函！')
  // The locator is evaluated anew at each use, so it follows the focus. The refused approval must
  // have moved it to the failed file, where Enter then retries the upload.
  const focused = page.locator(':focus')
  await expect(focused).toHaveAccessibleName('批复.pdf 点击重试')
  await page.keyboard.press('Enter')
  await expectText(page, '批复函上传成功！')
  await expect(focused).toHaveAccessibleName('批复.pdf')
  await page.keyboard.press('Space')
  await expect(page.locator('.van-image-preview img')).toBeVisible({ timeout: 20_000 })
})

test('in a filter, pressing Enter on a picker field opens the picker and does not start a search', async ({
  platform,
}) => {
  const page = await platform.signIn('吴敏')
  await open(page, 'parkingCostList')
  await press(page, /筛选/)
  await press(page, /车牌号：/)
  await expect(page).toHaveTitle('选择车辆')
  await page.goBack()
  // Coming back from the picker must show the filter still open.
  await expect(page.getByRole('dialog', { name: '筛选' })).toBeVisible()
})

test('pressing Enter to confirm the text of an input method does not submit the login form', async ({
  platform,
}) => {
  const page = await platform.phone()
  await page.getByPlaceholder('用户名').fill('李明')
  await page.getByPlaceholder('密码').fill(password)
  // Records POST requests, so a login attempt is noticed even if it fails.
  const asked: string[] = []
  page.on('request', (request) => request.method() === 'POST' && asked.push(request.url()))
  // Safari sends this event when Enter confirms the text of an input method.
  const composing = { key: 'Enter', keyCode: 229, bubbles: true, cancelable: true }
  await page.getByPlaceholder('用户名').dispatchEvent('keydown', composing)
  await page.clock.runFor(1000)
  expect(asked).toEqual([])
  // An ordinary Enter does sign in, which shows that the empty list above wasn't due to a form
  // that ignores the key.
  await page.getByPlaceholder('用户名').press('Enter')
  await expect(page).toHaveURL(/#\/index$/)
})
