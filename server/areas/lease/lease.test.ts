/*
 * Tests leases from the order to the settled bill, mostly by sending requests as different users
 * to a served platform. `serve` offers the seeded trips, while `order` files and approves a fresh
 * lease and returns helpers to send cars, bring them back and end the lease. The tests set the
 * clock by hand, since start times, late returns and automatic cancellation depend on it. In the
 * expected states, '4' waits for a car, '5' has one on the road, '6' is back, '7' is cancelled and
 * '9' is rated.
 */
import { expect, test } from 'vitest'
import { servePlatform } from '../../testing.ts'
import { vehicles } from '../fleet/vehicles.ts'
import { usesIn } from '../reports/uses.ts'
import { outingOfCar } from '../vehicle-use/outings.ts'
import { approve } from '../vehicle-use/seed.ts'
import { isLease, type SentCar, sentCars, sentCarsOf, type Trip, trips } from '../vehicle-use/trips.ts'
import { chargesOf } from './bills.ts'

async function serve() {
  const served = await servePlatform()
  // Takes the applicant's last trip in that state, a lease unless `leased` is false. The seed has
  // to contain one, or the tests fail at its first use.
  const tripAt = (isapproval: string, leased = true) =>
    trips(served.platform).rows.findLast(
      (trip) => trip.isapproval === isapproval && isLease(trip) === leased && trip.username === '李明',
    )!
  return {
    ...served,
    tripAt,
    carAt: (isapproval: string) => sentCarsOf(served.platform, tripAt(isapproval).bizid)[0],
  }
}

// Exactly five hours cost half of 420 yuan, one minute more a full day, and 25 hours two days. For
// a trip entered afterwards, the 300 is the rent itself and the 80 in `oilcharge` is left out.
test.each([
  ['0', '2026-03-04 13:00:00', 210 + 0.3 + 80 + 300],
  ['0', '2026-03-04 13:01:00', 420 + 0.3 + 80 + 300],
  ['0', '2026-03-05 09:00:00', 840 + 0.3 + 80 + 300],
  ['1', '2026-03-05 09:00:00', 300 + 0.3],
])(
  'a leased saloon (trip entered afterwards: %s) from 2026-03-04 08:00 until %s costs %s yuan',
  (ispatchorder, endusetime, total) => {
    // 0.1 and 0.2 don't add up to exactly 0.3 as floating-point numbers, so these fees show that
    // the charges are summed in cents.
    const fees = { etccharge: 0.1, parkingcharge: 0.2, oilcharge: 80, othercharge: 300 }
    const sent = { carModel: '1', startusetime: '2026-03-04 08:00:00', endusetime, ...fees }
    expect(chargesOf(sent as SentCar, { ispatchorder } as Trip).total).toBe(Math.round(total * 100))
  },
)

test('when a leased car returns, the unit that ordered the car gets the bill and can confirm it only once', async () => {
  const { as, carAt, clock, messages } = await serve()
  const { carSendId } = carAt('5')
  const confirm = async (user: string, score = '5') =>
    (await as(user).post('/api/confirmOrder', { carSendId, flag: '0', score })).stars
  // The car is still on the road, so there is no bill and the refusal carries no stars.
  expect(await confirm('李明')).toBeUndefined()

  clock.time = new Date('2026-03-05T18:00:00')
  const times = { endusetime: '2026-03-05 17:00:00', returndate: '2026-03-05 17:30:00' }
  const back = { carSendId, ...times, totalmileage: 12 }
  // The impossible toll must be refused without ending the trip, because the next request returns
  // the same car.
  const slip = await as('何婷').post('/api/returnCar', { ...back, etccharge: '13800100105' })
  expect(JSON.stringify(slip)).toContain('里程或费用不正确')
  await as('何婷').post('/api/returnCar', back)
  // A single message shows that the refused return sent no link.
  expect(messages).toEqual([expect.stringContaining(`/enterid/${carSendId}`)])
  // The order matters. The leasing company, a user who may only view the lease and an agreement
  // without stars are refused first. The applicant's five stars then settle the bill, so that the
  // last answer comes too late.
  const answers = [
    await confirm('何婷'),
    await confirm('高琳'),
    await confirm('李明', ''),
    await confirm('李明'),
    await confirm('王芳'),
  ]
  expect(answers).toEqual([undefined, undefined, undefined, 5, undefined])
})

