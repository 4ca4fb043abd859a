/*
 * Takes applications for purchase, disposal, plates and passes of vehicles through their screens
 * and checks the requests, lists and stored vehicles. The long tests share `people`: 赵磊 files, 冯涛
 * returns or accepts, two more users approve, and 冯涛 confirms. The sessions work on one platform,
 * so a step becomes visible to the next user once their list is opened again, and the steps must
 * run in order. The shorter tests start from sample applications, found by the status on their
 * card, and disturb loading, uploading or deciding. At the end, small factories build the entries
 * for `drills`.
 */
import type { Page, Route } from '@playwright/test'
import { applications } from '../server/areas/assets/applications.ts'
import { vehicles } from '../server/areas/fleet/vehicles.ts'
import { sentCars } from '../server/areas/vehicle-use/trips.ts'
import { users } from '../server/core/users.ts'
import { type Drill, drills, openFirst, tapAndLoseResponse } from './drills'
import { back, button, cards, expect, expectText, open, type Platform, sentBy, test } from './fixture'
import { box, fromTile, upload } from './applications'
import { field, file, fill } from './forms'

/**
 * The unit is read from the record of 赵磊, who files the applications, so the vehicles are ones he
 * can choose in his forms.
 */
const fleet = (platform: Platform) =>
  vehicles(platform).by('orgId', users(platform).by('username', '赵磊')[0].orgId)
/** Vehicles that are not on a trip, newest first, because the sample applications are about the oldest. */
const idle = (platform: Platform) =>
  fleet(platform)
    .filter(
      ({ carId, driverMiles }) =>
        driverMiles &&
        sentCars(platform)
          .by('carid', carId)
          .every(({ returndate }) => returndate),
    )
    .sort((one, other) => other.initalldate.localeCompare(one.initalldate))
/**
 * Matches any part of the card's text. `first` is needed because several cards may contain it, and
 * Playwright refuses to click an ambiguous locator.
 */
const card = (page: Page, text: string) => cards(page).filter({ hasText: text }).first()
/**
 * `exact` matters because button names are otherwise matched by substring.
 */
const tap = (page: Page, text: string, name: string) =>
  card(page, text).getByRole('button', { name, exact: true }).click()

/**
 * `row` counts the vehicle rows of the form from 0. The function ends with the tap and does not
 * wait for the form, so tests can also use it for a vehicle that the picker refuses; they then
 * leave the picker with `back`.
 */
async function pick(page: Page, carNo: string, row = 0) {
  await page.getByPlaceholder('请选择原车牌').nth(row).click()
  await page.getByRole('searchbox').fill(carNo)
  await button(page, '搜索').click()
  await card(page, carNo).click()
}

/**
 * These values reappear further on: the request carries 纯电动 as power type '3', and the brand
 * becomes the `comsolidversion` of the vehicle that is created at the end.
 */
const wanted = {
  '拟购车车辆品牌：': '红旗E-QM5',
  '拟购车动力类型：': { choice: '纯电动' },
  '拟购车车型：': { choice: '轿车' },
}
/**
 * The order is used: the plate test uploads the first picture separately and takes the others with
 * `slice(1)`.
 */
const platePictures = ['购置发票原件', '购置发票复印件', '行驶证复印件']

/** Signs in the four users of an approval. `text` identifies the card of the application. */
async function people(platform: Platform, business: string, text: string) {
  // The users sign in at the same time, but `Promise.all` returns the pages in the order of the
  // names, which the variables rely on.
  const [applicant, handler, reviewer, approver] = await Promise.all(
    ['赵磊', '冯涛', '高琳', '许峰'].map(platform.signIn),
  )
  const openCard = async (page: Page, list: 'Approval' | 'Query') => {
    // Going through another screen makes the list load again, so that it shows what other users
    // have done meanwhile.
    await open(page, 'mine')
    // Builds the name of the list from its parts: 'carPlate' and 'Approval' give
    // carPlateApprovalList.
    await openFirst(`${business}${list}List`, text)(page)
  }
  const decide = async (page: Page, line: string) => {
    await openCard(page, 'Approval')
    await page.getByPlaceholder('请输入审批意见').fill(`${line}的意见`)
    await button(page, line).click()
    await expectText(page, '操作成功')
    // Waits for the app's own return to the list. If the test went on at once, that jump could
    // interfere with the next screen it opens.
    await page.waitForURL(/ApprovalList/)
  }
  const approve = async () => {
    // One after the other, because an application reaches the next person when the previous one
    // has approved it.
    for (const page of [handler, reviewer, approver]) await decide(page, '通过')
    // After the three approvals the application is back with the handler, whose page is left on
    // the screen for the confirmation.
    await openCard(handler, 'Approval')
  }
  const returnIt = async () => {
    await decide(handler, '退回')
    // Leaves the applicant's page on the form for corrections, which is what the tests continue
    // with.
    await openCard(applicant, 'Query')
  }
  return { applicant, handler, approve, returnIt }
}

async function handIn(page: Page, list: string, text: string, word: string) {
  await open(page, list)
  await tap(page, text, `上传${word}`)
  // The first tap happens without a file on purpose, to see that the form refuses it. The same
  // screen must then accept the file.
  await button(page, '提交').click()
  await expectText(page, `请上传${word}！`)
  await upload(page, word)
  await button(page, '提交').click()
  await expectText(page, `${word}提交成功！`)
  await page.waitForURL(/QueryList/)
}

async function confirmPlan(page: Page, list: string, text: string) {
  await open(page, list)
  await tap(page, text, '确认处置方案')
  // The handler has to see the uploaded plan before confirming it, so a picture that fails to load
  // fails the test here.
  await expect(box(page, '处置方案').locator('img')).toBeVisible()
  await button(page, '提交').click()
  await expect(card(page, text)).toContainText('处置方案已确认')
}

