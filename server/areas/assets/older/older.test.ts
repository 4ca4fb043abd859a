/*
 * Checks the approval rules of passes and plates by posting the older forms as different users and
 * reading the result back. `send` posts one form, and `walk` plays a list of steps in order,
 * carrying the vehicle's current status into each. The expected tables depend on that order, since
 * each row starts from the state the one before it left.
 */
import { expect, test } from 'vitest'
import type { PassList } from '../../../../src/features/older-assets/passes/records.ts'
import type { OlderPlateRow, PlatePage } from '../../../../src/features/older-assets/plates/records.ts'
import { stage } from '../../../../src/features/applications/stages.ts'
import { samplePaper } from '../../../core/files.ts'
import { servePlatform } from '../../../testing.ts'
import { vehicles } from '../../fleet/vehicles.ts'
import { pelPasses } from '../../pel/passes.ts'
import { passes } from '../passes.ts'
import { plates } from '../plates.ts'

async function world() {
  const { as, platform } = await servePlatform()
  const send = (user: string, page: string, fields: Record<string, unknown> = {}) => {
    const form = new FormData()
    // `String` turns booleans into `'true'` and `'false'`, the form in which the page for
    // approving passes reads `IsAgreed`. Objects have to be serialized by the caller first.
    for (const [name, value] of Object.entries(fields)) form.append(name, String(value))
    return as(user).post(`/${page}`, form)
  }
  /** Sends the request of each step. Returns the outcome of each step and the vehicle's status after it. */
  const walk = async (
    steps: [user: string, page: string, more?: object][],
    stands: (user: string) => Promise<Record<string, unknown>>,
    last: (keyof OlderPlateRow)[],
  ) => {
    const outcomes = []
    for (const [user, page, more] of steps) {
      // Reloading before each step keeps `FlowStatus` current, so no refusal in the expected
      // tables is due to an outdated page.
      const { flowStatus, operationStatus, applyDetailId } = await stands('郑军')
      const seen = {
        ApplyDetailId: applyDetailId,
        FlowStatus: flowStatus,
        OperationStatus: operationStatus,
        ...more,
      }
      // The batch page takes a list of decisions as JSON, so the single step is wrapped in an
      // array; the other pages get plain fields.
      const isBatch = page === 'CarNo/CarNoBatchApproval.aspx'
      const { resultCode } = await send(user, page, isBatch ? { dataJson: JSON.stringify([seen]) } : seen)
      // The applicant's view is needed here because `operationStatus` depends on the viewer: a
      // returned vehicle shows 1 to its applicant and 2 to others.
      const now = await stands('赵磊')
      outcomes.push([user, resultCode === 100 ? 'taken' : 'refused', ...last.map((name) => now[name])])
    }
    return outcomes
  }
  return { as, platform, send, walk }
}