/** Files and approves a lease for 李明 from 08:00 to 18:00. Returns helpers for the next steps. */
async function order(carmodel: string) {
  // Starts an hour before the planned departure, so a car sent at once isn't late.
  const { as, clock, messages, platform } = await servePlatform('2026-03-05T07:00:00')
  const company = as('何婷')
  const filed = await as('李明').post('/api/createTalOrviCarApplys', {
    carUseModel: 3,
    carmodel,
    assignTeam: company.user.unitId,
    contactsname: '王芳',
    contactsmobile: as('王芳').user.mobile,
    preusetime: '2026-03-05 08:00:00',
    prereturntime: '2026-03-05 18:00:00',
  })
  const { bizid, processInstanceId } = filed.data
  // The approval has two levels, and the lease needs the consent of both.
  for (let level = 0; level < 2; level++) approve(platform, bizid, processInstanceId, '同意')
  // The list is made once, and `send` takes its cars from the front, so no car is sent twice
  // within an order.
  const idle = vehicles(platform)
    .by('orgId', company.user.unitId)
    .filter(({ carId, driverId }) => driverId && !outingOfCar(platform, carId))
  return {
    as,
    messages,
    platform,
    at: (time: string) => (clock.time = new Date(`2026-03-05T${time}`)),
    status: () => trips(platform).get(bizid).isapproval,
    cars: () => sentCarsOf(platform, bizid),
    // Sends the next idle car and returns the response code, '0' on success. With `record`, the
    // first field names a car already sent instead of a vehicle type, which asks for its
    // replacement.
    async send(record?: SentCar) {
      const { tCarModelId, carId, carNo, driverId } = idle.shift()!
      const first = record?.carSendId ?? tCarModelId
      const body = { bizid, carmodel: [first, carId, carNo, driverId, '司机'].join() }
      return (await company.post('/api/assignCar', body)).code
    },
    // The return follows the end of use by 30 seconds: '18:00' gives 18:00:00 and 18:00:30. Given
    // `fees` replace the default as a whole, so a call with only a parking charge sends no
    // mileage.
    async bringBack({ carSendId }: SentCar, end: string, fees: object = { totalmileage: 12 }) {
      const [endusetime, returndate] = [`2026-03-05 ${end}:00`, `2026-03-05 ${end}:30`]
      return (await company.post('/api/returnCar', { carSendId, endusetime, returndate, ...fees })).code
    },
    board: () => as('李明').get(`/api/confirmUseTime?bizId=${bizid}&startTime=now`),
    end: async (path: string) => (await as('李明').post(`/api/${path}?bizid=${bizid}`)).code,
    handOver: async () => (await as('孙丽').post('/api/systemCar2other', { bizid, carUseModel: '6' })).msg,
    /** Returns which lists of tasks contain the order or its cars for a user. */
    async waits(user: string) {
      const { get } = as(user)
      const listed = async (path: string) => {
        // The large page size keeps the order from being missed on a later page.
        const { data } = await get(`${path}&size=999&pageSize=999`)
        return data.some((row: { bizid: string }) => row.bizid === bizid)
      }
      return {
        toBeSent: await listed('/api/nomalUseCarApplyList?isapproval=4'),
        sent: await listed('/api/nomalUseCarApplyList?isapproval=5'),
        toComeBack: await listed('/api/nomalUseCarSendList?isReturn=0'),
        back: await listed('/api/nomalUseCarSendList?isReturn=1'),
      }
    },
  }
}

test('the list of trips that need a fleet contains no leases', async () => {
  const { as } = await order('1,1')
  const { data } = await as('赵磊').get('/api/nomalUseCarApplyList?isapproval=1,3,4&size=999')
  // Without this check, an empty list would satisfy the next one too.
  expect(data.length).toBeGreaterThan(0)
  expect(data.filter(isLease)).toEqual([])
})