test.describe(() => {
  // Triples the time limit for the tests of this group, each of which leads one application
  // through several users.
  test.slow()

  test('a purchase replaces an old vehicle, and the new vehicle takes over the old plate', async ({
    platform,
  }) => {
    // Two vehicles are needed: the application is filed for `first` and changed to `old` after its
    // return, so the plate that counts at the end is that of `old`.
    const [first, old] = idle(platform)
    const { applicant, handler, approve, returnIt } = await people(platform, 'carPurchase', '红旗E-QM5')
    await fromTile(applicant, '车辆购置申请')
    await upload(applicant, '申请函')
    await button(applicant, '立即提交').click()
    await expectText(applicant, '请选择车辆！')
    await fill(applicant, { ...wanted, '是否保留车牌：': { choice: '是' } })
    await pick(applicant, first.carNo)
    const filed = await sentBy(applicant, '立即提交', '/talBuycarApply')
    // Unlike `toMatchObject`, `toEqual` also fails on additional members, so the row must contain
    // nothing but these. The unit of the vehicle row has to equal that of the applicant.
    expect(filed.purchaseInfo).toEqual([
      {
        fromWhere: '0',
        orderstatus: '0',
        carId: first.carId,
        carUnitId: filed.baseInfo.orgId,
        isKeepLicense: '是',
        assetCardNumber: expect.any(String),
        oldCarNature: expect.any(String),
        carBrand: '红旗E-QM5',
        powerType: '3',
        buyCarType: '轿车',
      },
    ])
    await expectText(applicant, '提交成功！')

    await returnIt()
    // The vehicle that is already in the form cannot be chosen again. The picker stays open after
    // the message, hence the step back before another one is chosen.
    await pick(applicant, first.carNo)
    await expectText(applicant, '这辆车已经被选啦，请重新选择！')
    await back(applicant)
    await pick(applicant, old.carNo)
    await button(applicant, '提交').click()
    await expect(card(applicant, '红旗E-QM5')).toContainText(old.carNo)

    await approve()
    await button(handler, '通过').click()
    await expectText(handler, '请上传批复函！')
    await upload(handler, '批复函')
    // Counts how often the letter is attached to the application. The listener has to be in place
    // before the first confirmation.
    const letters: string[] = []
    handler.on('request', (request) => request.url().endsWith('/addUrl') && letters.push(request.url()))
    // The confirmation fails after the letter was attached. The second tap must go on from there:
    // a second request to `/addUrl` would attach the letter twice, so one is expected in total.
    await handler.route('**/complete', (route) => route.fulfill({ json: { code: '500' } }), { times: 1 })
    await button(handler, '通过').click()
    await expectText(handler, '操作失败')
    await button(handler, '通过').click()
    await expectText(handler, '操作成功')
    expect(letters).toHaveLength(1)

    await open(applicant, 'mine')
    await handIn(applicant, 'carPurchaseQueryList', '红旗E-QM5', '处置方案')
    await confirmPlan(handler, 'carPurchaseQueryList', '红旗E-QM5')
    // The handler's page is still on the list after the confirmation, so another screen is opened
    // in between to load the rows again.
    await open(handler, 'mine')
    await handIn(handler, 'carPurchaseQueryList', '红旗E-QM5', '提货单')
    // The new vehicle must be the one that has the plate now. An empty `twins` shows that the old
    // vehicle no longer appears under the same number.
    const [bought, ...twins] = vehicles(platform).by('carNo', old.carNo)
    expect(bought).toMatchObject({
      orgId: old.orgId,
      platecolor: old.platecolor,
      comsolidversion: '红旗E-QM5',
    })
    expect(twins).toEqual([])
  })

  test('a vehicle can be disposed of, and its costs are still listed afterwards', async ({ platform }) => {
    // Both values are kept from the start, because the vehicle can no longer be looked up after
    // its disposal.
    const [{ carNo, carId }] = idle(platform)
    const { applicant, handler, approve, returnIt } = await people(platform, 'carDisposition', carNo)
    await fromTile(applicant, '车辆处置申请')
    await pick(applicant, carNo)
    await button(applicant, '立即提交').click()
    await expectText(applicant, '请至少上传一个申请函！')
    await upload(applicant, '申请函')
    await button(applicant, '立即提交').click()
    await expectText(applicant, '提交成功！')

    await returnIt()
    await fill(applicant, { '联系人：': '赵队长' })
    await button(applicant, '提交').click()
    await expectText(applicant, '提交成功！')

    await approve()
    // The contact was changed after the return, so this shows that the handler sees the corrected
    // application and not the first one.
    await expectText(handler, '赵队长')
    await upload(handler, '批复函')
    await button(handler, '通过').click()
    await expectText(handler, '操作成功')
    await open(applicant, 'mine')
    await handIn(applicant, 'carDispositionQueryList', carNo, '处置方案')
    // Waits for the new status before the missing button is checked. The applicant may see that
    // the plan awaits confirmation, but must not be able to confirm it.
    await expect(card(applicant, carNo)).toContainText('处置方案待确认')
    await expect(button(applicant, '确认处置方案')).toHaveCount(0)
    await confirmPlan(handler, 'carDispositionQueryList', carNo)
    expect(vehicles(platform).find(carId)).toBeUndefined()
    // The vehicle is gone from the fleet, so the list of costs must find its entries by the number
    // alone.
    await open(applicant, 'oilCostList', { carNo, beginTime: '2025-01-01', endTime: '2026-03-18' })
    await expect(card(applicant, carNo)).toBeVisible()
  })

  test('a new vehicle gets a plate after the application was returned, corrected and approved', async ({
    platform,
  }) => {
    // A number that ends in 临 marks the vehicle that still needs a plate.
    const { carNo, carId } = fleet(platform).find((vehicle) => vehicle.carNo.endsWith('临'))!
    const { applicant, handler, approve, returnIt } = await people(platform, 'carPlate', carNo)
    await fromTile(applicant, '车辆上牌申请')
    await button(applicant, '新增').click()
    await upload(applicant, '行驶证复印件')
    await upload(applicant, '购置发票原件', 1)
    await pick(applicant, carNo, 1)
    // The first row has a vehicle licence, the second an invoice and the vehicle. After the first
    // is deleted, exactly one picture may remain, and it must still be the invoice: contents have
    // to move with their row, not with its position.
    await button(applicant, '删除').first().click()
    await expect(applicant.locator('.van-uploader__preview')).toHaveCount(1)
    await expect(box(applicant, '购置发票原件').locator('img')).toBeVisible()
    await button(applicant, '提交').click()
    // The remaining row was the second and is now counted as row 1, which the message has to
    // reflect.
    await expectText(applicant, '请上传车辆信息表中，第1行的购置发票复印件图片！')
    for (const label of [...platePictures.slice(1), '申请函']) await upload(applicant, label)
    await button(applicant, '提交').click()
    await expectText(applicant, '申请提交成功')

    await returnIt()
    // Removes a picture that was stored with the application, so the check for missing pictures
    // must also work for data loaded from the server.
    await box(applicant, '行驶证复印件').locator('.van-uploader__preview-delete').click()
    await button(applicant, '提交').click()
    await expectText(applicant, '第1行的行驶证复印件图片！')
    await upload(applicant, '行驶证复印件')
    // Neither the letter nor the original invoice was touched after the return. They are not sent
    // again: the list of new files is empty and the address of the invoice is missing.
    const sent = await sentBy(applicant, '提交', '/plateManager/update')
    expect([sent.multifiles, sent.orviCarnoApplydetailList[0].oriInvoiceUrl]).toEqual([[], undefined])
    await expectText(applicant, '申请提交成功')

    await approve()
    // The three pictures of the row and the letter make four.
    await expect(handler.locator('.van-uploader__preview img')).toHaveCount(4)
    await upload(handler, '批复函')
    await button(handler, '确认').click()
    await expectText(handler, '操作成功')
    await open(applicant, 'carDetail', { carId })
    await expect(applicant.getByText(/赣AD?60001/)).toBeVisible()
    await openFirst('carPlateQueryList', carNo)(applicant)
    // Here the whole text has to be the new number, so a card that merely contains it among other
    // words does not count.
    await expect(applicant.getByText(/^赣AD?60001$/)).toBeVisible()
  })

  test('a vehicle gets a pass after the application was returned, corrected and approved', async ({
    platform,
  }) => {
    // The vehicle must not have a pass yet; otherwise the number shown at the end could be an old
    // one.
    const { carNo, carId } = idle(platform).find(({ passNo }) => !passNo)!
    const { applicant, handler, approve, returnIt } = await people(platform, 'carPassport', '陈静 厅长')
    await fromTile(applicant, '通行证申请')
    await fill(applicant, { '使用人及职务：': '陈静 厅长' })
    await upload(applicant, '申请函')
    await pick(applicant, carNo)
    await button(applicant, '提交').click()
    await expectText(applicant, '通行证提交成功')

    await returnIt()
    await expect(applicant.locator('.van-uploader__preview')).toHaveCount(1)
    // One stored letter is displayed, yet a returned pass application demands a newly uploaded
    // one.
    await button(applicant, '提交').click()
    await expectText(applicant, '请至少上传一个申请函！')
    await upload(applicant, '申请函')
    // The request contains the stored letter and the new one, in contrast to the plate
    // application, which leaves stored letters out.
    expect((await sentBy(applicant, '提交', '/updateOneRecord')).multifiles).toHaveLength(2)
    await applicant.waitForURL(/QueryList/)

    await approve()
    await expect(handler.locator('.van-uploader__preview')).toHaveCount(2)
    await button(handler, '确认').click()
    await expectText(handler, '请输入通行证号！')
    await fill(handler, { '通行证号：': '省直0815' })
    await button(handler, '确认').click()
    await expectText(handler, '确认成功')
    await open(applicant, 'carDetail', { carId })
    await expectText(applicant, '省直0815')
  })

  test('an application to change a pass needs no vehicle, even when it is sent again', async ({
    platform,
  }) => {
    const { applicant, handler, approve, returnIt } = await people(platform, 'carPassport', '变更')
    await open(applicant, 'carPassportApply')
    await applicant.getByRole('radio', { name: '变更' }).click()
    await upload(applicant, '申请函')
    // No vehicle was chosen, and the form must send an empty list instead of refusing or adding an
    // empty row.
    expect(await sentBy(applicant, '提交', '/changeCarpass')).toMatchObject({
      carlist: [],
    })
    await expectText(applicant, '通行证提交成功')
    await returnIt()
    await upload(applicant, '申请函')
    await button(applicant, '提交').click()
    await expect(card(applicant, '变更')).toBeVisible()
    await expect(card(applicant, '变更')).not.toContainText('待申请人处理')

    await approve()
    await fill(handler, { '通行证号：': '省直0816' })
    await button(handler, '确认').click()
    await expectText(handler, '确认成功')
    // The applicant's page is already on the list, so it is left and opened again to show the
    // number that the handler has entered.
    await open(applicant, 'mine')
    await open(applicant, 'carPassportQueryList')
    await expect(card(applicant, '变更')).toContainText('省直0816')
    await tap(applicant, '变更', '流程')
    await expectText(applicant, '通行证号：省直0816')
  })
})

