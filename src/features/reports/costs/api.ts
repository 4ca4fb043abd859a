/*
 * Requests the cost sums of units and vehicles for a period, and the tree of unit costs for a
 * year. Both reports go through `report`, which adds bounds and paging to their own filter fields.
 */
import { boundsOf, type Period } from '@/kit/asking/period'
import { asPage } from '@/kit/reading/pagedList'
import { get, post } from '@/outside/backend'
import { code0 } from '@/outside/success'
import type { CostNode, UnitCosts, VehicleCosts } from './costTotals'

/**
 * Callers count pages from 0, the server from 1: page 2 is sent as `pageNum: 3`.
 */
const report = <Row>(name: string, period: Period, asked: object, page: number, pageSize: number) =>
  asPage(
    post<{ data?: Row[] }>(
      `/api/carAnalysis/${name}`,
      { ...asked, ...boundsOf(period), isExport: 0, pageNum: page + 1, pageSize },
      { success: code0 },
    ),
  )

export const fetchUnitCosts = (
  { carValue: carType, orgName, ...period }: Period & { carValue: string; orgName: string },
  page: number,
  size: number,
) => report<UnitCosts>('orgCostOverview', period, { carType, orgName }, page, size)

/**
 * `carType` is sent empty, because this filter has no vehicle type.
 */
export const fetchVehicleCosts = (
  { carNo, orgId, ...period }: Period & { carNo: string; orgId: string },
  page: number,
  size: number,
) => report<VehicleCosts>('carAllCost', period, { carNo, orgId, carType: '' }, page, size)

/** The cost endpoints identify a year by its first second. */
export const newYear = (year: string) => `${year}-01-01 00:00:00`

/**
 * There are three results: the failed reply, the array of nodes, or `undefined` if the request
 * succeeded but `data` is not an array.
 */
export async function fetchCostTree({ year, orgId, orgName }: Record<'year' | 'orgId' | 'orgName', string>) {
  const query = { date: newYear(year), orderType: '', orgId, orgName, institutionalNature: '' }
  const reply = await get<{ data?: CostNode[] }>('/api/costSummaryMsg/queryByOrg', { query })
  if (!reply.ok) return reply
  return Array.isArray(reply.body.data) ? reply.body.data : undefined
}
