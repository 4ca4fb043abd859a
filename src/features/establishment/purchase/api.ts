/*
 * Holds the requests for purchases above the standard. Lists, filing and the storing of decisions
 * use the main backend, while opinions, consultation and batch decisions use the pel service.
 * `purchaseResubmission` and `purchaseDecision` only describe a write, which the caller sends once
 * the task is completed.
 */
import { consultationAt } from '@/features/pel/api'
import type { ApprovalItem, ItemDecision as PelDecision } from '@/features/pel/approvalItems'
import { asPelUser } from '@/features/pel/user'
import type { Decision } from '@/kit/deciding/approval'
import { isApproving, type RecordWrite } from '@/kit/deciding/task'
import { publicFun } from '@/kit/publicFun'
import { asPage, type Listed } from '@/kit/reading/pagedList'
import { mapBody, pel, post, prepare } from '@/outside/backend'
import { persistent } from '@/outside/storage'
import { dataOrCode } from '@/outside/success'
import { defaultPurchaseFilter } from './purchase'
import type { PurchaseOpinion, PurchaseRequest, PurchaseRow } from './records'

const resource = '/api/carSuperStandard'
type Filter = typeof defaultPurchaseFilter

/** Formats the time of a row for display. */
const shown = (row: PurchaseRow): PurchaseRow => ({
  ...row,
  createTime: row.createTime && publicFun.dateFormat('YYYY-mm-dd HH:MM:SS', row.createTime),
})

/**
 * Sends `pageNum` unchanged, so each caller must convert its page to the count its endpoint uses.
 * `orgName` is left out of the search.
 */
const search = (pageNum: number, pageSize: number, filter: Filter, more?: object) => ({
  pageNum,
  pageSize,
  applyStartTime: filter.startTime,
  applyEndTime: filter.endTime,
  id: filter.id,
  orgId: filter.orgId,
  ...more,
})

const list = (operation: string, ...asked: Parameters<typeof search>) =>
  asPage(
    post<Listed<PurchaseRow>>(`${resource}/${operation}`, search(...asked), {
      success: dataOrCode,
      keepsNulls: true,
    }),
    ({ data, totalSize }) => [data?.map(shown), totalSize],
  )

/**
 * This endpoint counts pages from 1, unlike the one of `listPurchases`: page 0 becomes 1 here and
 * stays 0 there.
 */
export const listWaitingPurchases = (filter: Filter, page: number, size: number) =>
  list('queryApproval', page + 1, size, filter)

/** The first page of this list is 0. */
export const listPurchases = (
  { orgNature, approvalStatus, ...filter }: Filter & { orgNature: string; approvalStatus: string },
  page: number,
  size: number,
) => list('query', page, size, filter, { orgNature, approvalStatus })

export const filePurchase = (request: PurchaseRequest) => post(`${resource}/add`, request)

/** Stores a corrected request. Like `purchaseDecision`, it is sent after the task is completed. */
export const purchaseResubmission = (request: PurchaseRequest): RecordWrite => ({
  ...prepare('POST', `${resource}/add`, request, 'anyReply'),
  isCorrection: true,
})
/**
 * Sends the whole record back with the decision added. The results match the values of
 * `purchaseStatuses`: 1 for approved and 3 for returned.
 */
export const purchaseDecision = ({ record, opinion, line }: Decision<PurchaseRow>) =>
  prepare(
    'POST',
    `${resource}/approve`,
    {
      ...record,
      approvalPerson: persistent.read('username'),
      approvalAdvice: opinion,
      approvalResult: isApproving(line) ? 1 : 3,
    },
    'anyReply',
  )

/** Loads the approvers' opinions on a request from the pel service. */
export function readPurchaseOpinions({ ID }: ApprovalItem) {
  // The path is needed twice, as the address of the call and as a field of its body.
  const url = 'overstandard/retrieve_overstandard_approve'
  return mapBody(
    pel.post<{ listData?: PurchaseOpinion[] }>(url, { ID, url }),
    ({ listData }) => listData ?? [],
  )
}

export const consultPurchase = consultationAt('overstandard/consult')

/**
 * One call decides all items: their IDs go in a list, with a shared result and opinion. The
 * remaining fields of the decision are nested in `approveItem`. `USERID` carries the `name` of the
 * pel user, whereas adjustment decisions send `user_id`.
 */
export const decidePurchases = (items: ApprovalItem[], { RESULT, OPINION, ...approveItem }: PelDecision) =>
  asPelUser(({ name }) =>
    pel.post('overstandard/insert_approveBatch', {
      IDS: items.map(({ ID }) => ID),
      OPINION,
      RESULT,
      USERID: name,
      approveItem,
    }),
  )