test('after the applicant has withdrawn the request for a purchase, a provincial administrator can delete it', async ({
  platform,
}) => {
  const [page, administrator] = await Promise.all(['赵磊', '郑军'].map(platform.signIn))
  await open(page, 'carPurchaseApply')
  await page.getByRole('radio', { name: '新增' }).click()
  await fill(page, wanted)
  await upload(page, '申请函')
  await field(page, '车辆所属单位：').click()
  // The picker does offer a foreign unit, and the refusal follows when the form is sent. The form
  // must then mark the field in question.
  await page.getByRole('treeitem', { name: '省教育厅' }).click()
  await button(page, '立即提交').click()
  await expectText(page, '不能为其他单位申请：省教育厅')
  await expect(page.locator('[data-refused]')).toContainText('车辆所属单位')

  await field(page, '车辆所属单位：').click()
  await page.getByRole('treeitem', { name: '预算处' }).click()
  // Opens the picker once more and leaves it without a choice, which must not clear the unit
  // chosen before.
  await field(page, '车辆所属单位：').click()
  await page.waitForURL(/deptSelect/)
  await back(page)
  await expect(field(page, '车辆所属单位：')).toHaveValue('预算处')
  await button(page, '立即提交').click()
  await expectText(page, '提交成功！')

  await open(page, 'carPurchaseQueryList')
  // The applicant may withdraw the application but not delete it; deletion is offered to the
  // administrator below.
  await expect(button(page, '删除')).toHaveCount(0)
  await tap(page, '红旗E-QM5', '撤回')
  await button(page, '确认').click()
  await expect(card(page, '红旗E-QM5')).toContainText('已撤回')

  // The administrator opens the list after the withdrawal, so the row is loaded in its new state.
  await open(administrator, 'carPurchaseQueryList')
  await tap(administrator, '红旗E-QM5', '删除')
  await button(administrator, '确认').click()
  await expectText(administrator, '删除成功！')
  await expect(card(administrator, '红旗E-QM5')).toHaveCount(0)
})

