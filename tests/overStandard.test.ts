/*
 * Follows requests for purchases beyond the standard through the newer and the older screens, with
 * the requester, the handler, the leader and the approver each on a page of their own. A request
 * filed on one page is found on another by its text or by the id read from the server's records,
 * so the steps of a test build on each other and cannot be reordered. `fillIn` and `attachBoth`
 * prepare the two kinds of form, and `decide` and `openReport` reach a filed request. The drills
 * reuse these helpers.
 */
import type { Page } from '@playwright/test'
import { purchases, statusOf } from '../server/areas/establishment/purchases.ts'
import { purchaseStatus } from '../src/features/establishment/purchase/records'
import { box, upload } from './applications'
import { drills, openFirst } from './drills'
import { button, card, cards, expect, expectText, open, type Platform, test } from './fixture'
import { attach, field, file, fill } from './forms'

/**
 * Fills in every field that the newer form needs, together with both documents. The tests find the
 * request again by its text 越野车三辆.
 */
async function fillIn(page: Page) {
  await fill(page, {
    '联系人：': '赵磊',
    '联系人手机号：': '13800138000',
    '车辆总数：': '12',
    '车辆编制数：': '14',
    '人员编制数：': '80',
    '超标准事项：': '越野车三辆',
    '申请理由：': '山区调研',
  })
  await upload(page, '申请函：')
  await upload(page, '超标准证明材料：')
}

/**
 * `line` is the label of the button and also the start of the opinion, so 驳回 is sent with the text
 * 驳回的意见. The checks below rely on this wording.
 */
async function decide(page: Page, text: string, line: string) {
  await open(page, 'indexPEL')
  await openFirst('pelOverproofApprovalList', text)(page)
  await page.getByPlaceholder('请输入审批意见').fill(`${line}的意见`)
  await button(page, line).click()
}

/**
 * Reads the records anew on each call, so a later call shows later changes. It counts on new
 * requests being added at the end.
 */
const newest = (platform: Platform) => purchases(platform).rows.at(-1)!

test('a returned request for a purchase beyond the standard can be changed, sent again and approved', async ({
  platform,
}) => {
  // Triples the time limit, since several users act one after another.
  test.slow()
  const [page, handler, approver] = await Promise.all(['赵磊', '冯涛', '许峰'].map(platform.signIn))
  await open(page, 'indexPEL')
  await page.getByRole('button', { name: '超标准购车申请' }).click()
  await button(page, '提交').click()
  await expectText(page, '数据填写不完整！')
  await field(page, '车辆总数：').fill('012')
  // The number is checked when the field loses the focus. The value 012 is refused because of its
  // leading zero, and the field is emptied.
  await field(page, '车辆总数：').blur()
  await expectText(page, '车辆总数请输入正整数！')
  await expect(field(page, '车辆总数：')).toHaveValue('')
  await fillIn(page)
  await button(page, '提交').click()
  await expectText(page, '申请成功')
  // The form is emptied after it is sent, so a second tap does not file the same request again.
  await expect(field(page, '联系人：')).toHaveValue('')

  // Only the first attempt fails, so a later one can reach the server.
  await handler.route('**/carSuperStandard/approve', (route) => route.abort(), { times: 1 })
  await decide(handler, '越野车三辆', '驳回')
  await expectText(handler, '“驳回”已提交但可能尚未保存')
  // At this point the user has been told that the decision may not be saved, and indeed the server
  // does not have it.
  expect(newest(platform).approvalAdvice).toBeUndefined()
  await open(handler, 'indexQE')
  // The handler does not tap the button again. The decision must reach the server after the move
  // to another screen, and polling allows for the delay.
  await expect.poll(() => newest(platform).approvalAdvice).toBe('驳回的意见')

  await openFirst('pelOverproofQueryList', newest(platform).id)(page)
  await button(page, '修改后重新提交').click()
  await expectText(page, '驳回的意见')
  await fill(page, { '超标准事项：': '越野车两辆' })
  await button(page, '提交').click()
  // A returned request needs a reason before it can be sent again, even if its other fields are
  // complete.
  await expectText(page, '重新提交理由不能为空')
  await fill(page, { '重新提交理由：': '减少一辆' })
  await button(page, '提交').click()
  await expectText(page, '操作成功！')

  // The approval takes three steps, and the handler has both the first and the last. Each step
  // becomes available only after the one before it.
  for (const phone of [handler, approver, handler]) {
    await decide(phone, '越野车两辆', '通过')
    await expectText(phone, '操作成功！')
  }
  await open(page, 'mine')
  await open(page, 'pelOverproofQueryList')
  await expect(card(page, '越野车两辆')).toContainText('审批通过')
  await card(page, '越野车两辆').getByRole('button', { name: '流程' }).click()
  await expectText(page, '减少一辆')
})

