/*
 * Checks the lists of alarms and violations from the filter to the saved entry, and how they
 * behave when a request is lost or fails. Texts and counts seen before an action are kept and
 * compared with the screen afterwards, so the order of the steps matters. Plates and days to
 * search for come from the server's own tables. The array at the end hands three further cases to
 * `drills`; each brings the app to the point where one button sends a request.
 */
import { vehicles } from '../server/areas/fleet/vehicles.ts'
import { photos, violations } from '../server/areas/supervision/violations.ts'
import { noOrderUses } from '../server/areas/vehicle-use/noOrderUses.ts'
import { samplePaper } from '../server/core/files.ts'
import { users } from '../server/core/users.ts'
import { drills, openFirst } from './drills'
import { back, button, card, cards, expect, expectText, loseResponse, open, sentBy, test } from './fixture'
import { attach, chooseVehicle, field, file, fill, type Filling, ownVehicles } from './forms'

/**
 * Has no vehicle: both users of these values choose one beforehand.
 */
const violation: Filling = {
  '违章时间：': { hour: '07' },
  '违章类型：': { choice: '闯红灯' },
  '违章地点：': '八一大道',
  '违章描述：': '闯红灯',
  '驾驶员姓名：': '钱进',
  '驾驶员电话：': '13800000000',
}

test('a handled alarm no longer counts on the home screen, and the user can read how it was handled', async ({
  platform,
}) => {
  const page = await platform.signIn('吴敏')
  const badge = page.getByRole('button', { name: '智能预警' })
  await expect(badge).toHaveText(/^\d+$/)
  const count = Number(await badge.innerText())
  await badge.click()
  await expectText(page, `共有全部预警>${count}条`)

  const text = await cards(page).first().innerText()
  // The plate runs from 赣 to the next space and finds the same alarm again in the list of handled
  // ones.
  const plate = /赣\S+/.exec(text)![0]
  await cards(page).first().getByRole('button', { name: '处理' }).click()
  await button(page, '确认').click()
  await expectText(page, '处理人不能为空！')
  await fill(page, { '处理人：': '吴敏', '具体描述：': '已电话核实' })
  await button(page, '确认').click()
  await expectText(page, '提交成功！')
  await expectText(page, `共有全部预警>${count - 1}条`)
  await back(page)
  await expect(badge).toHaveText(String(count - 1))

  await badge.click()
  await button(page, '筛选').click()
  // The alarm has left the list of open ones, so the status has to be changed to find it.
  await fill(page, { '处理状态：': { choice: '已处理' } })
  await button(page, '查询').click()
  await card(page, plate).first().getByRole('button', { name: '查看' }).click()
  await expect(field(page, '处理人：')).toHaveValue('吴敏')
  await expect(field(page, '具体描述：')).toHaveValue('已电话核实')
  await button(page, '确认').click()
  await expect(field(page, '处理人：')).toBeHidden()
})

test('after a lost response, handling the same alarm again needs a confirmation, but handling another does not', async ({
  platform,
}) => {
  const page = await platform.signIn('吴敏')
  const handle = async () => {
    await cards(page).first().getByRole('button', { name: '处理' }).click()
    await fill(page, { '处理人：': '吴敏' })
    await button(page, '确认').click()
  }
  await test.step('text typed for one alarm does not appear in the dialog of another, even if both have no id', async () => {
    await page.route(
      /getAlarmCountByPage/,
      async (route) => {
        // Takes the real reply and removes the id of each alarm, so that text kept by id alone
        // would turn up in the second dialog. `times: 1` leaves later requests alone, and the list
        // opened next has its ids again.
        const rows: object[] = await (await route.fetch()).json()
        await route.fulfill({ json: rows.map((row) => ({ ...row, KEYID: null })) })
      },
      { times: 1 },
    )
    await open(page, 'alarmList')
    await cards(page).first().getByRole('button', { name: '处理' }).click()
    await fill(page, { '处理人：': '吴敏' })
    await button(page, '取消').click()
    await cards(page).nth(1).getByRole('button', { name: '处理' }).click()
    await expect(field(page, '处理人：')).toHaveValue('')
    await button(page, '取消').click()
    await back(page)
  })
  await open(page, 'alarmList')
  const lost = await cards(page).first().innerText()
  await loseResponse(page, /alarmMsgDeal/)
  await handle()
  await expectText(page, /网络连接错误/)
  // The other text on the first card shows that the list was loaded again although no response
  // arrived, while the dialog keeps its text.
  await expect(cards(page).first()).not.toHaveText(lost, { useInnerText: true })
  await expect(field(page, '处理人：')).toHaveValue('吴敏')
  await button(page, '确认').click()
  await expectText(page, '仍要提交')
  // The confirmation lies above the dialog and both have this button, so the last visible one
  // belongs to the confirmation. One is left after it closes.
  const cancel = button(page, '取消').filter({ visible: true })
  await cancel.last().click()
  await expect(cancel).toHaveCount(1)
  await cancel.click()
  await handle()
  await expectText(page, '提交成功！')
})

