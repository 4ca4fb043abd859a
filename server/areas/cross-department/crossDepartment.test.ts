/*
 * Tests the lending of cars between units through the server's own endpoints, from the request to
 * the rating. `world` starts a platform, files one request for three cars at two lending units,
 * and returns helpers that act as a given user. The tests then send cars, set the clock, enter
 * returns and check the state that each side sees in its lists. The same number means different
 * things in the lists for dispatch, return and rating. A return with a distance of 0 says that the
 * car never left, which opens its place for a replacement.
 */
import { expect, test } from 'vitest'
import type { CrossRequest, Demand, DispatchedCar } from '../../../src/features/cross-department/records.ts'
import { servePlatform } from '../../testing.ts'
import { findCosts } from '../costs/costs.ts'
import { drivers, vehicles } from '../fleet/vehicles.ts'
import { usesIn } from '../reports/uses.ts'
import { outingOfCar } from '../vehicle-use/outings.ts'
import { sentCars, tripKind, trips } from '../vehicle-use/trips.ts'

/** Files a request by 郑军 for two cars of 孙丽's unit and one of 钱勇's. */
async function world() {
  const { as, platform, clock } = await servePlatform()
  // The answer of an operation is returned whole, so that tests can check its `result` and
  // `message`.
  const at = (user: string, operation: string, body: object) =>
    as(user).post(`/pel/api/transDepartment/${operation}`, body)
  const read = async (user: string, flag: object = {}): Promise<CrossRequest> =>
    (await at(user, 'queryListForDispatchById', { id, ...flag })).object
  /** Returns the request's state in the list of a view, or undefined if the list lacks the request. */
  const state = async (user: string, view: string) =>
    (await at(user, `queryListFor${view}`, { id, pi: 1, ps: 10 })).object.list[0]?.state

  const { listData } = await as('郑军').post('/pel/api/queryCity', {})
  const share = (name: string, carNum: number) => {
    // The client's fields are crossed: `groupName` carries the area code and `groupId` the unit's
    // name.
    const { AREACODE } = listData.find(({ AREANAME }: { AREANAME: string }) => AREANAME === name)
    return { groupName: AREACODE, carNum, groupId: name }
  }
  // The total per vehicle type has to equal the sum of its shares, here 3 = 2 + 1.
  const filing = {
    applyManPhone: '13800000001',
    applyReason: '会议',
    fromPlace: '省行政中心',
    onsiteMan: '王芳',
    onsitePhone: '13800000002',
    startDate: '2026-03-04 09:00',
    toPlace: '滨江宾馆',
    carTypeList: [
      { carType: '商务车', carNum: '3', groupList: [share('省财政厅', 2), share('省教育厅', 1)] },
    ],
  }
  expect(await at('郑军', 'addApplyInfo', filing)).toMatchObject({ result: 0 })
  // The list starts with the newest request, so its first entry is the one just filed.
  const { id } = (await at('郑军', 'queryListForDispatch', { pi: 1, ps: 1 })).object.list[0]

  // Offers cars of the user's unit that have a driver and no outing on the day of the request. It
  // reads `day`, which is declared below, so it can only be called after that line has run.
  const crews = (user: string) =>
    vehicles(platform)
      .by('orgId', as(user).user.orgId)
      .filter(({ carId, driverId }) => driverId && !outingOfCar(platform, carId, day))
      .map(({ carNo, driverId }) => ({
        carNo,
        driver: drivers(platform).get(driverId).name,
        phone: '13800000003',
      }))
  const day = { from: '2026-03-04 00:00:00', to: '2026-03-04 23:59:59' }
  const send = async (user: string, cars: object[]) => {
    // With `disState`, the request lists the demands that the user's unit can send cars for.
    const demands = (await read(user, { disState: true })).typeList
    // A new car gets the demand's number, but a car that brings its own `id` overrides it. This is
    // how a test keeps or replaces a car that was sent before.
    const carTypeList = demands.map((demand: Demand) => ({
      ...demand,
      groupId: demand.groupList[0].id,
      carList: cars.map((car) => ({ id: demand.id, ...car })),
    }))
    return at(user, 'addDispatchCar', { id, carTypeList })
  }
  // Joins the cars of the lending units within the first vehicle type, in the order of the shares.
  // A unit that hasn't sent any contributes nothing.
  const cars = async (user: string, flag: object): Promise<DispatchedCar[]> =>
    (await read(user, flag)).typeList[0].groupList.flatMap(({ carList }) => carList ?? [])
  return { as, at, platform, clock, id, filing, state, crews, send, cars, read }
}

