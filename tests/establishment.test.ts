/*
 * Takes applications about a unit's vehicles from the form to the decision and compares the
 * outcome with the server's own data. Separate pages act for the applicant, the approver and the
 * handler, and they share state through the platform's records. A step therefore waits for a sign
 * of success before another page looks for the record. Further tests cover withdrawal, deletion
 * and unfinished forms, and the drills at the end repeat the writes with failing responses.
 */
import type { Page } from '@playwright/test'
import { leavingBy } from '../server/areas/assets/purchases.ts'
import { vehicles } from '../server/areas/fleet/vehicles.ts'
import { openOutings } from '../server/areas/vehicle-use/outings.ts'
import { labelOf } from '../server/core/dictionaries.ts'
import { organisation, organisations, unitOf } from '../server/core/organisation.ts'
import { users } from '../server/core/users.ts'
import { fromTile, upload } from './applications'
import { drills, openFirst } from './drills'
import { back, button, card, expect, expectText, open, type Platform, test } from './fixture'
import { field, fill } from './forms'

/**
 * The purposes that the first test applies for. `cars` leaves out vehicles that already have one
 * of them, so finding it at the end proves a change.
 */
const uses = ['调研用车', '接待用车']

/** Vehicles of 赵磊's fleet that are in no sample application and have none of the `uses` above. */
const cars = (platform: Platform) =>
  vehicles(platform)
    .by('orgId', users(platform).by('username', '赵磊')[0].orgId)
    .slice(5)
    .filter(
      ({ carId, carUseid }) => !leavingBy(platform, carId) && !uses.includes(labelOf('useNatures', carUseid)),
    )

/**
 * With several vehicles in the form, `last` means the row added most recently. A call without a
 * new row replaces the vehicle in that row.
 */
async function pick(page: Page, carNo: string) {
  await field(page, '车牌号：').last().click()
  await card(page, carNo).first().click()
}

/**
 * The opinion contains the name of the tapped button, so a rejection leaves 驳回的意见, which the
 * applicant's page can look for.
 */
async function decide(page: Page, list: string, text: string, line: string) {
  await open(page, 'mine')
  await openFirst(list, text)(page)
  await page.getByPlaceholder('请输入审批意见').fill(`${line}的意见`)
  await button(page, line).click()
  await expectText(page, '操作成功')
}

/** The approver agrees, and the handler confirms with a letter. */
async function approve(platform: Platform, kind: string, text: string) {
  const [approver, handler] = await Promise.all(['许峰', '冯涛'].map(platform.signIn))
  await decide(approver, `carEstablishAdjust${kind}Approval`, text, '同意')
  await openFirst(`carEstablishAdjust${kind}Approval`, text)(handler)
  // The first tap comes without a letter and must be refused; the second one, after the upload,
  // confirms.
  await button(handler, '确认').click()
  await expectText(handler, '请上传批复函！')
  await upload(handler, '批复函')
  await button(handler, '确认').click()
  // The callers read the server's data right after this, so the return to the list has to be
  // awaited.
  await handler.waitForURL(/Approval$/)
}

test.describe(() => {
  // Triples the time limit for the tests of this group, which pass each application through
  // several users.
  test.slow()

  test('an application to change the purpose of vehicles can be rejected, corrected and approved', async ({
    platform,
  }) => {
    const [first, second, third] = cars(platform)
    const [page, approver] = await Promise.all(['赵磊', '许峰'].map(platform.signIn))
    await fromTile(page, '使用性质调整申请')
    // Submitting again after each entry shows the order of the checks: first the letter, then the
    // vehicle, then the new purpose.
    await button(page, '提交').click()
    await expectText(page, '请至少上传一个申请函！')
    await upload(page, '申请函')
    await button(page, '提交').click()
    await expectText(page, '车辆信息不能为空！')
    await pick(page, first.carNo)
    await button(page, '提交').click()
    await expectText(page, '调整至使用性质不能为空！')
    await fill(page, { '调整至使用性质：': { choice: uses[0] } })
    await button(page, '新增').click()
    // The second row must refuse the vehicle of the first. The list of vehicles stays open after
    // that, so the test goes back before it picks another one.
    await pick(page, first.carNo)
    await expectText(page, '这辆车已经被选啦，请重新选择！')
    await back(page)
    await pick(page, second.carNo)
    await field(page, '调整至使用性质：').last().click()
    await page.locator('.van-picker:visible').getByText(uses[1]).dispatchEvent('click')
    await page.locator('.van-picker:visible').getByText('确认').click()
    await button(page, '提交').click()
    await expectText(page, '申请提交成功')

    await decide(approver, 'carEstablishAdjustUseTypeApproval', `${first.carNo} 等2辆`, '驳回')
    await openFirst('carEstablishAdjustUseTypeQuery', first.carNo)(page)
    await expectText(page, '驳回的意见')
    // The last row still holds the second vehicle with the purpose 接待用车. Picking here swaps the
    // vehicle and keeps that purpose.
    await pick(page, third.carNo)
    await button(page, '提交').click()
    await expectText(page, '提交成功')

    await approve(platform, 'UseType', first.carNo)
    const codes = [first, second, third].map(({ carId }) => vehicles(platform).get(carId).carUseid)
    // The second vehicle was replaced before the approval, so it must keep its purpose, while the
    // third gets the one chosen for that row.
    expect(codes.map((code) => labelOf('useNatures', code))).toEqual([
      uses[0],
      labelOf('useNatures', second.carUseid),
      uses[1],
    ])
  })

  test('approved applications move a vehicle to another unit and change how many vehicles a unit may have', async ({
    platform,
  }) => {
    // A vehicle with an open outing is not used for the move. `orgId` is read before the approval,
    // so it still names the old unit when the number of vehicles is checked below.
    const { carNo, carId, orgId } = cars(platform).find(
      ({ carId }) => !openOutings(platform, 'carid', carId).length,
    )!
    const page = await platform.signIn('赵磊')
    await open(page, 'carEstablishAdjustCarApply', { indexName: '车辆调剂申请' })
    await pick(page, carNo)
    await field(page, '调整至单位：').click()
    await page.getByRole('treeitem', { name: '省教育厅' }).click()
    await expect(field(page, '调整至单位：')).toHaveValue('省教育厅')
    await upload(page, '申请函')
    await button(page, '提交').click()
    await expectText(page, '申请提交成功')
    await approve(platform, 'Car', carNo)
    const holder = unitOf(platform, vehicles(platform).get(carId).orgId)
    expect(holder.orgName).toBe('省教育厅')

    await open(page, 'carEstablishAdjustCarStatusQuery')
    // This part continues a sample application that waits for the applicant, instead of filling in
    // a new one.
    await card(page, '待申请人处理').click()
    await fill(page, { '编制数拟调整为：': '0' })
    await button(page, '提交').click()
    await expectText(page, '编制数拟调整为必须为正整数！')
    await fill(page, { '编制数拟调整为：': '31' })
    await button(page, '提交').click()
    await expectText(page, '提交成功')
    await approve(platform, 'CarStatus', '31')
    // The vehicle may belong to a part of a unit, but the permitted number is stored with the unit
    // itself, so `unitOf` finds that first.
    const unit = unitOf(platform, organisation(platform, orgId).orgId)
    expect(organisations(platform).get(unit.orgId).unitcarnum).toBe(31)
  })
})