/**
 * Builds the entries that the batch and consultation screens expect in their address, from the
 * purchases that wait for approval at the moment of the call.
 */
const waiting = (platform: Platform) =>
  purchases(platform)
    .rows.filter((record) => statusOf(platform, record) === purchaseStatus.waiting)
    .map(({ id: ID }) => ({ ID, STATE: 7 }))
const openBatch = async (page: Page, platform: Platform) => {
  // Passes only the last waiting purchase. If none is waiting, the list in the address is empty.
  await open(page, 'pelOverproofBatchApproval', { checkList: JSON.stringify(waiting(platform).slice(-1)) })
  await page.getByPlaceholder('请输入审批意见').fill('同意购置')
}

test('in the pel edition, an approver can send a purchase to a leader, who comments on it', async ({
  platform,
}) => {
  // Taken before the approval, because the purchase may no longer count as waiting afterwards. It
  // is the same one that `openBatch` picks.
  const [item] = waiting(platform).slice(-1)
  const [handler, leader] = await Promise.all(['冯涛', '高琳'].map(platform.signIn))
  await openBatch(handler, platform)
  await handler.getByRole('checkbox', { name: '高琳' }).click()
  await button(handler, '确定').click()
  await expectText(handler, '审批提交成功')
  await open(leader, 'pelOverproofConsult', { data: JSON.stringify(item) })
  await expectText(leader, '同意购置')
  await leader.getByPlaceholder('请输入查阅意见').fill('已了解')
  await button(leader, '确定').click()
  await expectText(leader, '查阅成功')
})

async function attachLetter(page: Page, label: string) {
  // Listens before the file is attached and returns only after the reply, so that a form is not
  // submitted during an upload.
  const stored = page.waitForResponse('**/UploadLogo')
  await attach(box(page, label), file('letter.png'))
  await stored
}
async function attachBoth(page: Page) {
  // The files go one after the other. Both uploads use the same address, so with parallel uploads
  // a single reply could end both waits.
  for (const label of ['申请函：', '超标准证明材料：']) await attachLetter(page, label)
}

/** Taps the top of the card, because its centre is a phone number that starts a call. */
const openReport = (text: string) => async (page: Page) => {
  await open(page, 'overproofReportSelectList')
  await card(page, text).first().getByText('申请时间').click()
  // Waits for the detail screen, so that the caller does not start to fill in fields on the list.
  await page.waitForURL(/SelectDetail/)
}

