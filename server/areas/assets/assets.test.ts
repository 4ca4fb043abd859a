/*
 * Tests purchases and disposals of vehicles through the platform's endpoints, from the application
 * to the registration of the new vehicle. The tests send requests as named sample users, and read
 * or change tables directly where a request can't prepare or show the state. They also cover the
 * effects on other areas: task counts, repairs, passes, dispatching, and what a leader may read.
 * Most first check the state before the step under test, so that a later change can only come from
 * that step.
 */
import { expect, test } from 'vitest'
import { stage } from '../../../src/features/applications/stages.ts'
import { samplePaper } from '../../core/files.ts'
import type { AssetLine } from '../../../src/features/assets/lines/records.ts'
import type { PlateRow } from '../../../src/features/assets/plates/records.ts'
import { users } from '../../core/users.ts'
import { servePlatform } from '../../testing.ts'
import { vehicles } from '../fleet/vehicles.ts'
import { sentCars, sentCarsOf, tripKind, trips, tripStatus } from '../vehicle-use/trips.ts'

/**
 * Serves a platform and adds two shortcuts: `lines` searches purchases or disposals as a user, and
 * `patch` sends one of the steps that follow the approval.
 */
async function world() {
  const { as, platform } = await servePlatform()
  const lines = async (user: string, query: string): Promise<AssetLine[]> =>
    (await as(user).get(`/api/queryBuyOrHandle?size=99&${query}`)).data
  // Sends all papers with every step, so that a refusal comes from the user or the order and not
  // from a missing paper. Returns only the code, "0" for success; tests that check the message
  // send the request themselves.
  const patch = async (user: string, did: unknown, endsttaus?: number) => {
    const papers = { disposalPlan: samplePaper, ladBill: samplePaper, replyLetter: samplePaper }
    return (await as(user).post('/api/talOrviBuyCarDetail/addUrl', { did, endsttaus, ...papers })).code
  }
  return { as, platform, lines, patch }
}

test("the home counts as many purchase and disposal tasks as the user's lists contain", async () => {
  const { as } = await world()
  for (const user of ['冯涛', '高琳', '许峰', '赵磊'].map(as)) {
    // Kind 0 stands for purchases, 1 for disposals.
    const waiting = async (kind: number) =>
      (await user.get(`/api/buyOrHandleTodo?fromWhere=${kind}`)).recordsTotal
    const { purchaseApproval, dealApproval } = await user.get('/api/todoTask')
    expect([purchaseApproval, dealApproval]).toEqual([await waiting(0), await waiting(1)])
    // The product is positive only if both counts are, so the comparison above can't pass with
    // empty lists.
    expect(purchaseApproval * dealApproval).toBeGreaterThan(0)
  }
})

test('if a batch approval fails for one purchase, the message counts the approved ones and names the failed one', async () => {
  const { as } = await world()
  const waiting: AssetLine[] = (await as('冯涛').get('/api/buyOrHandleTodo?fromWhere=0')).data
  const items = waiting
    .filter(({ flowstatus }) => flowstatus === stage.handling)
    .map(({ did: Did, flowstatus: CurStatus }) => ({ Did, CurStatus, Oparams: '1', Comments: '同意' }))
  const decide = (...batch: object[]) =>
    as('冯涛').post('/ApplyRepair/BatchApproval.aspx', { approvalInfo: JSON.stringify(batch) })
  expect(await decide(items[0])).toMatchObject({ resultCode: 100 })
  const { oldcarno, carmodel } = waiting.find(({ did }) => did === items[0].Did)!
  // The first item was approved just before, so it fails now, while the second one succeeds. With
  // the failed item in front, this also shows that the batch continues after a failure. The
  // message names the old vehicle, or the model if the purchase replaces none.
  expect((await decide(items[0], items[1])).errorMsg).toBe(
    `1条已审批，其余未成功：${oldcarno ?? carmodel}（该申请已处理）`,
  )
})