test('after a bill is rejected, the leasing company can correct the return, and the old costs count until then', async () => {
  const { as, at, bringBack, cars, messages, platform, send, status, waits } = await order('1,1')
  await send()
  at('19:00:00')
  const [{ carSendId }] = cars()
  await bringBack(cars()[0], '18:00', { parkingcharge: 90 })
  // Returns the number of cars that the company still has to bring back and its total charge for
  // the day. Later steps compare both with their values right after the return.
  const figures = async () => {
    const days = 'startTime=2026-03-05&endTime=2026-03-05'
    const { carBack } = await as('何婷').get('/api/todoTask')
    return [carBack, (await as('何婷').get(`/api/getUseReportInfo?${days}`)).data.totalCharge]
  }
  const bill = async () => (await as('何婷').get(`/api/getConfirmOrderBySendId?carSendId=${carSendId}`)).data
  const confirm = (answer: object) => as('王芳').post('/api/confirmOrder', { carSendId, ...answer })
  const rate = async () => (await as('李明').post(`/api/carScore?score=${carSendId},5`)).msg
  const [waiting, charged] = await figures()

  // A disagreement without stars leaves the bill open and sends it back to the company.
  await confirm({ flag: '1', score: '', confirmMark: '停车费与票据不符' })
  // The car is waiting again only for the company. For the unit it stays among the returned ones.
  expect(await waits('何婷')).toMatchObject({ toComeBack: true, back: false })
  expect(await waits('孙丽')).toMatchObject({ toComeBack: false, back: true })
  expect(await figures()).toEqual([waiting + 1, charged])
  expect(await bill()).toMatchObject({ score: '', confirmRemark: '停车费与票据不符', parkingCharge: 90 })
  // The first return stays on record until it is corrected, so the car is free for other trips
  // meanwhile.
  expect(cars()[0]).toMatchObject({ returndate: '2026-03-05 18:00:30', parkingcharge: 90 })
  expect(outingOfCar(platform, cars()[0].carid)).toBeUndefined()
  expect([await rate(), status()]).toEqual(['账单有异议，待租赁公司更正后再评价', '6'])

  // Clears the link from the first return, so that the next check counts only the two for the
  // corrected bill, to the applicant and to the contact.
  messages.length = 0
  expect(await bringBack(cars()[0], '18:00', { parkingcharge: 9 })).toBe('0')
  expect(messages).toEqual(Array(2).fill(expect.stringContaining(`/enterid/${carSendId}`)))
  // The correction has answered the disagreement, so a second one is refused.
  expect(await bringBack(cars()[0], '18:00')).toBe('1')
  // Parking falls from 90 to 9 yuan, so the total falls by 81 and the rent is unchanged.
  expect(await figures()).toEqual([waiting, charged - 81])
  expect(await bill()).toMatchObject({ confirmRemark: '', parkingCharge: 9 })
  // The elements are evaluated from left to right, so the two states are those before and after
  // the rating.
  expect([status(), await rate(), status()]).toEqual(['6', '', '9'])
  // The applicant's rating hasn't settled the bill itself, so the contact can still confirm it.
  // The reason sent with an agreement is dropped.
  await confirm({ flag: '0', score: '4', confirmMark: '停车费与票据不符' })
  expect(await bill()).toMatchObject({ score: 4, confirmRemark: '' })
  expect(status()).toBe('9')
})