test('on the older screens, a purchase beyond the standard can be requested, approved and withdrawn', async ({
  platform,
}) => {
  test.slow()
  const [page, handler, leader, approver] = await Promise.all(
    ['赵磊', '冯涛', '高琳', '许峰'].map(platform.signIn),
  )
  await open(page, 'overproofReportAdd')
  await expect(field(page, '联系人：')).toHaveValue('赵磊')
  await fill(page, { '超标准事项：': '越野车三辆', '申请理由：': '山区调研' })
  await attachBoth(page)
  await button(page, '提交').click()
  await expectText(page, '数据上传成功！')

  // The text is changed below, so the id is looked up while the original text is still there.
  const filed = purchases(platform).rows.find(({ detail }) => detail === '越野车三辆')!.id
  // The handler opens the request before the requester changes it. The handler's screen therefore
  // shows old data, which the approval has to notice.
  await openFirst('overproofReportList', '越野车三辆')(handler)
  await openReport(filed)(page)
  await fill(page, { '超标准事项：': '越野车两辆' })
  // The old letter is removed before the new one is attached, so the changed request has a
  // different file as well as a different text.
  await box(page, '申请函：').locator('.van-uploader__preview-delete').click()
  await attachLetter(page, '申请函：')
  await button(page, '确认').click()
  await expectText(page, '数据提交成功！')

  await handler.getByRole('checkbox', { name: '高琳' }).click()
  await button(handler, '审批').click()
  await expectText(handler, '请输入意见！')
  await fill(handler, { '审批意见：': '情况属实' })
  await button(handler, '审批').click()
  // The approval is held back, and the handler is asked about the fields that changed since the
  // screen was opened. The file's name differs from run to run, so any name is accepted.
  await expectText(handler, /超标准事项：越野车两辆\s申请函：\S+\s是否提交？/)
  await button(handler, '取消').click()
  // Even after the handler cancels, the screen shows the new data.
  await expect(handler.getByText('越野车两辆', { exact: true })).toBeVisible()
  // The handler has now seen the changes, so this tap goes through without a question.
  await button(handler, '审批').click()
  await expectText(handler, '数据提交成功！')

  await openReport('请查阅并填写意见')(leader)
  await fill(leader, { '领导意见：': '已了解' })
  await button(leader, '提交').click()
  await expectText(leader, '数据提交成功！')
  await openFirst('overproofReportList', '越野车两辆')(approver)
  // The leader's opinion has to be on the approver's screen before the final decision.
  await expectText(approver, '已了解')

  await test.step('an approver can take back an approval and decide again', async () => {
    await open(handler, 'overproofReportList')
    await button(handler, '筛选').click()
    await fill(handler, { '审批状态：': { choice: '已审批' } })
    await button(handler, '查询').click()
    await card(handler, '越野车两辆').click()
    // On a request that the handler has already approved, this button takes the approval back.
    await button(handler, '驳回').click()
    await button(handler, '确认').click()
    await expectText(handler, '数据驳回成功！')
    await open(handler, 'indexQE')
    await openFirst('overproofReportList', '越野车两辆')(handler)
    // The approval button shows that the request is open for a decision again.
    await expect(button(handler, '审批')).toBeVisible()
  })

  // Uses another request of the initial data, so the deletion does not depend on the one approved
  // above.
  const own = purchases(platform).rows.find((record) => record.detail.startsWith('购置5辆'))!
  await open(page, 'overproofReportAdd', { BizID: own.id, canEdit: '2' })
  // Set up before the taps, because the request can be sent as soon as the deletion is confirmed.
  const ended = page.waitForRequest('**/Excessive/Exssive_Delete.aspx')
  await button(page, '删除').click()
  await button(page, '确认').last().click()
  await ended
  await page.waitForURL(/SelectList/)
  await open(page, 'overproofReportSelectList')
  // A deleted request stays in the list and is marked as withdrawn.
  await expect(card(page, own.id)).toContainText('已撤销')
  // Opened without an id, the screen has to report the error and still show its labels.
  await open(page, 'overproofReportSelectDetail')
  await expectText(page, '数据加载错误！')
  await expectText(page, '申请理由：')
})

test('the older purchase screens show a message if unit data are missing, and an empty list if there are no records', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  // Each round takes one value away, because the form needs both the unit's name and its number of
  // people.
  for (const lacking of ['GroupName', 'UnitPersonNum']) {
    await page.route('**/GetUserInfo.aspx', async (route) => {
      const known = await (await route.fetch()).json()
      // JSON leaves out keys that are `undefined`, so the field is missing from the reply while
      // the rest stays as the server sent it.
      await route.fulfill({ json: { ...known, [lacking]: undefined } })
    })
    await open(page, 'overproofReportAdd')
    await fill(page, { '超标准事项：': '越野车三辆', '申请理由：': '山区调研' })
    await button(page, '提交').click()
    await expectText(page, '数据填写不完整！')
    // Leaves the form, so that the next round opens it anew and asks for the user's data again.
    await open(page, 'index')
  }
  await page.route('**/QueryList_ExssiveSelect.aspx', (route) =>
    route.fulfill({ json: { resultCode: 101, msg: '没有数据' } }),
  )
  await open(page, 'overproofReportSelectList')
  await expectText(page, '暂无数据')
  await expect(page.getByText('没有数据')).toBeHidden()
})

