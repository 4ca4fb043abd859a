/*
 * Exercises requests that move a vehicle to another unit, change its use or change a unit's quota,
 * by calling the endpoints as several users and checking messages, rows and tables. A request is
 * filed by the applicant, decided by the approver and then confirmed by the handler. `world`
 * supplies two free vehicles and helpers for these steps, which must run in that order because
 * `decide` and `confirm` look the request up in the queue of the user whose turn it is. Some tests
 * change the tables directly between two steps to imitate events that happen meanwhile. The last
 * test covers the opinions of leaders and needs no such request.
 */
import { expect, test } from 'vitest'
import type { AdjustedCar, AdjustmentRow } from '../../../src/features/establishment/records.ts'
import { labelOf } from '../../core/dictionaries.ts'
import { samplePaper } from '../../core/files.ts'
import { organisations, orgTypes } from '../../core/organisation.ts'
import { servePlatform } from '../../testing.ts'
import { isBeyondEstablishment, vehicles, vehiclesWithin } from '../fleet/vehicles.ts'
import { isBooked } from '../assets/outcomes.ts'
import { leavingBy } from '../assets/purchases.ts'
import { awaitsReading, enterOpinion, readingsOf, sendToRead } from '../assets/readings.ts'
import { adjustments } from './adjustments.ts'

async function world() {
  const { as, platform } = await servePlatform()
  const [applicant, approver, handler] = ['赵磊', '许峰', '冯涛'].map(as)
  const letters = [{ annexurl: samplePaper, annexname: '申请函.png' }]
  // Vehicles that existing adjustment requests already name are collected here, since an open
  // request would block the ones that the tests file.
  const named = adjustments(platform).rows.flatMap(({ carTable }) => carTable.map(({ carId }) => carId))
  // Takes the first two vehicles of the applicant's organisation that nothing else holds: no pass,
  // adjustment, booking or departure. Their use must also differ from 调研用车, because several tests
  // change it to that, and a request that changes nothing is refused.
  const [first, second] = vehicles(platform)
    .by('orgId', applicant.user.orgId)
    .filter(({ carId, passNo }) => !passNo && !named.includes(carId))
    .filter(({ carId }) => !isBooked(platform, carId) && !leavingBy(platform, carId))
    .filter(({ carUseid }) => labelOf('useNatures', carUseid) !== '调研用车')
  const other = organisations(platform).by('orgType', orgTypes.unit).at(-1)!
  // `adjustType` is '0' for a change of use, '1' for a transfer and '2' for a quota. `more` is
  // spread last, so a test can replace the default letters, for example with `multifiles: []`.
  const file = (adjustType: string, carTable: Partial<AdjustedCar>[], more = {}) =>
    applicant.post('/api/establishAdjust/apply', { adjustType, carTable, multifiles: letters, ...more })
  // `operation` picks the list: `query` is the general one, `queryApproval` holds what waits for
  // the user. The large page keeps the wanted row from falling on a later page.
  const rows = async (user: typeof applicant, operation = 'query', query = {}): Promise<AdjustmentRow[]> =>
    (await user.post(`/api/establishAdjust/${operation}`, { pageSize: 99, ...query })).data
  // Gives undefined if the user's list lacks the request, although the type doesn't say so.
  // `decide` and `confirm` would then throw while destructuring.
  const find = async (user: typeof applicant, establishmentId: string, operation?: string) =>
    (await rows(user, operation, { establishmentId }))[0]
  const decide = async (number: string, todo: string) => {
    const { establishCarId: bizid, taskDTO } = await find(approver, number, 'queryApproval')
    return approver.post('/api/establishAdjust/batchSubmit', {
      data: [{ bizid, todo, taskId: taskDTO!.taskId }],
    })
  }
  // Works only after an approval, which brings the request into the handler's queue. A refused
  // confirmation leaves it there, so a test can call this again for the same number.
  const confirm = async (number: string, replyLetter = samplePaper) => {
    const { establishCarId } = await find(handler, number, 'queryApproval')
    return handler.post('/api/establishAdjust/confirm', { establishCarId, replyLetter })
  }
  return { platform, as, applicant, first, second, other, file, find, decide, confirm }
}

