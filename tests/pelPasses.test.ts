/*
 * Follows vehicle passes from application to pass number in the pel edition, and covers moving a
 * pass to another vehicle and filtering the applications. The form is filled through the page,
 * while `without` and `pelPasses` read the server's data to pick suitable vehicles and to check
 * the result. An application passes a handler and two approvers, then returns to the handler, who
 * enters the number. The order of these sign-ins is therefore part of the test.
 */
import type { Page } from '@playwright/test'
import { vehicles } from '../server/areas/fleet/vehicles.ts'
import { pelPasses } from '../server/areas/pel/passes.ts'
import { box } from './applications'
import { drills, openFirst } from './drills'
import { back, button, card, expect, expectText, open, type Platform, sentBy, test } from './fixture'
import { attach, field, file, fill, ownVehicles } from './forms'

const phone = '13807910021'
/**
 * The keys must match the form's labels to the character: most end in an ASCII colon, '申请事由：' in a
 * full-width one.
 */
const head = {
  '分管领导:': '陈国平',
  '联系人:': '赵磊',
  '联系人手机号:': phone,
  '行政负责人:': '周建华',
  '行政负责人职务:': '办公室主任',
  '行政负责人手机号:': phone,
  '邮编:': '330006',
  '车管负责人:': '赵磊',
  '车管负责人职务:': '车队队长',
  '车管负责人手机号:': phone,
  '传真:': '86200021',
  '申请事由：': '进出省行政中心',
}

/** Fills the fields of the last vehicle in the form. */
async function fillCar(page: Page, plate: string) {
  const car = {
    '车牌号：': plate,
    '车辆所有人：': '省财政厅',
    '使用人及职务：': '李明 处长',
    '品牌型号：': '大众帕萨特',
    '车辆类型：': '轿车',
  }
  // New rows are added at the end, so `last` leaves the vehicles entered earlier untouched.
  for (const [label, text] of Object.entries(car)) await field(page, label).last().fill(text)
  await field(page, '排气量：').last().click()
  const picker = page.locator('.van-picker').filter({ visible: true })
  // The event is dispatched directly, because the option may lie outside the visible part of the
  // wheel.
  await picker.getByText('1.6升至1.8升').dispatchEvent('click')
  await picker.getByText('确认').click()
  await expect(picker).toBeHidden()
}

/** Vehicles without a pass or an application for one. */
const without = (platform: Platform) =>
  ownVehicles(platform).filter(
    ({ carId, passNo }) => !passNo && !pelPasses(platform).by('carId', carId).length,
  )

async function fillForm(page: Page, platform: Platform) {
  await open(page, 'pelPassportApply')
  // The unit's name is filled in by the app; waiting for it avoids typing into a form that is
  // still loading.
  await expect(field(page, '申请单位：')).toHaveValue('省财政厅')
  await fill(page, head)
  // Uses the first free vehicle. Tests that need a different one take index 1, so the platform
  // must have at least two.
  await fillCar(page, without(platform)[0].carNo)
}

