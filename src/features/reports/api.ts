/*
 * Requests the cost reports by unit and vehicle, the cost tree, and the counts, figures and yearly
 * sums of the analysis. The two reports share `report`, which adds the period and the paging, and
 * the two summaries share `costSummary`, which differs by dimension and required members. Where a
 * response must be complete, `holding` receives paths derived from the tables that also drive the
 * display.
 */
import { asPage } from '@/kit/pagedList'
import { boundsOf, type Period, type wholeDays } from '@/kit/period'
import { get, post } from '@/outside/backend'
import { bodyPresent, code0, type Success } from '@/outside/success'
import { carUseIds, type Provision, tiles } from './analysis'
import {
  type CostNode,
  costTypes,
  type MonthlyCosts,
  slices,
  type UnitCosts,
  type VehicleCosts,
  type YearlyCosts,
} from './costTotals'

/**
 * `page` counts from 0 and the server from 1, so page 0 is requested as `pageNum: 1`. The bounds
 * of the period are spread after `asked` and would replace fields of the same name.
 */
const report = <Row>(name: string, period: Period, asked: object, page: number, pageSize: number) =>
  asPage(
    post<{ data?: Row[] }>(
      `/api/carAnalysis/${name}`,
      { ...asked, ...boundsOf(period), isExport: 0, pageNum: page + 1, pageSize },
      { success: code0 },
    ),
  )

/**
 * The filter's `carValue` is sent under the name `carType`. The fields that are not taken out by
 * name stay in `period` and go only to `boundsOf`.
 */
export const fetchUnitCosts = (
  { carValue: carType, orgName, ...period }: Period & { carValue: string; orgName: string },
  page: number,
  size: number,
) => report<UnitCosts>('orgCostOverview', period, { carType, orgName }, page, size)

export const fetchVehicleCosts = (
  { carNo, orgId, ...period }: Period & { carNo: string; orgId: string },
  page: number,
  size: number,
) => report<VehicleCosts>('carAllCost', period, { carNo, orgId, carType: '' }, page, size)

const newYear = (year: string) => `${year}-01-01 00:00:00`

/**
 * A failed request and a response without an array both give `undefined`, so callers can't tell
 * them apart. An empty array is returned as it is.
 */
export async function fetchCostTree({ year, orgId, orgName }: Record<'year' | 'orgId' | 'orgName', string>) {
  const query = { date: newYear(year), orderType: '', orgId, orgName, institutionalNature: '' }
  const reply = await get<{ data?: CostNode[] }>('/api/costSummaryMsg/queryByOrg', { query })
  return reply.ok && Array.isArray(reply.body.data) ? reply.body.data : undefined
}

/** A reply that lacks one of these members ("data.oilAmount") has failed. */
const holding =
  (paths: string[]): Success =>
  (body, status) =>
    bodyPresent(body, status) &&
    paths.every((path) => path.split('.').reduce((held, name) => Object(held)[name], body) !== undefined)

export type BaseCounts = Record<'totalNumOfDept' | 'totalNumOfCars' | 'totalNumOfDrivres', number>

/**
 * The paging values are constants; a caller varies only the natures of the units, for example
 * "2,3".
 */
export const queryBaseInfo = (institutionalnature: string) =>
  get<BaseCounts>('/api/basicMsg/query', {
    query: { pageNum: 1, pageSize: 10, page: 1, size: 10, institutionalnature, orgType: '0', carKind: '1' },
  })

export function queryEnsureInfo({ startTime: starttime, endTime: endtime }: ReturnType<typeof wholeDays>) {
  const unpaged = { isExport: 0, pageNum: 0, pageSize: 0, page: 1, size: 0 }
  return get<Provision>('/api/ensureMsg/query', {
    query: { carUseIds, starttime, endtime, isapproval: 9, ...unpaged },
    success: holding(tiles.map(({ field }) => `${field}.${field}`)),
  })
}

/**
 * Members are given relative to `data`: "oilAmount" is checked as "data.oilAmount", and
 * "oilAmountByMonth.oilAmountMonth" one level deeper.
 */
const costSummary = <Data>(year: string, dimension: string, members: string[]) =>
  get<{ data: Data }>('/api/costSummaryMsg/query', {
    query: { date: newYear(year), dimension },
    success: holding(members.map((member) => `data.${member}`)),
  })

/**
 * Each slice needs both its amount and its growth, while the total has no growth and is listed on
 * its own.
 */
export const getCarCostSummary = (year: string) =>
  costSummary<YearlyCosts>(year, '1', [
    costTypes.总.field,
    ...slices.flatMap(({ type, growth }) => [costTypes[type].field, growth]),
  ])

export const gettwoCostSummary = (year: string) =>
  costSummary<MonthlyCosts>(year, '2', ['oilAmountByMonth.oilAmountMonth', 'etcAmountByMonth.etcAmountMonth'])