test('a request to transfer vehicles is refused with the reason if a vehicle or the target unit is invalid', async () => {
  const { first, second, other, file } = await world()
  const to = { toOrgId: other.orgId, toOrgName: other.orgName }
  const car = { carNo: first.carNo, ...to }
  // Each entry holds the vehicles, the expected message and, if needed, fields that replace those
  // of a valid request. Apart from the empty list, each case breaks one rule of an otherwise valid
  // request.
  const refused: [Partial<AdjustedCar>[], string, object?][] = [
    [[], '车辆信息不能为空！'],
    [[{ ...to, carNo: '赣A00000' }], '赣A00000不在申请单位名下'],
    [[{ ...car, toOrgId: first.orgId }], '请选择其他单位'],
    [[car, car], '车辆不能重复'],
    [[car], '请至少上传一个申请函', { multifiles: [] }],
  ]
  for (const [cars, msg, more] of refused) expect(await file('1', cars, more)).toMatchObject({ msg })
  // Succeeds only if the refused attempts above left no open request for the first vehicle.
  expect(await file('1', [car, { ...car, carNo: second.carNo }])).toMatchObject({ code: '0' })
  // The open request is a transfer and this one a change of use, so an open request blocks a
  // vehicle for the other type too.
  expect(await file('0', [{ ...car, toUseNature: '调研用车' }])).toMatchObject({
    msg: `${first.carNo}已有调整申请正在办理`,
  })
})

test("a request to change a vehicle's use or the quota is refused if it changes nothing or a similar one is open", async () => {
  const { platform, applicant, first, file, find, decide } = await world()
  const { orgName, unitcarnum } = organisations(platform).get(applicant.user.unitId)
  const use = (toUseNature: string) => file('0', [{ carNo: first.carNo, toUseNature }])
  // A quota request names no vehicles, so the empty `carTable` that is refused for a transfer is
  // accepted here.
  const figure = (establishmentCount: number) => file('2', [], { establishmentCount })
  const present = labelOf('useNatures', first.carUseid)
  expect(await use(present)).toMatchObject({ msg: `${first.carNo}的使用性质已是${present}` })
  expect(await figure(unitcarnum)).toMatchObject({ msg: `${orgName}的编制数已是${unitcarnum}` })

  // With a quota of 20, this files 21. The request for 22 is then refused, and the message quotes
  // the number of the open one.
  const { data: number } = await figure(unitcarnum + 1)
  expect((await figure(unitcarnum + 2)).msg).toBe(`${orgName}已有车辆编制调整申请正在办理（${number}）`)
  // A returned request no longer blocks a new one, so the same figure is accepted on the next
  // line.
  await decide(number, 'back')
  expect(await figure(unitcarnum + 2)).toMatchObject({ code: '0' })
  const returned = await find(applicant, number)
  // The returned request can't be sent again now, because the newer one for the same unit is open.
  // The check therefore applies to resubmitting as well as to filing.
  expect((await applicant.post('/api/establishAdjust/updateOneRecord', returned)).msg).toContain('正在办理')
})

test("a change of a vehicle's use can be confirmed only at the endpoint for such changes, not at the one for tasks", async () => {
  const { first, file, find, decide, confirm, applicant, as } = await world()
  const { data: number } = await file('0', [{ carNo: first.carNo, toUseNature: '调研用车' }])
  // A user who has no part in this step gets an empty list, not a refusal.
  expect((await as('李明').post('/api/establishAdjust/queryApproval', {})).data).toEqual([])
  await decide(number, 'submit')
  const { taskId } = (await find(as('冯涛'), number, 'queryApproval')).taskDTO!
  const data = { taskId, lineKey: '通过' }
  // The general endpoint for tasks must refuse even the user who holds the task. The confirmation
  // on the next line succeeds, which shows that the refusal left the task open.
  expect(await as('冯涛').post('/api/activiti/core/complete', { data })).toMatchObject({ code: '409' })
  expect(await confirm(number)).toMatchObject({ code: '200' })
  expect((await find(applicant, number)).flowStatus).toBe('审批通过')
})