test("a leader can find a purchase or plate application sent to them, even without access to the unit's records", async () => {
  const { as, platform } = await world()
  const [approver, leader] = [as('许峰'), as('高琳')]
  // Takes away the leader's access to units, so that only the sending can make a record visible.
  users(platform).change(leader.user.userId, { dataOrgIds: [] })
  // Returns the ids of purchases first, then those of plate applications; the last comparison
  // relies on this order.
  const lookUp = async () => [
    ...(await leader.get('/api/queryBuyOrHandle?fromWhere=0')).data.map(({ did }: AssetLine) => did),
    ...(await leader.post('/api/plateManager/query', { pageNum: 1 })).data.map(
      ({ applyDetailId }: PlateRow) => applyDetailId,
    ),
  ]
  expect(await lookUp()).toEqual([])

  const [{ did: Did, flowstatus: CurStatus, bizid }] = (
    await approver.get('/api/buyOrHandleTodo?fromWhere=0')
  ).data as AssetLine[]
  await approver.post('/ApplyRepair/BatchApproval.aspx', {
    approvalInfo: JSON.stringify([{ Did, CurStatus, Oparams: '1', Comments: '同意' }]),
    type: '1',
    userList: JSON.stringify([leader.user.userId]),
  })
  const [{ applyDetailId: ApplyDetailId }] = (
    await approver.post('/api/plateManager/queryApproval', { pageNum: 1 })
  ).data as PlateRow[]
  const decision = { ApplyDetailId, FlowStatus: 2, IsAgreed: true, OtherLeaderIdList: [leader.user.userId] }
  await approver.post('/CarNo/CarNoBatchApproval.aspx', { dataJson: JSON.stringify([decision]) })
  expect(await lookUp()).toEqual([Did, ApplyDetailId])
  // The leader can open the whole application, not only find it in the list.
  expect(await leader.get(`/api/talBuycarApplys/${bizid}`)).toHaveProperty('linkman')
})

test('after a purchase is approved, the next steps are accepted only in order and from the right users', async () => {
  const { platform, lines, patch } = await world()
  const [{ did, carId }] = await lines('赵磊', 'fromWhere=0&endStatus=2&orderStatus=0')
  const size = vehicles(platform).size
  // User, step, expected outcome, and the change in the number of vehicles since the start, not
  // since the row before. Step 4 may be repeated until step 5 removes the old vehicle (-1). Step 6
  // adds the new one (0), and its repetition adds no second one.
  const steps = [
    ['冯涛', 6, 'refused', 0],
    ['冯涛', 5, 'refused', 0],
    ['吴敏', 4, 'refused', 0],
    ['赵磊', 4, 'taken', 0],
    ['赵磊', 4, 'taken', 0],
    ['李明', 5, 'refused', 0],
    ['吴敏', 5, 'taken', -1],
    ['赵磊', 4, 'refused', -1],
    ['赵磊', 6, 'refused', -1],
    ['冯涛', 6, 'taken', 0],
    ['冯涛', 6, 'taken', 0],
  ] as const
  // The rows build on each other: all act on the same purchase, so their order matters.
  for (const [user, step, outcome, change] of steps) {
    const met = (await patch(user, did, step)) === '0' ? 'taken' : 'refused'
    // User and step are in the comparison only to show which row failed.
    expect([user, step, met, vehicles(platform).size - size]).toEqual([user, step, outcome, change])
  }
  // The count is back at its start, but through another vehicle: the old one is gone.
  expect(vehicles(platform).find(carId)).toBeUndefined()
})