test('a user can apply for passes for two vehicles, and approvers can approve them together or one by one', async ({
  platform,
}) => {
  const [one, other] = without(platform)
  const applicant = await platform.signIn('赵磊')
  await fillForm(applicant, platform)
  // Four digits are too few for a mobile number. The click on the next field takes the focus away,
  // and the message follows without a submission.
  await field(applicant, '联系人手机号:').fill('2380')
  await field(applicant, '传真:').click()
  await expectText(applicant, '手机号格式不正确！')
  await fill(applicant, { '联系人手机号:': phone })
  const stored = applicant.waitForResponse('**/util/uploadFile*')
  await attach(box(applicant, '申请函：'), file('申请函.png'))
  // The upload has to finish before the form is sent, because the request carries the path of the
  // stored file.
  await stored

  await button(applicant, '新增').click()
  // The added row is still empty, so the submission must stay on the form.
  await button(applicant, '提交').click()
  await expect(applicant).toHaveURL(/pelPassportApply/)
  await fillCar(applicant, '赣a1')
  await button(applicant, '提交').click()
  await expectText(applicant, '请填写正确的车牌号！')
  await field(applicant, '车牌号：').last().fill(other.carNo)
  const sent = await sentBy(applicant, '提交', 'addPassCheck')
  expect(sent).toMatchObject({ APPLYTYPE: '0', GROUPNAME: '省财政厅', FILETABLE: '', CHARGELEADER: '陈国平' })
  // The path is sent percent-encoded: '/files' turns into '%2Ffiles'.
  expect(sent.FILE).toMatch(/^%2Ffiles/)
  expect(sent.LIST).toMatchObject([{ CARNO: one.carNo, DISCHARGE: '2' }, { CARNO: other.carNo }])
  await expectText(applicant, '提交成功')

  const handler = await platform.signIn('冯涛')
  await open(handler, 'pelPassportApprovalList')
  await button(handler, '批量审批').click()
  await expectText(handler, '请选择审批记录!')
  for (const { carNo } of [one, other]) await handler.getByRole('checkbox', { name: carNo }).click()
  // Tapping a card opens its details. After the return, both ticks must still be set, which the
  // count of two shows.
  await card(handler, one.carNo).click()
  await expectText(handler, '省公务车综合业务处理人员')
  await back(handler)
  await expectText(handler, '已选2条')
  await button(handler, '批量审批').click()
  await handler.getByPlaceholder('请输入审批意见').fill('材料齐全')
  expect((await sentBy(handler, '确定', 'approvalPassCheckBatch')).IDS).toHaveLength(2)
  await expectText(handler, '审批提交成功')
  await expect(card(handler, one.carNo)).toBeHidden()

  // Each approver finds the application only after the previous step is complete, so the two must
  // act in this order.
  for (const name of ['高琳', '许峰']) {
    const approver = await platform.signIn(name)
    await open(approver, 'pelPassportApprovalList')
    await card(approver, one.carNo).click()
    await button(approver, '提交').click()
    await expectText(approver, '审批提交成功')
  }

  // The handler's list is already open in this session, so leaving it first makes it load again.
  await open(handler, 'indexPEL')
  await open(handler, 'pelPassportApprovalList')
  // At this stage each record needs its own pass number, so it cannot be ticked for a batch.
  await expect(handler.getByRole('checkbox', { name: one.carNo })).toBeDisabled()
  await card(handler, one.carNo).click()
  await button(handler, '确认').click()
  await expectText(handler, '请输入通行证号！')
  await handler.getByPlaceholder('请输入通行证号').fill('省直0815')
  await button(handler, '确认').click()
  await expectText(handler, '需确认吗？')
  // The page and the dialog both have a button 确认; `last` takes the one in the dialog.
  await button(handler, '确认').last().click()
  await expectText(handler, '确认成功')

  await open(applicant, 'carDetail', { carId: one.carId })
  await expectText(applicant, '省直0815')
  await open(applicant, 'pelPassportQueryList')
  const newest = card(applicant, one.carNo).first()
  await expect(newest).toContainText('已通过')
  await newest.getByText('流程').click()
  await expectText(applicant, '材料齐全')
  await expectText(applicant, '通行证号：省直0815')
})