test('when a unit borrows cars from two others, each unit sees the current state from request to rating', async () => {
  const { as, at, platform, clock, id, state, crews, send, cars } = await world()
  const [first, second, third] = crews('孙丽')
  // In the dispatch list 0 means that no car was sent yet. The list of returns doesn't contain the
  // request at this stage.
  expect([await state('郑军', 'Dispatch'), await state('郑军', 'Return')]).toEqual([0, undefined])
  expect((await at('李明', 'queryListForDispatch', { id })).object.total).toBe(0)

  // The first lender owes two cars, so sending one is refused.
  expect(await send('孙丽', [first])).toMatchObject({ result: 1, message: '请填写完整的车辆信息!' })
  expect(await send('孙丽', [first, second])).toMatchObject({ result: 0 })
  // For the borrower 1 means that some cars are still to come, while the lender's own share is
  // complete with 2.
  expect([await state('郑军', 'Dispatch'), await state('孙丽', 'Dispatch')]).toEqual([1, 2])
  expect(await state('钱勇', 'Dispatch')).toBe(0)
  // A colleague with an outdated screen can't replace the cars that were just sent.
  expect(await send('孙丽', [second, third])).toMatchObject({ message: '该申请单已分派，不能派车' })
  expect(await send('钱勇', [first])).toMatchObject({ message: `车辆${first.carNo}不属于本单位` })
  expect(await send('钱勇', crews('钱勇').slice(0, 1))).toMatchObject({ result: 0 })
  expect(await state('郑军', 'Dispatch')).toBe(2)

  // These are the first lender's two cars, as its share comes first.
  const [one, other] = await cars('孙丽', { returnState: true })
  const back = { ...one, reportDate: '2026-03-04 09:10:00', mile: '42', passPrice: '15.5', oilPrice: null }
  // A return on the day after or before the trip is refused.
  for (const reportDate of ['2026-03-05 09:00:00', '2026-03-03 09:00:00'])
    expect(await at('孙丽', 'addReturnInfo', { ...back, reportDate })).toMatchObject({ result: 1 })
  // The other lender can't enter a return for a car that isn't its own.
  expect(await at('钱勇', 'addReturnInfo', back)).toMatchObject({ result: 1 })
  clock.time = new Date('2026-03-04T16:00:00')
  // The limit follows from the time since departure: 09:00 to 16:00 are 7 hours, at 150 kilometres
  // an hour 1,050. An odometer reading is far above it.
  expect(await at('孙丽', 'addReturnInfo', { ...back, mile: '52310' })).toMatchObject({
    message: '7小时内最多行驶1050公里，请填写本次行驶的里程，而不是里程表读数',
  })
  expect(await at('孙丽', 'addReturnInfo', back)).toMatchObject({ result: 0 })
  // In the list of returns 2 means that some cars are back, and 1 that all of the unit's cars are.
  expect(await state('孙丽', 'Return')).toBe(2)
  expect(await at('孙丽', 'addReturnInfo', { ...back, id: other.id })).toMatchObject({ result: 0 })
  expect([await state('孙丽', 'Return'), await state('钱勇', 'Return')]).toEqual([1, 0])
  const [{ carId }] = vehicles(platform).by('carNo', first.carNo)
  expect(outingOfCar(platform, carId)).toBeUndefined()
  // The toll of 15.5 yuan entered with the return must appear as 1,550 cents among the lender's
  // costs.
  const paid = findCosts(platform, as('孙丽').user, { carNo: first.carNo, from: '2026-03-04' })
  expect(paid.map(({ cents }) => cents)).toContain(1550)

  // The third car belongs to the second lender and is still out, which is why its rating is
  // refused below.
  const [rated, , out] = await cars('郑军', { evaState: true })
  const rate = (user: string, car: object) => at(user, 'addEvaluationInfo', { id, carList: [car] })
  expect(await rate('孙丽', { ...rated, evaluation: 5 })).toMatchObject({ result: 1 })
  expect(await rate('郑军', { ...out, evaluation: 5 })).toMatchObject({ result: 1 })
  expect(await rate('郑军', { ...rated, evaluation: 4 })).toMatchObject({ result: 0 })
  // One of three cars is rated, so the rating is only partly done.
  expect(await state('郑军', 'Evaluation')).toBe(2)
  expect(await rate('郑军', { ...rated, evaluation: 1 })).toMatchObject({ message: '该车辆已评价' })
})