test('when a vehicle is replaced, its open applications end and the new vehicle takes over its type of use', async () => {
  const { as, platform, lines, patch } = await world()
  const [{ did, carId }] = await lines('赵磊', 'fromWhere=0&endStatus=2&orderStatus=0')
  // The new plate number lets the searches for 99999 below find this vehicle, and `carUseid` is
  // compared with the new vehicle at the end.
  const { carUseid } = vehicles(platform).change(carId, { carNo: '赣A99999', carUseid: '12' })
  const filing = { baseInfo: {}, multifiles: [{}] }
  const wanted = { carId, carBrand: '红旗H5', powerType: '1', buyCarType: '轿车' }
  // While the replacement runs, the same vehicle can be neither disposed of nor replaced a second
  // time.
  for (const sent of [{ fromWhere: '1' }, { fromWhere: '0', orderstatus: '0' }]) {
    const purchaseInfo = [{ ...wanted, ...sent }]
    expect((await as('赵磊').post('/api/talBuycarApply', { ...filing, purchaseInfo })).msg).toMatch(
      '已在申请更新',
    )
  }
  const repair = {
    carid: carId,
    curmileage: '9',
    repairbegin: '2026-03-05',
    repairend: '2026-03-06',
    wrongdesc: '漏油',
    drivername: '李明',
    repaircompanyname: '捷安',
  }
  await as('赵磊').post('/api/createTalMaintenanceApplys', repair)
  await as('赵磊').post('/api/talCarpass/newCarpass', { ...filing, carlist: [{ carid: carId }] })
  // Counts the open pass and repair applications, each as seen by a user who decides on them.
  const waiting = async () => [
    (await as('冯涛').get('/api/talCarpass/getApproveDataList?pageNum=1&carNo=99999')).totalSize,
    (await as('刘洋').get('/api/approvalMaintenanceApplyList?carno=99999')).recordsTotal,
  ]
  expect(await waiting()).toEqual([1, 1])

  await patch('赵磊', did, 4)
  await patch('吴敏', did, 5)
  // Step 5 takes the vehicle out of its unit, which ends both applications without a decision by
  // their approvers.
  expect(await waiting()).toEqual([0, 0])
  const [pass] = (await as('赵磊').get('/api/talCarpass/getApplyDataList?pageNum=1&carNo=99999')).data
  // The applicant still finds the pass application, now as rejected.
  expect(pass.lcstate).toBe('未通过')
  await patch('冯涛', did, 6)
  // The new vehicle was added last, so it is the last row.
  expect(vehicles(platform).rows.at(-1)).toMatchObject({ carUseid })
})

test("a disposal can't be confirmed while the vehicle has a trip, and the vehicle gets no new trips", async () => {
  const { as, platform, lines, patch } = await world()
  const [{ did, carId }] = await lines('赵磊', 'fromWhere=0&endStatus=2&orderStatus=0')
  const { carNo, driverId } = vehicles(platform).get(carId)
  const [trip] = trips(platform).by('isapproval', tripStatus.dispatched)
  const [preusetime, prereturntime] = ['2026-03-05 09:00:00', '2026-03-05 12:00:00']
  // Turns an existing dispatched trip into one of this vehicle. The times are fixed because the
  // expected message contains them.
  trips(platform).change(trip.bizid, { carUseModel: tripKind.normal, preusetime, prereturntime })
  const [sent] = sentCarsOf(platform, trip.bizid)
  // Without `returndate`, the vehicle counts as still on its way.
  sentCars(platform).change(sent.carSendId, {
    carid: String(carId),
    carno: carNo,
    startusetime: preusetime,
    returndate: undefined,
  })
  const offered = async (query: string) =>
    (await as('孙丽').get(`/api/getCarList?carNo=${encodeURIComponent(carNo)}${query}`)).data.totalSize
  expect(await offered('&assign=1')).toBe(1)

  await patch('赵磊', did, 4)
  // After step 4, the vehicle is no longer offered for assignment, but the plain search still
  // finds it.
  expect([await offered('&assign=1'), await offered('')]).toEqual([0, 1])
  const confirmation = { did, endsttaus: 5 }
  expect((await as('吴敏').post('/api/talOrviBuyCarDetail/addUrl', confirmation)).msg).toBe(
    `${carNo}还有出车任务（订单${trip.bizid}，2026-03-05 09:00至2026-03-05 12:00），请回场后再确认`,
  )
  // A trip of the dispatcher's own fleet, so that the refusal below is about the vehicle and not
  // about the fleet.
  const waiting = trips(platform)
    .by('isapproval', tripStatus.awaitsCars)
    .find(({ fleetid }) => fleetid === as('孙丽').user.orgId)!
  // `join` puts commas between the parts: kind, vehicle id, plate number, driver id, driver's
  // name.
  const carmodel = ['1', carId, carNo, driverId, '司机'].join()
  // Sends the vehicle although the list no longer offers it: the endpoint must check this by
  // itself.
  expect((await as('孙丽').post('/api/assignCar', { bizid: waiting.bizid, carmodel })).msg).toContain(
    '不能派车',
  )
})

