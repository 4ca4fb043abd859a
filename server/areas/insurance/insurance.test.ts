/*
 * Tests the insurance endpoints against a served platform with its sample data, together with the
 * costs, vehicles and repairs that they affect. Tests call `world` for a platform and a designated
 * application, then act through requests or change tables directly to imitate events in other
 * areas. Expected values therefore depend on the sample data and on the platform's clock.
 */
import { expect, test } from 'vitest'
import { type InsuranceRow, insuranceStatusNames } from '../../../src/features/insurance/records.ts'
import { endAllAbout } from '../../core/approvals.ts'
import { servePlatform } from '../../testing.ts'
import { enteredCosts } from '../costs/costs.ts'
import { formerVehicles, vehicles } from '../fleet/vehicles.ts'
import { maintenances } from '../maintenance/applications.ts'
import { insurances } from './insurances.ts'

/**
 * Prepares a platform and the helpers that the tests share. `carInsuranceId` belongs to an
 * application with status 3, designated, which is the state in which a first policy can be
 * entered.
 */
async function world() {
  const { as, platform, clock } = await servePlatform()
  // The large page size keeps the rows on one page, so that their number can be compared with a
  // total.
  const rows = async (user: string, list: string, search = {}): Promise<InsuranceRow[]> =>
    (await as(user).post(`/api/insurance/${list}`, { pageSize: 99, ...search })).data
  const [{ carInsuranceId }] = await rows('赵磊', 'query', { insuranceStatus: ['3'] })
  // Enters a policy with one commercial premium of the given price and a compulsory one of 950.10.
  // Fields in `more` replace the defaults because they are spread last.
  const enter = async (user: string, price: string, more = {}) => {
    const { code, msg } = await as(user).post('/api/insurance/completeCostDetail', {
      carInsuranceId,
      insuranceStartTime: '2026-03-04 00:00:00',
      insuranceEndTime: '2027-03-04 00:00:00',
      insuranceJqNo: 'J1',
      insuranceCostItems: [
        { costType: '车损险', price },
        { costType: '交强险', price: '950.10' },
      ],
      ...more,
    })
    // A refusal yields its message, which the tests compare directly; without a message the code
    // is returned.
    return msg || code
  }
  return { as, platform, clock, rows, carInsuranceId, enter }
}

test('the sample data contain insurance applications of every status, and the home counts the waiting ones', async () => {
  const { as, rows } = await world()
  const found = new Set((await rows('赵磊', 'query')).map(({ status }) => status))
  // Comparing sets checks both directions: no status is missing and no unknown label appears.
  expect(found).toEqual(new Set(Object.values(insuranceStatusNames)))
  for (const user of ['赵磊', '刘洋', '冯涛']) {
    const waiting = await rows(user, 'queryApproval', { insuranceStatus: ['0'] })
    expect((await as(user).get('/api/todoTask')).insuranceApproval).toBe(waiting.length)
    // Without this, the comparison above would also pass with 0 on both sides.
    expect(waiting.length).toBeGreaterThan(0)
  }
})

test('correcting an insurance policy updates its costs and end date instead of adding the costs again', async () => {
  const { platform, carInsuranceId, enter } = await world()
  const { carId } = insurances(platform).get(carInsuranceId)
  // Reads the tables instead of the replies: the costs whose ids start with the application's id,
  // in cents, and the insurance end date of the vehicle.
  const books = () => [
    enteredCosts(platform)
      .rows.filter(({ costId }) => costId.startsWith(carInsuranceId))
      .map(({ cents }) => cents),
    vehicles(platform).get(carId).insnumberEdate,
  ]
  await enter('赵磊', '1200.55')
  await enter('赵磊', '1200.56')
  // The second entry replaces 120,055 cents by 120,056. Adding it again would leave three costs.
  expect(books()).toEqual([[95_010, 120_056], '2027-03-04'])
  // A price of 0 removes the commercial cost, and the earlier end date replaces the later one.
  await enter('赵磊', '0', { insuranceEndTime: '2026-09-04 00:00:00' })
  expect(books()).toEqual([[95_010], '2026-09-04'])
  expect([await enter('赵磊', '-1'), await enter('李明', '1')]).toEqual([
    '请输入正确数值',
    '没有该操作的权限',
  ])
  // Neither refused entry, one for its price and one for missing rights, may have changed
  // anything.
  expect(books()).toEqual([[95_010], '2026-09-04'])
})

