/*
 * Drives the insurance pages in a browser and compares what they show and send with the records
 * held by the test platform. The long first test carries one record id through rejection,
 * resubmission, approval, choice of insurer, policy data, rating and the cost list, with three
 * users on separate pages. Its steps cannot be reordered, since a later one needs the state that
 * an earlier one left. Shorter tests cover prefilled insurers, failed loads, input checks and the
 * filter. The drills at the end receive functions that prepare a page up to the moment before the
 * tap.
 */
import type { Page, Route } from '@playwright/test'
import { insurances } from '../server/areas/insurance/insurances.ts'
import { vehicles } from '../server/areas/fleet/vehicles.ts'
import { unitOf } from '../server/core/organisation.ts'
import { drills, openFirst, tapAndLoseResponse } from './drills'
import {
  ask,
  back,
  button,
  cards,
  expect,
  expectText,
  open,
  pickTime,
  type Platform,
  sentBy,
  test,
} from './fixture'
import { chooseVehicle, field, fill, ownVehicles } from './forms'

/**
 * Two inputs carry this label, so callers choose by position: first() for the number entered with
 * the basic policy, last() for the commercial one.
 */
const policyNumbers = (page: Page) => field(page, '保险单号：')

/**
 * Stops short of submitting. The frame number is filled in by the choice of the vehicle, so
 * waiting for it keeps a following tap from sending the form too early.
 */
async function fillApplication(page: Page, platform: Platform) {
  await open(page, 'Insuranceapply')
  await chooseVehicle(page, ownVehicles(platform)[0].carNo)
  await expect(field(page, '车架号：')).not.toBeEmpty()
}

/**
 * The amounts add up to 950 + 1200.1 + 800.2 = 2950.3. The second policy number stays empty and
 * nothing is calculated yet, so that the caller can meet both refusals.
 */
async function fillPolicy(page: Page) {
  await fill(page, {
    '保险起始日期：': { hour: '06' },
    '保险截止日期：': { hour: '08' },
    '保单价格：': '950',
    车损险: '1200.1',
    三责险: '800.2',
  })
  await policyNumbers(page).first().fill('JQ001')
}