test('a pass application needs three approvals and a confirmation before the vehicle gets a pass number', async () => {
  const { platform, send, walk } = await world()
  const { dataList: own } = await send('赵磊', 'CarPass/GetCarList.aspx')
  // Filing refuses a vehicle that already has a pass number, so the test needs two that have
  // neither a number nor a row in `pelPasses`.
  const [first, second] = own.filter(
    ({ carId }: { carId: string }) =>
      !vehicles(platform).get(carId).passNo && !pelPasses(platform).by('carId', carId).length,
  )
  const head = {
    LeaderName: '周主任',
    ContactName: '赵磊',
    ApplyLetterFile: samplePaper,
    ApplyFormFile: samplePaper,
    CarPassDetailList: [first, second].map(({ carId }) => ({
      CarId: carId,
      CarOwner: '财政厅',
      CarUserAndJob: '李明',
      Displacement: '9.9',
    })),
  }
  await send('赵磊', 'CarPass/AddCarPassApply', { dataJson: JSON.stringify(head) })
  const stands = async (user: string) => {
    const list: PassList = await send(user, 'CarPass/GetCarPassApplyList.aspx', { SearchCarNo: first.carNo })
    return { ...list.dataList[0] }
  }
  const { applyDetailId } = await stands('赵磊')
  const read = await send('赵磊', 'CarPass/GetCarPassApplyById', { ApplyDetailId: applyDetailId })
  // The empty object accepts the second vehicle whatever its fields, but the array must still have
  // exactly two entries.
  expect(read.data).toMatchObject({ leaderName: '周主任', applyDetailList: [{ displacement: '9.9' }, {}] })

  const approve = (user: string, isAgreed = true): [string, string, object] => [
    user,
    'CarPass/CarPassApplyApprove.aspx',
    { IsAgreed: isAgreed, Applyopinion: '意见' },
  ]
  const correction = { CarId: first.carId, CarOwner: '厅办公室', CarUserAndJob: '王芳', Displacement: '2.0' }
  const outcomes = await walk(
    [
      approve('高琳'),
      approve('冯涛', false),
      ['李明', 'CarPass/UpdateCarDetail.aspx', correction],
      ['赵磊', 'CarPass/UpdateCarDetail.aspx', correction],
      approve('冯涛'),
      ['高琳', 'CarPass/CarPassApplyRevoke.aspx'],
      ['冯涛', 'CarPass/CarPassApplyRevoke.aspx'],
      approve('冯涛'),
      approve('高琳'),
      approve('许峰'),
      approve('冯涛'),
      ['许峰', 'CarPass/CarPassApplyComfirm.aspx'],
      ['冯涛', 'CarPass/CarPassApplyComfirm.aspx'],
      ['赵磊', 'CarPass/DeleteCarDetailWithSoftDel.aspx'],
    ],
    stands,
    ['flowStatus', 'operationStatus'],
  )
  // The return by the first approver gives 0 and 1, and the applicant's correction resets this to
  // 0 and 0. Approvals then count up to 3, with one step taken back in between. At 3, neither
  // another approval nor the third approver's confirmation is accepted; the first approver
  // confirms and reaches 4, after which the applicant can't delete.
  expect(outcomes).toEqual([
    ['高琳', 'refused', 0, 0],
    ['冯涛', 'taken', 0, 1],
    ['李明', 'refused', 0, 1],
    ['赵磊', 'taken', 0, 0],
    ['冯涛', 'taken', 1, 0],
    ['高琳', 'refused', 1, 0],
    ['冯涛', 'taken', 0, 0],
    ['冯涛', 'taken', 1, 0],
    ['高琳', 'taken', 2, 0],
    ['许峰', 'taken', 3, 0],
    ['冯涛', 'refused', 3, 0],
    ['许峰', 'refused', 3, 0],
    ['冯涛', 'taken', 4, 0],
    ['赵磊', 'refused', 4, 0],
  ])
  expect(passes(platform).get(applyDetailId).owner).toBe('厅办公室')
  expect(vehicles(platform).get(first.carId).passNo).toMatch(/^省直\d+$/)
})

test('only users who apply for passes can set the licence photo of a vehicle, and it must be an uploaded file', async () => {
  const { as, platform, send } = await world()
  const [{ carId }] = vehicles(platform).by('orgId', as('孙丽').user.orgId)
  const set = async (user: string, DlicensePicPath: string) =>
    (await send(user, 'CarPass/UpdateCarDlicensePic.aspx', { CarId: carId, DlicensePicPath })).resultCode
  // Each call breaks just one rule: the first has a valid file but a user without the right, the
  // second a user with the right but a path that was never uploaded.
  expect([await set('李明', samplePaper), await set('赵磊', 'javascript:alert(1)')]).toEqual([1, 1])
  expect(await set('赵磊', samplePaper)).toBe(100)
})

