/*
 * Serves cost reports: totals per unit and per vehicle, an older vehicle report that adds trips,
 * an organisation tree, and a year by kind or by month. Handlers read the costs with `findCosts`
 * for the current user, then group them. The list reports hand their groups to `report`, while
 * `tree`, `yearly` and `monthly` shape the other results. Amounts stay in cents while they are
 * added and are converted only for output, to yuan for periods and to units of 10,000 yuan for
 * years.
 */
import type { CostOverview } from '../../../src/features/costs/overview.ts'
import type * as client from '../../../src/features/reports/costs/costTotals.ts'
import { yuan } from '../../../src/kit/money.ts'
import { withCode0 } from '../../core/endpoints.ts'
import {
  fullName,
  type Organisation,
  organisation,
  organisations,
  orgTypes,
  unitOf,
  withAncestors,
} from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { filter, isSameValue, page, type Query } from '../../core/queries.ts'
import type { WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { withPermission } from '../../core/rights.ts'
import { centsOf, type Cost, type CostKind, costReaders, dayOf, findCosts } from '../costs/costs.ts'
import { holderFor, nameOf, plateMatcher, vehicleOnRecord } from '../fleet/vehicles.ts'
import { isInTrees, top } from '../organisation/index.ts'
import { grouped, round, sum, usesOfVehicles } from './usage.ts'

const ofKind = (costs: Cost[], asked: CostKind) => centsOf(costs.filter(({ kind }) => kind === asked))

/** The kinds that all reports list separately. Totals include the other kinds too. */
const byKind = <Amount>(amount: (kind: CostKind) => Amount) => ({
  insuranceAmount: amount('insurance'),
  yearAmount: amount('inspection'),
  oilAmount: amount('oil'),
  maintenanceAmount: amount('maintenance'),
  etcAmount: amount('etc'),
  otherAmount: amount('other'),
})

/** Converts cents to units of 10,000 yuan, rounded to the yuan. */
const tenThousands = (cents: number) => Math.round(cents / 100) / 10_000

/**
 * The total is taken from all costs, not from the listed kinds, so it can exceed their sum, for
 * example by parking costs.
 */
const ofPeriod = (costs: Cost[]): client.PeriodTotals => ({
  ...byKind((kind) => yuan(ofKind(costs, kind))),
  totalAmount: yuan(centsOf(costs)),
})

/**
 * Each figure is rounded on its own, so the kinds need not add up to the total: two kinds of 60
 * cents each show as 1 yuan each, but their total of 120 cents also rounds to 1 yuan.
 */
const ofYear = (costs: Cost[]): client.YearTotals => ({
  ...byKind((kind) => tenThousands(ofKind(costs, kind))),
  parkAmount: tenThousands(ofKind(costs, 'parking')),
  summaryOfYearAmount: tenThousands(centsOf(costs)),
})

/** Returns one page of a report with a row for each group, highest cost first. */
function report<Row>(groups: Map<string, Cost[]>, asked: Query, row: (key: string, costs: Cost[]) => Row) {
  // Sorts all groups before paging, so that the first page holds the highest costs of the whole
  // report. Groups with equal totals keep the order of the map.
  const dearest = [...groups].sort(([, one], [, other]) => centsOf(other) - centsOf(one))
  // Rows are built after paging, so the lookups in `row` run only for the groups on this page.
  const data = page(dearest, asked.pageNum, asked.pageSize, 1).map(([key, costs]) => row(key, costs))
  return { code: '0', msg: '', data, totalSize: groups.size }
}

/**
 * Needs a date that starts with four digits and a hyphen; a missing one is refused. `parseInt`
 * stops at the hyphen, so "2026-03" with `yearsBack` 1 gives 2025-01-01 to 2025-12-31.
 */
function yearOf({ date = '' }: Query, yearsBack = 0) {
  if (!/^\d{4}-/.test(date)) throw new Refusal('年份不正确')
  const year = parseInt(date) - yearsBack
  return { from: `${year}-01-01`, to: `${year}-12-31` }
}

export function serveCostSums(platform: Platform) {
  const { get, post } = platform

  post<Query>('/api/carAnalysis/orgCostOverview', withPermission('单位费用总览'), ({ body, user }) => {
    const { orgName, startTime: from, endTime: to } = body
    const costs = filter(findCosts(platform, user, { orgName, from, to }), body, {
      // A cost holds only the `carId`, so the model comes from the vehicle's record.
      carType: ({ carId }, code) => isSameValue(vehicleOnRecord(platform, carId).tCarModelId, code),
    })
    // Costs booked to a department are counted under its unit, so departments get no rows of their
    // own.
    const units = grouped(costs, ({ orgId }) => unitOf(platform, orgId).orgId)
    return report(units, body, (orgId, own): client.UnitCosts => {
      return { orgId, orgName: organisation(platform, orgId).orgName, ...ofPeriod(own) }
    })
  })

  post<Query>('/api/carAnalysis/carAllCost', costReaders, ({ body, user }) => {
    const { carNo, orgId, startTime: from, endTime: to } = body
    const costs = findCosts(platform, user, { carNo, orgId, from, to })
    // Groups by `carId` and looks up the plate only for the row. The unit shown is that of the
    // last cost in the group, even if earlier costs belong to another one.
    return report(
      grouped(costs, ({ carId }) => carId),
      body,
      (carId, own): client.VehicleCosts => ({
        carNo: nameOf(platform, carId),
        unitName: unitOf(platform, own.at(-1)!.orgId).orgName,
        ...ofPeriod(own),
      }),
    )
  })

  // Includes vehicles that have driven but have no costs.
  platform.postForm(
    'ExpenseReports/QueryCarCostList.aspx',
    withPermission('车辆费用报表'),
    ({ body, user }) => {
      const { 'model.CarNo': plate = '', 'model.GroupID': orgId, 'model.PageSize': pageSize } = body
      const [from, to] = [dayOf(body['model.StartTime']), dayOf(body['model.EndTime'])]
      const hasPlate = plateMatcher(platform, plate)
      // Applied to both the trips and the costs, so that the two halves of a row cover the same
      // selection of vehicles.
      const isAsked = ({ carId }: { carId: string }) =>
        hasPlate(carId) &&
        (!body['model.CarMoel'] ||
          isSameValue(vehicleOnRecord(platform, carId).tCarModelId, body['model.CarMoel']))

      const uses = grouped(
        usesOfVehicles(platform, user, { unitId: orgId, startTime: from, endTime: to }).filter(
          ({ vehicle }) => isAsked(vehicle),
        ),
        ({ vehicle }) => vehicle.carId,
      )
      const costs = grouped(
        findCosts(platform, user, { orgId, from, to }).filter(isAsked),
        ({ carId }) => carId,
      )
      // `report` makes its rows from the keys of `costs`, so a vehicle that only has trips needs
      // an empty list there to appear.
      for (const carId of uses.keys()) if (!costs.has(carId)) costs.set(carId, [])

      // `model.PageIndex` starts at 0 but `report` counts pages from 1, so index 0 becomes page
      // "1".
      const paging = { pageNum: String(Number(body['model.PageIndex']) + 1), pageSize }
      const { data, totalSize } = report(costs, paging, (carId, own): CostOverview => {
        const driven = uses.get(carId) ?? []
        // A vehicle without costs was added from `uses`, so it has at least one trip, whose
        // vehicle supplies the organisation.
        const { orgId } = own.at(-1) ?? driven[0].vehicle
        const amount = (kind: CostKind) => yuan(ofKind(own, kind))
        return {
          CarNo: nameOf(platform, carId),
          TotalCost: yuan(centsOf(own)),
          GroupName: unitOf(platform, orgId).orgName,
          TotalMillege: round(sum(driven, ({ kilometres }) => kilometres)),
          UseCarCount: driven.length,
          insurancecost: amount('insurance'),
          checkcost: amount('inspection'),
          OILCOST: amount('oil'),
          maintenancecost: amount('maintenance'),
          parkingcost: amount('parking'),
          crosscost: amount('etc'),
          othercost: amount('other'),
        }
      })
      // A partly filled last page counts as a page: 21 vehicles at 10 for each page give 3.
      return { dataList: data, pages: Math.ceil(totalSize / Number(pageSize)) }
    },
  )

  get(
    '/api/costSummaryMsg/queryByOrg',
    withPermission('部门用车分析'),
    ({ query, user }) => {
      // A requested organisation is first mapped through `holderFor`; without one, the tree starts
      // at the user's top organisation.
      const root = query.orgId
        ? organisation(platform, holderFor(platform, query.orgId))
        : top(platform, user)
      const costs = findCosts(platform, user, { orgId: root.orgId, ...yearOf(query) })
      return [tree(platform, root, costs, isInTrees(platform, user))]
    },
    withCode0,
  )

  get(
    '/api/costSummaryMsg/query',
    withPermission('部门用车分析'),
    ({ query, user }) => {
      const costs = findCosts(platform, user, yearOf(query))
      // Dimension "2" gives the months of one year. Any other value gives the year's totals, and
      // only then are the costs of the year before read.
      return query.dimension === '2'
        ? monthly(costs)
        : yearly(costs, findCosts(platform, user, yearOf(query, 1)))
    },
    withCode0,
  )
}

/** Builds the tree of all visible units, with the departments and fleets that have costs. */
function tree(
  platform: WithTables,
  root: Organisation,
  costs: Cost[],
  isShown: (org: Organisation) => boolean,
) {
  // Puts each cost into the group of every organisation that `withAncestors` returns. A node's
  // group therefore already covers its whole subtree, and adding the children's figures would
  // count costs twice.
  const below = grouped(costs, (cost) => withAncestors(platform, cost.orgId).map(({ orgId }) => orgId))
  // Recurses through the children by `parentId`. A unit is kept if it is visible, even without
  // costs; any other child needs costs at or below it, which also keep a unit that `isShown`
  // rejects.
  const node = ({ orgId }: Organisation): client.CostNode => ({
    orgId,
    orgName: fullName(platform, orgId),
    summaryOfCost: ofYear(below.get(orgId) ?? []),
    childOrgList: organisations(platform)
      .by('parentId', orgId)
      .filter((child) => (child.orgType === orgTypes.unit && isShown(child)) || below.has(child.orgId))
      .map(node),
  })
  return node(root)
}

function yearly(costs: Cost[], former: Cost[]): client.YearlyCosts {
  // Returns a fraction with four decimals: 40,000 cents after 30,000 give 0.3333. With nothing in
  // the former year there is no ratio, so the result is 1 if there are costs now and 0 if there
  // are none.
  const growth = (kind: CostKind) => {
    const [now, before] = [ofKind(costs, kind), ofKind(former, kind)]
    return before ? Number((now / before - 1).toFixed(4)) : Math.sign(now)
  }
  return {
    ...ofYear(costs),
    yearGrowthInsuranceAmount: growth('insurance'),
    yearGrowthYearAmount: growth('inspection'),
    yearGrowthOilAmount: growth('oil'),
    yearGrowthMaintenanceAmount: growth('maintenance'),
    yearGrowthEtcAmount: growth('etc'),
    yearGrowthOtherAmount: growth('other'),
  }
}

function monthly(costs: Cost[]): client.MonthlyCosts {
  // "2026-03-14" gives "03" and then "3", to match the keys without leading zeros that `series`
  // looks up. The year is dropped, so the costs must all be from one year.
  const months = grouped(costs, ({ time }) => String(Number(time.slice(5, 7))))
  // Yields twelve entries in calendar order, such as { "3": 1.2346 } for 1,234,567 cents in March.
  // Months without costs get 0.
  const series = (kind: CostKind) =>
    Array.from({ length: 12 }, (_, index) => String(index + 1)).map((month) => ({
      [month]: tenThousands(ofKind(months.get(month) ?? [], kind)),
    }))
  return {
    oilAmountByMonth: { oilAmountMonth: series('oil') },
    etcAmountByMonth: { etcAmountMonth: series('etc') },
  }
}
