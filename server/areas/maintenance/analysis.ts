/*
 * Serves the maintenance costs of a chosen year, month or week in three breakdowns: by vehicle
 * model, by vehicle age and by workshop. `daysOf` turns the query into a first and last day,
 * `findCosts` picks the costs for this user, and `sums` is applied once per breakdown. The three
 * lists cover the same costs, so they share one total.
 */
import dayjs from 'dayjs'
import type { CostAnalysis } from '../../../src/features/maintenance/records.ts'
import { codeTable } from '../../core/codeTable.ts'
import { withCode0 } from '../../core/endpoints.ts'
import type { Platform } from '../../core/platform.ts'
import type { Query } from '../../core/queries.ts'
import { Refusal } from '../../core/refusal.ts'
import { withPermission } from '../../core/rights.ts'
import { centsOf, type Cost, findCosts } from '../costs/costs.ts'
import { vehicleOnRecord } from '../fleet/vehicles.ts'

/** Age groups of two years each; the last one has no upper limit. */
const ages = ['2年以内', '2-4年', '4-6年', '6-8年', '8年以上']

/**
 * A code outside this table gives no unit, which `daysOf` refuses.
 */
const units: Record<string, 'year' | 'month' | 'week' | undefined> = codeTable({
  1: 'year',
  2: 'month',
  3: 'week',
})

/** Returns the first and last day of a year, month or week. Week 1 contains 1 January. */
function daysOf({ type, years, number }: Query) {
  const unit = units[type]
  const newYear = dayjs(new Date(Number(years), 0))
  if (!unit || !newYear.isValid()) throw new Refusal('请选择时间类型！')
  // Type 2 with number 3 in 2025 gives 2025-03-01 to 2025-03-31. Weeks count from the one around 1
  // January, so week 1 may begin in December. A year ignores the number.
  const first = newYear.startOf(unit).add(unit === 'year' ? 0 : Number(number) - 1, unit)
  return { from: first.format('YYYY-MM-DD'), to: first.endOf(unit).format('YYYY-MM-DD') }
}

/** Sums up the costs by key, sorted by key. */
const sums = (costs: Cost[], keyOf: (cost: Cost) => string) =>
  [...new Set(costs.map(keyOf))].sort().map((key) => ({
    key,
    totalprice: centsOf(costs.filter((cost) => keyOf(cost) === key)) / 100,
  }))

export function serveAnalysis(platform: Platform) {
  const vehicle = ({ carId }: Cost) => vehicleOnRecord(platform, carId)
  const ageOf = (cost: Cost) => {
    // A cost dated before the vehicle's first day counts as age 0. Five full years give floor(2.5)
    // = 2, "4-6年"; eleven give 5, which is capped at 4, "8年以上".
    const years = Math.max(0, dayjs(cost.time).diff(vehicle(cost).initalldate, 'year'))
    return String(Math.min(Math.floor(years / 2), ages.length - 1))
  }

  platform.get(
    '/api/carMaintenanceCostAnalysis',
    withPermission('维保查询', '维保费用'),
    ({ query, user }): CostAnalysis => {
      const costs = findCosts(platform, user, { kind: 'maintenance', ...daysOf(query) })
      // Models and ages keep the order of their keys; workshops are sorted again, the highest
      // costs first. Costs without a company share one row.
      return {
        model: sums(costs, (cost) => vehicle(cost).tCarModelId).map(({ key, totalprice }) => ({
          carmodel: key,
          totalprice,
        })),
        carServiceLifeMap: sums(costs, ageOf).map(({ key, totalprice }) => ({
          caruseryear: ages[Number(key)],
          totalprice,
        })),
        factory: sums(costs, ({ company }) => company ?? '')
          .map(({ key, totalprice }) => ({ maintenanceshop: key, totalprice }))
          .sort((one, other) => other.totalprice - one.totalprice),
      }
    },
    withCode0,
  )
}