test('when a vehicle is disposed of, its open insurance and repair applications end and show the reason', async () => {
  const { as, platform, rows } = await world()
  const { get, user } = as('赵磊')
  const [{ carInsuranceId }] = await rows('赵磊', 'query', { insuranceStatus: ['0'] })
  const [{ bizid }] = (await get('/api/normalMaintenanceApplyList?status=0')).data
  const why = '车辆已处置，申请终止'
  // The vehicles stay in their table here, so the reason shown below must come from the ended
  // approvals themselves.
  for (const carId of [
    insurances(platform).get(carInsuranceId).carId,
    maintenances(platform).get(bizid).carid,
  ])
    endAllAbout(platform, user, carId, why)
  expect(await get(`/api/talCarInsurances/${carInsuranceId}`)).toMatchObject({
    status: 1,
    approvaadvice: why,
  })
  expect(await get(`/api/talMaintenanceApplys/${bizid}`)).toMatchObject({ firstApprovalopinions: why })
})

test('when a vehicle leaves its unit, its approved applications end, except a repair that already has a budget', async () => {
  const { as, platform, carInsuranceId, enter } = await world()
  const { get, post } = as('赵磊')
  const repairs = async (status: number) =>
    (await get(`/api/normalMaintenanceApplyList?status=${status}`)).data
  const [[approved], [priced]] = [await repairs(3), await repairs(4)]
  const insured = insurances(platform).get(carInsuranceId).carId
  const carOf = ({ bizid }: { bizid: string }) => maintenances(platform).get(bizid).carid
  const { orgId } = vehicles(platform).get(insured)
  // Moving the vehicle to another unit is enough to end the designated application, although it
  // has no open task.
  vehicles(platform).change(insured, { orgId: as('钱勇').user.unitId })
  expect(await enter('赵磊', '1')).toBe('该申请已终止')
  // Moves the vehicle back, so that the next part tests its disposal and not the changed unit.
  vehicles(platform).change(insured, { orgId })

  // The applications may share a vehicle. The set prevents a second pass, which would look up a
  // vehicle that is already removed.
  for (const carId of new Set([insured, carOf(approved), carOf(priced)])) {
    // The copy has to be made before the removal, because it is read from the table of current
    // vehicles.
    formerVehicles(platform).add({ ...vehicles(platform).get(carId), leftOn: platform.time() })
    vehicles(platform).remove(carId)
  }
  const why = '车辆已处置，申请终止'
  const read = (bizid: string) => get(`/api/talMaintenanceApplys/${bizid}`)
  expect(await read(approved.bizid)).toMatchObject({ status: 9, firstApprovalopinions: why })
  // The repair with a budget must still accept a document and move on to status 5.
  await post('/api/insertAnnex', { bizid: priced.bizid, filerpath: '/files/sheet.png' })
  expect(await read(priced.bizid)).toMatchObject({ status: 5 })
  expect(await get(`/api/talCarInsurances/${carInsuranceId}`)).toMatchObject({
    status: 1,
    approvaadvice: why,
  })
  expect(await enter('赵磊', '1')).toBe('该申请已终止')
})

test('insurance steps are accepted only in order, and a missing rating becomes five stars after five days', async () => {
  const { as, clock, rows, carInsuranceId, enter } = await world()
  const [filed] = await rows('赵磊', 'query', { insuranceStatus: ['0'] })
  const sent = {
    carInsuranceId: filed.carInsuranceId,
    insuranceCompanyName: '安平财产保险公司',
    applyScore: 5,
  }
  // The body has the fields for several steps, so a refusal is due to the application's state: it
  // still waits for the leaders. The step's name is shown if the check fails.
  for (const step of ['apply', 'approve', 'specifyCompany', 'completeCostDetail', 'completeScore']) {
    expect((await as('赵磊').post(`/api/insurance/${step}`, sent)).code, step).toBe('1')
  }

  await enter('赵磊', '100')
  const read = () => as('赵磊').get(`/api/talCarInsurances/${carInsuranceId}`)
  // The two times lie just before and just after the moment five days after the entry, so the
  // status changes from 4 to 5 between them.
  clock.time = new Date('2026-03-09T09:00:00')
  expect(await read()).toMatchObject({ status: 4 })
  clock.time = new Date('2026-03-09T11:00:00')
  expect(await read()).toMatchObject({ status: 5, applyscore: 5 })
  // The five stars are derived on reading, yet they must block corrections like a rating that a
  // user sent.
  expect(await enter('赵磊', '200')).toBe('该申请已评价，不能修改')
})