test('an application that was processed meanwhile cannot be withdrawn, and its row shows the new status', async ({
  platform,
}) => {
  const [applicant, handler] = await Promise.all(['赵磊', '冯涛'].map(platform.signIn))
  await open(applicant, 'carPurchaseQueryList')
  await expect(card(applicant, '未受理')).toBeVisible()
  // Takes the number of the application from the text of the card, so that both users work on the
  // same one even if the order of the lists differs.
  const [number] = (await card(applicant, '未受理').textContent())!.match(/GZ\d+/)!
  await openFirst('carPurchaseApprovalList', number)(handler)
  await handler.getByPlaceholder('请输入审批意见').fill('同意')
  await button(handler, '通过').click()
  await expectText(handler, '操作成功')

  // The applicant's list was loaded before the handler decided and still offers 撤回. The server
  // refuses, and the row has to be updated without the list being opened again.
  await tap(applicant, number, '撤回')
  await button(applicant, '确认').click()
  await expectText(applicant, '该申请当前不能撤回')
  await expect(card(applicant, number)).toContainText('已受理')
  await expect(card(applicant, number).getByRole('button', { name: '撤回' })).toHaveCount(0)
})

test('the filter of the purchase list is kept after the user opens a picker or the history of an application', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  await open(page, 'carPurchaseApprovalList')
  await button(page, '筛选').click()
  await fill(page, {
    '申请类型：': { choice: '更新' },
    '原车车牌号：': '赣A',
    '状态：': { choice: '待申请人处理' },
  })
  await field(page, '申请单位：').click()
  // In this list the choice of a unit starts a search by itself, so the request must be awaited
  // before the unit is tapped.
  const asked = page.waitForRequest(/buyOrHandleTodo/)
  await page.getByRole('treeitem', { name: '省财政厅' }).first().click()
  const query = Object.fromEntries(new URL((await asked).url()).searchParams)
  // Shows how the choices are sent: 更新 becomes `fromWhere` '0' and 待申请人处理 becomes `flowStatus`
  // '6'. The start time was left empty and is still sent, as an empty string.
  expect(query).toMatchObject({
    orgId: expect.stringMatching(/\d/),
    fromWhere: '0',
    orderStatus: '0',
    carNo: '赣A',
    flowStatus: '6',
    starTime: '',
  })
  await button(page, '查询').click()
  await tap(page, '待申请人处理', '流程')
  await expect(page.getByText('购置更新申请').first()).toBeVisible()
  await back(page)
  // The filter must be open again after the return, and the row tapped next must still match the
  // chosen status.
  await expect(button(page, '筛选')).toHaveAttribute('aria-pressed', 'true')
  await card(page, '待申请人处理').click()
  await expect(page).toHaveURL(/carPurchaseApprovalEdit/)
})

test('only the applicant can correct a returned application, and only the handler can confirm an approved one', async ({
  platform,
}) => {
  const page = await platform.signIn('吴敏')
  await openFirst('carDispositionQueryList', '待申请人处理')(page)
  // The same card would open the form for corrections if the applicant tapped it. Another user
  // gets the screen that only displays the application.
  await expect(page).toHaveURL(/carDispositionApprovalDetail/)

  const [handler, reviewer] = await Promise.all(['冯涛', '高琳'].map(platform.signIn))
  await openFirst('carPurchaseApprovalList', '待业务处理人员确认')(handler)
  await expectText(handler, '批复函')
  // The parameters stand behind the '#' of the address, where `searchParams` of a URL would not
  // find them. So the text after the question mark is parsed separately.
  const number = new URLSearchParams(handler.url().split('?')[1]).get('id')!
  await open(reviewer, 'carPurchaseQueryList')
  await button(reviewer, '筛选').click()
  await fill(reviewer, { '申请单号：': number })
  await button(reviewer, '查询').click()
  await card(reviewer, number).click()
  // Once the status is visible, the application has loaded. Before that, the missing letter field
  // would prove nothing.
  await expectText(reviewer, '待业务处理人员确认')
  await expect(reviewer.getByText('批复函')).toHaveCount(0)
})

