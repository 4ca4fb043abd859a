import { expect, test } from 'vitest'
import { servePlatform } from '../../testing.ts'
import { vehicles } from '../fleet/vehicles.ts'
import { approve } from '../vehicle-use/seed.ts'
import { isLease, type SentCar, sentCarsOf, type Trip, trips } from '../vehicle-use/trips.ts'
import { chargesOf } from './bills.ts'

async function serve() {
  const served = await servePlatform()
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

test.each([
  ['0', '2026-03-04 13:00:00', 210 + 0.3 + 80 + 300],
  ['0', '2026-03-04 13:01:00', 420 + 0.3 + 80 + 300],
  ['0', '2026-03-05 09:00:00', 840 + 0.3 + 80 + 300],
  ['1', '2026-03-05 09:00:00', 300 + 0.3],
])('a saloon (entered afterwards: %s) from 08:00 until %s', (ispatchorder, endusetime, total) => {
  const fees = { etccharge: 0.1, parkingcharge: 0.2, oilcharge: 80, othercharge: 300 }
  const sent = { carModel: '1', startusetime: '2026-03-04 08:00:00', endusetime, ...fees }
  expect(chargesOf(sent as SentCar, { ispatchorder } as Trip).total).toBe(Math.round(total * 100))
})

test('a bill comes with the return, and is confirmed once, by the unit', async () => {
  const { as, carAt, messages } = await serve()
  const { carSendId } = carAt('5')
  const confirm = async (user: string, key = carSendId) =>
    (await as(user).post('/api/confirmOrder', { carSendId: key, flag: '0', score: '5' })).stars
  expect(await confirm('李明')).toBeUndefined()

  const back = { carSendId, endusetime: '2026-03-05 17:00:00', returndate: '2026-03-05 17:30:00' }
  const slip = await as('何婷').post('/api/returnCar', { ...back, etccharge: '13800100105' })
  expect(JSON.stringify(slip)).toContain('里程或费用不正确')
  await as('何婷').post('/api/returnCar', back)
  expect(messages).toEqual([expect.stringContaining(`/enterid/${carSendId}`)])
  const answers = [
    await confirm('何婷'),
    await confirm('高琳'),
    await confirm('李明', ''),
    await confirm('李明'),
    await confirm('王芳'),
  ]
  expect(answers).toEqual([undefined, undefined, undefined, 5, undefined])
})

test('a lease is served with the cars of its company, and only a trip without cars becomes one', async () => {
  const { as, platform, tripAt } = await serve()
  const { bizid, assignTeam } = tripAt('4')
  const own = vehicles(platform)
    .by('orgId', as('孙丽').user.orgId)
    .find(({ driverId }) => driverId)!
  const carmodel = `1,${own.carId},${own.carNo},${own.driverId},x;`
  expect(JSON.stringify(await as('孙丽').post('/api/assignCar', { bizid, carmodel }))).toContain(
    '须属于所选的租赁公司',
  )

  const convert = async (user: string, isapproval: string, cars: string) =>
    (
      await as(user).put('/api/normalToLease', {
        bizid: tripAt(isapproval, false).bizid,
        assignTeam,
        carmodel: cars,
      })
    ).status
  expect(await convert('李明', '4', '1,1')).toBe(403)
  expect(await convert('孙丽', '5', '1,1')).toBe(409)
  expect(await convert('孙丽', '4', carmodel)).toBe(400)
  expect(await convert('孙丽', '4', '1,1')).toBe(200)
})

test('whoever only sees an order cannot end it', async () => {
  const { as, tripAt } = await serve()
  for (const path of ['cancelOrder', 'returnApply']) {
    expect((await as('高琳').post(`/api/${path}?bizid=${tripAt('4').bizid}`)).msg).toBe('没有该操作的权限')
  }
})

test('a company knows the leases that are approved, and their departments', async () => {
  const { as } = await serve()
  const found = (user: string, isapproval: string) =>
    as(user).get(`/api/nomalUseCarApplyList?carUseModel=3&isapproval=${isapproval}`)
  expect((await found('郑军', '0,2')).recordsTotal).toBeGreaterThan(0)
  expect((await found('何婷', '0,2')).recordsTotal).toBe(0)
  const [{ orgId }] = (await found('何婷', '4')).data
  expect(JSON.stringify(await as('何婷').post('/api/getKindTree', {}))).toContain(`"orgId":"${orgId}"`)
})

test('a bill opens for the contact who got its link, also from another department', async () => {
  const { as, platform } = await serve()
  const { user } = as('王芳')
  const { bizid } = trips(platform).rows.find(
    (trip) => isLease(trip) && trip.isscore && trip.orgId !== user.orgId,
  )!
  const read = () =>
    as('王芳').get(`/api/getConfirmOrderBySendId?carSendId=${sentCarsOf(platform, bizid)[0].carSendId}`)
  expect((await read()).data?.bizId).toBeUndefined()
  trips(platform).change(bizid, { contactsmobile: user.mobile })
  expect((await read()).data.bizId).toBe(bizid)
})

test('named cars of which one was taken meanwhile leave the company a record for each', async () => {
  const { platform, tripAt, carAt } = await serve()
  const { carid, carno, driverId } = carAt('5')
  const { preusetime, prereturntime } = tripAt('5')
  const { bizid, processInstanceId } = trips(platform).by('isapproval', '0').find(isLease)!
  const carmodel = ['1', '3'].map((type) => `${type},${carid},${carno},${driverId},x;`).join('')
  trips(platform).change(bizid, { preusetime, prereturntime, carmodel })
  for (let level = 0; level < 2; level++) approve(platform, bizid, processInstanceId, '同意')
  expect(sentCarsOf(platform, bizid)).toMatchObject(['1', '3'].map((carModel) => ({ carModel, carid: '' })))
})
