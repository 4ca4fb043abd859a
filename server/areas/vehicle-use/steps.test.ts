/*
 * Plays the course of a trip through the API as different users: filing, approval, assigning cars,
 * entering returns, cancelling and rating. Each test serves its own platform, and `as(name)` gives
 * the client of one user. `file` and `decide` carry the approval tests; `fleet` builds on them and
 * adds approved trips, a clock that can be moved, and calls that return the message or code of a
 * reply. The status strings recur throughout: '0' is in approval, '2' returned, '4' waiting for
 * cars, '5' cars assigned, '6' completed, '7' cancelled and '9' rated.
 */
import { describe, expect, test } from 'vitest'
import { settings } from '../../core/dictionaries.ts'
import { servePlatform } from '../../testing.ts'
import { type Vehicle, vehicles } from '../fleet/vehicles.ts'
import { usesIn } from '../reports/uses.ts'
import { stopWaiting } from './steps.ts'
import { guarantees, type SentCar, sentCars, type Trip, tripStatus } from './trips.ts'

type Phone = ReturnType<Awaited<ReturnType<typeof servePlatform>>['as']>

const form = {
  username: '李明',
  contactsname: '王芳',
  contactsmobile: '13800000001',
  preusetime: '2026-03-05 09:00:00',
  prereturntime: '2026-03-05 12:00:00',
  startplace: '省政府大院',
  toplace: '南昌西站',
  usereason: '接待调研',
}

/**
 * Reads the ID whether the reply wraps the trip in `data` or is the trip itself. Fields in `more`
 * replace those of the form.
 */
async function file(phone: Phone, path = '/api/createTalOrviCarApplys', more = {}) {
  const reply = await phone.post(path, { ...form, ...more })
  return (reply.data ?? reply).bizid as string
}

/**
 * Gives the trip's row in this user's approval list, or undefined if no task waits for that user.
 * The tests use undefined as proof that it is not this user's turn.
 */
const pending = async (phone: Phone, bizid: string) =>
  (await phone.get(`/api/useCarApplyList?bizid=${bizid}&vehicleType=1`)).data[0]

/** Decides as an approval screen does: completes the task, then writes the record. */
async function decide(phone: Phone, bizid: string, line: string, isapproval: string, variables = {}) {
  // The task ID is read first, because the trip leaves the list once its task is completed. If the
  // user has no task here, destructuring undefined makes the test fail.
  const { taskId } = await pending(phone, bizid)
  const data = { taskId, lineKey: line, comment: line, expressionMap: variables }
  expect(await phone.post('/api/activiti/core/complete', { data })).toBe(true)
  const record = { bizid, taskId, isapproval, checkActive: true }
  return (await phone.put('/api/talOrviCarApplys', record)).body.isapproval
}

const statusOf = async (phone: Phone, bizid: string) =>
  (await phone.get(`/api/talOrviCarApplys/${bizid}`)).isapproval

