/*
 * Checks that records stay with the right vehicle when plates change hands or vehicles leave their
 * unit. Each test starts a platform, picks suitable vehicles from the sample data of one fleet,
 * changes them directly through server functions and then reads the effect through the endpoints.
 * The order of steps matters: the clock is moved between a change and the later entries, so that
 * costs can be dated before or after it.
 */
import { expect, test } from 'vitest'
import { organisation } from '../../core/organisation.ts'
import { servePlatform } from '../../testing.ts'
import { assignPlate, retire, transferVehicle } from '../assets/outcomes.ts'
import { sentCars } from '../vehicle-use/trips.ts'
import { vehicles } from './vehicles.ts'

const filing = { liaisonman: '赵磊', liaisonphone: '13800000000', multifiles: [{}] }

test('after a plate change, records are found by the old and the new plate, and past ones show both', async () => {
  const { as, platform } = await servePlatform()
  const { get, post, user } = as('赵磊')
  const own = vehicles(platform).by('orgId', user.orgId)
  const isOut = ({ carId }: { carId: string }) =>
    sentCars(platform)
      .by('carid', carId)
      .some(({ returndate }) => !returndate)
  // The vehicle needs an open trip, to show that this one takes the new plate, and no pass yet, as
  // the test applies for one. The test fails here if the sample data has no such vehicle.
  const { carId, carNo } = own.find((vehicle) => !vehicle.passNo && isOut(vehicle))!
  await post('/api/talCarpass/newCarpass', { ...filing, carlist: [{ carid: carId }] })
  const violation = {
    // `carId` is empty if the client could not load the vehicle card.
    carId: '',
    carNo,
    violationTime: '2026-03-02 10:00:00',
    violationType: '1',
    violationPlace: '八一大道',
    violationDescption: '超速',
    driverName: '李明',
    driverMobile: '13800000000',
  }
  // The pass and the violation must be entered before the plate changes, so that there are records
  // from the time of the old plate.
  await post('/api/createTalViolations', violation)

  const plate = '赣A99999'
  assignPlate(platform, carId, plate)
  // Both plates must lead to the same records. The pass shows just the new plate, whereas the
  // violation and the finished trip keep the old one and add the new one in brackets.
  for (const asked of [carNo, plate]) {
    const { data: passes } = await get(`/api/talCarpass/getApplyDataList?pageNum=1&carNo=${asked}`)
    expect(passes).toMatchObject([{ carno: plate }])
    const { data } = await get(`/api/getViolationList?carNo=${asked}&startTime=2026-03-02`)
    expect(data).toMatchObject([{ carNo: `${carNo}（现${plate}）` }])
    const returned = await get(`/api/nomalUseCarSendList?isReturn=1&carno=${asked}`)
    expect(returned.data[0].carno).toBe(`${carNo}（现${plate}）`)
  }
  // The set reduces the trips to distinct pairs of plate and state. Exactly two may remain:
  // finished trips with the old plate and open ones with the new.
  const sent = sentCars(platform).by('carid', carId)
  expect(new Set(sent.map(({ carno, returndate }) => [carno, Boolean(returndate)].join()))).toEqual(
    new Set([`${carNo},true`, `${plate},false`]),
  )
})

test('a cost entered late belongs to the vehicle that had the plate on that day, not to its replacement', async () => {
  const { as, platform, clock } = await servePlatform()
  const { post, user } = as('赵磊')
  // Takes the first two vehicles of the fleet that have no open trip.
  const [old, next] = vehicles(platform)
    .by('orgId', user.orgId)
    .filter(
      ({ carId }) =>
        !sentCars(platform)
          .by('carid', carId)
          .some(({ returndate }) => !returndate),
    )
  retire(platform, user.unitId, old.carId)
  // Time passes between the disposal and the reuse of the plate, so on 3 March `next` still had
  // its former plate.
  clock.time = new Date('2026-03-10T10:00:00')
  assignPlate(platform, next.carId, old.carNo)
  const toll = (day: string) => ({
    'model.CarID': next.carId,
    'model.ValueCreateTime': `${day} 09:00`,
    'model.Value': '35',
    'model.ValuePosition': '昌北',
    'model.CardNumber': '1',
  })
  // Both tolls name `next`, the present holder of the plate. The first day precedes the handover
  // and must count for `old`; the second is the day of the handover.
  for (const day of ['2026-03-03', '2026-03-10']) {
    clock.time = new Date('2026-03-11T10:00:00')
    expect(await post('/CarCross/SubmitAdd.aspx', toll(day))).toMatchObject({ resultCode: 100 })
  }
  const asked = { startTime: '2026-03-03', endTime: '2026-03-11', orgId: user.unitId, pageSize: '999' }
  const { data } = await post('/api/carAnalysis/carAllCost', asked)
  // The prefix matches the plain and the marked plate, so a cost booked to the wrong vehicle would
  // leave one of the two names missing.
  const named = data.filter(({ carNo }: { carNo: string }) => carNo.startsWith(old.carNo))
  expect(named.map(({ carNo }: { carNo: string }) => carNo).sort()).toEqual([
    old.carNo,
    `${old.carNo}（原车）`,
  ])
})

test('a vehicle that left its unit is found only by its full plate, and its earlier costs can still be entered', async () => {
  const { as, platform, clock } = await servePlatform()
  const { get, post, user } = as('赵磊')
  const isFree = ({ carId }: { carId: string }) =>
    !sentCars(platform)
      .by('carid', carId)
      .some(({ returndate }) => !returndate)
  // Taken before the two vehicles leave, so that the tree can be compared with the former size of
  // the fleet, less 2.
  const own = vehicles(platform).by('orgId', user.orgId)
  const [gone, moved] = own.filter(isFree)
  retire(platform, user.unitId, gone.carId)
  transferVehicle(platform, moved.carId, organisation(platform, as('钱勇').user.orgId))
  clock.time = new Date('2026-03-10T10:00:00')
  // Collects the ids from the JSON text, however deeply the tree nests them. `match` returns null
  // without a hit, hence the empty list.
  const found = async (carNo: string) =>
    JSON.stringify(await post('/api/getAppOrgCarTree', { carNo })).match(/(?<="carId":")\w+/g) ?? []
  const enter = async (carId: string, day: string) => {
    const repair = { carId, price: '35', repairBeginTime: `${day} 09:00:00`, maintenanceType: 1 }
    return (await post('/api/insertCarMaintenanceCost', repair)).code
  }
  for (const { carId, carNo } of [gone, moved]) {
    // The full plate finds exactly this vehicle, while the same plate without its first character
    // finds nothing.
    expect([await found(carNo), await found(carNo.slice(1))]).toEqual([[carId], []])
    expect(await found('')).toHaveLength(own.length - 2)
    expect((await get(`/api/getCarDetail?carId=${carId}`)).data).toMatchObject({
      carNo,
      unitName: '省财政厅',
    })
    expect(await enter(carId, '2026-03-03')).toBe('0')
  }
  // The transfer took place before 9 March, so the former unit's entry for that day is refused,
  // unlike the one for 3 March.
  expect(await enter(moved.carId, '2026-03-09')).toBe('1')
})