test('a user can enter a violation, find it by its plate, add photos to it and delete one', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  const [{ carNo }] = ownVehicles(platform)
  await open(page, 'carViolationList')
  await button(page, '筛选').click()
  // A filter that nothing matches is in force when the violation is entered. The list must drop it
  // afterwards, or the new entry would be missing.
  await fill(page, { '驾驶员姓名：': '查无此人' })
  await button(page, '查询').click()
  await expect(cards(page)).toHaveCount(0)
  await button(page, '新增').click()
  // Filled in before the vehicle is chosen and not again later, so the form must keep its text
  // while the picker is open.
  await fill(page, { '违章地点：': '八一大道与北京西路路口', '违章描述：': '越线停车' })
  await chooseVehicle(page, carNo)
  await expect(field(page, '单位名称：')).toHaveValue('省财政厅')
  await fill(page, {
    '违章时间：': { hour: '07' },
    '违章类型：': { choice: '违反道路标识' },
    '驾驶员姓名：': '钱进',
    '驾驶员电话：': '1380000',
  })
  await button(page, '提交').click()
  await expectText(page, '手机号格式不正确！')
  await fill(page, { '驾驶员电话：': '13800000000' })
  await button(page, '提交').click()
  await expectText(page, '添加成功！')

  await expect(cards(page).first()).toContainText(/违反道路标识[^]*越线停车/)
  await button(page, '筛选').click()
  await chooseVehicle(page, carNo)
  await button(page, '查询').click()
  await card(page, '越线停车').click()
  await attach(page, file('处罚决定书.pdf', 'application/pdf'))
  await expectText(page, '只可上传图片')
  await attach(page, file('路口.png'))
  await expectText(page, '图片上传成功！')
  await attach(page, file('车牌.png'))
  // Waits for both photos, so that the first one, 路口.png, is deleted and 车牌.png remains.
  await expect(button(page, '删除')).toHaveCount(2)
  await button(page, '删除').first().click()
  await expectText(page, '删除成功')
  await expect(page.getByText('路口.png')).toBeHidden()
  await expectText(page, '车牌.png')
})

test("if a vehicle's data cannot be loaded, its violation is sent with the plate only", async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  const [one, { carNo }] = ownVehicles(platform)
  await open(page, 'carViolationAdd')
  // A first vehicle with complete data fills in the unit. When the second one fails to load, that
  // unit must be cleared, or the violation would join one vehicle's plate with another's unit.
  await chooseVehicle(page, one.carNo)
  await expect(field(page, '单位名称：')).toHaveValue('省财政厅')
  await page.route('**/getCarDetail*', (route) => route.abort())
  await chooseVehicle(page, carNo)
  await fill(page, violation)
  expect(await sentBy(page, '提交', '/createTalViolations')).toMatchObject({ carNo, carId: '', orgName: '' })
})

test('the alarm list opened from a report shows the alarms counted there, with the filter already filled in', async ({
  platform,
}) => {
  const page = await platform.signIn('赵磊')
  const [{ carNo, start }] = noOrderUses(platform, users(platform).by('username', '赵磊')[0])
  const [{ carId }] = vehicles(platform).by('carNo', carNo)
  // Both ends are the day of the use, cut from a time such as `2026-03-18 08:00:00`, and only one
  // alarm is expected on it.
  const days = { startTime: start.slice(0, 10), endTime: start.slice(0, 10) }
  await open(page, 'alarmList', { carId, carNo, ALARM_TYPE: '101', ...days })
  await expectText(page, '共有全部预警>1条')
  await expect(cards(page)).toContainText(new RegExp(`${carNo}[^]*无单派车预警`))
  await button(page, '筛选').click()
  await expect(field(page, '车牌号：')).toHaveValue(carNo)
  await expect(field(page, '预警类型：')).toHaveValue('无单派车预警')
  await expect(field(page, '处理状态：')).toHaveValue('未处理')
  await button(page, '重置').click()
  await expect(field(page, '车牌号：')).toHaveValue('')
  // A second card proves that the reset has widened the list beyond the one alarm.
  await expect(cards(page).nth(1)).toBeAttached()
})

test('vehicles beyond the establishment or the standard can be filtered by province and city', async ({
  platform,
}) => {
  const page = await platform.signIn('郑军')
  for (const list of ['privilegeCarList', 'privilegeStandardList']) {
    await open(page, list)
    await expect(cards(page).first()).toContainText(/赣[ABDEG]/)
    await button(page, '筛选').click()
    await fill(page, { '省：': { choice: '江西省' }, '市：': { choice: '赣州市' } })
    await button(page, '查询').click()
    // Plates from 赣州市 start with 赣B, so no 赣A may remain after the search.
    await expect(cards(page).first()).toContainText('赣B')
    await expect(card(page, '赣A')).toHaveCount(0)
    await button(page, '筛选').click()
    await button(page, '重置').click()
    for (const level of ['省：', '市：']) await expect(field(page, level)).toHaveValue('')
  }
})

drills([
  {
    name: 'handling an alarm',
    user: '吴敏',
    async ready(page) {
      await open(page, 'alarmList')
      await cards(page).first().getByRole('button', { name: '处理' }).click()
      await fill(page, { '处理人：': '吴敏' })
    },
    tap: '确认',
    path: '/alarmMsgDeal',
    reads: '/getAlarmCountByPage',
  },
  {
    name: 'entering a violation',
    user: '赵磊',
    async ready(page, platform) {
      await open(page, 'carViolationAdd')
      await chooseVehicle(page, ownVehicles(platform)[0].carNo)
      await fill(page, violation)
    },
    tap: '提交',
    path: '/createTalViolations',
  },
  {
    name: 'deleting a photo of a violation',
    user: '赵磊',
    async given(platform) {
      // Each violation gets a photo, so the one that is opened has something to delete whichever
      // comes first. The id is built from that of the violation and so stays unique.
      for (const { id } of violations(platform).rows) {
        const file = { annexName: '路口.png', annexUrl: samplePaper, deleteflag: 1 }
        photos(platform).add({ id: `WT${id}`, violationId: id, ...file })
      }
    },
    ready: openFirst('carViolationList'),
    tap: '删除',
    path: '/deleteTalViolationAnnexs',
    repeats: true,
  },
])