test("a transfer can't be approved or confirmed if one of its vehicles has left the unit meanwhile", async () => {
  const { platform, first, second, other, file, find, decide, confirm, applicant } = await world()
  const to = { toOrgId: other.orgId, toOrgName: other.orgName }
  const { data: number } = await file('1', [
    { carNo: first.carNo, ...to },
    { carNo: second.carNo, ...to },
  ])
  // Moves the vehicle in the table itself, without a request, after the transfer was filed. The
  // batch endpoint then reports the failure in `fail_count` and `message`.
  vehicles(platform).change(second.carId, { orgId: other.orgId })
  const message = `${second.carNo}已不在申请单位名下，请驳回`
  expect(await decide(number, 'submit')).toMatchObject({ data: { fail_count: 1, message } })
  vehicles(platform).change(second.carId, { orgId: second.orgId })
  expect(await decide(number, 'submit')).toMatchObject({ code: '200', data: { fail_count: 0 } })
  expect(await confirm(number, '')).toMatchObject({ msg: '请上传批复函！' })
  // The same departure after the approval gives different advice: the approver was told to return
  // the request, but now the applicant has to withdraw it. `checkUndo` turns to '1' to allow that.
  vehicles(platform).change(second.carId, { orgId: other.orgId })
  expect(await confirm(number)).toMatchObject({ msg: `${second.carNo}已不在申请单位名下，请申请人撤回` })
  expect((await find(applicant, number)).checkUndo).toBe('1')
  // The first vehicle was still eligible but hasn't moved, so a transfer takes effect for all its
  // vehicles or for none.
  expect(vehicles(platform).get(first.carId).orgId).toBe(first.orgId)

  vehicles(platform).change(second.carId, { orgId: second.orgId })
  // `checkUndo` follows the present state of the vehicles: it returns to '0' as soon as the second
  // one is back.
  expect((await find(applicant, number)).checkUndo).toBe('0')
  // The target unit is looked up again at confirmation, so its removal after the approval stops
  // the transfer until it is added back.
  organisations(platform).remove(other.orgId)
  expect(await confirm(number)).toMatchObject({ msg: '记录不存在' })
  organisations(platform).add(other)
  expect(await confirm(number)).toMatchObject({ code: '200' })
  // A transferred vehicle belongs to a fleet below the target unit, not to the unit itself, hence
  // the check of `parentId`.
  for (const { carId } of [first, second]) {
    const fleet = organisations(platform).get(vehicles(platform).get(carId).orgId)
    expect(fleet).toMatchObject({ parentId: other.orgId, orgType: orgTypes.fleet })
  }
  const { establishCarId, flowStatus } = await find(applicant, number)
  expect(flowStatus).toBe('审批通过')
  expect(await applicant.post('/api/establishAdjust/delAdjustApply', { establishCarId })).toMatchObject({
    msg: '已通过的申请不能删除',
  })
})

test('a new vehicle quota applies everywhere once it is confirmed, and its request still shows the old quota', async () => {
  const { platform, applicant, file, find, decide, confirm } = await world()
  const { unitId } = applicant.user
  // Returns the unit's quota, a difference that should be 0, and the quota of the first
  // organisation of type unit. With 12 vehicles and a quota of 10, the excess is 2, and 2 vehicles
  // must be marked as beyond the quota: 2 - 2 = 0.
  const quotas = async () => {
    const { carOrgNum, carRealNum } = (await applicant.get(`/api/getDepartVehicleCondition/${unitId}`)).data
    const above = organisations(platform).rows.filter(({ orgType }) => orgType === orgTypes.unit)
    const beyond = vehiclesWithin(platform, unitId).filter((car) => isBeyondEstablishment(platform, car))
    return [carOrgNum, Math.max(0, carRealNum - carOrgNum) - beyond.length, above[0].unitcarnum]
  }
  const [former, , all] = await quotas()
  const { data: number } = await file('2', [], { establishmentCount: former + 2 })
  await decide(number, 'submit')
  // Approval alone must change no figure; the quota takes effect at confirmation. The first unit's
  // quota then rises by the same 2.
  expect(await quotas()).toEqual([former, 0, all])
  await confirm(number)
  expect(await quotas()).toEqual([former + 2, 0, all + 2])
  // The request keeps the quota it started from, although the unit itself now has the new one.
  expect(await find(applicant, number)).toMatchObject({ nowestablishmentCount: former })
})

test("a returned request to change a vehicle's use can be sent again only once, and a second attempt changes nothing", async () => {
  const { first, second, file, find, decide, applicant } = await world()
  const toUseNature = '调研用车'
  const { data: number } = await file('0', [{ carNo: first.carNo, toUseNature }])
  await decide(number, 'back')
  // This row is read once and used for both attempts, so the second one sends outdated data, as a
  // page left open would.
  const row = await find(applicant, number)
  const again = ({ carNo }: typeof first) =>
    applicant.post('/api/establishAdjust/updateOneRecord', { ...row, carTable: [{ carNo, toUseNature }] })
  expect(await again(second)).toMatchObject({ code: '200' })
  expect(await again(first)).toMatchObject({ msg: '该申请当前不能修改' })
  // The list must still name the second vehicle, which proves that the refused attempt wrote
  // nothing.
  expect((await find(applicant, number)).carTable).toMatchObject([{ carNo: second.carNo }])
  // The process id comes from the row read before the resubmission, so the request continues in
  // the same process. One entry follows the resubmission in the history, hence -2.
  const { taskList } = await applicant.get(`/api/workflow/getHistoryList/${row.taskDTO!.processInstanceId}`)
  expect(taskList.at(-2).comment).toBe('重新提交，修改了车辆')
})