test('rejecting the bill of a rated lease reopens the lease until the corrected bill is confirmed', async () => {
  const { as, at, bringBack, cars, send, status } = await order('1,1')
  await send()
  at('19:00:00')
  const [{ carSendId }] = cars()
  await bringBack(cars()[0], '18:00')
  await as('李明').post(`/api/carScore?score=${carSendId},5`)
  expect(status()).toBe('9')
  const confirm = (answer: object) => as('王芳').post('/api/confirmOrder', { carSendId, ...answer })
  // Two rounds show that a corrected bill can be disputed again, and that the company may then
  // correct it again.
  for (const confirmMark of ['停车费与票据不符', '里程偏多']) {
    await confirm({ flag: '1', score: '', confirmMark })
    expect(status()).toBe('6')
    expect(await bringBack(cars()[0], '18:00')).toBe('0')
  }
  await confirm({ flag: '0', score: '4' })
  expect(status()).toBe('9')
})

test('if a leased car is assigned late, its bill starts then, but its mileage is checked from the planned departure', async () => {
  const { as, at, bringBack, cars, send } = await order('1,1')
  // The clock has to move before the car is sent, because the time of assignment becomes the start
  // of the bill.
  at('17:00:00')
  await send()
  at('18:40:00')
  // 320 km would be too much for the 70 minutes since 17:00, but not for the time since the
  // planned departure at 08:00.
  expect(await bringBack(cars()[0], '18:10', { totalmileage: 320 })).toBe('0')
  const { carSendId } = cars()[0]
  const { data } = await as('王芳').get(`/api/getConfirmOrderBySendId?carSendId=${carSendId}`)
  expect(data).toMatchObject({ outCarTime: '2026-03-05 17:00:00', serviceMile: 320 })
})

test.each(['cancelOrder', 'returnApply'])(
  'the request %s ends a lease only after the car on the road has returned',
  async (path) => {
    // Orders two cars of type 1 but sends only one, so the lease still waits for a car after the
    // first return.
    const { at, bringBack, cars, end, send, status } = await order('1,2')
    await send()
    at('12:00:00')
    expect([await end(path), status()]).toEqual(['1', '5'])
    await bringBack(cars()[0], '11:00')
    // Ending the lease gives '6' instead of '7', because one car was really used and has to be
    // paid for.
    expect([status(), await end(path), status()]).toEqual(['4', '200', '6'])
    expect(cars()).toMatchObject([{ returndate: '2026-03-05 11:00:30' }])
  },
)

test('a leased car that never came costs nothing, and the company can send another one', async () => {
  const { as, at, bringBack, cars, end, platform, send, status } = await order('1,1')
  await send()
  at('09:00:00')
  // While the car counts as being on the road, the lease can't be cancelled.
  expect(await end('cancelOrder')).toBe('1')
  const [{ carSendId }] = cars()
  const total = async (totalmileage: number) => {
    await bringBack(cars()[0], '08:30', { totalmileage })
    return (await as('王芳').get(`/api/getConfirmOrderBySendId?carSendId=${carSendId}`)).data.totalCost
  }
  expect(await total(12)).toBeGreaterThan(0)
  // A return with 12 km can be corrected only after a disagreement, so the contact has to object
  // before it can become 0 km.
  await as('王芳').post('/api/confirmOrder', { carSendId, flag: '1', score: '', confirmMark: '车辆未到' })
  // At 0 km the lease waits for a car again, and sending another one puts it back on the road.
  expect([await total(0), status(), await send(), status()]).toEqual([0, '4', '0', '5'])
  const used = usesIn(platform, { from: '2026-03-05', to: '2026-03-05' }).map(({ order }) => order?.sent)
  // Looks for the very same record objects: the car that never came is no use of a vehicle, while
  // its successor is.
  expect([used.includes(cars()[0]), used.includes(cars()[1])]).toEqual([false, true])

  at('12:00:00')
  await bringBack(cars()[1], '11:00')
  await as('李明').post('/api/confirmOrder', { carSendId: cars()[1].carSendId, flag: '0', score: '4' })
  // The lease counts as rated although the first car has no stars, as a car that never came needs
  // none.
  expect(status()).toBe('9')
})

