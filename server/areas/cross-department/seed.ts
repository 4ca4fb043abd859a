/*
 * Fills the tables with sample loans by running the same steps that users run, so the samples obey
 * the same checks. For each loan it moves the platform's clock to the moment of a step before
 * taking that step, because the steps stamp their records with the current time. Ids made by one
 * step are read back through `detailIn` and passed to the next.
 */
import dayjs, { type Dayjs } from 'dayjs'
import { organisation } from '../../core/organisation.ts'
import type { Clock, Platform } from '../../core/platform.ts'
import { type User, users } from '../../core/users.ts'
import { drivers, type Vehicle, vehicles, whyBlocked } from '../fleet/vehicles.ts'
import { mileage } from '../monitoring/movement.ts'
import { unitCode } from '../pel/users.ts'
import { sentCars } from '../vehicle-use/trips.ts'
import { detailIn, views } from './requests.ts'
import { fileRequest, lendCars, rateLentCar, returnLentCar } from './steps.ts'

/** Loans of one car each. `age` is the number of days since departure, `until` the last completed step. */
const loans: [age: number, toPlace: string, reason: string, until: 'stars' | 'back' | 'departure'][] = [
  [6, '滨江宾馆', '全省机关事务工作会议保障', 'stars'],
  [3, '省委党校', '干部培训班接送', 'back'],
  [1, '九江市政府办公室', '外省考察团赴九江调研', 'departure'],
]

/** Adds requests, so that each view has one that waits for a user. */
export function seedRequests(platform: Platform, clock: Clock) {
  const [asking, lending, other] = ['郑军', '钱勇', '孙丽'].map(
    (name) => users(platform).by('username', name)[0],
  )
  // Keeps the real start time, because `clock.time` is overwritten below and `at` must go on
  // counting from the same day.
  const now = clock.time
  const at = (days: number, hour: number) => dayjs(now).startOf('day').add(days, 'day').add(hour, 'hour')
  // `carNum` is the sum over the lenders, as `demandOf` refuses any other total: 3 and 2 cars give
  // '5'.
  const ask = (departure: Dayjs, toPlace: string, applyReason: string, ...lenders: [User, number][]) =>
    fileRequest(platform, asking, {
      applyManPhone: asking.mobile,
      applyReason,
      fromPlace: organisation(platform, asking.unitId).orgName,
      onsiteMan: asking.name,
      onsitePhone: asking.mobile,
      startDate: departure.format('YYYY-MM-DD HH:mm'),
      toPlace,
      carTypeList: [
        {
          carType: '商务车',
          carNum: String(lenders.reduce((all, [, count]) => all + count, 0)),
          groupList: lenders.map(([{ unitId }, carNum]) => {
            // `groupName` has to carry the unit's code, by which `demandOf` finds the unit.
            const unit = organisation(platform, unitId)
            return { groupName: unitCode(unit), carNum, groupId: unit.orgName }
          }),
        },
      ],
    })

  for (const [age, toPlace, reason, until] of loans) {
    const [departure, back] = [at(-age, 8), at(-age, 19)]
    // A loan that stays out has no end, so its car must be free from the departure onwards.
    const car = vehicles(platform)
      .by('orgId', lending.orgId)
      .find((vehicle) => isFree(platform, vehicle, departure, until === 'departure' ? undefined : back))
    if (!car) continue
    // The request is filed and served at 10:00 on the day before departure, so `lendCars` records
    // the planned departure and not the time of dispatch.
    clock.time = at(-age - 1, 10).toDate()
    const { id } = ask(departure, toPlace, reason, [lending, 1])
    const { name: driver, phonNum: phone } = drivers(platform).get(car.driverId)
    const [demand] = detailIn(platform, lending, views.entry, id).typeList
    const carList = [{ id: demand.id, carNo: car.carNo, driver, phone }]
    const groupId = String(demand.groupList[0].id)
    lendCars(platform, lending, { id, carTypeList: [{ ...demand, groupId, carList }] })
    if (until === 'departure') continue

    // The return gets the clock's time as its `returndate`, so the clock must move first.
    clock.time = back.toDate()
    const [sent] = detailIn(platform, lending, views.return, id).typeList[0].groupList[0].carList!
    const metres = mileage(platform, car, departure.valueOf(), back.valueOf())
    returnLentCar(platform, lending, { ...sent, mile: (metres / 1000).toFixed(1), parkingPrice: '20' })
    if (until === 'stars') rateLentCar(platform, asking, { ...sent, evaluation: 5 })
  }

  // Nobody serves this request, so it stays in the waiting state for both lenders.
  clock.time = at(-1, 15).toDate()
  ask(at(2, 8), '昌北国际机场', '外省考察团来访接待', [other, 3], [lending, 2])
}

/** True if the vehicle has a driver and neither of them was away on these days. */
function isFree(platform: Platform, vehicle: Vehicle, from: Dayjs, to?: Dayjs) {
  const { carId, driverId } = vehicle
  // Dates are compared as text. '9999' sorts after every date in use and stands for an open end.
  const [first, last] = [from, to].map((day) => day?.format('YYYY-MM-DD') ?? '9999')
  const taken = [...sentCars(platform).by('carid', carId), ...sentCars(platform).by('driverId', driverId)]
  // Two periods overlap if each starts before the other ends. A return on the first day still
  // counts as away, because '… 19:00:00' sorts after the bare date. A car without a return counts
  // as away for good.
  const isElsewhere = ({
    startusetime = '',
    returndate = '9999',
  }: {
    startusetime?: string
    returndate?: string
  }) => startusetime.slice(0, 10) <= last && returndate >= first
  return Boolean(driverId) && !whyBlocked(platform, vehicle) && !taken.some(isElsewhere)
}
