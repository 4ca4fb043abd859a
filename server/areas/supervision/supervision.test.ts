/*
 * Follows inspections through the routes as two users, one from the unit that is checked and one
 * from the province. The steps build on each other: the check added first is later listed, changed
 * and shown with a new plate.
 */
import { expect, test } from 'vitest'
import { blankCheck, type Check } from '../../../src/features/supervision/check.ts'
import { organisations } from '../../core/organisation.ts'
import { servePlatform } from '../../testing.ts'
import { assignPlate } from '../assets/outcomes.ts'
import { vehicles } from '../fleet/vehicles.ts'

/**
 * Sends times in UTC, so the test also covers the conversion back to the platform's format.
 */
const greenwich = (time: string) => new Date(time).toISOString()

test('a unit can see inspections of its vehicles by other units, but cannot change them', async () => {
  const { platform, as } = await servePlatform()
  const [own, province] = [as('赵磊'), as('郑军')]
  const unit = (name: string) => organisations(platform).by('orgName', name)[0]
  const { carId, carNo } = vehicles(platform).by('orgId', own.user.orgId)[0]
  // A vehicle of a department under another unit, which the first user may not enter.
  const foreign = vehicles(platform).rows.find(
    ({ orgId }) => organisations(platform).get(orgId).parentId === unit('省水利厅').orgId,
  )!
  // Sits on the limits that are still accepted: both times are equal and the number of persons is
  // the highest allowed.
  const check = {
    ...blankCheck,
    inspectionOrgId: unit('省水利厅').orgId,
    carNo,
    happenTime: greenwich('2026-03-03 09:00'),
    dealTime: greenwich('2026-03-03 09:00'),
    questionType: '公车私用',
    inspectionDealType: '通报批评',
    dealDes: '全省通报',
    dealPersonCount: '9999',
  }
  const at = (step: string) => `/api/inspectionInfoManage/${step}`

  const [{ id }] = await province.post(at('add'), [check])
  const listed = async (): Promise<Check[]> => (await own.post(at('query'), { carOrgNature: '1' })).data
  expect((await listed())[0]).toMatchObject({
    id,
    carNo,
    carOrgNature: '党政机关',
    happenTime: '2026-03-03 09:00:00',
  })

  // Each entry spoils one field: dealt with a minute too early, dealt with in the future, one
  // person too many, and a problem that is not in the dictionary.
  const refused = [
    { dealTime: greenwich('2026-03-03 08:59') },
    { dealTime: greenwich('2026-03-05 09:00') },
    { dealPersonCount: '10000' },
    { questionType: '没有' },
  ]
  for (const wrong of refused)
    expect(await own.post(at('add'), [{ ...check, ...wrong }])).toHaveProperty('type', 'refused')
  expect(await own.post(at('add'), [{ ...check, carNo: foreign.carNo }])).toMatchObject({
    message: `${foreign.carNo}不是本单位的车辆`,
  })
  const [seen] = await listed()
  // The plate stays the same, so both changes keep the stored vehicle.
  for (const dealDes of ['书面检查', '口头警告'])
    expect(await province.post(at('update'), { ...seen, ...check, dealDes })).toMatchObject({ dealDes })
  // Seeing the check does not include changing or deleting it.
  for (const step of ['update', 'del'])
    expect(await own.post(at(step), { ...seen, ...check })).toMatchObject({ code: '403' })

  const plate = assignPlate(platform, carId)
  const [renamed] = await listed()
  expect(renamed.carNo).toBe(`${carNo}（现${plate}）`)
  // `check` contains the plain plate, so the displayed text is put back. It must be recognised as
  // the same vehicle, and the record must keep its old plate.
  const corrected = { ...renamed, ...check, carNo: renamed.carNo, dealDes: '已整改' }
  expect(await province.post(at('update'), corrected)).toMatchObject({ carNo, dealDes: '已整改' })

  // The unit leads this check itself and can therefore delete it.
  const [led] = await own.post(at('add'), [{ ...check, inspectionOrgId: own.user.unitId }])
  await own.post(at('del'), led)
  expect((await listed()).map((row) => row.id)).not.toContain(led.id)
})