describe('approval', () => {
  // `sent` is the status that each approver's screen submits, and `leader` is passed as
  // `isSubmitTo` by the second approver. With '1' a third approval is needed before `sent` takes
  // effect.
  test.each([
    { name: 'two approvers', sent: '1', leader: '0' },
    { name: 'two approvers, no fleet assignment', sent: '4', leader: '0' },
    { name: 'two approvers and the leader', sent: '1', leader: '1' },
  ])('the status of a trip changes only after the last approval: $name', async ({ sent, leader }) => {
    const { as } = await servePlatform()
    const bizid = await file(as('李明'))
    expect(await pending(as('刘洋'), bizid)).toBeUndefined()
    expect(await decide(as('张伟'), bizid, '同意', sent)).toBe('0')
    expect(await pending(as('张伟'), bizid)).toBeUndefined()
    expect(await pending(as('刘洋'), bizid)).toMatchObject({ nodeName: '二级审批', isapproval: '0' })
    const second = await decide(as('刘洋'), bizid, '同意', sent, { isSubmitTo: leader })
    expect(second).toBe(leader === '1' ? '0' : sent)
    if (leader === '1') expect(await decide(as('陈静'), bizid, '同意', sent)).toBe(sent)
  })

  test('a trip for other purposes, such as an inspection, can be returned to the first approver or the applicant', async () => {
    const { as } = await servePlatform()
    const [applicant, first, second] = [as('李明'), as('张伟'), as('刘洋')]
    const bizid = await file(applicant, '/api/startOtherUserApply', { usereason: '17' })
    await decide(first, bizid, '同意', '1')
    expect(await decide(second, bizid, '退回一级审批', '2')).toBe('2')
    const { nodeName, processInstanceId } = await pending(first, bizid)
    expect(nodeName).toBe('一级审批')
    const read = await first.get(`/api/getCarApplyByInstanceId/${processInstanceId}/0,2`)
    expect(read).toMatchObject({ code: '0', data: { bizid, usereason: '年检' } })

    expect(await decide(first, bizid, '退回', '2')).toBe('2')
    const record = {
      ...form,
      bizid,
      isapproval: '0',
      toplace: '九江市政府',
      useReasonRemark: '九江',
      preusetime: '',
    }
    // The same record is sent twice. While the applicant's own task is still open, the server
    // answers 403; after the task is completed with the submit line, the write succeeds and puts
    // the trip back to '0'.
    expect((await first.put('/api/talOrviCarApplys', record)).status).toBe(403)
    const { taskId } = await pending(applicant, bizid)
    await applicant.post('/api/activiti/core/complete', { data: { taskId, lineKey: '提交' } })
    expect((await applicant.put('/api/talOrviCarApplys', record)).body.isapproval).toBe('0')
    expect(await pending(first, bizid)).toMatchObject({
      nodeName: '一级审批',
      toplace: '九江市政府',
      useReasonRemark: '九江',
    })
  })

  test('an approver who still sees the old version of a corrected trip cannot approve it', async () => {
    const { as } = await servePlatform()
    const [applicant, approver] = [as('李明'), as('张伟')]
    const bizid = await file(applicant)
    await decide(approver, bizid, '退回', '2')
    const complete = (phone: Phone, taskId: string, lineKey: string) =>
      phone.post('/api/activiti/core/complete', { data: { taskId, lineKey } })
    // Completing the task before writing the corrected record opens a gap: the approver already
    // has a new task, but the trip still has its old content. An approval in this gap must fail
    // with 409.
    await complete(applicant, (await pending(applicant, bizid)).taskId, '提交')
    const early = await pending(approver, bizid)
    const isChanged = { msg: '申请内容已修改，请返回重新打开' }
    expect(await complete(approver, early.taskId, '同意')).toMatchObject({ code: '409' })

    await applicant.put('/api/talOrviCarApplys', { ...form, bizid, isapproval: '0', toplace: '九江市政府' })
    expect(await complete(approver, early.taskId, '同意')).toMatchObject(isChanged)
    const seen = await pending(approver, bizid)
    expect(seen.toplace).toBe('九江市政府')

    // A second edit comes through another address, which names its fields differently. It must
    // make the view in `seen` outdated too, just as the first edit did with `early`.
    const edit = { BizId: bizid, PreUseTime: form.preusetime, PreReturnTime: form.prereturntime }
    await applicant.post('/CarApply/EditApply.aspx', { ...edit, ToPlace: '赣州市政府' })
    expect(await complete(approver, seen.taskId, '同意')).toMatchObject(isChanged)
    const { taskId, toplace } = await pending(approver, bizid)
    expect([toplace, await complete(approver, taskId, '同意')]).toEqual(['赣州市政府', true])
  })

  test('the task and the history of a trip are visible only to users who may see the trip', async () => {
    const { as } = await servePlatform()
    const bizid = await file(as('李明'))
    const { taskId, processInstanceId } = await pending(as('张伟'), bizid)
    for (const path of [
      `activiti/query/getTaskById/${taskId}`,
      `workflow/getHistoryList/${processInstanceId}`,
    ]) {
      // A successful reply to these queries carries no `code`, so undefined means access. The
      // second approver may read before it is their turn, whereas the other user gets 403.
      expect((await as('刘洋').get(`/api/${path}`)).code).toBeUndefined()
      expect(await as('何婷').get(`/api/${path}`)).toMatchObject({ code: '403' })
    }
  })

  test('if a department has no approver, an approver of its unit gets the task and can open the trip', async () => {
    const { as } = await servePlatform()
    const bizid = await file(as('赵磊'))
    const { processInstanceId } = await pending(as('张伟'), bizid)
    const read = await as('张伟').get(`/api/getCarApplyByInstanceId/${processInstanceId}/0`)
    expect(read.data.bizid).toBe(bizid)
    expect(await as('冯涛').get(`/api/talOrviCarApplys/${bizid}`)).toMatchObject({ bizid })
    expect(await as('何婷').get(`/api/talOrviCarApplys/${bizid}`)).toMatchObject({ code: '403' })
  })

  test('a late record update by an approver does not reopen a cancelled trip', async () => {
    const { as } = await servePlatform()
    const approver = as('刘洋')
    const waiting = async () => (await approver.get('/api/todoTask')).userCarApproval
    const before = await waiting()
    const bizid = await file(as('李明'))
    await decide(as('张伟'), bizid, '同意', '1')
    expect(await waiting()).toBe(before + 1)
    // Splits what `decide` does in one go, so that the cancellation falls between the completed
    // task and the write. The late write with '4' must be answered with '7', and the approver's
    // count must be back at its start.
    const { taskId } = await pending(approver, bizid)
    await approver.post('/api/activiti/core/complete', { data: { taskId, lineKey: '同意' } })
    await as('李明').post(`/api/returnApply?bizid=${bizid}`)
    const late = await approver.put('/api/talOrviCarApplys', {
      bizid,
      taskId,
      isapproval: '4',
      checkActive: true,
    })
    expect([late.body.isapproval, await waiting()]).toEqual(['7', before])
  })

  test('a decision is refused if the task belongs to another approver or was already completed', async () => {
    const { as } = await servePlatform()
    const bizid = await file(as('李明'))
    const { taskId } = await pending(as('张伟'), bizid)
    const complete = (phone: Phone) =>
      phone.post('/api/activiti/core/complete', { data: { taskId, lineKey: '同意' } })
    const write = (phone: Phone) =>
      phone.put('/api/talOrviCarApplys', { bizid, taskId, isapproval: '1', checkActive: true })
    // The order of these calls matters. Before completion, another approver gets no lines and a
    // 403, and even the right approver cannot write (409). Afterwards, a second completion and a
    // write by someone else get 409, while the approver's own write passes and leaves '0', since
    // the second approval is still due.
    expect(await as('刘洋').get(`/api/workflow/getLineList/${taskId}`)).toEqual([])
    expect(await complete(as('刘洋'))).toMatchObject({ code: '403' })
    expect((await write(as('张伟'))).status).toBe(409)
    expect(await complete(as('张伟'))).toBe(true)
    expect(await complete(as('张伟'))).toMatchObject({ code: '409' })
    expect((await write(as('刘洋'))).status).toBe(409)
    expect((await write(as('张伟'))).body.isapproval).toBe('0')

    await decide(as('刘洋'), bizid, '同意', '4')
    // Repeating the first approver's write with '1' after the final approval must not set the
    // status back from '4'.
    expect((await write(as('张伟'))).body.isapproval).toBe('4')
  })
})

