/*
 * Browser tests drive the older screens for vehicle passes and plates as several signed-in users,
 * and compare what the pages show with the platform's own records. Each test takes its vehicles,
 * passes or plates from those records by condition or stage, so it depends on such rows being
 * present. An application moves on when one user's page submits it and another user's page then
 * finds it by plate number or id. The fill helpers stop before submitting, which lets the tests
 * and the drills at the end share them.
 */
import type { Page } from '@playwright/test'
import { passes } from '../server/areas/assets/passes.ts'
import { plates } from '../server/areas/assets/plates.ts'
import { vehicles } from '../server/areas/fleet/vehicles.ts'
import { pelPasses } from '../server/areas/pel/passes.ts'
import { users } from '../server/core/users.ts'
import type { OlderPlateRow, PlatePage } from '../src/features/older-assets/plates/records'
import { upload } from './applications'
import { type Drill, drills, openFirst } from './drills'
import {
  ask,
  back,
  button,
  card,
  cards,
  expect,
  expectText,
  loseResponse,
  open,
  type Platform,
  test,
} from './fixture'
import { attach, field, file, fill, ownVehicles } from './forms'

const people = {
  '分管领导：': '周主任',
  '行政负责人：': '钱处长',
  '行政负责人手机号：': '13800000001',
  '邮编：': '330000',
  '车管负责人：': '赵磊',
  '车管负责人手机号：': '13800000002',
  '申请事由：': '进出省委大院',
  '车辆所有人：': '省财政厅',
  '使用人及职务：': '李明 科长',
}

/** Vehicles without a pass or an application for one. */
const freeVehicles = (platform: Platform) =>
  ownVehicles(platform).filter(
    ({ carId, passNo }) =>
      !passNo &&
      !pelPasses(platform).by('carId', carId).length &&
      passes(platform).rows.every((pass) => pass.vehicle?.carid !== carId),
  )

/**
 * Leaves the form complete but not submitted. The default vehicle is worked out at call time, so
 * the drill can use this function with just a page and a platform, while tests that need a known
 * vehicle pass their own. With no free vehicle, destructuring the missing row throws.
 */
async function fillPass(page: Page, platform: Platform, { carNo } = freeVehicles(platform)[0]) {
  await open(page, 'passportapply')
  for (const paper of ['申请函', '申领表']) await upload(page, paper)
  await fill(page, people)
  // Two fields answer to this label, so they are told apart by position instead of going through
  // the label map.
  for (const post of [0, 1]) await field(page, '职务：').nth(post).fill('处长')
  await field(page, '车牌号：').click()
  await page.getByRole('searchbox').fill(carNo)
  await button(page, '搜索').click()
  await card(page, carNo).click()
  // The picker hands the vehicle back asynchronously; waiting here keeps a caller from submitting
  // before the form holds it.
  await expect(field(page, '车牌号：')).toHaveValue(carNo)
  return carNo
}