drills([
  {
    name: 'requesting a purchase beyond the standard',
    user: '赵磊',
    async ready(page) {
      await open(page, 'pelOverproofAdd')
      await fillIn(page)
    },
    tap: '提交',
    others: ['重置'],
    path: '/carSuperStandard/add',
  },
  {
    name: 'sending a returned purchase request again',
    user: '赵磊',
    // The form already holds the data of the returned request, so only the reason has to be added.
    async ready(page) {
      await openFirst('pelOverproofApprovalList', '被退回')(page)
      await fill(page, { '重新提交理由：': '已补充' })
    },
    tap: '提交',
    path: '/core/complete',
    decides: true,
  },
  {
    name: 'approving a purchase beyond the standard',
    user: '许峰',
    async ready(page) {
      await openFirst('pelOverproofApprovalList')(page)
      await page.getByPlaceholder('请输入审批意见').fill('同意')
    },
    tap: '通过',
    others: ['驳回'],
    path: '/core/complete',
    decides: true,
  },
  {
    name: 'approving a purchase on the older screen',
    user: '许峰',
    async ready(page) {
      await openFirst('overproofReportList')(page)
      await fill(page, { '审批意见：': '同意' })
    },
    tap: '审批',
    path: '/ApprovalOperation.aspx',
    reads: '/Excssive_ApplyInfo.aspx',
  },
  {
    name: 'requesting a purchase on the older screen',
    user: '赵磊',
    async ready(page) {
      await open(page, 'overproofReportAdd')
      // The contact is already filled in from the signed-in user, so two texts and the two files
      // complete the form.
      await fill(page, { '超标准事项：': '越野车三辆', '申请理由：': '山区调研' })
      await attachBoth(page)
    },
    tap: '提交',
    path: '/Excessive_Apply.aspx',
  },
  {
    name: 'changing a purchase request on the older screen',
    user: '赵磊',
    ready: openReport('未受理'),
    tap: '确认',
    path: '/Exssive_Edit',
  },
])

test('an approver can approve several purchases at once and send them to a leader', async ({ platform }) => {
  const [approver, leader] = await Promise.all(['许峰', '高琳'].map(platform.signIn))
  // The reply to the list supplies the ids for the batch, so the wait has to start before the list
  // is opened.
  const listed = approver.waitForResponse('**/api/buyOrHandleTodo*')
  await open(approver, 'carPurchaseApprovalList')
  const { data } = (await (await listed).json()) as {
    data: { did: string; bizid: string; flowstatus: string }[]
  }
  // The batch screen expects the same values under capitalised keys.
  const checkList = data.map(({ did, flowstatus }) => ({ Did: did, Flowstatus: flowstatus }))
  // The screen works without loading the records.
  await approver.route(/talOrviBuycarDetails|talBuycarApplys/, (route) => route.abort())
  await open(approver, 'carPurchaseBatchApproval', { checkList: JSON.stringify(checkList) })
  // Without an opinion the batch is refused, and the screen stays open for the second attempt.
  await button(approver, '确定').click()
  await expectText(approver, '请输入审批意见！')
  await approver.getByPlaceholder('请输入审批意见').fill('同意购置')
  await approver.getByRole('checkbox', { name: '高琳' }).click()
  await button(approver, '确定').click()
  await expectText(approver, '审批成功！')
  // No purchase may be left at this step, which shows that the whole batch was approved and not
  // just its first entry.
  await expect(card(approver, '待业务审批人审批')).toHaveCount(0)
  await open(leader, 'carPurchaseQueryList')
  // The order of the leader's list is not fixed here, so the first card may show the id of any
  // purchase in the batch.
  await expect(cards(leader).first()).toContainText(new RegExp(data.map(({ bizid }) => bizid).join('|')))
})