describe('assigning cars and entering their return', () => {
  // Day and hours are put into the text as they are, so all need two digits, as in `during(10,
  // '09', '12')` for 10 March from 09:00 to 12:00.
  const during = (day: number, from: string, to: string) => ({
    preusetime: `2026-03-${day} ${from}:00:00`,
    prereturntime: `2026-03-${day} ${to}:00:00`,
  })

  /** A fleet with cars that are free from the 10th on, and helpers that file and approve its trips. */
  async function fleet() {
    const served = await servePlatform()
    const { as, platform, clock } = served
    const { orgId: fleetid } = as('赵磊').user
    const dispatcher = as('孙丽')
    // Tests pick cars by their place in this list. `every` is true for an empty list, so a car
    // that was never sent qualifies too; one with an open record does not, because it could still
    // be on the road.
    const cars = vehicles(platform)
      .by('orgId', fleetid)
      .filter(({ carId, driverId }) => {
        const own = sentCars(platform).by('carid', carId)
        return driverId && own.every(({ returndate }) => returndate)
      })
    // Without a period the state is that at the current clock time; with one, it tells whether the
    // car is busy in that window.
    const state = async ({ carNo }: Vehicle, period = '') => {
      const list = await dispatcher.get(`/api/getCarList?carNo=${encodeURIComponent(carNo)}${period}`)
      return list.data.carList[0].carStatus
    }
    const at = (time: string) => (clock.time = new Date(`2026-03-${time}`))

    // Passes through both approvals and the fleet manager's assignment, so a trip starts at status
    // '4' on 10 March from 09:00 to 12:00 unless `more` says otherwise. Passing undefined keeps
    // the default path of `file`.
    async function approved(more = {}) {
      const bizid = await file(as('李明'), undefined, { ...during(10, '09', '12'), ...more })
      await decide(as('张伟'), bizid, '同意', '1')
      await decide(as('刘洋'), bizid, '同意', '1')
      await as('赵磊').put('/api/talOrviCarApplys', { bizid, isapproval: '4', fleetid })
      return tripOf(bizid)
    }
    const tripOf = (bizid: string) => ({
      bizid,
      status: () => statusOf(dispatcher, bizid),
      records: async (): Promise<SentCar[]> =>
        (await dispatcher.get(`/api/talOrviCarSendsListByBizId?bizid=${bizid}`)).data,
      /** Returns the message of a refusal. `seen` is the trip that the dispatcher saw, or its status. */
      async send(seen: string | object, ...rows: [first: string, car: Vehicle][]) {
        // Joining the rows with semicolons turns each inner array into text with commas, which
        // gives `first,carId,carNo,driverId,司机;…`. The first field is the ID of the record to fill
        // or replace; the tests pass '' or '1' where they name none.
        const items = rows.map(([first, { carId, carNo, driverId }]) => [
          first,
          carId,
          carNo,
          driverId,
          '司机',
        ])
        // A plain status stands for a screen that knows nothing else; a whole trip also carries
        // fields such as `assignCarDate`, by which an outdated screen can be told. The ID and the
        // cars come after the spread and thus override the trip's own.
        const shown = typeof seen === 'string' ? { isapproval: seen } : seen
        return (await dispatcher.post('/api/assignCar', { ...shown, bizid, carmodel: items.join(';') })).msg
      },
      cancel: () => dispatcher.post(`/api/returnApply?bizid=${bizid}&comments=x`),
    })
    const bringBack = async (
      { carSendId }: SentCar,
      returndate = '2026-03-10 11:30:00',
      endusetime = '2026-03-10 11:00:00',
      totalmileage = '12.3',
    ) => {
      // A return at 11:30 would lie in the future on an earlier clock and be refused, so the clock
      // is moved to 11:40. It is never moved back here, and a test that has set a later time keeps
      // it.
      if (platform.time() < '2026-03-10 11:40:00') at('10T11:40:00')
      const entry = { carSendId, endusetime, returndate, totalmileage }
      return (await dispatcher.post('/api/returnCar', entry)).code
    }
    return { ...served, approved, at, bringBack, cars, dispatcher, fleetid, state, tripOf }
  }

  test('a trip with three requested cars is completed only after all three were assigned and have returned', async () => {
    const { approved, as, at, bringBack, cars, state } = await fleet()
    // Each pair is a model and a number: one car of model 1 and two of model 3 give three prepared
    // records.
    const trip = await approved({ carmodel: '1,1;3,2' })
    const prepared = await trip.records()
    const [first, second, third] = prepared.map(({ carSendId }) => carSendId)
    expect(prepared.map(({ carModel }) => carModel)).toEqual(['1', '3', '3'])
    expect(await trip.send('4', [first, cars[0]], [second, cars[1]])).toBe('')
    expect((await trip.records()).map(({ carno }) => carno)).toEqual([cars[0].carNo, cars[1].carNo, ''])

    // The clock stands at 11:40, so these fail for different reasons: 10:30 is before the end of
    // use at 11:00, 18:06 lies in the future, and 30 February does not exist.
    for (const impossible of ['2026-03-10 10:30:00', '2026-03-10 18:06:00', '2026-02-30 12:00:00']) {
      expect(await bringBack(prepared[0], impossible)).toBe('1')
    }
    // 150 km are allowed for each of the three hours begun.
    expect(await bringBack(prepared[0], undefined, undefined, '451')).toBe('1')
    // From 09:00 to 11:30 the third hour has begun, so 450 km is the highest accepted mileage and
    // 451 is refused.
    expect(await bringBack(prepared[0], undefined, undefined, '450')).toBe('0')
    expect([await trip.status(), await state(cars[0]), await state(cars[1])]).toEqual([
      '5',
      '空闲中',
      '出车中',
    ])
    expect(await trip.send('5', [first, cars[2]])).toBe(`车辆${cars[0].carNo}已回场，不能更换`)
    await bringBack(prepared[1])
    // Both assigned cars are back, but the third record has no car yet, so the trip waits for cars
    // again.
    expect(await trip.status()).toBe('4')
    expect(await trip.send('4', [first, cars[0]], [second, cars[1]], [third, cars[2]])).toBe('')
    at('10T15:00:00')
    await bringBack(prepared[2], '2026-03-10 14:30:00', '2026-03-10 14:00:00')
    expect(await trip.status()).toBe('6')

    const score = [first, second, third].map((carSendId) => `${carSendId},4`).join(';')
    expect(await as('李明').post(`/api/carScore?score=${score}`)).toMatchObject({ code: '0' })
    expect(await trip.status()).toBe('9')
  })

  test('a car of another fleet cannot be assigned to a trip', async () => {
    const { approved, cars, fleetid, platform } = await fleet()
    const foreign = vehicles(platform).rows.find(({ orgId }) => orgId !== fleetid)!
    const trip = await approved()
    expect(await trip.send('4', ['1', { ...foreign, driverId: cars[0].driverId }])).toContain(
      '不属于该订单的车队',
    )
  })

  test('cancelling a trip after one car has returned removes only the cars that were not assigned yet', async () => {
    const { approved, as, bringBack, cars, dispatcher } = await fleet()
    const trip = await approved({ carmodel: '1,2' })
    const [first] = await trip.records()
    await trip.send('4', [first.carSendId, cars[0]])
    await bringBack(first)
    expect(await trip.cancel()).toMatchObject({ code: '200' })
    expect([await trip.status(), (await trip.records()).length]).toEqual(['6', 1])

    const { processInstanceId } = await as('李明').get(`/api/talOrviCarApplys/${trip.bizid}`)
    const { taskList } = await as('李明').get(`/api/workflow/getHistoryList/${processInstanceId}`)
    const { name } = dispatcher.user
    expect(taskList.at(-1)).toMatchObject({ name: '取消', assigneeName: name, comment: 'x', active: false })
  })

  test('if a car was assigned after the planned end of a trip, its return must be entered before the trip can be cancelled', async () => {
    const { approved, at, bringBack, cars } = await fleet()
    const trip = await approved({ carmodel: '1,2' })
    const [first, second] = await trip.records()
    await trip.send('4', [first.carSendId, cars[0]])
    // At 15:30 the planned hours are over, yet the second car has an open record, which blocks the
    // cancellation. The array in the last line is evaluated from left to right, so it shows '5'
    // before that return and '6' after it.
    at('10T15:30:00')
    await trip.send('5', [second.carSendId, cars[1]])
    await bringBack(first)
    expect(await trip.cancel()).toMatchObject({ msg: `请先登记车辆${cars[1].carNo}的回场` })
    expect([await trip.status(), await bringBack(second), await trip.status()]).toEqual(['5', '0', '6'])
  })

  test('a trip with one returned car is completed when it is cancelled or its planned end has passed', async () => {
    const { approved, at, bringBack, cars, dispatcher, platform } = await fleet()
    const late = await approved({ carmodel: '1,2' })
    const [first] = await late.records()
    await late.send('4', [first.carSendId, cars[0]])
    const { data } = await dispatcher.get('/api/nomalUseCarApplyList?isapproval=4&size=100')
    expect(data.map(({ bizid }: Trip) => bizid)).toContain(late.bizid)
    // `ended` has both cars assigned and only one back when it is cancelled, so both records stay;
    // `late` has one car and one unfilled record.
    const ended = await approved({ carmodel: '1,2' })
    const [one, two] = await ended.records()
    await ended.send('4', [one.carSendId, cars[1]], [two.carSendId, cars[2]])

    await bringBack(one)
    await ended.cancel()
    expect([await ended.status(), (await ended.records()).length]).toEqual(['6', 2])
    // Past 12:00, the planned end of `late`, the return of its only car completes the trip and
    // drops the unfilled record.
    at('10T12:30:00')
    await bringBack(first)
    expect([await late.status(), (await late.records()).length]).toEqual(['6', 1])

    const early = await approved({ ...during(11, '09', '12'), carmodel: '1,2' })
    const [sent] = await early.records()
    await early.send('4', [sent.carSendId, cars[0]])
    at('11T11:30:00')
    await bringBack(sent, '2026-03-11 11:00:00', '2026-03-11 10:30:00')
    expect(await early.status()).toBe('4')
    // Here the car came back before the planned end, so the trip went on waiting at '4'. Once the
    // clock has passed 12:00, `stopWaiting` completes it without an action by a user.
    at('11T12:30:00')
    stopWaiting(platform)
    expect([await early.status(), (await early.records()).length]).toEqual(['6', 1])
  })

  test('the next trip of a car begins only after the car has returned from the previous one', async () => {
    const { approved, at, bringBack, cars, state } = await fleet()
    const [car] = cars
    const trip = await approved()
    const next = await approved(during(10, '13', '17'))
    at('10T09:20:00')
    await trip.send('4', ['', car])
    const [sent] = await trip.records()

    at('10T12:30:00')
    expect(await state(car, '&startTime=2026-03-10 13:00:00&endTime=2026-03-10 17:00:00&assign=1')).toBe(
      '未回场',
    )
    expect(await next.send('4', ['', car])).toBe('')
    at('10T16:00:00')
    const [following] = await next.records()
    const back = (record: SentCar, hour: string) =>
      bringBack(record, `2026-03-10 ${hour}:30:00`, `2026-03-10 ${hour}:00:00`)
    // The returns of one car have to be entered in the order of its trips. The first return at
    // 14:30 also moves the start of the next trip from 13:00 to 14:30, after which its return at
    // 15:30 is accepted.
    expect(await back(following, '15')).toBe('1')
    expect(await back(sent, '14')).toBe('0')
    expect(await next.records()).toMatchObject([{ startusetime: '2026-03-10 14:30:00' }])
    expect(await back(following, '15')).toBe('0')
  })

  test('a car assigned during its trip is on the road at once, and a car assigned after the planned end is free at once', async () => {
    const { approved, at, bringBack, cars, state } = await fleet()
    const [wrong, right, late] = cars
    // At 15:30 the first two trips are past their planned end and the third runs until 17:00,
    // which covers both cases of the test.
    const [morning, noon, day] = [
      await approved(),
      await approved(during(10, '11', '14')),
      await approved(during(10, '09', '17')),
    ]
    at('10T15:30:00')
    expect(await day.send('4', ['', late])).toBe('')
    expect(await day.records()).toMatchObject([{ startusetime: '2026-03-10 15:30:00' }])

    const [{ carSendId }] = await morning.records()
    expect(await morning.send('4', [carSendId, wrong])).toBe('')
    expect(await morning.send('5', [carSendId, right])).toBe('')
    expect(await morning.records()).toMatchObject([
      { carno: right.carNo, startusetime: '2026-03-10 09:00:00', endusetime: '2026-03-10 12:00:00' },
    ])
    expect([await state(wrong), await state(right), await state(late)]).toEqual([
      '空闲中',
      '空闲中',
      '出车中',
    ])

    const atNoon = '&startTime=2026-03-10 11:00:00&endTime=2026-03-10 14:00:00&assign=1'
    expect([await state(right, atNoon), await state(late, atNoon)]).toEqual(['出车中', '空闲中'])
    expect(await noon.send('4', ['', right])).toContain(right.carNo)
    expect(await noon.send('4', ['', { ...wrong, driverId: right.driverId }])).toContain('司机')
    expect(await noon.send('4', ['', wrong])).toBe('')
    const afternoon = await approved(during(10, '13', '15'))
    expect(await afternoon.send('4', ['', right])).toBe('')
    const [record] = await morning.records()
    // A return at 13:30 would reach into the car's trip that starts at 13:00, so it is refused;
    // 12:30 is before that.
    expect(await bringBack(record, '2026-03-10 13:30:00')).toBe('1')
    expect(await bringBack(record, '2026-03-10 12:30:00')).toBe('0')
    expect(await morning.status()).toBe('6')
    await noon.cancel()
    expect([await noon.status(), await bringBack((await noon.records())[0])]).toEqual(['7', '1'])

    // The car was sent at 15:30, but may have left at nine as planned.
    at('10T16:30:00')
    const [driven] = await day.records()
    // Counted from 15:30, only one hour would have begun and the limit would be 150 km; 210 km
    // passes because the hours count from 09:00.
    expect(await bringBack(driven, '2026-03-10 16:25:00', '2026-03-10 16:00:00', '210')).toBe('0')
  })

  test('a car assigned after the planned end of a trip is free at once, unless it replaces one that is still on the road', async () => {
    const { approved, at, cars, state } = await fleet()
    const [broken, ready, driven, busy, idle] = cars
    const [trip, other] = [await approved({ carmodel: '1,2' }), await approved(during(10, '15', '18'))]
    const [first, second] = (await trip.records()).map(({ carSendId }) => carSendId)
    await trip.send('4', [first, broken])
    at('10T15:20:00')
    await other.send('4', ['', busy])

    at('10T15:30:00')
    // Only the driver changes here, which is allowed, as this driver's other trip began at 15:20,
    // after these planned hours. A replacement car would start now, at 15:30, when `busy` and its
    // driver are out until 18:00, so the next two lines are refused.
    expect(await trip.send('5', [first, { ...broken, driverId: busy.driverId }])).toBe('')
    expect(await trip.send('5', [first, busy])).toContain(busy.carNo)
    expect(await trip.send('5', [first, { ...ready, driverId: busy.driverId }])).toContain('司机')
    expect(await trip.send('5', [first, ready], [second, driven])).toBe('')
    // The driver of `busy` also drove `broken` in these hours.
    expect(await trip.send('5', ['1', busy])).toContain('司机')
    expect(await trip.send('5', ['1', { ...busy, driverId: idle.driverId }])).toBe('')
    // A replaced car has `recalledon`, which is taken as its end in place of the planned one.
    const hours = (await trip.records()).map(({ carno, startusetime, endusetime, recalledon }) => [
      carno,
      startusetime?.slice(11),
      (recalledon ?? endusetime)?.slice(11),
    ])
    expect(new Set(hours)).toEqual(
      new Set([
        [broken.carNo, '09:00:00', '15:30:00'],
        [ready.carNo, '15:30:00', undefined],
        [driven.carNo, '09:00:00', '12:00:00'],
        [busy.carNo, '09:00:00', '12:00:00'],
      ]),
    )
    expect([await state(ready), await state(driven)]).toEqual(['出车中', '空闲中'])
  })

  test('after a return with 0 km, a car that was assigned by mistake can be assigned to its real trip', async () => {
    const { approved, at, bringBack, cars } = await fleet()
    const [wrong, right] = cars
    const [trip, real] = [await approved(), await approved()]
    at('10T15:30:00')
    await trip.send('4', ['1', wrong])
    await trip.send('5', ['1', right])
    const back = (record: SentCar, kilometres: string) =>
      bringBack(record, '2026-03-10 12:30:00', '2026-03-10 12:00:00', kilometres)
    const [first, second] = await trip.records()
    // Booked for 09:00 to 12:00 by mistake, `wrong` cannot take the real trip in the same hours
    // until its return with 0 km is entered below.
    expect([first.carno, await real.send('4', ['', wrong])]).toEqual([
      wrong.carNo,
      expect.stringContaining(wrong.carNo),
    ])
    expect([await back(first, '0'), await trip.status(), await real.send('4', ['', wrong])]).toEqual([
      '0',
      '5',
      '',
    ])
    expect([await back(second, '0'), await trip.status()]).toEqual(['0', '6'])
  })

  test('a leasing company can neither request a trip nor read the history of a trip that it does not serve', async () => {
    const { as } = await servePlatform()
    const bizid = await file(as('李明'))
    const { processInstanceId } = await as('李明').get(`/api/talOrviCarApplys/${bizid}`)
    const history = (user: string) => as(user).get(`/api/workflow/getHistoryList/${processInstanceId}`)
    expect(await history('孙丽')).toMatchObject({ taskList: [{ name: '用车申请' }, { name: '一级审批' }] })
    expect(await history('何婷')).toMatchObject({ code: '403' })
    expect(await as('何婷').post('/api/urgentApply', form)).toMatchObject({ code: '1' })
  })

  test('assigning a car from an outdated screen is refused, and the already assigned cars stay', async () => {
    const { approved, cars } = await fleet()
    const trip = await approved()
    const plates = async () => (await trip.records()).map(({ carno }) => carno)
    const [{ carSendId }] = await trip.records()
    await trip.send('4', [carSendId, cars[0]])
    expect(await trip.records()).toMatchObject([{ carSendId, carModel: cars[0].tCarModelId }])

    // Sending the same car for the same record again is accepted even with the old status, so a
    // repeated request changes nothing; a different car with that status is refused.
    expect(await trip.send('4', [carSendId, cars[0]])).toBe('')
    expect(await trip.send('4', ['1', cars[1]])).toContain('已有变化')
    const older = { isapproval: '5', assignCarDate: '2026-01-01 08:00:00' }
    expect(await trip.send(older, [carSendId, cars[1]])).toContain('已有变化')
    expect(await plates()).toEqual([cars[0].carNo])
    expect(await trip.send('5', ['1', cars[1]])).toBe('')
    expect(await plates()).toEqual([cars[0].carNo, cars[1].carNo])
  })

  test('a dispatcher can replace an assigned car, even on the road, but not from an outdated screen', async () => {
    const { approved, at, bringBack, cars, dispatcher, state } = await fleet()
    const [planned, ready, towed] = cars
    const trip = await approved()
    const view = () => dispatcher.get(`/api/talOrviCarApplys/${trip.bizid}`)
    const [{ carSendId }] = await trip.records()
    await trip.send('4', [carSendId, planned])

    const before = await view()
    at('10T08:00:00')
    expect(await trip.send(before, [carSendId, ready])).toBe('')
    expect(await trip.send(before, [carSendId, towed])).toContain('已有变化')
    // Before departure the car is swapped within the record, which keeps its ID.
    expect(await trip.records()).toMatchObject([{ carSendId, carno: ready.carNo }])

    at('10T09:40:00')
    // At 09:40 the first car is on the road, so the replacement splits the record: the old car's
    // part ends at 09:40 and a new one starts at that minute, with the driver moving to the new
    // car.
    expect(await trip.send(await view(), [carSendId, { ...towed, driverId: ready.driverId }])).toBe('')
    const [next, broken] = await trip.records()
    expect(broken).toMatchObject({ carno: ready.carNo, endusetime: '2026-03-10 09:40:00' })
    expect(next).toMatchObject({
      carno: towed.carNo,
      startusetime: '2026-03-10 09:40:00',
      driverId: ready.driverId,
    })
    expect([await trip.status(), await state(ready), await state(towed)]).toEqual(['5', '出车中', '出车中'])
    expect(await trip.send(await view(), [carSendId, planned])).toContain('已由其他车辆接替')

    expect(await bringBack(next)).toBe('0')
    // The trip is completed by the return of the replacement, although the replaced car is still
    // out. That car needs a return of its own, which is accepted once and does not change the
    // status.
    expect([await trip.status(), await state(ready), await state(towed)]).toEqual(['6', '出车中', '空闲中'])
    expect(await (await approved(during(10, '13', '15'))).send('4', ['', towed])).toBe('')
    expect([await bringBack(broken), await bringBack(broken)]).toEqual(['0', '1'])
    expect([await trip.status(), await state(ready)]).toEqual(['6', '空闲中'])
  })

  test('a car or driver cannot be assigned to two trips at the same time', async () => {
    const { approved, at, cars, state } = await fleet()
    const [car, other] = cars
    const trip = await approved()
    // Both rows are in one request, so the cars must also be checked against each other, not only
    // against stored records.
    expect(await trip.send('4', ['', car], ['', car])).toContain(car.carNo)
    await trip.send('4', ['', car])
    expect(await trip.records()).toMatchObject([{ startusetime: '2026-03-10 09:00:00' }])
    expect(await state(car)).toBe('空闲中')
    expect(await state(car, '&startTime=2026-03-10 11:00:00&endTime=2026-03-10 14:00:00')).toBe('出车中')

    const overlapping = await approved(during(10, '11', '14'))
    expect(await overlapping.send('4', ['', car])).toContain(car.carNo)
    expect(await overlapping.send('4', ['', { ...other, driverId: car.driverId }])).toContain('司机')
    // Hours that only touch do not overlap: one trip ends at 12:00 and the next begins then.
    expect(await (await approved(during(10, '12', '14'))).send('4', ['', car])).toBe('')

    at('10T09:00:00')
    expect(await state(car)).toBe('出车中')
  })

  test.each([
    { kilometres: '12.3', counted: 1 },
    { kilometres: '0', counted: 0 },
  ])(
    'if a trip is cancelled while its car is on the road, the car is busy until its return with $kilometres km is entered',
    async ({ kilometres, counted }) => {
      const { approved, at, bringBack, cars, dispatcher, platform, state } = await fleet()
      const [car, idle] = cars
      const trip = await approved()
      await trip.send('4', ['', car])
      const early = await approved(during(10, '13', '15'))
      await early.send('4', ['', idle])
      const awaited = async () => {
        const { data } = await dispatcher.get('/api/nomalUseCarSendList?isReturn=0&pageSize=100')
        return data.filter(({ bizid }: SentCar) => [trip.bizid, early.bizid].includes(bizid))
      }
      at('10T09:40:00')
      // At 09:40 the first trip has begun and the one at 13:00 has not. Cancelling therefore frees
      // the second car at once, while the record of the first stays in the list of awaited
      // returns.
      for (const { cancel } of [trip, early]) await cancel()
      const [record] = await awaited()
      expect(await awaited()).toMatchObject([{ carno: car.carNo, returnName: '未回场' }])
      expect([await trip.status(), await state(car), await state(idle)]).toEqual(['7', '出车中', '空闲中'])

      expect(await bringBack(record, undefined, undefined, kilometres)).toBe('0')
      expect([await trip.status(), await state(car), await awaited()]).toEqual(['7', '空闲中', []])
      // A return with 0 km means that the car did not drive, so the uses leave the trip out; with
      // 12.3 km it counts, although the trip was cancelled.
      const used = usesIn(platform, { from: '2026-03-10', to: '2026-03-10' })
      expect(used.filter(({ order }) => order?.trip.bizid === trip.bizid)).toHaveLength(counted)
    },
  )

  test.each(['in approval', 'waiting for cars'])(
    'if a trip is changed to a self-arranged car while %s, entering the return of the car completes the trip',
    async (when) => {
      const { approved, as, bringBack, dispatcher, tripOf } = await fleet()
      const isApproved = when !== 'in approval'
      const trip = isApproved
        ? await approved()
        : tripOf(await file(as('李明'), undefined, during(10, '09', '12')))
      // The user who makes the change depends on the stage: the first approver during approval,
      // else the dispatcher. In approval, both approvals must still follow before the test expects
      // status '5'.
      await as(isApproved ? '孙丽' : '张伟').post('/api/systemCar2other', {
        bizid: trip.bizid,
        carUseModel: 7,
      })
      if (!isApproved) for (const name of ['张伟', '刘洋']) await decide(as(name), trip.bizid, '同意', '1')
      expect(await trip.status()).toBe('5')
      const { data } = await dispatcher.get(`/api/nomalUseCarSendList?isReturn=0&carSendId=${trip.bizid}`)
      expect(data).toMatchObject([{ carno: '自备车保障', returnName: '未出车' }])
      const listed = await dispatcher.get(`/api/nomalUseCarApplyList?carUseModel=7&bizid=${trip.bizid}`)
      expect(listed.data).toMatchObject([{ carNoList: [] }])
      await bringBack(data[0])
      expect(await trip.status()).toBe('6')
    },
  )

  test('assigning a fleet or a car to a cancelled trip is refused with the reason', async () => {
    const { approved, as, cars, fleetid } = await fleet()
    const trip = await approved()
    await trip.cancel()
    const { body } = await as('赵磊').put('/api/talOrviCarApplys', {
      bizid: trip.bizid,
      isapproval: '4',
      fleetid,
    })
    expect([body.msg, await trip.send('4', ['', cars[0]])]).toEqual([
      '该订单已取消，不能分派车队',
      '该订单已取消，不能派车',
    ])
  })
})