// Two free vehicles are needed: the application starts with the first and is corrected to the
// second. The later steps search for the second plate number, so they also prove that the
// correction was stored.
test('an application for a vehicle pass can be rejected, corrected, approved by three users and confirmed', async ({
  platform,
}) => {
  test.slow()
  const [first, second] = freeVehicles(platform)
  const [applicant, handler, deputy, head] = await Promise.all(
    ['赵磊', '冯涛', '高琳', '许峰'].map(platform.signIn),
  )
  await fillPass(applicant, platform, first)
  // The leading 2 makes the number fail the format check. The same open form is then corrected and
  // submitted, so the refusal must not have cleared the other fields.
  await field(applicant, '行政负责人手机号：').fill('23800000001')
  await button(applicant, '提交').click()
  await expectText(applicant, '行政负责人手机号格式不正确！')
  await field(applicant, '行政负责人手机号：').fill('13800000001')
  await button(applicant, '提交').click()
  await applicant.waitForURL(/index/)

  // Without a choice the radio buttons stay as the screen presets them, which has to mean
  // approval, because the application moves on. The helper ends on another screen, so a following
  // call for the same page does not start from the list it has just used.
  const decide = async (page: Page, carNo: string, choice?: string) => {
    await openFirst('passportcheckList', carNo)(page)
    if (choice) await page.getByRole('radio', { name: choice }).click()
    await button(page, '提交').click()
    await expectText(page, '审批成功')
    await page.waitForURL(/passportcheckList/)
    await open(page, 'mine')
  }
  await decide(handler, first.carNo, '驳回')

  await openFirst('passportqueryList', first.carNo)(applicant)
  await expect(applicant.getByRole('note')).toContainText('驳回')
  await field(applicant, '车牌号：').click()
  // The form already holds this vehicle, so picking it again is refused. The picker stays open
  // after the refusal, and the second vehicle can be clicked without opening it again.
  await card(applicant, first.carNo).click()
  await expectText(applicant, '该车辆已被选择')
  await card(applicant, second.carNo).click()
  await button(applicant, '提交').click()
  await expectText(applicant, '提交成功')
  await expect(card(applicant, second.carNo)).toContainText('待处理人员审批')

  await decide(handler, second.carNo)
  // Withdrawing takes back the approval just given, so the handler has to decide a second time in
  // the loop below.
  await openFirst('passportqueryList', second.carNo)(handler)
  await button(handler, '撤回').click()
  await expectText(handler, '撤回成功')
  await open(handler, 'mine')
  // The decisions run one after another because each approver depends on the previous one having
  // passed the application on; running them in parallel would break the chain.
  for (const page of [handler, deputy, head]) await decide(page, second.carNo)

  await open(handler, 'passportcheckList')
  await handler.getByLabel('筛选').click()
  await fill(handler, { '流程状态：': { choice: '待确认' }, '车牌号：': second.carNo })
  await button(handler, '查询').click()
  await card(handler, second.carNo).click()
  await button(handler, '确认').click()
  await expectText(handler, '确认成功')
  // The vehicle had no pass number when it was chosen, so a match here shows that the confirmation
  // issued one.
  expect(vehicles(platform).get(second.carId).passNo).toMatch(/^省直\d+$/)

  await openFirst('passportqueryList', second.carNo)(applicant)
  await button(applicant, '流程').click()
  // Nine steps: submitted, rejected, submitted again, approved, withdrawn, approved three times,
  // confirmed. The submission with the malformed phone number leaves no step.
  await expect(cards(applicant)).toHaveCount(9)
  await back(applicant)
  await button(applicant, '删除').click()
  await expectText(applicant, '通行证已发放，申请不能删除')
})

test('if a pass application is corrected while the approver has it open, approving it shows the changes first', async ({
  platform,
}) => {
  const [first, second] = freeVehicles(platform)
  const [applicant, handler] = await Promise.all(['赵磊', '冯涛'].map(platform.signIn))
  await fillPass(applicant, platform, first)
  await button(applicant, '提交').click()
  await applicant.waitForURL(/index/)
  // If the user's approval level can't be loaded, the list shows all open applications.
  await handler.route('**/GetApplyUserInfo.aspx', (route) => route.fulfill({ status: 500 }))
  await openFirst('passportcheckList', first.carNo)(handler)
  // The handler's page must have loaded the first version before the applicant changes it. Without
  // this wait it could load the corrected one, and there would be no changes to show.
  await expect(button(handler, '提交')).toBeVisible()

  await openFirst('passportqueryList', first.carNo)(applicant)
  await field(applicant, '车辆所有人：').fill('原车主')
  const pick = async (carNo: string) => {
    await field(applicant, '车牌号：').click()
    await card(applicant, carNo).click()
    await expect(field(applicant, '车牌号：')).toHaveValue(carNo)
  }
  // Going back to the first vehicle is allowed once another one is in the field, unlike picking
  // the vehicle the field already holds. The typed owner has to survive all three picks.
  for (const { carNo } of [second, first, second]) await pick(carNo)
  await expect(field(applicant, '车辆所有人：')).toHaveValue('原车主')
  await button(applicant, '提交').click()
  await expectText(applicant, '提交成功')

  await button(handler, '提交').click()
  // The pattern leaves out the first character of the plate number and looks for the rest in one
  // piece. [^]* also spans line breaks, so the changes may take several lines before the question.
  await expectText(handler, new RegExp(`${second.carNo.slice(1)}[^]*是否提交？`))
  await button(handler, '确认').click()
  await expectText(handler, '审批成功')
})