test('an insurance application can be rejected, resubmitted, approved, completed with a policy and rated', async ({
  platform,
}) => {
  test.slow()
  // map passes the method without its object and adds an index and the array as arguments, so
  // signIn must not rely on "this" or on being given a name alone.
  const [applicant, leader, office] = await Promise.all(['赵磊', '刘洋', '冯涛'].map(platform.signIn))
  const [{ carNo, vin, carId }] = ownVehicles(platform)
  // Compared at the end with before + 1: resubmitting must update the existing record and not add
  // a second one.
  const before = insurances(platform).size

  await open(applicant, 'Insuranceapply')
  await expect(field(applicant, '保险公司：')).not.toBeEmpty()
  await fill(applicant, { '联系人手机号：': '12000000000', '保险公司：': { choice: '赣江财产保险公司' } })
  await chooseVehicle(applicant, carNo)
  await expect(field(applicant, '车架号：')).toHaveValue(vin)
  await button(applicant, '提交').click()
  await expectText(applicant, '手机号码格式错误！')
  await fill(applicant, { '联系人手机号：': '13900001111' })
  expect(await sentBy(applicant, '提交', '/insurance/apply')).toMatchObject({
    carId,
    frameNo: vin,
    registerDate: expect.stringMatching(/^[\d-]{10} 00:00:00$/),
    insuranceCompanyName: '赣江财产保险公司',
  })
  await expectText(applicant, '提交成功')
  // The success message has to come first, or the last row could still be an older application.
  const { id } = insurances(platform).rows.at(-1)!

  await openFirst('InsurancecheckList', id)(leader)
  await fill(leader, { '审批意见：': '请写明险种' })
  expect(await sentBy(leader, '驳回', '/approve')).toEqual({
    carInsuranceId: id,
    approvalOption: '1',
    approvalAdvice: '请写明险种',
  })
  await leader.waitForURL(/checkList/)

  await openFirst('InsurancecheckList', id)(applicant)
  await expect(field(applicant, '联系人手机号：')).toHaveValue('13900001111')
  await fill(applicant, { '备注：': '交强险、车损险、三责险', '理由：': '已补充' })
  const again = await sentBy(applicant, '提交', '/insurance/apply')
  expect(again).toMatchObject({ id, carInsuranceId: id, carNo })
  // The vehicle was not chosen again, so the body names it by carNo and must not contain a carId.
  expect(again).not.toHaveProperty('carId')
  await button(applicant, '筛选').click()
  await fill(applicant, { '状态：': { choice: '已审批' } })
  await button(applicant, '查询').click()
  await cards(applicant).filter({ hasText: id }).click()
  await expectText(applicant, '保险审批信息')
  await expect(field(applicant, '审批意见：')).toBeHidden()

  await back(leader)
  await openFirst('InsurancecheckList', id)(leader)
  await expectText(leader, '交强险、车损险、三责险')
  // toEqual compares the whole body, so leaving the advice blank must also leave its key out.
  // Option '0' approves and '1' rejects.
  expect(await sentBy(leader, '同意', '/approve')).toEqual({ carInsuranceId: id, approvalOption: '0' })
  await leader.waitForURL(/checkList/)

  await openFirst('InsurancecheckList', id)(office)
  await button(office, '提交').click()
  await expectText(office, '请选择保险公司')
  // A different insurer from the one the applicant asked for, so the check on the applicant's page
  // shows that the office's choice replaced it.
  await fill(office, { '保险公司：': { choice: '安平财产保险公司' } })
  await button(office, '提交').click()
  await office.waitForURL(/checkList/)

  await openFirst('InsurancequeryList', id)(applicant)
  await expectText(applicant, '安平财产保险公司')
  await fillPolicy(applicant)
  await applicant.getByRole('checkbox').nth(1).click()
  await button(applicant, '提交').click()
  await expectText(applicant, '请先进行一键计算')
  await button(applicant, '一键计算').click()
  await expectText(applicant, '￥2950.3')
  await button(applicant, '提交').click()
  await expectText(applicant, '请输入商业险单号')
  await policyNumbers(applicant).last().fill('SY001')
  await button(applicant, '提交').click()
  // Waiting for the status on the card ensures that the submission has been stored before the
  // record is opened again for correction.
  await cards(applicant).filter({ hasText: id }).filter({ hasText: '待评价' }).click()

  await expect(applicant.getByRole('checkbox').nth(1)).toBeChecked()
  // The new total is 950 + 1200.1 + 800.25 = 2950.35, which the rating page spells out in words.
  // The second decimal place shows that cents survive.
  await fill(applicant, { 三责险: '800.25', '备注：': '已更正', '保险截止日期：': { hour: '10' } })
  await button(applicant, '一键计算').click()
  await test.step('if the list cannot be reloaded, an outdated row still opens the corrected record', async () => {
    // Only queries without a carInsuranceId are aborted. The list therefore keeps its old row,
    // while a query for a single record still gets through.
    const isOfList = (route: Route) => !route.request().postDataJSON().carInsuranceId
    await applicant.route('**/insurance/query', (route) =>
      isOfList(route) ? route.abort() : route.continue(),
    )
    await button(applicant, '提交').click()
    await expectText(applicant, '查询失败')
    await applicant.unroute('**/insurance/query')
    await cards(applicant).filter({ hasText: id }).click()
    await expect(field(applicant, '备注：')).toHaveValue('已更正')
    await expect(field(applicant, '保险截止日期：')).toHaveValue(/ 10:/)
  })

  await openFirst('InsurancescoreList', id)(applicant)
  await expectText(applicant, '贰仟玖佰伍拾元叁角伍分')
  await applicant.getByRole('radio').nth(2).click()
  await button(applicant, '提交').click()
  await expectText(applicant, '差评必须填写意见')
  await fill(applicant, { '评价意见：': '出单太慢' })
  await button(applicant, '提交').click()
  await cards(applicant).filter({ hasText: id }).filter({ hasText: '已评价' }).click()
  await expect(field(applicant, '评价意见：')).toHaveValue('出单太慢')
  await expect(button(applicant, '提交')).toBeHidden()

  await open(applicant, 'insuranceCostList', { carNo, beginTime: '2026-03-18', endTime: '2026-03-18' })
  await expect(cards(applicant)).toHaveCount(2)
  // The commercial policy costs 1200.1 + 800.25 = 2000.35. The basic 950 is not part of it, which
  // is why the list has two cards for one insurance.
  await expect(cards(applicant).filter({ hasText: 'SY001' })).toContainText('2000.35')
  expect(insurances(platform).size).toBe(before + 1)
})

test('a rejected insurance application keeps its insurer, and moves to the unit of the newly selected vehicle', async ({
  platform,
}) => {
  const [page, leader] = await Promise.all(['郑军', '刘洋'].map(platform.signIn))
  const [{ carId }] = ownVehicles(platform)
  const foreign = vehicles(platform).rows.find(({ orgId }) => unitOf(platform, orgId).orgName === '省教育厅')!
  const insuranceCompanyName = '赣江财产保险公司'
  const file = (form: object) => ask<{ data: string }>(page, 'POST', '/api/insurance/apply', form)
  // Filed before the application with the other insurer, so this record's own insurer and the most
  // recently used one differ and the form cannot confuse them unnoticed.
  const { data: id } = await file({ carId, insuranceCompanyName })
  const recent = '安平财产保险公司'
  await file({ carId, insuranceCompanyName: recent })
  await openFirst('InsurancecheckList', id)(leader)
  await button(leader, '驳回').click()
  await leader.waitForURL(/checkList/)

  await openFirst('InsurancecheckList', id)(page)
  await expect(field(page, '保险公司：')).toHaveValue(insuranceCompanyName)
  // With no insurer stored on the record, the reloaded form must fall back to the one used most
  // recently.
  insurances(platform).change(id, { insurerId: undefined })
  await page.reload()
  await expect(field(page, '保险公司：')).toHaveValue(recent)
  await chooseVehicle(page, foreign.carNo)
  await expect(field(page, '车牌号：')).toHaveValue(foreign.carNo)
  expect(await sentBy(page, '提交', '/insurance/apply')).toMatchObject({
    carNo: foreign.carNo,
    insuranceCompanyName: recent,
  })
  await expectText(page, '提交成功')
  expect(insurances(platform).get(id).orgId).toBe(unitOf(platform, foreign.orgId).orgId)
})