test('a lent car that never left can be replaced, even after another car was returned and rated', async () => {
  const { at, clock, platform, state, crews, send, cars } = await world()
  const [first, second, third] = crews('孙丽')
  await send('孙丽', [first, second])
  await send('钱勇', crews('钱勇').slice(0, 1))
  const [broken, other] = await cars('孙丽', { returnState: true })
  const enter = (car: DispatchedCar, reportDate: string, mile: string, parkingPrice?: string) =>
    at('孙丽', 'addReturnInfo', { ...car, reportDate: `2026-03-04 ${reportDate}:00`, mile, parkingPrice })
  clock.time = new Date('2026-03-04T12:00:00')
  expect(await enter(other, '09:00', '42', '15')).toMatchObject({ result: 0 })
  // Only the car that was really driven has a distance, and that is the one to be rated.
  const [rated] = (await cars('郑军', { evaState: true })).filter(({ mile }) => mile)
  await at('郑军', 'addEvaluationInfo', { carList: [{ ...rated, evaluation: 4 }] })
  // Entering 0 kilometres reopens the dispatch, so both sides fall back to 1.
  expect(await enter(broken, '09:00', '0')).toMatchObject({ result: 0 })
  expect([await state('郑军', 'Dispatch'), await state('孙丽', 'Dispatch')]).toEqual([1, 1])
  // The report of uses has to include the car that drove and leave out the one that stayed.
  const used = usesIn(platform, { from: '2026-03-04', to: '2026-03-04' }).map(({ order }) => order?.sent)
  expect(used.map((sent) => sent?.carSendId)).toContain(other.id)
  expect(used.map((sent) => sent?.carSendId)).not.toContain(broken.id)
  expect(await at('郑军', 'addEvaluationInfo', { carList: [{ ...broken, evaluation: 4 }] })).toMatchObject({
    message: '该车辆未出车，无需评价',
  })

  const [kept] = await cars('孙丽', { disState: true })
  // The same car can't fill both places.
  expect(await send('孙丽', [third, { ...third, id: kept.id }])).toMatchObject({ result: 1 })
  // This gives another car the number of the one that is already back, which would replace a
  // finished trip.
  expect(await send('孙丽', [third, { ...first, id: kept.id }])).toMatchObject({
    message: `车辆${second.carNo}已回场，不能更换`,
  })
  expect(await send('孙丽', [third, kept])).toMatchObject({ result: 0 })
  expect([await state('郑军', 'Dispatch'), await state('孙丽', 'Return')]).toEqual([2, 2])
  // The replacement's `reportDate` is the time at which it was sent, 12:00, not the planned 09:00.
  // The empty object matches the second lender's car, whatever its fields.
  expect(await cars('郑军', {})).toMatchObject([
    { carNo: second.carNo, mile: 42, parkingPrice: 15, evaluation: 4 },
    { carNo: third.carNo, reportDate: '2026-03-04 12:00:00' },
    {},
  ])
  // The replaced car's entry remains, but a distance would now count one place twice.
  expect(await enter(broken, '09:00', '42')).toMatchObject({
    message: '该车辆已由其他车辆接替，里程只能为0',
  })
})