test('after a lost response, a pass application shows its current status and keeps the typed values', async ({
  platform,
}) => {
  const [applicant, handler] = await Promise.all(['赵磊', '冯涛'].map(platform.signIn))
  const { unitId } = users(platform).by('username', '赵磊')[0]
  // The pass must belong to the applicant's own unit so that it turns up in the applicant's list.
  const returned = passes(platform).rows.find((pass) => pass.stage === '6' && pass.orgId === unitId)!
  const carNo = returned.vehicle!.carno
  await openFirst('passportqueryList', carNo)(applicant)
  await field(applicant, '车辆所有人：').fill('原车主')
  await loseResponse(applicant, /UpdateCarDetail/)
  await button(applicant, '提交').click()
  await expectText(applicant, /网络连接错误/)
  // The update did reach the server although its answer was lost: the note of the returned
  // application disappears, and further down the handler finds the application in the approval
  // list.
  await expect(applicant.getByRole('note')).toBeHidden()
  await expect(field(applicant, '车辆所有人：')).toHaveValue('原车主')
  await button(applicant, '提交').click()
  // A second submission is not sent straight away; the user is first offered an explicit choice to
  // submit anyway.
  await expect(button(applicant, '仍要提交')).toBeVisible()

  await openFirst('passportcheckList', carNo)(handler)
  await loseResponse(handler, /CarPassApplyApprove/)
  await button(handler, '提交').click()
  await expectText(handler, /网络连接错误/)
  // The approval was recorded in spite of the lost answer, so the handler must not be offered the
  // same decision again.
  await expect(button(handler, '提交')).toBeHidden()
})

test('a vehicle without a licence photo can be selected only after a photo is uploaded for this vehicle', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  const [one, other] = ownVehicles(platform)
  for (const { carId } of [one, other]) vehicles(platform).change(carId, { dlicensePic: '' })
  await open(page, 'passportapply')
  await field(page, '车牌号：').click()
  // A locator is resolved anew at each use, so this one serves the popup of the first vehicle and
  // later that of the other.
  const popup = page.locator('.van-popup:visible')
  await card(page, one.carNo).click()
  await attach(popup, file('行驶证.png'))
  await expectText(page, '图片上传成功！')
  // Going back abandons the first vehicle after its upload but before submitting, so the picture
  // must not be stored for it.
  await page.goBack()
  await expect(popup).toBeHidden()
  await card(page, other.carNo).click()
  await button(page, '提交').click()
  // The picture uploaded for the first vehicle must not carry over to this one, so submitting is
  // refused until it has its own.
  await expectText(page, '请上传照片')
  await attach(popup, file('行驶证.png'))
  await expectText(page, '图片上传成功！')
  await button(page, '提交').click()
  await expect(field(page, '车牌号：')).toHaveValue(other.carNo)
  expect([one, other].map(({ carId }) => Boolean(vehicles(platform).get(carId).dlicensePic))).toEqual([
    false,
    true,
  ])
})

/**
 * Takes the stage first and the platform later, because the rows can be searched only once a
 * platform exists. Passes without a vehicle are skipped, and a stage with no match throws.
 */
const passAt = (stage: string) => (platform: Platform) =>
  passes(platform).rows.find((pass) => pass.stage === stage && pass.vehicle)!.vehicle!.carno
const passDrill = (
  name: string,
  user: string,
  list: string,
  stage: string,
  rest: Pick<Drill, 'tap' | 'path' | 'reads'>,
): Drill => ({
  name,
  user,
  ready: (page, platform) => openFirst(list, passAt(stage)(platform))(page),
  ...rest,
})