test('an applicant must withdraw a pending application before deleting it', async ({ platform }) => {
  const page = await platform.signIn('赵磊')
  await open(page, 'carEstablishAdjustUseTypeQuery', { indexName: '使用性质调整查询' })
  // The locator is evaluated at each use and depends on the status 未受理. Once the application is
  // withdrawn it no longer matches, so the deletion below looks for 已撤回.
  const own = card(page, '未受理')
  await own.getByRole('button', { name: '删除' }).click()
  await button(page, '确认').click()
  await expectText(page, '审批中的申请不能删除，请先撤回')
  await own.getByRole('button', { name: '撤回' }).click()
  await button(page, '确认').click()
  await expectText(page, '撤回成功！')
  await card(page, '已撤回').getByRole('button', { name: '删除' }).click()
  await button(page, '确认').click()
  await expectText(page, '删除成功！')
  await expect(card(page, '已撤回')).toHaveCount(0)
})

test('an unfinished application in the pel edition is kept for its author, but not shown to another user', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  await open(page, 'pelOrganizationApply')
  await page.getByRole('radio', { name: '新增车辆编制' }).click()
  await fill(page, { '编制数拟调整为：': '30' })
  await upload(page, '申请函')
  await back(page)
  await open(page, 'pelOrganizationApply')
  await expect(field(page, '编制数拟调整为：')).toHaveValue('30')
  await expect(page.locator('.van-uploader__preview')).toHaveCount(1)

  await open(page, 'mine')
  // Only the stored identity changes, while the session stays the same. The form must then show
  // the new unit and none of the first user's pictures.
  await page.evaluate(() => Object.assign(localStorage, { userId: 'another', unitName: '省教育厅' }))
  await open(page, 'pelOrganizationApply')
  await expect(field(page, '申请单位：')).toHaveValue('省教育厅')
  await expect(page.locator('.van-uploader__preview')).toHaveCount(0)
})

const withOpinion = (page: Page) => page.getByPlaceholder('请输入审批意见').fill('同意')
/**
 * Joins opening a record and preparing it into one `ready` function. The step may fill in fields
 * but must not send the write request.
 */
const then =
  (list: string, text: string, step: (page: Page) => Promise<unknown>) =>
  async (page: Page): Promise<unknown> => {
    await openFirst(list, text)(page)
    return step(page)
  }
/**
 * The button opens a dialog, hence the two taps. With more than one tap, a drill doesn't expect
 * the question 仍要提交 after a lost response.
 */
const ending = (word: string, path: string) => ({
  name: `tapping ${word} in the list of applications`,
  user: '赵磊',
  ready: (page: Page) => open(page, 'pelOrganizationQueryList'),
  tap: [word, '确认'],
  path,
  reads: '/query',
})

// Drills with `decides` must report success after a lost response, because the app can look up the
// decision. The two with 提交 must instead ask 仍要提交 before they send again.
drills([
  {
    name: 'applying for a different number of vehicles',
    user: '赵磊',
    async ready(page) {
      await open(page, 'carEstablishAdjustCarStatusApply')
      await fill(page, { '编制数拟调整为：': '30' })
      await upload(page, '申请函')
    },
    tap: '提交',
    others: ['重置'],
    path: '/apply',
  },
  {
    name: 'resubmitting a returned application',
    user: '赵磊',
    ready: then('pelOrganizationQueryList', '待申请人处理', (page) =>
      expect(page.locator('.van-uploader__preview img').first()).toBeVisible(),
    ),
    tap: '提交',
    path: '/updateOneRecord',
    reads: '/query',
  },
  {
    name: 'approving an application',
    user: '许峰',
    ready: then('pelOrganizationApprovalList', '', withOpinion),
    tap: '同意',
    others: ['驳回'],
    path: '/batchSubmit',
    decides: true,
  },
  {
    name: 'confirming an approved application',
    user: '冯涛',
    ready: then('pelOrganizationApprovalList', '', (page) => upload(page, '批复函')),
    tap: '确认',
    path: '/confirm',
    decides: true,
  },
  ending('撤回', '/undo'),
])