test('a unit chosen in the filter of passes has no effect until the user starts the search', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  // Records the unit of each search, and null where the parameter is absent.
  const units: (string | null)[] = []
  page.on('request', (request) => {
    if (/getApplyDataList/.test(request.url()))
      units.push(new URL(request.url()).searchParams.get('departmentId'))
  })
  await open(page, 'carPassportQueryList')
  await button(page, '筛选').click()
  await fill(page, { '状态：': { choice: '请选择单据状态' } })
  await expect(field(page, '状态：')).toHaveValue('请选择单据状态')
  await field(page, '申请单位：').click()
  await page.getByRole('treeitem', { name: '省财政厅' }).first().click()
  await expect(field(page, '申请单位：')).toHaveValue('省财政厅')
  await button(page, '查询').click()
  // Null and empty values are dropped, so one search with a unit remains: the one started by the
  // button. Had the choice itself started a search, there would be two.
  await expect.poll(() => units.filter(Boolean)).toHaveLength(1)
})

test('if an application cannot be loaded, the screen offers a retry or shows why the server denied access', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  // The first reply is a plain failure and leads to the offer to retry. The second is a refusal,
  // whose message must be shown. `times` equals the number of replies, so the third request
  // reaches the server.
  const replies = [{ status: 500 }, { status: 403, json: { msg: '您无权查看该申请' } }]
  await page.route('**/talOrviBuycarDetails/*', (route) => route.fulfill(replies.shift()), { times: 2 })
  await openFirst('carPurchaseQueryList', '审批通过')(page)
  await page.getByText('加载失败，点击重试').click()
  await expectText(page, '您无权查看该申请')
  await back(page)
  await card(page, '审批通过').click()
  await expectText(page, '车辆所属单位：')
})

test('a returned disposal with empty values can be sent again unchanged, but not with a vehicle price of 0', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  // Fetches the real record and replaces some members. `members` is a function so that each
  // request reads the current value of `carprice`, which changes during the test.
  const change = (path: string, members: () => object) =>
    page.route(path, async (route) => {
      const record = await (await route.fetch()).json()
      await route.fulfill({ json: { ...record, ...members() } })
    })
  let carprice: string | undefined = '0'
  await change('**/talOrviBuycarDetails/*', () => ({ carprice }))
  await change('**/talBuycarApplys/*', () => ({ applyremark: null }))
  // `from` and `loaded` are constants defined further down. They can be used here because the body
  // of a test runs after the whole module has been evaluated.
  await from('carDispositionQueryList', '待申请人处理', loaded)(page, platform)
  await button(page, '提交').click()
  await expectText(page, '请输入正确的拟更新车辆价格！')
  await back(page)
  // JSON leaves out members that are undefined, so the record now arrives without a price. That
  // must be accepted, while the '0' before was refused.
  carprice = undefined
  await card(page, '待申请人处理').click()
  await loaded(page)
  const { baseInfo } = await sentBy(page, '提交', '/updateTalBuycarApply')
  expect(baseInfo).toMatchObject({ applyremark: null })
})

test('a returned application cannot be sent again before its general data are loaded', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  // Two failures cover the first loading and the tap on the retry button. The attempt caused by 提交
  // is the third and succeeds.
  await page.route('**/api/talBuycarApplys/*', (route) => route.abort(), { times: 2 })
  await openFirst('carDispositionQueryList', '待申请人处理')(page)
  await button(page, '加载失败，点击重试').click()
  await fill(page, { '联系人：': '赵队长', '联系人手机号：': '13912345678' })
  await upload(page, '申请函')
  await button(page, '提交').click()
  await expectText(page, '申请信息尚未加载')
  // A second preview shows that the stored letter has now been loaded beside the new one. Sending
  // earlier would run into the same refusal again.
  await expect(page.locator('.van-uploader__preview')).toHaveCount(2)
  const sent = await sentBy(page, '提交', '/updateTalBuycarApply')
  // The contact typed before the data arrived must win over the loaded one, and both letters must
  // be sent.
  expect([sent.baseInfo.linkman, sent.multifiles.length]).toEqual(['赵队长', 2])
})

test('a returned plate application can be corrected even if vehicle types load late and a picture fails to load', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  const types = page.waitForRequest('**/api/getDicByType*')
  // Does nothing until the request arrives and the route stores the real function in it. The
  // request then stays pending until the test calls it, so the types are surely missing when the
  // list is first checked.
  let letThrough = async () => {}
  await page.route('**/api/getDicByType*', (route) => void (letThrough = () => route.continue()), {
    times: 1,
  })
  await page.route(/showCommonImage/, (route) => route.abort())
  const withoutNumbers = async (route: Route) => {
    const { data, ...rest } = await (await route.fetch()).json()
    // The first query returns rows whose `newcarno` is null. The last check demands that this null
    // is sent back as it is, not turned into text.
    await route.fulfill({ json: { ...rest, data: data.map((row: object) => ({ ...row, newcarno: null })) } })
  }
  await page.route('**/plateManager/query', withoutNumbers, { times: 1 })
  await open(page, 'carPlateQueryList')
  await types
  await expect(card(page, '待申请人处理')).not.toContainText('车辆类型')
  await letThrough()
  await expect(card(page, '待申请人处理')).toContainText('车辆类型')

  await card(page, '待申请人处理').click()
  const licence = box(page, '行驶证复印件')
  // The stored picture could not be loaded, but the field must still allow it to be deleted and
  // replaced.
  await expect(licence).toContainText('点击重试')
  await licence.getByRole('button', { name: '删除' }).click()
  await upload(page, '行驶证复印件')
  const sent = await sentBy(page, '提交', '/plateManager/update')
  expect(sent.orviCarnoApplydetailList[0]).toMatchObject({
    carmodel: expect.stringContaining('车'),
    dlicensePicUrlName: '行驶证复印件.png',
  })
  expect(sent.newcarno).toBeNull()
})

test('if an application was already decided on another phone, a new decision shows a message instead of the form', async ({
  platform,
}) => {
  // The same user is signed in twice. Both pages open the application before either decides, so
  // the second one works on an outdated state.
  const [first, second] = await Promise.all(['冯涛', '冯涛'].map(platform.signIn))
  for (const page of [first, second]) {
    await openFirst('carPlateApprovalList', '待业务处理人员处理')(page)
    await fill(page, { '审批意见：': '同意' })
  }
  await button(first, '通过').click()
  await expectText(first, '操作成功')
  await button(second, '退回').click()
  await expectText(second, '该申请现已不由您处理，请返回查看')
  await expect(field(second, '审批意见：')).toBeHidden()
})