// At 12:00 the lease waits for another car until the applicant cancels it. At 19:00 its planned
// end at 18:00 has passed, so it is already cancelled and the request is refused.
test.each([
  ['12:00:00', ['4', '200', '7']],
  ['19:00:00', ['7', '1', '7']],
])(
  'a lease whose car never came is cancelled by the applicant or, after its planned end, automatically (at %s)',
  async (time, ended) => {
    const { at, bringBack, cars, end, send, status } = await order('1,1')
    await send()
    at(time)
    await bringBack(cars()[0], '11:00', { totalmileage: 0 })
    expect([status(), await end('cancelOrder'), status()]).toEqual(ended)
  },
)

test.each([
  { totalmileage: 12, disputes: true },
  { totalmileage: 0, disputes: false },
])("a return with $totalmileage km can't be changed to a time during the car's next trip", async (back) => {
  const { as, at, bringBack, cars, platform, send } = await order('1,1')
  await send()
  at('19:00:00')
  await bringBack(cars()[0], '10:00', back)
  const [{ carSendId, bizid, carid }] = cars()
  // Only the bill with 12 km needs a disagreement before its return can be changed. A bill for 0
  // km can't be disputed, and its return stays open to correction.
  if (back.disputes)
    await as('王芳').post('/api/confirmOrder', { carSendId, flag: '1', score: '', confirmMark: '里程偏多' })
  // Adds a second trip of the same car from 12:00 to 14:00 directly to the tables, with a trip
  // record for its key to refer to.
  const next = { carSendId: 'next', bizid: 'next', carid, totalmileage: 30 }
  trips(platform).add({ ...trips(platform).get(bizid), bizid: next.bizid, isapproval: '6' })
  const hours = { startusetime: '2026-03-05 12:00:00', returndate: '2026-03-05 14:00:00' }
  sentCars(platform).add({ ...cars()[0], ...next, ...hours })
  // 12:30 falls into the next trip and is refused; 11:30 lies before it. The refusal must come
  // first, since it leaves the correction open.
  expect([await bringBack(cars()[0], '12:30'), await bringBack(cars()[0], '11:30')]).toEqual(['1', '0'])
})

test("a leased car's return with 0 km can be corrected, but not after the company has sent another car", async () => {
  const { at, bringBack, cars, send, status } = await order('1,1')
  await send()
  at('09:00:00')
  const back = (totalmileage: number) => bringBack(cars()[0], '08:30', { totalmileage })
  // A return with 0 km adds a second entry for the car that is still owed. The correction to 12 km
  // removes it again.
  expect([await back(0), status(), cars().length]).toEqual(['0', '4', 2])
  expect([await back(12), status(), cars().length]).toEqual(['0', '6', 1])
  // With 12 km on record and no disagreement, the return can't be changed any more.
  expect(await back(13)).toBe('1')

  // Here another car really goes out before the correction, so the entry is no longer open and the
  // first return has to stay.
  const second = await order('1,1')
  await second.send()
  second.at('09:00:00')
  await second.bringBack(second.cars()[0], '08:30', { totalmileage: 0 })
  await second.send()
  expect(await second.bringBack(second.cars()[0], '08:30')).toBe('1')
})

// The states follow the 0 km return, the request to cancel, a second 0 km return and the
// correction to 12 km. A late return cancels the lease by itself, and repeating 0 km doesn't
// revive a cancelled one.
test.each([
  ['09:00:00', ['4', '7', '7', '6']],
  ['19:00:00', ['7', '7', '7', '6']],
])('correcting a return from 0 to 12 km restores a lease that was cancelled at %s', async (time, steps) => {
  const { at, bringBack, cars, end, send, status } = await order('1,1')
  await send()
  at(time)
  const back = async (totalmileage: number) => {
    await bringBack(cars()[0], '08:30', { totalmileage })
    return status()
  }
  expect([await back(0), (await end('cancelOrder'), status()), await back(0), await back(12)]).toEqual(steps)
})

