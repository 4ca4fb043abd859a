/*
 * Browser tests cover the older screens for tolls, violations, yearly costs and vehicle selection,
 * all as one user. A record kind such as roadBridge ties the parts together: it picks the form
 * values, the screen address and the prepared record. Tests compare the submitted form data or the
 * shown results with the platform's records, and also open the newer lists to see that entries
 * appear there. The drills at the end repeat adding, deleting and attaching for both kinds.
 */
import type { Page } from '@playwright/test'
import { centsOf, enterCost, findCosts } from '../server/areas/costs/costs.ts'
import { violations } from '../server/areas/supervision/violations.ts'
import { users } from '../server/core/users.ts'
import { yuan } from '../src/kit/money.ts'
import { drills, openFirst } from './drills'
import { back, button, card, cards, expect, expectText, open, type Platform, test } from './fixture'
import { attach, chooseVehicle, field, file, fill, type Filling, ownVehicles } from './forms'

const user = '赵磊'
const owner = (platform: Platform) => users(platform).by('username', user)[0]

/**
 * The keys are also the beginnings of screen names, as in roadBridgeCostList, so renaming one
 * breaks navigation. Using satisfies checks the values yet keeps the exact keys, from which Kind
 * is derived. The short contact number for violations is deliberate test data: that form accepts
 * it, whereas the toll form checks for a mobile number.
 */
const forms = {
  roadBridge: {
    '费用发生时间：': { hour: '07' },
    '费用发生地点：': '九江长江大桥',
    '过路过桥费用：': '321.40',
    '票据张数：': '2',
    '驾驶员姓名：': '钱进',
    '联系人手机号：': '13800000000',
  },
  illegal: {
    '违章时间：': { hour: '07' },
    '违章地点：': '九江长江大桥',
    '违章类型：': { choice: '违停' },
    '违章描述：': '桥上停车',
    '驾驶员姓名：': '钱进',
    '联系人手机号：': '8888',
  },
} satisfies Record<string, Filling>
type Kind = keyof typeof forms

async function fillForm(page: Page, platform: Platform, kind: Kind) {
  await open(page, `${kind}CostList`)
  await button(page, '新增').click()
  await fill(page, forms[kind])
  await chooseVehicle(page, ownVehicles(platform)[0].carNo)
  // The unit is filled in from the chosen vehicle. Waiting for it matters because the submission
  // carries the unit's id.
  await expect(field(page, '单位名称：')).toHaveValue('省财政厅')
}

/**
 * The wait is set up before the click and awaited afterwards; the other way round, a quick request
 * could be missed. The path must end the URL, so a request with a query string does not match. The
 * body is decoded into a plain object of field names and values.
 */
const sentTo = async (page: Page, path: string, name: string) => {
  const request = page.waitForRequest((one) => one.url().endsWith(path))
  await button(page, name).click()
  return Object.fromEntries(new URLSearchParams((await request).postData()!))
}

test('a toll can be entered, found and completed with a receipt, and appears in the list of ETC costs', async ({
  platform,
}) => {
  const page = await platform.signIn(user)
  const [{ carId, carNo }] = ownVehicles(platform)
  await fillForm(page, platform, 'roadBridge')
  await fill(page, { '联系人手机号：': '12800000000' })
  await button(page, '提交').click()
  await expectText(page, '手机号码格式错误！')
  await fill(page, { '联系人手机号：': '13800000000' })
  // The comparison is exact, so an extra or missing field fails too. The hour 07 from the form
  // arrives as 07:00 behind the date.
  expect(await sentTo(page, '/CarCross/SubmitAdd.aspx', '提交')).toEqual({
    'model.CarID': carId,
    'model.CarNo': carNo,
    'model.GroupID': owner(platform).unitId,
    'model.ValueCreateTime': '2026-03-18 07:00',
    'model.ValuePosition': '九江长江大桥',
    'model.Value': '321.40',
    'model.CardNumber': '2',
    'model.DriverName': '钱进',
    'model.ConnectNumber': '13800000000',
    'model.GroupName': '省财政厅',
  })
  await expectText(page, '添加成功！')

  await button(page, '筛选').click()
  // A different type of unit has to hide the record. The matching type and driver then bring it
  // back, which shows that the filter is really applied.
  await fill(page, { '单位性质：': { choice: '民主党派' } })
  await button(page, '查询').click()
  await expect(cards(page)).toHaveCount(0)
  await button(page, '筛选').click()
  await fill(page, { '单位性质：': { choice: '党政机关' }, '驾驶员姓名：': '钱进' })
  await button(page, '查询').click()

  await card(page, '九江长江大桥').click()
  await button(page, '提交附件').click()
  await expectText(page, '请先更新附件')
  await attach(page, file('moving.gif', 'image/gif'))
  await expectText(page, '只可上传图片')
  await attach(page, file('receipt.png'))
  await expectText(page, '图片上传成功！')
  await button(page, '提交附件').click()
  await expectText(page, '附件提交成功！')
  await card(page, '九江长江大桥').click()
  // A natural width of 0 would mean that the picture had not loaded, so this proves more than the
  // presence of an image element.
  await expect(page.locator('.van-uploader img')).not.toHaveJSProperty('naturalWidth', 0)
  await back(page)

  await open(page, 'etcCostList')
  await expect(cards(page).first()).toContainText('九江长江大桥')
})