test('applicants and passengers see their finished trips, with the unrated ones at the top', async () => {
  const { as } = await servePlatform()
  for (const name of ['李明', '张伟']) {
    const { get, user } = as(name)
    const { visitScore } = await get('/api/todoTask')
    const { data } = await get(
      `/api/nomalUseCarApplyList?isapproval=${tripStatus.back},${tripStatus.rated}&size=500`,
    )
    // Collects the positions of the unrated trips. They must be exactly 0 to `visitScore` - 1, as
    // in [0, 1] for a count of 2, which checks the order and the count at once.
    const places = data.flatMap(({ isapproval }: Trip, place: number) =>
      isapproval === tripStatus.back ? [place] : [],
    )
    expect(places).toEqual(Array.from({ length: visitScore }, (_, place) => place))
    expect(data.filter((trip: Trip) => ![trip.userid, trip.passengerId].includes(user.userId))).toEqual([])
    expect(visitScore > 0).toBe(name === '李明')
  }
})

test('a dispatcher who searches for finished trips also finds those of other users, even if other providers are disabled', async () => {
  const { as, platform } = await servePlatform()
  const { get, user } = as('孙丽')
  const others = async (query: string) =>
    (
      await get(`/api/nomalUseCarApplyList?isapproval=${tripStatus.back}&page=0&size=100${query}`)
    ).data.filter(({ userid }: Trip) => userid !== user.userId)
  const found = await others('&isOtherApplyDisplay=1')
  // If nothing were found, the last comparison could pass with two empty lists.
  expect(found.length).toBeGreaterThan(0)
  // With this setting at '0', the search without the extra parameter must still return the other
  // users' trips in the same order, except for the kinds listed in `guarantees`.
  settings(platform).change('是否需要自备用车等其他用车', { sValue: '0' })
  expect(await others('')).toEqual(found.filter(({ carUseModel }: Trip) => !guarantees[carUseModel]))
})