test("an approver can't decide on a pass application that was corrected after they loaded it", async () => {
  const { as, platform, send } = await world()
  const [applicant, handler] = [as('赵磊'), as('冯涛')]
  const own = vehicles(platform).by('orgId', applicant.user.orgId)
  const free = own.find(({ carId, passNo }) => !passNo && !pelPasses(platform).by('carId', carId).length)!
  const held = own.find(({ passNo }) => passNo)!
  const head = { liaisonman: '赵磊', multifiles: [1, 2, 3].map((page) => ({ annexurl: `/${page}.png` })) }
  const filed = await applicant.post('/api/talCarpass/newCarpass', {
    ...head,
    carlist: [{ carid: held.carId }],
  })
  expect(filed.msg).toBe(`${held.carNo}已有通行证${held.passNo}，请申请“变更”`)

  // No `carlist` is sent, so the vehicle comes only with the correction further down.
  await applicant.post('/api/talCarpass/changeCarpass', head)
  const first = async () =>
    (await handler.get('/api/talCarpass/getApproveDataList?pageNum=1&state=0')).data[0]
  const { id: ApplyDetailId, taskDTO } = await first()
  const { data } = await send('冯涛', 'CarPass/GetCarPassApplyById', { ApplyDetailId })
  // None of these attachments is named as the application form, so all three land in the letter
  // field.
  expect(data).toMatchObject({ applyRemark: '通行证变更', applyLetterFile: '/1.png|/2.png|/3.png' })
  await send('赵磊', 'CarPass/UpdateCarDetail.aspx', { ApplyDetailId, CarId: free.carId, CarOwner: '财政厅' })
  // The application keeps its id, its kind and its place in the handler's list, so `bizid` can't
  // reveal the change; the `taskId` loaded before the correction has to.
  expect(await first()).toMatchObject({ id: ApplyDetailId, carno: free.carNo, applytypename: '变更' })
  const decision = { bizid: ApplyDetailId, taskId: taskDTO.taskId, todo: 'submit' }
  expect((await handler.post('/api/talCarpass/batchSubmit', { data: [decision] })).data).toMatchObject({
    message: '申请内容已修改，请返回重新打开',
  })
})

test('only the current approver or a provincial administrator can decide on a plate application', async () => {
  const { platform, send, walk } = await world()
  // The plate starts in review, so `flowStatus` is 1 and the second approver is the one to decide.
  const waiting = plates(platform).rows.find((plate) => plate.stage === stage.review)!
  const stands = async (user: string) => {
    const page = 'CarNo/GetCarNoApplyDetailList.aspx'
    const list: PlatePage<OlderPlateRow> = await send('冯涛', page, { SearchDetailId: waiting.id })
    return { ...list.dataList[0], user }
  }
  const approve = (user: string): [string, string, object] => [
    user,
    'CarNo/CarNoBatchApproval.aspx',
    { ApplyOpinion: '同意', IsAgreed: true },
  ]
  const registration = {
    NewCarNoColor: '6',
    CarIdentification: '1',
    HandlertTel: '13800000000',
    CarPhoto: '../Content/files/Photo/sample/car1.png',
    DrivingLicenseOriginal: samplePaper,
  }
  const taken = vehicles(platform).rows.find(({ carId }) => carId !== waiting.carId)!.carNo
  const outcomes = await walk(
    [
      approve('许峰'),
      ['高琳', 'CarNo/CarNoBatchApproval.aspx', { IsAgreed: true, OtherLeaderIdList: ['nobody'] }],
      approve('高琳'),
      ['高琳', 'CarNo/CarNoApplyRevoke.aspx'],
      approve('高琳'),
      approve('郑军'),
      approve('郑军'),
      ['郑军', 'CarNo/CarNoApplyRevoke.aspx'],
      approve('郑军'),
      ['冯涛', 'CarNo/CarNoApplyHandle.aspx', { ...registration, NewCarNo: taken }],
      ['冯涛', 'CarNo/CarNoApplyHandle.aspx', { ...registration, NewCarNo: '赣AD77777' }],
      ['冯涛', 'CarNo/CarNoApplyHandle.aspx', { ...registration, NewCarNo: '赣AD88888' }],
      ['郑军', 'CarNo/DeleteCarNoDetail.aspx'],
    ],
    stands,
    ['flowStatus', 'isHandled'],
  )
  // Plates skip 3 here: the last approval leads from 2 straight to 4, and taking it back leads to
  // 2 again. Registration leaves `flowStatus` at 4 and sets `isHandled` to 1, which then rules out
  // a second registration.
  expect(outcomes).toEqual([
    ['许峰', 'refused', 1, 0],
    ['高琳', 'refused', 1, 0],
    ['高琳', 'taken', 2, 0],
    ['高琳', 'taken', 1, 0],
    ['高琳', 'taken', 2, 0],
    ['郑军', 'taken', 4, 0],
    ['郑军', 'refused', 4, 0],
    ['郑军', 'taken', 2, 0],
    ['郑军', 'taken', 4, 0],
    ['冯涛', 'refused', 4, 0],
    ['冯涛', 'taken', 4, 1],
    ['冯涛', 'refused', 4, 1],
    ['郑军', 'refused', 4, 1],
  ])
  // The second registration was refused, so the first number stands.
  expect(vehicles(platform).get(waiting.carId)).toMatchObject({ carNo: '赣AD77777', platecolor: '6' })
})