test('an approver sees the approval form and no error if the server denies access to the earlier opinions', async ({
  platform,
}) => {
  const page = await platform.signIn('高琳')
  // The earlier opinions are additional information. Their refusal must neither hide the form nor
  // be presented as a failure to load.
  await page.route('**/getHistoryList/*', (route) => route.fulfill({ status: 403 }))
  await openFirst('carPurchaseApprovalList')(page)
  await expectText(page, '审批意见：')
  await expect(page.getByText('加载失败')).toHaveCount(0)
})

test('an approver can open a PDF letter, also in an old web view', async ({ platform, page: printer }) => {
  // The page supplied by Playwright serves as a printer for a real PDF file and takes no part in
  // the app. Playwright can create PDFs in Chromium only.
  await printer.setContent('<h1>关于更新公务用车的申请函</h1>')
  const body = await printer.pdf()
  // All applications get the letter, because the test opens whichever comes first in the list.
  for (const { number } of applications(platform).rows)
    applications(platform).change(number, { letters: [{ annexurl: '/letter', annexname: '申请函.pdf' }] })
  const page = await platform.signIn('高琳')
  await page.route(/showCommonImage/, (route) => route.fulfill({ body }))
  // The reader is loaded when a letter is opened, and this fails once. The next tap must load it
  // again instead of keeping the failure.
  await page.route(/pdfReader/, (route) => route.abort(), { times: 1 })
  await openFirst('carPurchaseApprovalList')(page)
  await page.getByText('申请函.pdf').click()
  await expectText(page, '文件无法打开，请重试')

  // Old web views lack these methods, also in workers.
  const lacking = 'delete Array.prototype.at; delete String.prototype.replaceAll;'
  await page.route(/pdfReader/, async (route) => {
    const response = await route.fetch()
    // The deletions are put in front of the script itself. A worker has its own global objects,
    // which a change made in the page would not reach.
    await route.fulfill({ response, body: lacking + (await response.text()) })
  })
  await page.getByText('申请函.pdf').click()
  await expect(page.locator('.van-image-preview img')).toBeVisible({ timeout: 20_000 })
})

/** Creates a PDF with one black page, encoded like the output of scanners (JPEG 2000). */
function scan() {
  const image = Buffer.from(
    '/0//UQApAAAAAAAIAAAACAAAAAAAAAAAAAAACAAAAAgAAAAAAAAAAAABBwEB/1IADAAAAAEAAAQEAAH/XAAEQED/ZAAlAAFDcmVhdGVkIGJ5IE9wZW5KUEVHIHZlcnNpb24gMi41LjD/kAAKAAAAAAAWAAH/k9+AKBFQVKNv/9k=',
    'base64',
  )
  // The order is fixed: the part at index 0 becomes object 1, and references such as `4 0 R` point
  // to these positions. The last part draws the image over the whole page of 60 by 80.
  const parts = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/MediaBox[0 0 60 80]/Resources<</XObject<</I 4 0 R>>>>/Contents 5 0 R>>',
    `<</Subtype/Image/Width 8/Height 8/Filter/JPXDecode/Length ${image.length}>>stream\n${image.toString('latin1')}\nendstream`,
    '<</Length 25>>stream\n60 0 0 80 0 0 cm /I Do    \nendstream',
  ]
  const objects = parts.map((part, index) => `${index + 1} 0 obj${part}\nendobj\n`)
  // No table of positions is written, so a reader has to find the objects by their markers. The
  // encoding latin1 turns each character into one byte, which keeps the bytes of the image intact.
  return Buffer.from(`%PDF-1.5\n${objects.join('')}trailer<</Root 1 0 R>>\n%%EOF`, 'latin1')
}

test('a scanned letter is shown even if WebAssembly is blocked, and a warning is shown if it cannot be decoded', async ({
  platform,
}) => {
  for (const { number } of applications(platform).rows)
    applications(platform).change(number, { letters: [{ annexurl: '/letter', annexname: '申请函.pdf' }] })
  const page = await platform.signIn('高琳')
  await page.route(/showCommonImage/, (route) => route.fulfill({ body: scan() }))
  await page.route(/pdfReader/, async (route) => {
    const response = await route.fetch()
    // This policy lets scripts run from the app's own address but forbids compiling WebAssembly,
    // as the permission for it is not listed.
    const headers = { ...response.headers(), 'content-security-policy': "script-src 'self'" }
    await route.fulfill({ response, headers })
  })
  await openFirst('carPurchaseApprovalList')(page)
  const shown = page.locator('.van-image-preview img')
  const colours = () =>
    shown.evaluate(async (image: HTMLImageElement) => {
      await image.decode()
      const pen = document.createElement('canvas').getContext('2d')!
      // Samples two points, near the top and at half the height, by shifting the image until the
      // point lies on the pixel at 0,0. Rounding turns each colour part into 0 or 1: 200 / 255 is
      // 0.78 and gives 1. Slight differences in shade thus do not matter.
      return [5, image.naturalHeight / 2].map((y) => {
        pen.drawImage(image, -5, -y)
        return [...pen.getImageData(0, 0, 1, 1).data].slice(0, 3).map((part) => Math.round(part / 255))
      })
    })
  const [black, white, red] = [
    [0, 0, 0],
    [1, 1, 1],
    [1, 0, 0],
  ]
  await page.getByText('申请函.pdf').click()
  // The page is black all over, so two black points prove that the scan itself was decoded.
  expect(await colours()).toEqual([black, black])
  await page.goBack()
  await expect(shown).toBeHidden()

  // Now the decoder that does without WebAssembly is missing too. The reader has to show red at
  // the top and a white page below it instead of a page that merely looks empty.
  await page.route(/nowasm/, (route) => route.abort())
  await page.getByText('申请函.pdf').click()
  expect(await colours()).toEqual([red, white])
})

