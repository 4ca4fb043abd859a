import { describe, expect, test } from 'vitest'
import { organisations } from '../../core/organisation.ts'
import { servePlatform } from '../../testing.ts'
import { vehicles } from '../fleet/vehicles.ts'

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

async function file(phone: Phone, path = '/api/createTalOrviCarApplys', more = {}) {
  const reply = await phone.post(path, { ...form, ...more })
  return (reply.data ?? reply).bizid as string
}

const pending = async (phone: Phone, bizid: string) =>
  (await phone.get(`/api/useCarApplyList?bizid=${bizid}&vehicleType=1`)).data[0]

/** What an approval screen does at a tap: complete the task, then write the record. */
async function decide(phone: Phone, bizid: string, line: string, isapproval: string, variables = {}) {
  const { taskId } = await pending(phone, bizid)
  const data = { taskId, lineKey: line, comment: line, expressionMap: variables }
  expect(await phone.post('/api/activiti/core/complete', { data })).toBe(true)
  const record = { bizid, taskId, isapproval, checkActive: true }
  return (await phone.put('/api/talOrviCarApplys', record)).body.isapproval
}

const statusOf = async (phone: Phone, bizid: string) =>
  (await phone.get(`/api/talOrviCarApplys/${bizid}`)).isapproval

describe('approval', () => {
  test.each([
    { name: 'two levels', sent: '1', leader: '0' },
    { name: 'two levels without the fleet step', sent: '4', leader: '0' },
    { name: 'two levels and the leader', sent: '1', leader: '1' },
  ])('only the last approval sets the status: $name', async ({ sent, leader }) => {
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

  test('an other-use trip goes back to the first approver or to the applicant, and comes again', async () => {
    const { as } = await servePlatform()
    const [applicant, first, second] = [as('李明'), as('张伟'), as('刘洋')]
    const bizid = await file(applicant, '/api/startOtherUserApply', { usereason: '17' })
    await decide(first, bizid, '同意', '1')
    expect(await decide(second, bizid, '退回一级审批', '2')).toBe('2')
    const { nodeName, processInstanceId } = await pending(first, bizid)
    expect(nodeName).toBe('一级审批')
    const read = await first.get(`/api/getCarApplyByInstanceId/${processInstanceId}/0`)
    expect(read).toMatchObject({ code: '0', data: { bizid, usereason: '年检' } })

    expect(await decide(first, bizid, '退回', '2')).toBe('2')
    const record = { ...form, bizid, isapproval: '0', toplace: '九江市政府', preusetime: '' }
    expect((await first.put('/api/talOrviCarApplys', record)).status).toBe(403)
    const { taskId } = await pending(applicant, bizid)
    await applicant.post('/api/activiti/core/complete', { data: { taskId, lineKey: '提交' } })
    expect((await applicant.put('/api/talOrviCarApplys', record)).body.isapproval).toBe('0')
    expect(await pending(first, bizid)).toMatchObject({ nodeName: '一级审批', toplace: '九江市政府' })
  })

  test('a department without an approver is served by those of its unit, who see what they decide', async () => {
    const { as } = await servePlatform()
    const bizid = await file(as('赵磊'))
    const { processInstanceId } = await pending(as('张伟'), bizid)
    const read = await as('张伟').get(`/api/getCarApplyByInstanceId/${processInstanceId}/0`)
    expect(read.data.bizid).toBe(bizid)
    expect(await as('冯涛').get(`/api/talOrviCarApplys/${bizid}`)).toMatchObject({ bizid })
    expect(await as('何婷').get(`/api/talOrviCarApplys/${bizid}`)).toMatchObject({ code: '403' })
  })

  test('nobody decides for another, or twice, or without having decided', async () => {
    const { as } = await servePlatform()
    const bizid = await file(as('李明'))
    const { taskId } = await pending(as('张伟'), bizid)
    const complete = (phone: Phone) =>
      phone.post('/api/activiti/core/complete', { data: { taskId, lineKey: '同意' } })
    const write = (phone: Phone) =>
      phone.put('/api/talOrviCarApplys', { bizid, taskId, isapproval: '1', checkActive: true })
    expect(await as('刘洋').get(`/api/workflow/getLineList/${taskId}`)).toEqual([])
    expect(await complete(as('刘洋'))).toMatchObject({ code: '403' })
    expect((await write(as('张伟'))).status).toBe(409)
    expect(await complete(as('张伟'))).toBe(true)
    expect(await complete(as('张伟'))).toMatchObject({ code: '409' })
    expect((await write(as('刘洋'))).status).toBe(409)
    expect((await write(as('张伟'))).body.isapproval).toBe('0')

    await decide(as('刘洋'), bizid, '同意', '4')
    expect((await write(as('张伟'))).body.isapproval).toBe('4')
  })
})

describe('cars', () => {
  /** An approved trip that waits for cars, with two free cars of the fleet. */
  async function approved(more = {}) {
    const served = await servePlatform()
    const { as, platform } = served
    const bizid = await file(as('李明'), undefined, more)
    await decide(as('张伟'), bizid, '同意', '1')
    await decide(as('刘洋'), bizid, '同意', '1')
    const fleet = organisations(platform).get(as('赵磊').user.orgId)
    await as('赵磊').put('/api/talOrviCarApplys', { bizid, isapproval: '4', fleetid: fleet.orgId })
    const dispatcher = as('孙丽')
    const { data } = await dispatcher.get(`/api/getCarList?orgId=${fleet.orgId}&pageNum=1&pageSize=50`)
    const free = data.carList.filter(({ carStatus }: { carStatus: string }) => carStatus === '空闲中')
    const cars = free
      .map(({ carId }: { carId: string }) => vehicles(platform).get(carId))
      .filter(({ driverId }: { driverId: string }) => driverId)
    const records = async () =>
      (await dispatcher.get(`/api/talOrviCarSendsListByBizId?bizid=${bizid}`)).data as {
        carSendId: string
        carno: string
        carModel: string
      }[]
    const send = (...segments: [first: string, car: (typeof cars)[number]][]) => {
      const texts = segments.map(([first, { carId, carNo, driverId }]) => [
        first,
        carId,
        carNo,
        driverId,
        '司机',
      ])
      return dispatcher.post('/api/assignCar', { bizid, carmodel: texts.join(';') })
    }
    const state = async ({ carNo }: { carNo: string }) => {
      const list = await dispatcher.get(`/api/getCarList?carNo=${encodeURIComponent(carNo)}`)
      return list.data.carList[0].carStatus
    }
    return { ...served, bizid, cars, records, send, state, dispatcher }
  }

  test('a trip by types gets a record for each car and is back with the last of them', async () => {
    const { as, bizid, cars, clock, dispatcher, records, send, state } = await approved({
      carmodel: '1,1;3,2',
    })
    const prepared = await records()
    expect(prepared.map(({ carModel }) => carModel)).toEqual(['1', '3', '3'])
    expect(await send([prepared[0].carSendId, cars[0]], [prepared[1].carSendId, cars[1]])).toMatchObject({
      code: '0',
    })
    expect((await records()).map(({ carno }) => carno)).toEqual([cars[0].carNo, cars[1].carNo, ''])
    expect(await state(cars[0])).toBe('出车中')

    await as('李明').get(`/api/confirmUseTime?bizId=${bizid}&startTime=2026-03-04`)
    clock.time = new Date('2026-03-04T18:00:00')
    const times = { endusetime: '2026-03-04 11:00:00', returndate: '2026-03-04 11:30:00' }
    const bringBack = (carSendId: string, more = {}) =>
      dispatcher.post('/api/returnCar', { carSendId, ...times, totalmileage: '12.3', ...more })
    expect(await bringBack(prepared[0].carSendId, { returndate: '2026-03-04 10:30:00' })).toMatchObject({
      code: '1',
    })
    expect(await bringBack(prepared[0].carSendId)).toMatchObject({ code: '0' })
    expect([await statusOf(dispatcher, bizid), await state(cars[0]), await state(cars[1])]).toEqual([
      '5',
      '空闲中',
      '出车中',
    ])
    await bringBack(prepared[1].carSendId)
    expect(await statusOf(dispatcher, bizid)).toBe('6')
    const sent = await records()
    expect(sent).toHaveLength(2)
    const score = sent.map(({ carSendId }) => `${carSendId},4`).join(';')
    expect(await as('李明').post(`/api/carScore?score=${score}`)).toMatchObject({ code: '0' })
    expect(await statusOf(dispatcher, bizid)).toBe('9')
  })

  test('a trip without types has one record, which takes any car', async () => {
    const { cars, records, send } = await approved()
    const [{ carSendId }] = await records()
    await send([carSendId, cars[0]])
    const { carNo: carno, tCarModelId: carModel } = cars[0]
    expect(await records()).toEqual([expect.objectContaining({ carSendId, carno, carModel })])
  })

  test('a second dispatch replaces the first, and the end of the order frees the cars', async () => {
    const { bizid, cars, dispatcher, records, send, state } = await approved()
    await send(['', cars[0]], ['', cars[1]])
    expect((await records()).map(({ carno }) => carno)).toEqual([cars[0].carNo, cars[1].carNo])
    await send(['', cars[2]])
    expect((await records()).map(({ carno }) => carno)).toEqual([cars[2].carNo])
    expect([await state(cars[0]), await state(cars[2])]).toEqual(['空闲中', '出车中'])
    expect(await dispatcher.post(`/api/returnApply?bizid=${bizid}&comments=x`)).toMatchObject({ code: '200' })
    expect([await statusOf(dispatcher, bizid), await state(cars[2])]).toEqual(['7', '空闲中'])
    expect(await dispatcher.post(`/api/returnApply?bizid=${bizid}`)).toMatchObject({ code: '1' })
  })
})