test('a violation entered on the older screen also appears in the newer list of violations', async ({
  platform,
}) => {
  const page = await platform.signIn(user)
  // The lookup of the vehicle fails on purpose: the form must still get its unit name and be
  // submitted.
  await page.route('**/QueryCarByCarID.aspx', (route) => route.fulfill({ status: 500 }))
  await fillForm(page, platform, 'illegal')
  // This compares the names of the fields and their order, not their values. Unlike the toll form,
  // this one sends neither the plate number nor the unit name.
  expect(Object.keys(await sentTo(page, '/CarViolation/SubmitAdd.aspx', '提交'))).toEqual(
    'CarID GroupID ValueCreateTime ValuePosition ValueType ValueDescription DriverName ConnectNumber'
      .split(' ')
      .map((name) => `model.${name}`),
  )
  await expectText(page, '添加成功！')
  await button(page, '筛选').click()
  await fill(page, { '违章类型：': { choice: '违停' } })
  await button(page, '查询').click()
  await card(page, '桥上停车').click()
  await attach(page, file('bridge.png'))
  await expectText(page, '图片上传成功！')
  await button(page, '提交附件').click()
  await expectText(page, '附件提交成功！')

  await open(page, 'carViolationList')
  await card(page, '桥上停车').click()
  await expect(button(page, '删除')).toBeVisible()
})

test('the cost overview shows the total costs of a vehicle in the selected year', async ({ platform }) => {
  const page = await platform.signIn(user)
  const costsOf = ({ carNo }: { carNo: string }) =>
    findCosts(platform, owner(platform), { carNo, from: '2024-01-01', to: '2024-12-31' })
  // A vehicle without costs would make the comparison of totals meaningless, so the first one with
  // at least one cost in that year is taken.
  const vehicle = ownVehicles(platform).find((one) => costsOf(one).length)!
  await open(page, 'vehicleCostList')
  await button(page, '筛选').click()
  await fill(page, {
    '车牌号：': vehicle.carNo,
    '时间：': { choice: '按年统计' },
    '年份：': { choice: '2024年' },
  })
  const sent = await sentTo(page, '/ExpenseReports/QueryCarCostList.aspx', '查询')
  // The chosen year is sent as its first and last day, so 2024年 becomes 2024/01/01 to 2024/12/31.
  // Other fields may be present.
  expect(sent).toMatchObject({ 'model.StartTime': '2024/01/01', 'model.EndTime': '2024/12/31' })
  await expect(cards(page)).toHaveCount(1)
  await expect(cards(page)).toContainText(yuan(centsOf(costsOf(vehicle))))
})