test('after a lost response, confirming a pass with a corrected number asks the user to check the saved number', async ({
  platform,
}) => {
  const page = await platform.signIn('冯涛')
  await from('carPassportApprovalList', '待业务处理人员确认', loaded)(page, platform)
  await fill(page, { '通行证号：': '写错了' })
  // The first number may have been saved although the app got no answer. The corrected number
  // differs from it, so the app must not report success but has to point to the saved one.
  await tapAndLoseResponse(page, '确认', '/confirm')
  await fill(page, { '通行证号：': '改对了' })
  await button(page, '确认').click()
  await expectText(page, '该任务已处理，请核对')
})

test('a letter is also sent if the user started to upload it before the application was loaded', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  // Resolving the promise with the route holds the request until the test continues it. This works
  // for one request per path: a second one would stay pending, because a promise resolves once.
  const hold = (path: string) => new Promise<Route>((held) => void page.route(path, held))
  const [head, file] = ['**/talBuycarApplys/*', '**/uploadFile*'].map(hold)
  await openFirst('carDispositionQueryList', '待申请人处理')(page)
  // Not awaited here: the upload cannot finish while its request is held, so waiting would block
  // the test.
  const uploaded = upload(page, '申请函')
  await file
  await (await head).continue()
  // A filled contact shows that the application has arrived while the upload is still running.
  // This is the moment at which loaded data could displace the new file.
  await expect(field(page, '联系人：')).not.toBeEmpty()
  await Promise.all([(await file).continue(), uploaded])
  const sent = await sentBy(page, '提交', '/updateTalBuycarApply')
  expect(sent.multifiles).toHaveLength(2)
})

test('if the upload of a letter fails, a disposal is sent without it only if the user agrees', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  await openFirst('carDispositionQueryList', '待申请人处理')(page)
  await expect(field(page, '联系人：')).not.toBeEmpty()
  const files = box(page, '申请函')
  const uploads = ['1.png', '2.png', '3.png'].map((name) => file(name))
  let count = 0
  // The second of the three uploads fails, the others reach the server.
  await page.route('**/uploadFile*', (route) => (++count === 2 ? route.abort() : route.continue()))
  await files.locator('input[type=file]').setInputFiles(uploads)
  await expect(files.locator('.van-uploader__mask')).toHaveText(['点击重试'])
  await button(page, '提交').click()
  await expectText(page, '文件上传失败，点击它可重试。')
  const sent = await sentBy(page, '仍要提交', '/updateTalBuycarApply')
  // One letter was stored before and two of the three uploads succeeded, which makes three.
  expect(sent.multifiles).toHaveLength(3)
})

test('if a vehicle chosen for a pass fails to load, the other rows can select neither it nor the previous one', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  const [former, next] = idle(platform)
  await open(page, 'carPassportApply')
  await upload(page, '申请函')
  await pick(page, former.carNo)
  await expect(page.getByPlaceholder('请选择原车牌')).toHaveValue(former.carNo)

  // Both attempts to load the next vehicle fail, so the first row shows a choice whose data are
  // missing.
  await page.route('**/getCarDetail*', (route) => route.fulfill({ status: 500 }), { times: 2 })
  const lost = page.getByText('未能获取车辆信息，请重试或重新选择车辆')
  for (const { carNo } of [next, next]) {
    await pick(page, carNo)
    await expect(lost).toBeVisible()
    // Moves the page's clock on until the message disappears. In the second round, a visible
    // message is then surely a new one.
    await page.clock.runFor(6000)
    await expect(lost).toBeHidden()
  }
  await button(page, '新增').click()
  // The first row might still end up with either vehicle: the former one is what it last held, the
  // next one is what the user wants. Both must stay blocked for the second row.
  for (const { carNo } of [former, next]) {
    await pick(page, carNo, 1)
    await expectText(page, '这辆车已经被选啦，请重新选择！')
    await back(page)
  }

  // Choosing the former vehicle again settles the first row and frees the other one, which the
  // second row can now take.
  await pick(page, former.carNo)
  await pick(page, next.carNo, 1)
  for (const row of [0, 1]) await field(page, '使用人及职务：').nth(row).fill('陈静 厅长')
  const { carlist } = await sentBy(page, '提交', '/newCarpass')
  expect(carlist).toMatchObject([{ carid: former.carId }, { carid: next.carId }])
})

test('after a reload inside a picker, the form still has its values and receives the choice', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  async function pickAfterReload(label: string, choice = cards(page).filter({ hasText: '赣' }).nth(2)) {
    const form = page.url()
    // `last` picks the field of the newest row when the form has several.
    await field(page, label).last().click()
    await page.waitForURL(/Select/)
    // The reload discards everything the app holds in memory, so the form and the pending choice
    // must come from storage that survives it.
    await page.reload()
    await choice.click()
    await page.waitForURL(form)
  }
  const pictures = page.locator('.van-uploader__preview img')

  await open(page, 'carPlateApply')
  await fill(page, { '联系电话：': '13900000000' })
  for (const label of ['申请函', '行驶证复印件']) await upload(page, label)
  await pickAfterReload('原车牌：')
  await expect(field(page, '原车牌：')).toHaveValue(/赣/)
  await expect(field(page, '联系电话：')).toHaveValue('13900000000')
  await expect(pictures).toHaveCount(2)

  await open(page, 'carPurchaseApply')
  await page.getByRole('radio', { name: '新增' }).click()
  // With a second row, the choice must return to the row from which the picker was opened, hence
  // the check on `nth(1)`.
  await button(page, '新增').click()
  await pickAfterReload('车辆所属单位：', page.getByRole('treeitem', { name: '预算处' }))
  await expect(field(page, '车辆所属单位：').nth(1)).toHaveValue('预算处')

  await from('carDispositionQueryList', '待申请人处理', loaded)(page, platform)
  const before = await field(page, '原车牌号：').inputValue()
  // On the way back the form reads its record again. The checks follow that response, because the
  // loaded number could overwrite the chosen one.
  const read = page.waitForResponse('**/talOrviBuycarDetails/*')
  // Excludes the present number, so that the choice is sure to change the field.
  await pickAfterReload('原车牌号：', cards(page).filter({ hasText: '赣', hasNotText: before }).first())
  await read
  await expect(pictures).toHaveCount(1)
  await expect(field(page, '原车牌号：')).not.toHaveValue(before)
})