test("a returned purchase application can't be sent again after a request to dispose of the old vehicle", async () => {
  const { as, lines } = await world()
  const applicant = as('赵磊')
  // Needs a purchase that replaces a vehicle, because the conflict arises through `carId`.
  const returned = (await lines('赵磊', 'fromWhere=0&flowStatus=6')).find(({ carId }) => carId)!
  const filing = { baseInfo: {}, multifiles: [{}] }
  const purchaseInfo = [{ fromWhere: '1', carId: returned.carId }]
  // The returned purchase doesn't block the disposal. From here on, the disposal blocks the
  // purchase.
  expect(await applicant.post('/api/talBuycarApply', { ...filing, purchaseInfo })).toMatchObject({
    code: '200',
  })
  const again = { ...filing, purchaseInfo: [{ ...returned, fromWhere: '0' }] }
  expect((await applicant.post('/api/updateTalBuycarApply', again)).msg).toContain('已在申请处置')
})

test('a user who may not view or change a purchase or disposal application gets a message with the reason', async () => {
  const { as, platform, lines, patch } = await world()
  const all = await lines('冯涛', 'fromWhere=1')
  // Finds an application of another unit than 赵磊's, in the list of a user who sees several units.
  const foreign = (found: (line: AssetLine) => boolean) =>
    all.find((line) => line.orgName !== '省财政厅' && found(line))!
  const { did, bizid, taskId, carId } = foreign(({ flowstatus }) => flowstatus === '0')
  const data = { bizid: did, taskId, lineKey: '通过' }
  const foreignCar = { baseInfo: {}, multifiles: [{}], purchaseInfo: [{ fromWhere: '1', carId }] }
  const returned = foreign(({ flowstatus }) => flowstatus === '6')
  const [pass] = (await as('冯涛').get('/api/talCarpass/getApproveDataList?pageNum=1&state=3')).data
  // The requests are in the same order as the expected messages below.
  const reasons = [
    await as('冯涛').post('/api/updateTalBuycarApply', { purchaseInfo: [{ ...returned, fromWhere: '1' }] }),
    await as('冯涛').post('/api/talCarpass/confirm', { txid: pass.id, txcard: ' ' }),
    await as('高琳').post('/api/buyOrHandle/complete', { data }),
    await as('冯涛').post('/api/buyOrHandle/undo', { data }),
    await as('冯涛').post('/api/buyOrHandle/del', data),
    await as('赵磊').post('/api/talBuycarApply', foreignCar),
    await as('赵磊').get(`/api/talBuycarApplys/${bizid}`),
    await as('赵磊').get(`/api/talOrviBuycarDetails/${did}`),
  ].map(({ msg }) => msg)
  expect(reasons).toEqual([
    '只有申请人可以修改',
    '请输入通行证号',
    '该任务不由当前用户处理',
    '该申请当前不能撤回',
    '只有省级管理员可以操作',
    `${vehicles(platform).get(carId).carNo}不是本单位的车辆`,
    '没有查看该申请的权限',
    '没有查看该申请的权限',
  ])
  // The refusals above are compared by message, these two by code: this user may not send papers
  // for either application, with or without a step.
  expect(await patch('高琳', foreign(({ flowstatus }) => flowstatus === '3').did)).toBe('1')
  expect(await patch('高琳', foreign(({ endsttaus }) => endsttaus === '4').did, 5)).toBe('1')
  // The sets reduce the list to its units: 赵磊 sees disposals, and only those of his own unit.
  expect(new Set((await lines('赵磊', 'fromWhere=1')).map(({ orgName }) => orgName))).toEqual(
    new Set(['省财政厅']),
  )
})