test('if a batch approval fails for one change request, the message counts the approved ones and names the failed one', async () => {
  const { as, first, second, file, find } = await world()
  const items = []
  for (const { carNo } of [first, second]) {
    const { data: number } = await file('0', [{ carNo, toUseNature: '调研用车' }])
    items.push({ ID: (await find(as('许峰'), number, 'queryApproval')).establishCarId, RESULT: '0' })
  }
  // Spreading the array into an object gives the body the keys '0', '1' and so on, instead of a
  // list.
  const decide = (...batch: object[]) =>
    as('许峰').post('/pel/api/Authorization/batchApprovalAuthorization', { ...batch })
  // Approves the first request alone, so that it has moved on to confirmation when the batch
  // contains it again. Of the two items in the batch, only the second can then succeed.
  expect(await decide(items[0])).toMatchObject({ result: 0 })
  expect((await decide(...items)).message).toBe(`1条已审批，其余未成功：${items[0].ID}（该申请已到确认环节）`)
})

test("a vehicle can't be transferred while its disposal is requested, and its open applications end at the transfer", async () => {
  const { platform, applicant, as, first, other, file, find, decide, confirm } = await world()
  const { carId, carNo } = first
  const transfer = () => file('1', [{ carNo, toOrgId: other.orgId, toOrgName: other.orgName }])
  const dispose = () =>
    applicant.post('/api/talBuycarApply', {
      baseInfo: {},
      multifiles: [{}],
      purchaseInfo: [{ fromWhere: '1', carId }],
    })
  const disposal = async () =>
    (await applicant.get(`/api/queryBuyOrHandle?size=1&fromWhere=1&carNo=${encodeURIComponent(carNo)}`))
      .data[0]
  const { data: number } = await transfer()
  await decide(number, 'submit')
  // The disposal is requested after the approval, so only the check at confirmation can catch it.
  await dispose()
  expect((await confirm(number)).msg).toContain(`${carNo}已在申请处置`)
  expect((await find(applicant, number)).checkUndo).toBe('1')
  // The blocked transfer still counts as open, so a second one for this vehicle is refused.
  expect((await transfer()).msg).toBe(`${carNo}已有调整申请正在办理`)
  const { did: bizid } = await disposal()
  // Withdrawing the disposal clears the way for the confirmation further down.
  expect(await applicant.post('/api/buyOrHandle/undo', { data: { bizid } })).toMatchObject({ code: '200' })

  await applicant.post('/api/talCarpass/newCarpass', {
    baseInfo: {},
    multifiles: [{}],
    carlist: [{ carid: carId }],
  })
  const passes = `pageNum=1&carNo=${encodeURIComponent(carNo)}`
  const waiting = async () => (await as('冯涛').get(`/api/talCarpass/getApproveDataList?${passes}`)).totalSize
  // Makes sure that the application for a pass is really waiting; otherwise the 0 after the
  // transfer would prove nothing.
  expect(await waiting()).toBe(1)
  expect(await confirm(number)).toMatchObject({ code: '200' })
  expect(await waiting()).toBe(0)
  const [pass] = (await applicant.get(`/api/talCarpass/getApplyDataList?${passes}`)).data
  // The application isn't deleted: the applicant still finds it, as not approved.
  expect(pass.lcstate).toBe('未通过')
  expect(vehicles(platform).get(carId).orgId).not.toBe(first.orgId)
})

test('an application sent to a leader a second time needs a new opinion and keeps the first one', async () => {
  const { as, platform } = await servePlatform()
  const { user } = as('高琳')
  // In the second round the earlier opinion must not count as an answer, so the leader is awaited
  // again.
  for (const opinion of ['材料不全', '已补齐']) {
    // Two approvers may choose the same leader.
    sendToRead(platform, 'A1', [user.userId, user.userId])
    expect(awaitsReading(platform, 'A1', user)).toBe(true)
    enterOpinion(platform, 'A1', user, opinion)
    // One opinion settles the round although the leader was named twice, and the list below has
    // one entry for each round.
    expect(awaitsReading(platform, 'A1', user)).toBe(false)
  }
  expect(readingsOf(platform, 'A1').map(({ opinion }) => opinion)).toEqual(['材料不全', '已补齐'])
})