const filing = (name: string, typed: Parameters<typeof fill>[1], papers: string[] = []) => ({
  name: `sending the form ${name}`,
  user: '赵磊',
  async ready(page: Page, platform: Platform) {
    await open(page, name)
    await fill(page, typed)
    await pick(page, fleet(platform)[0].carNo)
    // 申请函 is uploaded in all these forms; `papers` names what a form demands in addition.
    for (const label of [...papers, '申请函']) await upload(page, label)
  },
})

/** Opens the first record that contains the text and runs the steps to fill the screen. */
const from =
  (list: string, text: string, ...steps: ((page: Page) => Promise<unknown>)[]): Drill['ready'] =>
  async (page) => {
    // `openFirst` returns the function that opens the record. The steps run in sequence
    // afterwards, since they act on the opened screen.
    await openFirst(list, text)(page)
    for (const step of steps) await step(page)
  }
const withOpinion = (page: Page) => page.getByPlaceholder('请输入审批意见').fill('同意')
const withPaper = (label: string) => (page: Page) => upload(page, label)
/**
 * A stored picture is taken as the sign that the record has been loaded, so this suits only
 * applications that have one.
 */
const loaded = (page: Page) => expect(page.locator('.van-uploader__preview img').first()).toBeVisible()

const decision = (business: string, path: string) => ({
  name: `approving an application in ${business}ApprovalDetail`,
  user: '高琳',
  ready: from(`${business}ApprovalList`, '', withOpinion),
  tap: '通过',
  others: ['退回'],
  path,
  decides: true,
})
/**
 * The default step just waits for the loaded form. The pass needs `withPaper` instead, because it
 * cannot be sent again without a new letter.
 */
const again = (business: string, path: string, step = loaded) => ({
  name: `sending a returned application again in ${business}ApprovalEdit`,
  user: '赵磊',
  ready: from(`${business}QueryList`, '待申请人处理', step),
  tap: '提交',
  path,
})
const followUp = (name: string, user: string, status: string, paper?: string) => ({
  name: `submitting "${name}" for a purchase`,
  user,
  async ready(page: Page) {
    await open(page, 'carPurchaseQueryList')
    await button(page, '筛选').click()
    await fill(page, { '状态：': { choice: status } })
    await button(page, '查询').click()
    await button(page, name).first().click()
    // The parameter `did` shows that the form for this record is open. An upload before that would
    // look for its field on the list.
    await page.waitForURL(/did=/)
    if (paper) await upload(page, paper)
  },
  tap: '提交',
  path: '/addUrl',
})
/**
 * Two taps are needed, since the button in the list first opens a question that has to be answered
 * with 确认.
 */
const ending = (word: string, user: string, list: string, path: string) => ({
  name: `tapping "${word}" in ${list}`,
  user,
  ready: (page: Page) => open(page, list),
  tap: [word, '确认'],
  path,
})

// The table is built while the module loads, so the factories and constants used in it must be
// defined above. Where an entry spreads a factory and adds `tap`, `path` or `reads`, its own
// members come last and take precedence.
drills([
  {
    ...filing('carPurchaseApply', { ...wanted, '是否保留车牌：': { choice: '否' } }),
    tap: '立即提交',
    path: '/talBuycarApply',
  },
  { ...filing('carDispositionApply', {}), tap: '立即提交', path: '/talBuycarApply' },
  {
    ...filing('carPlateApply', {}, platePictures),
    tap: '提交',
    others: ['重置'],
    path: '/apply',
  },
  {
    ...filing('carPassportApply', { '使用人及职务：': '陈静 厅长' }),
    tap: '提交',
    path: '/newCarpass',
  },
  decision('carPurchase', '/complete'),
  decision('carDisposition', '/complete'),
  decision('carPlate', '/complete'),
  decision('carPassport', '/batchSubmit'),
  {
    name: 'the confirmation of a purchase',
    user: '冯涛',
    ready: from('carPurchaseApprovalList', '待业务处理人员确认', withPaper('批复函')),
    tap: '通过',
    path: '/complete',
    decides: true,
  },
  {
    name: 'the confirmation of a plate',
    user: '冯涛',
    ready: from('carPlateApprovalList', '待业务处理人员确认', withPaper('批复函')),
    tap: '确认',
    path: '/complete',
    decides: true,
  },
  {
    name: 'the confirmation of a pass',
    user: '冯涛',
    ready: from('carPassportApprovalList', '待业务处理人员确认', (page) =>
      fill(page, { '通行证号：': '省直0815' }),
    ),
    tap: '确认',
    path: '/confirm',
    decides: true,
  },
  again('carPurchase', '/updateTalBuycarApply'),
  again('carDisposition', '/updateTalBuycarApply'),
  { ...again('carPlate', '/update'), reads: '/query' },
  again('carPassport', '/updateOneRecord', withPaper('申请函')),
  followUp('上传处置方案', '赵磊', '审批通过', '处置方案'),
  followUp('确认处置方案', '冯涛', '处置方案待确认'),
  followUp('上传提货单', '冯涛', '处置方案已确认', '提货单'),
  ending('撤回', '赵磊', 'carDispositionQueryList', '/undo'),
  { ...ending('撤回', '赵磊', 'carPlateQueryList', '/undo'), reads: '/query' },
  ending('删除', '郑军', 'carPurchaseQueryList', '/del'),
])