test('the return of a lent car that never left can be entered before its planned departure', async () => {
  const { at, clock, crews, send, cars } = await world()
  // The car is sent at 10:03:20, and its return is entered for 10:03:00, because the form knows
  // only minutes. The return has to be accepted although it seems to precede the dispatch.
  clock.time = new Date('2026-03-03T10:03:20')
  await send('钱勇', crews('钱勇').slice(0, 1))
  const [broken] = await cars('钱勇', { returnState: true })
  clock.time = new Date('2026-03-03T10:03:50')
  const back = { ...broken, reportDate: '2026-03-03 10:03:00', mile: '0' }
  expect(await at('钱勇', 'addReturnInfo', back)).toMatchObject({ result: 0 })
})

test("a lent car's return is refused if the return from its previous trip is missing or later", async () => {
  const { at, clock, platform, crews, send, cars } = await world()
  await send('钱勇', crews('钱勇').slice(0, 1))
  const [car] = await cars('钱勇', { returnState: true })
  // Takes the trip's number off the sent car, so that the copy can belong to another trip.
  const { bizid, ...lent } = sentCars(platform).get(car.id)
  const other = { bizid: 'before', carUseModel: tripKind.normal, preusetime: '2026-03-04 06:00:00' }
  trips(platform).add({ ...trips(platform).get(bizid), ...other })
  // Gives the car an earlier trip, from 06:00, that has no return yet.
  const before = { ...lent, carSendId: 'before', bizid: other.bizid, startusetime: other.preusetime }
  sentCars(platform).add(before)
  clock.time = new Date('2026-03-04T16:00:00')
  const enter = async (time: string, mile = '42') =>
    (await at('钱勇', 'addReturnInfo', { ...car, reportDate: `2026-03-04 ${time}:00`, mile })).message
  expect(await enter('10:10')).toBe('请先登记该车辆上一订单before的回场')
  // Adding a record with the same key replaces the first one, so the earlier trip is now back at
  // 10:30.
  sentCars(platform).add({ ...before, returndate: '2026-03-04 10:30:00', totalmileage: 30 })
  expect(await enter('10:10')).toContain('在该时段已有任务')
  // A car that never left may overlap with the earlier trip. One that drove may be back at 10:30
  // at the earliest, the very minute of the previous return; there the default of 42 kilometres
  // applies.
  for (const [time, mile] of [['10:10', '0'], ['10:30']]) expect(await enter(time, mile)).toBe('提交成功！')
})

test('after a request to borrow cars is ended, a car that was already sent can still be returned and rated', async () => {
  const { at, clock, id, state, crews, send, cars } = await world()
  await send('钱勇', crews('钱勇').slice(0, 1))
  expect(await at('郑军', 'finishApply', { id })).toMatchObject({ result: 0 })
  // The request counts as ended, 3, for the borrower and for the lender that sent nothing. The
  // lender whose car is out keeps 2.
  expect(await Promise.all(['郑军', '孙丽', '钱勇'].map((user) => state(user, 'Dispatch')))).toEqual([
    3, 3, 2,
  ])
  expect(await send('孙丽', crews('孙丽').slice(0, 2))).toMatchObject({ result: 1 })

  clock.time = new Date('2026-03-04T16:00:00')
  const [car] = await cars('钱勇', { returnState: true })
  const enter = (mile: string) =>
    at('钱勇', 'addReturnInfo', { ...car, reportDate: '2026-03-04 09:00:00', mile })
  // This was the unit's only car, so with 0 kilometres nothing of its share remains and the ended
  // request shows 3, not 1.
  await enter('0')
  expect(await state('钱勇', 'Dispatch')).toBe(3)
  expect(await send('钱勇', crews('钱勇').slice(0, 1))).toMatchObject({ message: '该申请单已终止，不能派车' })
  // The return can be entered again, and the real distance brings the car's trip back.
  await enter('42')
  expect(await state('钱勇', 'Dispatch')).toBe(2)
  await at('郑军', 'addEvaluationInfo', { carList: [{ ...car, evaluation: 4 }] })
  expect([await state('钱勇', 'Return'), await state('郑军', 'Evaluation')]).toEqual([1, 1])
})

