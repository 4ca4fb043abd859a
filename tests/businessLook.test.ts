/*
 * Checks details of screens that users depend on: what is in view at once, what a reset clears and
 * which costs offer a deletion. Each test signs in for itself and works on the lists of its own
 * `platform`.
 */
import { openFirst } from './drills'
import { button, card, cards, expect, open, test } from './fixture'
import { field } from './forms'

test('the reason why an application was returned and the fields of a task are visible without scrolling', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  // The pattern asks for text after the colon, so an empty reason does not count.
  const reason = page.getByRole('note').filter({ hasText: /审批意见：.+/ })
  // Locators are looked up only when they are checked, so one can serve several lists.
  const firstSight = [
    ['carPurchaseQueryList', '待申请人处理', reason],
    ['carDispositionQueryList', '待申请人处理', reason],
    ['carPlateQueryList', '待申请人处理', reason],
    ['carPassportQueryList', '待申请人处理', reason],
    ['repaircheckList', '审批不通过', reason],
    ['InsurancecheckList', '审批驳回', reason],
    ['repairqueryList', '待添加费用', page.getByText('维修诊断费')],
    ['repairqueryList', '待上传附件', page.getByText('维修结算单')],
    ['repairScoreList', '待评价', page.getByRole('radio').last()],
    ['InsurancequeryList', '保费详情待填写', field(page, '保险起始日期：')],
    ['InsurancescoreList', '待评价', page.getByRole('radio').last()],
  ] as const
  for (const [list, status, sought] of firstSight) {
    await open(page, 'mine')
    await openFirst(list, status)(page)
    // With a ratio of 1, an element that is partly cut off fails. The message tells which row it
    // was.
    await expect(sought, `${list} ${status}`).toBeInViewport({ ratio: 1 })
  }
})

test('resetting a form removes the red marks from its invalid fields', async ({ platform }) => {
  const page = await platform.signIn('赵磊')
  const red = page.locator('[data-refused], .van-field__control--error')
  await open(page, 'repairapply')
  await button(page, '提交').click()
  // Without this check, the test would also pass if no mark had ever appeared.
  await expect(red.first()).toBeVisible()
  await button(page, '重置').click()
  await expect(red).toHaveCount(0)
})

test('costs that were entered with the return of a car cannot be deleted in the cost list', async ({
  platform,
}) => {
  const page = await platform.signIn('吴敏')
  await open(page, 'otherCostList')
  // Shows that this user can delete other costs, so the missing button below is due to the car's
  // return.
  await expect(cards(page).filter({ hasNotText: '车辆回场' }).first()).toContainText('删除')
  await expect(card(page, '车辆回场').first()).not.toContainText('删除')
})