test('if a leased car never came, the unit can give the trip to another provider', async () => {
  const { at, bringBack, cars, handOver, send, status, waits } = await order('1,1')
  await send()
  at('09:00:00')
  expect(await waits('孙丽')).toMatchObject({ toBeSent: false })
  await bringBack(cars()[0], '08:30', { totalmileage: 0 })
  // The lease is now waiting for a provider, so it appears both in the unit's list and in the
  // company's.
  for (const user of ['孙丽', '何婷']) expect(await waits(user)).toMatchObject({ toBeSent: true })
  await handOver()
  // The other provider's entry is the only one left; the car that never came is no longer listed.
  expect([status(), cars()]).toMatchObject(['5', [{ carno: '澄泓保障' }]])
})

test('after one of two leased cars has returned, the lease can be ended early, but not given to another provider', async () => {
  const { as, at, bringBack, cars, end, handOver, send, status, waits } = await order('1,2')
  await send()
  at('12:00:00')
  await bringBack(cars()[0], '11:00')
  // One leased car has been used and has a bill, which rules out another provider even though a
  // second car is owed.
  expect(await handOver()).toContain('已派出租赁车辆')
  const [{ carSendId }] = cars()
  await as('王芳').post('/api/confirmOrder', { carSendId, flag: '0', score: '5' })
  // The only car's bill is already settled, so ending the lease leads straight to '9' without a
  // stop at '6'.
  expect([await end('cancelOrder'), status()]).toEqual(['200', '9'])
  expect([await send(), status()]).toEqual(['1', '9'])
  expect(await waits('何婷')).toMatchObject({ toBeSent: false, sent: false, back: true })
})

test("after the unit has cancelled the rest of a lease, the leasing company can't send further cars", async () => {
  const { at, bringBack, cars, end, send, status, waits } = await order('1,2')
  await send()
  at('12:00:00')
  await bringBack(cars()[0], '11:00')
  await end('cancelOrder')
  // It is only 12:00, before the planned end, so the refusal comes from the cancellation and not
  // from the time.
  expect([await send(), status()]).toEqual(['1', '6'])
  expect(await waits('何婷')).toMatchObject({ toBeSent: false, sent: false })
})

test('a lease waits for all ordered cars, and the company can send an extra one until the planned end', async () => {
  const { at, board, bringBack, cars, send, status, waits } = await order('1,2')
  const company = () => waits('何婷')
  expect(await waits('孙丽')).toMatchObject({ toBeSent: false })
  await send()
  // With one of two cars sent, the lease appears in both of the company's lists: as waiting and as
  // sent.
  expect([status(), await company()]).toMatchObject(['5', { toBeSent: true, sent: true }])
  await send()
  expect(await company()).toEqual({ toBeSent: false, sent: true, toComeBack: true, back: false })
  expect(await waits('孙丽')).toMatchObject({ toComeBack: false })
  // A leased car can't be replaced, since each one has its own bill.
  expect(await send(cars()[0])).toBe('1')

  at('09:00:00')
  await board()
  at('11:00:00')
  for (const car of cars()) await bringBack(car, '10:30')
  // All the cars are back, but the lease stays in the company's list of sent ones until 18:00, so
  // that an extra car can follow.
  expect([status(), await company()]).toMatchObject(['6', { toBeSent: false, sent: true }])
  expect([await send(), status()]).toEqual(['0', '5'])
  // The first two were sent at 07:00 and start at the planned 08:00, which the boarding at 09:00
  // doesn't change. The extra car starts when it is sent.
  expect(cars().map(({ startusetime }) => startusetime?.slice(11))).toEqual([
    '08:00:00',
    '08:00:00',
    '11:00:00',
  ])

  // After the planned end, the lease leaves the list once its last car is back, and no further car
  // is accepted.
  at('18:30:00')
  await bringBack(cars()[2], '18:10')
  expect([status(), await company(), await send()]).toMatchObject(['6', { sent: false }, '1'])
})

