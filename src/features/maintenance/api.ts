/*
 * Reads and writes maintenance requests, their budgets, annexes and scores through the backend.
 * Many calls name a check that decides which replies count as a success. A budget consists of
 * three lists with an endpoint each: they are read at the same time and fail as a whole, but
 * written one after the other. A failed write therefore has to be tested with `isPartial`, to
 * learn whether earlier lists may already be stored.
 */
import type { Upload } from '@/kit/asking/uploads'
import type { RecordWrite } from '@/kit/deciding/task'
import { asPage, type Listed } from '@/kit/reading/pagedList'
import { type Query, withoutEmpty } from '@/outside/address'
import {
  type Failure,
  get,
  isUnanswered,
  mapBody,
  post,
  prepare,
  put,
  type Reply,
  type StoredFile,
  uploadTo,
} from '@/outside/backend'
import { anyReply, code0, dataOrNoError, dataPresent, recordPresent } from '@/outside/success'
import {
  type BudgetLines,
  type CostAnalysis,
  type LastShop,
  type Maintenance,
  type MaintenanceForm,
  type MaintenanceRow,
  maintenanceStatus,
} from './records'

const resource = '/api/talMaintenanceApplys'
const written = { success: anyReply }

export const fileMaintenance = (form: MaintenanceForm) =>
  post('/api/createTalMaintenanceApplys', form, { success: dataPresent })

/**
 * Encoding keeps an id with a slash or question mark within one path segment.
 */
const recordAt = (bizid: string) => `${resource}/${encodeURIComponent(bizid)}`

/**
 * Converts `status` to a number, because `maintenanceUpdate` compares it strictly with the codes
 * in `maintenanceStatus`. The text "3" would match none of them.
 */
export const readMaintenance = (bizid = '') =>
  mapBody(get<Maintenance>(recordAt(bizid), { success: recordPresent, keepsNulls: true }), (record) => ({
    ...record,
    status: Number(record.status),
  }))

/**
 * The result depends on the status. A filed record gives a write marked as a correction. For any
 * other status, the write also carries a GET for the same record and names `status` as its member.
 */
export function maintenanceUpdate(record: Maintenance): RecordWrite {
  const update = prepare('PUT', resource, record, 'anyReply')
  if (record.status === maintenanceStatus.filed) return { ...update, isCorrection: true }
  const reading = prepare('GET', recordAt(record.bizid), undefined, 'recordPresent')
  return { ...update, reading, members: ['status'] }
}

export const readLastShop = (userId: string) =>
  get<{ data?: LastShop }>(`/api/getTalRepairbyName/${encodeURIComponent(userId)}`)

/**
 * Builds a reader for one path. `page` is sent unchanged, without adding 1. The filter is spread
 * last, so an entry called `page` or `size` would override the paging.
 */
const list = (path: string) => (filter: Query, page: number, size: number) =>
  asPage(get<Listed<MaintenanceRow>>(path, { query: { page, size, ...withoutEmpty(filter) } }))

export const listMaintenancesForApproval = list('/api/approvalMaintenanceApplyList')
export const listMaintenances = list('/api/normalMaintenanceApplyList')

/** Fails if one of the three requests fails, because an incomplete budget would show a wrong total. */
export async function readBudget(bizid: string): Promise<Reply<BudgetLines>> {
  // `Name` can't be inferred from the path, so each call has to state the list it expects. A null
  // body or missing `data` gives `undefined`, which becomes an empty list below.
  const lines = <Name extends keyof BudgetLines>(path: string) =>
    mapBody(
      get<{ data?: BudgetLines[Name] } | null>(path, {
        query: { 'bizid.equals': bizid },
        success: dataOrNoError,
        keepsNulls: true,
      }),
      (body) => body?.data,
    )
  // None of the requests depends on another, so they run together. The results keep the order of
  // the calls, whichever finishes first.
  const [costs, materials, work] = await Promise.all([
    lines<'maintenanceCostTableData'>('/api/talMaintenanceCostsList'),
    lines<'materialsData'>('/api/talMaintenanceMaterialsList'),
    lines<'manhourData'>('/api/talMaintenanceWorktimesList'),
  ])
  // If several requests fail, the first in this fixed order is reported.
  if (!costs.ok) return costs
  if (!materials.ok) return materials
  if (!work.ok) return work
  // Costs are put in ascending order of `costtype`. Material and work lines are turned round: c,
  // b, a in the reply becomes a, b, c.
  const body = {
    maintenanceCostTableData: costs.body?.sort((one, other) => one.costtype - other.costtype) ?? [],
    materialsData: materials.body?.reverse() ?? [],
    manhourData: work.body?.reverse() ?? [],
  }
  return { ok: true, body }
}

/** True if the server may have saved only a part of the budget. */
export const isPartial = (reply: Failure) => 'isPartial' in reply || isUnanswered(reply)

/**
 * Sends the requests in order until one fails. A retry has to start with the first: for a new budget, this one
 * deletes the lines of an earlier attempt, and the others only add lines.
 */
async function inTurn(...calls: (() => Promise<Reply<unknown>>)[]): Promise<Reply<unknown>> {
  // The calls are passed as functions, so that a request starts only after the one before it has
  // succeeded.
  const reply = await calls[0]()
  if (!reply.ok || calls.length === 1) return reply
  // Marks whatever comes after a successful first call, even a success. If the second of three
  // calls fails, its failure carries the mark; if the first fails, it is returned above without
  // it.
  return Object.assign(await inTurn(...calls.slice(1)), { isPartial: true })
}

export const createBudget = (lines: BudgetLines) =>
  inTurn(
    () => post('/api/createTalMaintenanceCosts', lines.maintenanceCostTableData, written),
    () => post('/api/createTalMaintenanceMaterials', lines.materialsData, written),
    () => post('/api/talMaintenanceWorktimes', lines.manhourData, written),
  )

/**
 * An empty list of materials or work contains no `bizid`, so the query has to name the request.
 */
export const updateBudget = (lines: BudgetLines, bizid: string) =>
  inTurn(
    () => put('/api/updateTalMaintenanceCosts', lines.maintenanceCostTableData, written),
    () => put('/api/updateTalMaintenanceMaterials', lines.materialsData, { ...written, query: { bizid } }),
    () => put('/api/talMaintenanceWorktimes', lines.manhourData, { ...written, query: { bizid } }),
  )

/** Succeeds if the response contains a path, whatever its code. */
export const uploadSheet: Upload = (file, progress) =>
  uploadTo('/api/uploadFile?addressUrl=SpecialMissionUrl', file, {
    progress,
    success: (body) => Boolean((body as Partial<StoredFile>).data?.fileUrl),
  })

export const insertAnnex = (record: Maintenance) => post('/api/insertAnnex', record, written)
export const updateAnnex = (record: Maintenance) => post('/api/updateAnnex', record, written)
export const setScore = (record: Maintenance) => post('/api/setScore', record, written)

/**
 * Parts of the analysis may be absent, so callers need a fallback for each.
 */
export const analyseCosts = (period: Query) =>
  get<{ data?: Partial<CostAnalysis> }>('/api/carMaintenanceCostAnalysis', { query: period, success: code0 })
