import dayjs from 'dayjs'
import type { Provision, Statistic } from '../../../src/features/reports/analysis/analysis.ts'
import type { Platform } from '../../core/platform.ts'
import { filter, oneOf, type Query } from '../../core/queries.ts'
import type { User } from '../../core/users.ts'
import { outingsOf, vehiclesOf } from '../fleet/index.ts'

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
  const { starttime: from, endtime: to } = query
  const fleet = filter(vehiclesOf(platform, user), query, {
    carUseIds: ({ carUseid }, uses) => oneOf(carUseid, uses),
  })
  const ended = outingsOf(platform, user, { from, to }).filter(({ sent }) => sent.returndate)
  const outings = filter(ended, query, {
    carUseIds: ({ vehicle }, uses) => oneOf(vehicle.carUseid, uses),
    isapproval: ({ trip }, codes) => oneOf(trip.isapproval, codes),
  })

  const cars = outings.map(({ sent }) => sent)
  const used = new Set(cars.map(({ carid }) => carid))
  const hours = added(
    cars.map((car) => dayjs(car.endusetime ?? car.returndate).diff(car.startusetime, 'hour', true)),
  )
  const days = dayjs(to < platform.time() ? to : platform.time()).diff(from, 'day') + 1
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