test('after a request to borrow cars is ended, the lending unit can still replace a car that never left', async () => {
  const { at, clock, id, state, crews, send, cars } = await world()
  const [first, second, third] = crews('孙丽')
  await send('孙丽', [first, second])
  await at('郑军', 'finishApply', { id })
  expect([await state('郑军', 'Dispatch'), await state('孙丽', 'Dispatch')]).toEqual([3, 2])
  clock.time = new Date('2026-03-04T12:00:00')
  const [broken] = await cars('孙丽', { returnState: true })
  await at('孙丽', 'addReturnInfo', { ...broken, reportDate: '2026-03-04 09:00:00', mile: '0' })
  // Unlike in the test above, a second car is still out. The unit's share therefore stays alive,
  // and its open place can be filled.
  expect([await state('孙丽', 'Dispatch'), await state('孙丽', 'Return')]).toEqual([1, 2])

  const [kept] = await cars('孙丽', { disState: true })
  expect(await send('孙丽', [third, kept])).toMatchObject({ result: 0 })
  // The replaced car no longer counts, so none of the unit's current cars is back.
  expect([await state('孙丽', 'Dispatch'), await state('孙丽', 'Return')]).toEqual([2, 0])
  expect([await state('郑军', 'Dispatch'), await state('钱勇', 'Dispatch')]).toEqual([3, 3])
  expect(await send('钱勇', crews('钱勇').slice(0, 1))).toMatchObject({ message: '该申请单已终止，不能派车' })
})

test('a request to borrow cars that names no vehicle types is accepted, and its applicant can end it', async () => {
  const { at, filing } = await world()
  const newest = async () => (await at('郑军', 'queryListForDispatch', { pi: 1, ps: 1 })).object.list[0]
  expect(await at('郑军', 'addApplyInfo', { ...filing, carTypeList: [] })).toMatchObject({ result: 0 })
  // Without vehicle types there is nothing to send, yet the request starts in the same state as
  // others.
  const { id, state } = await newest()
  expect(state).toBe(0)
  expect(await at('郑军', 'finishApply', { id })).toMatchObject({ result: 0 })
  expect((await newest()).state).toBe(3)
})

test("a request to borrow cars is refused if a detail is invalid or if it is sent to the user's own unit", async () => {
  const { at, filing, id, state, send, crews } = await world()
  const [type] = filing.carTypeList
  // Each entry spoils one part of a valid request: a short phone number, a day that doesn't exist,
  // a blank place, a total that differs from the shares, and a unit named twice.
  const wrong = [
    { onsitePhone: '1380000' },
    { startDate: '2026-02-30 09:00' },
    { toPlace: ' ' },
    { carTypeList: [{ ...type, carNum: '4' }] },
    { carTypeList: [{ ...type, groupList: [type.groupList[0], type.groupList[0]] }] },
  ]
  for (const change of wrong) {
    // The change is added as a message, so that a failure shows which entry of the loop caused it.
    expect(await at('郑军', 'addApplyInfo', { ...filing, ...change }), JSON.stringify(change)).toMatchObject({
      result: 1,
    })
  }
  // The same form is invalid for a lender, as one of its shares would go to the user's own unit.
  expect(await at('孙丽', 'addApplyInfo', filing)).toMatchObject({ result: 1 })
  // Only the applicant can end the request, not a unit that was asked for cars.
  expect(await at('孙丽', 'finishApply', { id })).toMatchObject({ result: 1 })
  expect(await at('郑军', 'finishApply', { id })).toMatchObject({ result: 0 })
  expect(await state('孙丽', 'Dispatch')).toBe(3)
  expect(await send('孙丽', crews('孙丽').slice(0, 2))).toMatchObject({ result: 1 })
})