test('only cars of the chosen company can be assigned to a lease, and only a trip without cars can become a lease', async () => {
  const { as, platform, tripAt } = await serve()
  const { bizid, assignTeam } = tripAt('4')
  // Picks a car of the unit's own fleet, which the leasing company may not use for the lease.
  const own = vehicles(platform)
    .by('orgId', as('孙丽').user.orgId)
    .find(({ driverId }) => driverId)!
  const carmodel = `1,${own.carId},${own.carNo},${own.driverId},x;`
  const send = async (user: string) => (await as(user).post('/api/assignCar', { bizid, carmodel })).msg
  expect(await send('何婷')).toBe('车辆和司机须属于所选的租赁公司')
  expect(await send('孙丽')).toContain('由安行汽车租赁公司派车')

  const convert = async (user: string, isapproval: string, cars: string) =>
    (
      await as(user).put('/api/normalToLease', {
        bizid: tripAt(isapproval, false).bizid,
        assignTeam,
        carmodel: cars,
      })
    ).status
  // The applicant lacks the right to assign vehicles. The next two calls fail for a trip that
  // already has a car, and for a request that names a car instead of just a type and a number.
  expect(await convert('李明', '4', '1,1')).toBe(403)
  expect(await convert('孙丽', '5', '1,1')).toBe(409)
  expect(await convert('孙丽', '4', carmodel)).toBe(400)
  // The successful conversion comes last, because it turns the trip that the earlier calls rely on
  // into a lease.
  expect(await convert('孙丽', '4', '1,1')).toBe(200)
})

test("a user who may only view a lease can't cancel it", async () => {
  const { as, tripAt } = await serve()
  for (const path of ['cancelOrder', 'returnApply']) {
    expect((await as('高琳').post(`/api/${path}?bizid=${tripAt('4').bizid}`)).msg).toBe('没有该操作的权限')
  }
})

test('a leasing company sees only approved leases, and the departments that ordered them', async () => {
  const { as } = await serve()
  const found = (user: string, isapproval: string) =>
    as(user).get(`/api/nomalUseCarApplyList?carUseModel=3&isapproval=${isapproval}`)
  // Shows that such leases exist before approval, so the zero for the company means that they are
  // hidden from it.
  expect((await found('郑军', '0,2')).recordsTotal).toBeGreaterThan(0)
  expect((await found('何婷', '0,2')).recordsTotal).toBe(0)
  const [{ orgId }] = (await found('何婷', '4')).data
  expect(JSON.stringify(await as('何婷').post('/api/getKindTree', {}))).toContain(`"orgId":"${orgId}"`)
})

test('the contact person of a lease can open the bill, even if they work in another department', async () => {
  const { as, platform } = await serve()
  const { user } = as('王芳')
  // The lease must belong to another department, or the contact could see it without being named
  // in it.
  const { bizid } = trips(platform).rows.find(
    (trip) => isLease(trip) && trip.isscore && trip.orgId !== user.orgId,
  )!
  const read = () =>
    as('王芳').get(`/api/getConfirmOrderBySendId?carSendId=${sentCarsOf(platform, bizid)[0].carSendId}`)
  expect((await read()).data?.bizId).toBeUndefined()
  // The bill is opened by the mobile number alone, so this one change gives access at the next
  // request.
  trips(platform).change(bizid, { contactsmobile: user.mobile })
  expect((await read()).data.bizId).toBe(bizid)
})

test('if a chosen car is already booked when a lease is approved, the leasing company has to assign all cars', async () => {
  const { platform, tripAt, carAt } = await serve()
  const { carid, carno, driverId } = carAt('5')
  const { preusetime, prereturntime } = tripAt('5')
  const { bizid, processInstanceId } = trips(platform).by('isapproval', '0').find(isLease)!
  // Chooses the same car for a type 1 and a type 3 entry, and the next line moves the lease to the
  // hours when that car is already out.
  const carmodel = ['1', '3'].map((type) => `${type},${carid},${carno},${driverId},x;`).join('')
  trips(platform).change(bizid, { preusetime, prereturntime, carmodel })
  for (let level = 0; level < 2; level++) approve(platform, bizid, processInstanceId, '同意')
  // The approval keeps both requested types but leaves their cars empty for the company to fill.
  expect(sentCarsOf(platform, bizid)).toMatchObject(['1', '3'].map((carModel) => ({ carModel, carid: '' })))
})
