/*
 * Requests the counts, figures, trips and cost sums of the analysis. For figures and cost sums,
 * the required members are derived from `tiles`, `costTypes` and `slices`, the same tables that
 * the calculations use, so a new entry there also becomes a condition for a successful response. A
 * response that lacks such a member counts as failed and doesn't reach the calculations.
 */
import type { wholeDays } from '@/kit/asking/period'
import { asPage, type Listed } from '@/kit/reading/pagedList'
import { get } from '@/outside/backend'
import { recordPresent, type Success } from '@/outside/success'
import { newYear } from '../costs/api'
import { costTypes, type MonthlyCosts, slices, type YearlyCosts } from '../costs/costTotals'
import type { Provision } from './analysis'
import { carUseIds, tiles } from './statistics'

/** Returns a success test that requires these paths in the response, for example "data.oilAmount". */
const holding =
  (paths: string[]): Success =>
  (body) =>
    paths.every((path) => path.split('.').reduce((held, name) => Object(held)[name], body) !== undefined)

export type BaseCounts = Record<'totalNumOfDept' | 'totalNumOfCars' | 'totalNumOfDrivres', number>

export const queryBaseInfo = (institutionalnature: string) =>
  get<BaseCounts>('/api/basicMsg/query', {
    query: { pageNum: 1, pageSize: 10, page: 1, size: 10, institutionalnature, orgType: '0', carKind: '1' },
    success: recordPresent,
  })

/**
 * Only the current value of a tile is required, such as `carUseNum.carUseNum`. `carUseNumLastYear`
 * may be absent; `computeLastYear` then returns no change.
 */
export function queryEnsureInfo({ startTime: starttime, endTime: endtime }: ReturnType<typeof wholeDays>) {
  const unpaged = { isExport: 0, pageNum: 0, pageSize: 0, page: 1, size: 0 }
  return get<Provision>('/api/ensureMsg/query', {
    query: { carUseIds, starttime, endtime, isapproval: 9, ...unpaged },
    success: holding(tiles.map(({ field }) => `${field}.${field}`)),
    // Without this option, `null` figures would be removed, and `holding` would reject the response.
    keepsNulls: true,
  })
}

/** A unit in the tree of a figure. `auth` is true if the user may open the trips behind its value. */
export interface ProvisionNode {
  id: string
  name: string
  appendMsg?: string
  auth?: boolean
  children?: ProvisionNode[]
}

export async function fetchProvisionTree(query: object) {
  const reply = await get<ProvisionNode[]>('/api/ensureMsgGather/queryForMobile', {
    query: { ...query, isExport: 0 },
    success: Array.isArray,
  })
  // Success yields the bare array, failure the whole reply, so callers must tell the two apart,
  // for example with `Array.isArray`.
  return reply.ok ? reply.body : reply
}

export interface ProvisionOrder {
  bizid: string
  carNo?: string
  isapproval: string
  isapprovalName?: string
  createdon?: string
  contactsname?: string
  orgName?: string
  parentOrgName?: string
  preusetime?: string
  prereturntime?: string
}

/**
 * `page` is sent unchanged here, while the cost reports send `page + 1`.
 */
export const listProvisionOrders = (query: object, page: number, size: number) =>
  asPage(get<Listed<ProvisionOrder>>('/api/ensureMsgDetail/query', { query: { ...query, page, size } }))

const costSummary = <Data>(year: string, dimension: string, members: string[]) =>
  get<{ data: Data }>('/api/costSummaryMsg/query', {
    query: { date: newYear(year), dimension },
    success: holding(members.map((member) => `data.${member}`)),
    keepsNulls: true,
  })

/**
 * `slices` doesn't contain the total, so it is added by hand. With two fields for each of the six
 * slices, 13 members are required. Parking costs are not among them.
 */
export const getCarCostSummary = (year: string) =>
  costSummary<YearlyCosts>(year, '1', [
    costTypes.总.field,
    ...slices.flatMap(({ type, growth }) => [costTypes[type].field, growth]),
  ])

/**
 * An empty list of months passes the test, since only `undefined` counts as lacking.
 */
export const gettwoCostSummary = (year: string) =>
  costSummary<MonthlyCosts>(year, '2', ['oilAmountByMonth.oilAmountMonth', 'etcAmountByMonth.etcAmountMonth'])