test('in the picker for several vehicles, a search selects the vehicles that it finds', async ({
  platform,
}) => {
  const page = await platform.signIn(user)
  const { carNo } = ownVehicles(platform)[0]
  await open(page, 'carSelectList')
  await page.getByRole('searchbox').fill(carNo)
  await button(page, '搜索').click()
  await button(page, '确认').click()
  const keys = () => page.evaluate(() => sessionStorage.getItem('CheckedKeys'))
  // No vehicle is ticked by hand, so the stored id must come from the search itself. Polling
  // allows for the storage being written after the click.
  await expect.poll(keys).toBe(JSON.stringify([ownVehicles(platform)[0].carId]))
})

test('a search that starts before the vehicle tree is loaded still finds the vehicle and its unit', async ({
  platform,
}) => {
  const page = await platform.signIn(user)
  // The vehicle's pId of 1 points to the unit with id 1, and that is where the unit name expected
  // at the end comes from.
  const dataList = [
    { id: 1, pId: 0, name: '省财政厅', root: true },
    { id: 2, pId: 1, name: '赣A00001', carid: 7, open: true },
  ]
  let answer = () => {}
  // The promise runs its callback at once, so answer is already the real resolver before the route
  // can be asked for the tree.
  const isAsked = new Promise<void>((resolve) => (answer = resolve))
  await page.route('**/GetOrgListWithCarNumOnSql.aspx', (route) =>
    isAsked.then(() => route.fulfill({ json: { resultCode: '100', dataList } })),
  )
  await open(page, 'roadBridgeCostAdd')
  await field(page, '车牌号：').click()
  await page.getByRole('searchbox').fill('赣A00001')
  await button(page, '搜索').click()
  // Released only after the search was clicked. Answering earlier would test the ordinary order,
  // with the tree loaded first.
  answer()
  await page.getByRole('treeitem').getByText('赣A00001').click()
  await expect(field(page, '单位名称：')).toHaveValue('省财政厅')
})

/**
 * These records go straight into the platform, so the drills for deleting and attaching do not
 * depend on the entry form. Both use the same place, which is the text the attachment drill looks
 * for.
 */
const entered = {
  roadBridge: async (platform: Platform) =>
    enterCost(platform, {
      kind: 'etc',
      carId: ownVehicles(platform)[0].carId,
      time: '2026-03-18 08:00:00',
      place: '九江长江大桥',
      amount: '321.40',
    }),
  illegal: async (platform: Platform) =>
    violations(platform).add({
      id: 'own',
      carId: ownVehicles(platform)[0].carId,
      carNo: ownVehicles(platform)[0].carNo,
      orgId: owner(platform).unitId,
      orgName: '省财政厅',
      violationTime: '2026-03-18 08:00:00',
      violationPlace: '九江长江大桥',
      violationType: '4',
      violationDescption: '桥上停车',
      driverName: '钱进',
      driverMobile: '13800000000',
    }),
}

/**
 * With as const each kind keeps its literal type and can index both the forms and the prepared
 * records.
 */
const writes = [
  ['roadBridge', '/CarCross'],
  ['illegal', '/CarViolation'],
] as const

// Each kind yields three drills, so the two rows above give six.
drills(
  writes.flatMap(([kind, page]) => [
    {
      name: `adding a record to ${kind}CostList`,
      user,
      ready: (phone: Page, platform: Platform) => fillForm(phone, platform, kind),
      tap: '提交',
      path: `${page}/SubmitAdd.aspx`,
    },
    {
      name: `deleting a record from ${kind}CostList`,
      user,
      given: entered[kind],
      // The list is enough here, because deletion starts from it and takes two taps: the button
      // and then the confirmation.
      ready: (phone: Page) => open(phone, `${kind}CostList`),
      tap: ['删除', '确认'],
      path: `${page}/SubmitDelete.aspx`,
      done: '删除成功！',
      reads: '/GetDataList.aspx',
    },
    {
      name: `attaching a picture to a record of ${kind}CostList`,
      user,
      given: entered[kind],
      // The upload is finished during preparation, so the tap covers just the request that links
      // the picture to the record. Both kinds send it to the same path.
      async ready(phone: Page) {
        await openFirst(`${kind}CostList`, '九江长江大桥')(phone)
        await attach(phone, file('receipt.png'))
        await expectText(phone, '图片上传成功！')
      },
      tap: '提交附件',
      path: '/AddAttachmentCarManage.aspx',
    },
  ]),
)