test('a rejected plate application can be corrected, and an approved plate can be registered', async ({
  platform,
}) => {
  test.slow()
  const [applicant, handler] = await Promise.all(['赵磊', '冯涛'].map(platform.signIn))
  const { userId } = users(platform).by('username', '赵磊')[0]
  const list = 'CarNo/GetCarNoApplyDetailList.aspx'
  const { dataList } = await ask<PlatePage<OlderPlateRow>>(applicant, 'POST', list, { PageSize: '99' })
  const data = dataList.find((row) => Number(row.viewStatus) < 0)!
  // Opened without the row in the address, the screen must still render its labels and must not
  // offer deletion.
  await open(applicant, 'carPlateQueryDetail', { isSuperAdmin: 'true' })
  await expectText(applicant, '申请事由：')
  await expect(button(applicant, '删除')).toBeHidden()
  await open(applicant, 'carPlateQueryDetail', { data: JSON.stringify(data), userId })
  await expect(applicant.getByRole('note')).toContainText('冯涛的审批意见')
  await field(applicant, '原车牌：').click()
  const [{ carNo }] = freeVehicles(platform)
  await card(applicant, carNo).getByRole('button', { name: '选择' }).click()
  await expect(field(applicant, '原车牌：')).toHaveValue(carNo)
  await button(applicant, '提交').click()
  // No message is awaited after the click, so the stored record is polled until the update
  // arrives.
  await expect.poll(() => plates(platform).get(data.applyDetailId).vehicle.oldcarno).toBe(carNo)

  // This is a different plate from the one corrected above: the helper picks one that is already
  // at the registration stage.
  const plate = await fillRegistration(handler, platform)
  await button(handler, '提交').click()
  await expect(card(handler, plate.id)).toContainText('已反馈')
  expect(vehicles(platform).get(plate.carId).carNo).toBe('赣AD66666')
  await card(handler, plate.id).click()
  await expectText(handler, '公务用车统一标识')
  await expect(button(handler, '提交')).toBeHidden()
})

test('in the batch approval of plates, the selected leader is kept when the user changes the decision', async ({
  platform,
}) => {
  const [director, leader] = await Promise.all(['许峰', '高琳'].map(platform.signIn))
  const { id: applyDetailId } = plates(platform).rows.find(({ stage }) => stage === '2')!
  const checkList = JSON.stringify([
    { applyDetailId, flowStatus: 2, operationStatus: 0, oldCarNo: '赣A12345' },
  ])
  // With the detail request cut off, the screen has to work from the list in its address, which is
  // where the plate number in the summary comes from.
  await director.route('**/GetCarNoApplyById.aspx', (route) => route.abort())
  await open(director, 'carPlateBatchApproval', { checkList, userType: '3' })
  await expectText(director, '1 张：赣A12345')
  const choice = director.getByRole('checkbox', { name: '高琳' })
  await choice.click()
  await director.getByRole('radio', { name: '驳回' }).click()
  // Rejecting needs no leader, so the choice is hidden, but it must come back still checked when
  // the decision returns to approval.
  await expect(choice).toBeHidden()
  await director.getByRole('radio', { name: '通过' }).click()
  await expect(choice).toBeChecked()
  await button(director, '提交').click()
  await expectText(director, '提交成功！')
  await open(leader, 'carPlateQueryList')
  await expect(cards(leader).first()).toContainText(plates(platform).get(applyDetailId).number)
})

/**
 * Returns the plate so that the caller can find its card and its vehicle after submitting.
 */
async function fillRegistration(page: Page, platform: Platform) {
  const plate = plates(platform).rows.find(({ stage }) => stage === '3')!
  await openFirst('carPlateHandleList', plate.id)(page)
  for (const photo of ['车身照片', '行驶证']) await upload(page, photo)
  await fill(page, {
    '车牌号：': '赣AD66666',
    '车牌颜色：': { choice: '绿色' },
    '车辆标识：': { choice: '公务用车统一标识' },
  })
  return plate
}

drills([
  {
    name: 'registering a plate on the older screen',
    user: '冯涛',
    ready: fillRegistration,
    tap: '提交',
    path: '/CarNo/CarNoApplyHandle.aspx',
  },
  {
    name: 'applying for a pass on the older screen',
    user: '赵磊',
    ready: fillPass,
    tap: '提交',
    path: '/CarPass/AddCarPassApply',
  },
  passDrill('approving a pass on the older screen', '冯涛', 'passportcheckList', '0', {
    tap: '提交',
    path: '/CarPassApplyApprove.aspx',
    reads: '/GetCarPassApplyById',
  }),
])