test('a user can apply to move a pass to another vehicle, and can choose each pass only once', async ({
  platform,
}) => {
  const [held] = ownVehicles(platform).filter(({ passNo }) => passNo)
  const page = await platform.signIn('赵磊')
  await fillForm(page, platform)
  // Changing the type removes the vehicle that `fillForm` entered, because rows for a change begin
  // with an existing pass.
  await page.getByRole('radio', { name: '变更' }).click()
  await expect(field(page, '车牌号：')).toHaveCount(0)
  // For a change, this button opens a list of passes. Leaving the list without a choice must not
  // add an empty row.
  await button(page, '新增').click()
  await back(page)
  await expect(field(page, '通行证号：')).toHaveCount(0)
  await button(page, '新增').click()
  await page.getByRole('searchbox').fill(held.carNo)
  await button(page, '搜索').click()
  await expect(card(page, '通行证号')).toHaveCount(1)
  await button(page, '选择').click()
  await expect(field(page, '变更车牌：')).toHaveValue(held.carNo)
  // The text typed before the list of passes was opened has to be there on return.
  await expect(field(page, '分管领导:')).toHaveValue('陈国平')

  await button(page, '新增').click()
  await expect(card(page, held.carNo)).toBeVisible()
  // The pass is already in the form, so its card still appears but offers no button to choose it
  // again.
  await expect(card(page, held.carNo).getByText('选择')).toBeHidden()
  await back(page)
  const { carNo, carId } = without(platform)[1]
  await fillCar(page, carNo)
  const { APPLYTYPE, LIST } = await sentBy(page, '提交', 'changePassCheck')
  // One entry is expected: the vehicle typed before the type was changed must not be sent along.
  expect([APPLYTYPE, LIST.length]).toEqual(['1', 1])
  expect(LIST[0]).toMatchObject({ CORRCARD: held.passNo, CARNOCHANGE: held.carNo, CARNO: carNo })
  await expectText(page, '提交成功')
  // The application is stored, but the new vehicle gets no pass number while approval is still
  // open.
  expect(pelPasses(platform).by('carId', carId)).toHaveLength(1)
  expect(vehicles(platform).get(carId).passNo).toBeUndefined()

  await open(page, 'pelPassportQueryList')
  await card(page, carNo).click()
  await expectText(page, '变更车牌：')
  await expectText(page, '车辆信息')
})

test('pass applications can be filtered by unit and status, and the filter stays after opening one', async ({
  platform,
}) => {
  const page = await platform.signIn('冯涛')
  await open(page, 'pelPassportQueryList')
  await expect(card(page, '省财政厅').first()).toBeVisible()
  await page.getByLabel('筛选').click()
  await field(page, '状态：').click()
  const picker = page.locator('.van-picker').filter({ visible: true })
  await picker.getByText('已驳回').dispatchEvent('click')
  await picker.getByText('确认').click()
  await field(page, '申请单位：').click()
  await page.getByRole('treeitem', { name: '省财政厅' }).first().click()
  await expect(field(page, '申请单位：')).toHaveValue('省财政厅')
  expect(await sentBy(page, '查询', 'queryPassCheckList')).toMatchObject({
    groupName: '省财政厅',
    LCSTATE: '3',
    ID: '',
    STARTDATE: null,
    ENDDATE: null,
  })
  await expect(card(page, '已驳回')).toHaveCount(1)
  await card(page, '已驳回').click()
  await expectText(page, '党政机关公务用车车辆通行证')
  await back(page)
  // The same count as before opening the record shows that the filter was kept.
  await expect(card(page, '已驳回')).toHaveCount(1)
})

drills([
  {
    name: 'applying for a pass in the pel edition',
    user: '赵磊',
    ready: fillForm,
    tap: '提交',
    path: 'addPassCheck',
  },
  {
    name: 'approving a pass in the pel edition',
    user: '高琳',
    async ready(page) {
      await openFirst('pelPassportApprovalList')(page)
      await page.getByPlaceholder('请输入审批意见').fill('同意')
    },
    tap: '提交',
    path: 'approvalPassCheck',
  },
  {
    name: 'entering the number of a pass in the pel edition',
    user: '冯涛',
    // `tap` names 确认 twice, because the page's button opens a dialog and the dialog's button sends
    // the number.
    async ready(page) {
      await openFirst('pelPassportApprovalList', '待业务处理人员确认')(page)
      await page.getByPlaceholder('请输入通行证号').fill('省直0816')
    },
    tap: ['确认', '确认'],
    path: 'confirmPassCheck',
  },
])
