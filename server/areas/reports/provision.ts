import dayjs from 'dayjs'
import type { Provision, Statistic } from '../../../src/features/reports/analysis.ts'
import type { Platform } from '../../core/platform.ts'
import { filter, oneOf, type Query } from '../../core/queries.ts'
import type { User } from '../../core/users.ts'
import { vehiclesOf } from '../fleet/index.ts'
import { vehicleOnRecord } from '../fleet/vehicles.ts'
import { findSentCars, isLease } from '../vehicle-use/trips.ts'

const yearBefore = (time: string) => time && dayjs(time).subtract(1, 'year').format('YYYY-MM-DD HH:mm:ss')

export function provision(platform: Platform) {
  platform.get('/api/ensureMsg/query', ({ query, user }) => {
    const [starttime, endtime] = [query.starttime, query.endtime].map(yearBefore)
    const before = figures(platform, user, { ...query, starttime, endtime })
    return Object.fromEntries(
      Object.entries(figures(platform, user, query)).map(([name, value]) => [
        name,
        { [name]: value, [`${name}LastYear`]: before[name as Statistic] },
      ]),
    ) as Provision
  })
}

const added = (values: unknown[]) => values.reduce<number>((sum, value) => sum + (Number(value) || 0), 0)

/** What the units' own vehicles of the uses asked for did; a car counts for the day on which it set out. */
function figures(platform: Platform, user: User, query: Query): Record<Statistic, number> {
  const { starttime: useStartTime, endtime: useEndTime } = query
  const isOfUse = (carId: string, uses: string) => oneOf(vehicleOnRecord(platform, carId).carUseid, uses)
  const fleet = filter(vehiclesOf(platform, user), query, {
    carUseIds: ({ carId }, uses) => isOfUse(carId, uses),
  })
  const own = findSentCars(platform, user, { useStartTime, useEndTime, isReturn: '1' }).filter(
    ({ sent, trip }) => sent.carid && !isLease(trip),
  )
  const outings = filter(own, query, {
    carUseIds: ({ sent }, uses) => isOfUse(sent.carid, uses),
    isapproval: ({ trip }, codes) => oneOf(trip.isapproval, codes),
  })

  const cars = outings.map(({ sent }) => sent)
  const used = new Set(cars.map(({ carid }) => carid))
  const hours = added(
    cars.map((car) => dayjs(car.endusetime ?? car.returndate).diff(car.startusetime, 'hour', true)),
  )
  const days =
    dayjs(useEndTime < platform.time() ? useEndTime : platform.time()).diff(useStartTime, 'day') + 1
  const per = (amount: number, count: number) => (count > 0 ? amount / count : 0)
  return {
    summaryOfCount: cars.length,
    totalMileage: Number(added(cars.map(({ totalmileage }) => totalmileage)).toFixed(1)),
    // The passengers of a trip count once, in however many cars they sat.
    carUseNum: added([...new Map(outings.map(({ trip }) => [trip.bizid, trip.usernum])).values()]),
    diaoduRate: per(fleet.filter(({ carId }) => used.has(carId)).length * 100, fleet.length),
    carUseRate: per(cars.length, fleet.length * days),
    usingRate: per(hours, fleet.length * days),
  }
}