test('premiums cannot be submitted until they are loaded, and invalid values are cleared with a message', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  await page.route('**/insurance/view', (route) => route.abort(), { times: 1 })
  await openFirst('InsurancequeryList', '待评价')(page)
  await expectText(page, '获取失败！')
  await expect(button(page, '提交')).toBeHidden()
  // The first load failed once and the retry may succeed, but list queries now fail for good. The
  // fields filled below show that the retry does not depend on them.
  await page.route('**/insurance/query', (route) => route.abort())
  await button(page, '保费获取失败，点击重试').click()

  // Three decimals, no number at all, and eleven digits where ten are allowed. The field must be
  // emptied as well, so that a refused value cannot be submitted.
  for (const [label, typed, fault] of [
    ['盗抢险', '12.345', '小数点后最多两位'],
    ['盗抢险', '-', '请输入正确数值'],
    ['车损险', '12345678901', '最多10位数'],
  ]) {
    await fill(page, { [label]: typed })
    await expectText(page, fault)
    await expect(field(page, label)).toBeEmpty()
  }

  await pickTime(page, '保险起始日期：', '06')
  await field(page, '保险截止日期：').click()
  const picker = page.locator('.van-picker:visible')
  // A dispatched event skips the checks for visibility and position, which an option scrolled out
  // of its column would not pass.
  await picker.getByText('2024年').dispatchEvent('click')
  await picker.getByText('确认').click()
  await expectText(page, '开始时间不能大于结束时间！')
  await expect(field(page, '保险截止日期：')).toBeEmpty()
  await expect(picker).toBeVisible()
})

test('the insurance filter sends only the filled fields, and keeps them when the user leaves a picker', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  await open(page, 'InsurancequeryList')
  await button(page, '筛选').click()
  await fill(page, {
    '订单号：': 'BX',
    '状态：': { choice: '已评价' },
    '保险类型：': { choice: '车辆损失险' },
  })
  await field(page, '使用部门：').click()
  await back(page)
  // Comparing the whole body shows that the department, whose picker was left without a choice, is
  // omitted and that the three earlier values survived going back.
  expect(await sentBy(page, '查询', '/insurance/query')).toEqual({
    carInsuranceId: 'BX',
    insuranceStatus: ['5'],
    insuranceType: '2',
    pageNum: 1,
    pageSize: 10,
  })
  await expect(cards(page)).toHaveCount(3)
})

/**
 * Spread into the three drills whose taps complete a task, so that they share the request to
 * watch.
 */
const decision = { path: '/core/complete', decides: true }

test('after a lost response, submitting another insurer shows that the task is already completed', async ({
  platform,
}) => {
  const page = await platform.signIn('冯涛')
  await openFirst('InsurancecheckList')(page)
  await fill(page, { '保险公司：': { choice: '安平财产保险公司' } })
  await tapAndLoseResponse(page, '提交', '/specifyCompany')
  // A different insurer makes this a new decision and not a repeat of the lost one, so it must be
  // refused.
  await fill(page, { '保险公司：': { choice: '赣江财产保险公司' } })
  await button(page, '提交').click()
  await expectText(page, '该任务已处理，请返回查看')
})

drills([
  {
    name: 'submitting an insurance application',
    user: '赵磊',
    ready: fillApplication,
    tap: '提交',
    path: '/insurance/apply',
  },
  {
    ...decision,
    name: 'resubmitting a rejected insurance application',
    user: '赵磊',
    ready: openFirst('InsurancecheckList', '审批驳回'),
    tap: '提交',
  },
  {
    ...decision,
    name: 'approving an insurance application',
    user: '刘洋',
    ready: openFirst('InsurancecheckList'),
    tap: '同意',
    others: ['驳回'],
  },
  {
    ...decision,
    name: 'choosing the insurer for an approved application',
    user: '冯涛',
    // Needs a function of its own because the insurer must be chosen after the task is opened;
    // submitting without one only brings up a message.
    async ready(page) {
      await openFirst('InsurancecheckList')(page)
      await fill(page, { '保险公司：': { choice: '安平财产保险公司' } })
    },
    tap: '提交',
  },
  {
    name: 'submitting the policy data and premiums of an insurance',
    user: '赵磊',
    ready: openFirst('InsurancequeryList', '待评价'),
    tap: '提交',
    path: '/completeCostDetail',
  },
  {
    name: 'rating an insurance',
    user: '赵磊',
    ready: openFirst('InsurancescoreList', '待评价'),
    tap: '提交',
    path: '/completeScore',
  },
])
