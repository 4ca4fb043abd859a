/*
 * Handles applications to buy vehicles beyond the standard, from filing through processing,
 * approval and confirmation. The record holds what the applicant wrote, while its progress is read
 * from the approval process, so the two are linked by `processInstanceId`. What a client sends
 * passes through `checked` before it is stored. `serveOverstandard` offers all this as endpoints,
 * and reports.ts builds a second interface on the same functions, table and filters.
 */
import type { PurchaseRow } from '../../../src/features/establishment/purchase/records.ts'
import * as approvals from '../../core/approvals.ts'
import { type Call, withCode0 } from '../../core/endpoints.ts'
import { isWithin, organisation } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { filter, includes, isSameValue, notAfter, notBefore, page, type Query } from '../../core/queries.ts'
import { defineTable, nextKeyOfDay, type WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { everybody, visibleRecords, whoMaySee, withAccess, withPermission } from '../../core/rights.ts'
import type { User } from '../../core/users.ts'
import { currentTask, endProcess } from '../../core/workflow.ts'
import { byOrgOrReaders, sentRecords } from '../assets/readings.ts'
import { purchaseStatus } from './codes.ts'

/** Contains no status: `statusOf` reads it from the approval process. */
export interface Purchase extends Omit<PurchaseRow, 'taskId' | 'approvalStatus'> {
  id: string
  orgId: string
  /**
   * Has to be stored, because `statusOf` reports an application without an open task as passed and
   * so can't tell a revoked one apart.
   */
  isRevoked?: boolean
}

export const purchases = withAccess(
  defineTable<Purchase>('overstandardPurchases', 'id'),
  '申请',
  byOrgOrReaders('id'),
)

/**
 * Serves as the name of the approval and as the node where the applicant holds the application.
 * Comparing a task's node with it therefore tells whether an application was returned.
 */
export const purchaseFiling = '超标准购车申请'
export const confirming = '业务确认'
const pass = { name: '通过', status: { approvalResult: purchaseStatus.passed } }
const back = { name: '驳回', to: purchaseFiling, status: { approvalResult: purchaseStatus.returned } }

/**
 * An application goes from 业务处理 to 业务审批 and then to confirmation. The first two nodes can return
 * it to the applicant, whose 提交 starts again at 业务处理. Confirmation offers only `pass`, and without
 * a `to`, so nothing follows it and the application can't be returned from there.
 */
const approval = approvals.defineApproval<Purchase, never>({
  name: purchaseFiling,
  start: purchaseFiling,
  isRecordedLater: true,
  records: purchases,
  first: '业务处理',
  nodes: {
    业务处理: {
      decides: { role: '业务处理人员', in: 'province' },
      status: {},
      lines: [{ ...pass, to: '业务审批' }, back],
    },
    业务审批: {
      decides: { role: '业务审批人', in: 'province' },
      status: {},
      lines: [{ ...pass, to: confirming }, back],
    },
    [confirming]: { decides: { role: '业务处理人员', in: 'province' }, status: {}, lines: [pass] },
    [purchaseFiling]: { decides: 'applicant', status: {}, lines: [{ name: '提交', to: '业务处理' }] },
  },
  approved: {},
  formValues: (record) => ({
    联系人: record.contactPerson,
    联系人手机号: record.contactPhone,
    数量: [record.carTotalCount, record.carEstablishmentCount, record.personEstablishmentCount],
    超标准事项: record.detail,
    申请理由: record.applyReason,
    申请函: record.applicationLetterUrl,
    证明材料: record.evidenceUrl,
  }),
})

/**
 * Pairs each task with its record. Only `approval` is passed on, so tasks of other kinds of
 * approval stay out.
 */
export const purchaseTasks = (platform: WithTables, user: User, which: 'open' | 'done') =>
  approvals.tasksOf(platform, user, [approval], which)

/**
 * No open task means passed, a task at the filing node means returned, and any other node means
 * waiting. An application at 业务确认 is thus still waiting, although both earlier steps passed it.
 */
export function statusOf(platform: WithTables, { processInstanceId }: Purchase) {
  const task = currentTask(platform, processInstanceId)
  if (!task) return purchaseStatus.passed
  return task.node === purchaseFiling ? purchaseStatus.returned : purchaseStatus.waiting
}

/**
 * This list drives both the type `Written` and the check. A name added here becomes compulsory for
 * applicants, and `writtenIn` in reports.ts won't compile until it supplies it.
 */
const written = [
  'contactPerson',
  'contactPhone',
  'carTotalCount',
  'carEstablishmentCount',
  'personEstablishmentCount',
  'detail',
  'applyReason',
  'applicationLetterUrl',
  'evidenceUrl',
] as const
export type Written = Record<(typeof written)[number], string>

/** Returns only the fields that an applicant may write; refuses if one is missing or invalid. */
function checked(sent: Partial<Written>) {
  // Copies by name, so an `orgId` or `isRevoked` in the body is dropped. A missing field becomes
  // an empty text and a number becomes text, for example 5 becomes '5'.
  const request = Object.fromEntries(
    written.map((name) => [name, String(sent[name] ?? '').trim()]),
  ) as Written
  if (Object.values(request).some((text) => !text)) throw new Refusal('数据填写不完整！')
  const { carTotalCount, carEstablishmentCount, personEstablishmentCount } = request
  const counts = [carTotalCount, carEstablishmentCount, personEstablishmentCount]
  // Accepts '12' but not '0', '05', '-1' or '1.5'. The counts stay texts.
  if (!counts.every((count) => /^[1-9]\d*$/.test(count))) throw new Refusal('数量请输入正整数！')
  return request
}

/**
 * Files for the user's unit, which may differ from the organisation the user belongs to. `checked`
 * runs before `nextKeyOfDay`, so an invalid application uses up no number.
 */
export function filePurchase(platform: Platform, user: User, sent: Partial<Written>) {
  const { orgId, orgName } = organisation(platform, user.unitId)
  return approvals.startApproval(platform, user, approval, {
    ...checked(sent),
    id: nextKeyOfDay(platform, 'CB'),
    orgId,
    orgName,
    createTime: platform.time(),
  })
}

/**
 * Checks only the fields. The caller must make sure that the user may edit the record and that it
 * is still at a stage where this is allowed.
 */
export const changePurchase = (platform: Platform, record: Purchase, sent: Partial<Written>) =>
  approvals.correct(platform, record, checked(sent))

/**
 * Leaves the record in place with a mark. Whether the user may revoke it is for the caller to
 * check.
 */
export function revokePurchase(platform: Platform, user: User, { id, processInstanceId }: Purchase) {
  endProcess(platform, processInstanceId, user, '撤销')
  purchases(platform).change(id, { isRevoked: true })
}

const decision = (user: User, approvalAdvice = '') => ({ approvalPerson: user.username, approvalAdvice })

/** Completes the task and writes the record, for clients that send both in one request. */
export function decidePurchase(
  platform: Platform,
  user: User,
  id: unknown,
  isPassed: boolean,
  opinion?: string,
) {
  const record = purchases(platform).get(id)
  // The task is looked up now instead of being sent by the client, so the decision applies to
  // whichever node the application has reached.
  const taskId = currentTask(platform, record.processInstanceId)?.taskId
  if (!taskId) throw new Refusal('该申请已处理', 409)
  // The line is chosen by its name. At the confirming node only 通过 exists, so `isPassed` must be
  // true there.
  const completion = { taskId, lineKey: isPassed ? pass.name : back.name, comment: opinion }
  return approvals.decide(platform, user, record, completion, decision(user, opinion))
}

export const purchaseFilters = (platform: WithTables) => ({
  id: ({ id }: Purchase, text: string) => includes(id, text),
  // Matches in both directions: a search for a unit finds applications of organisations below it
  // and also of those above it.
  orgId: ({ orgId }: Purchase, place: string) =>
    isWithin(platform, orgId, place) || isWithin(platform, place, orgId),
  orgNature: ({ orgId }: Purchase, code: string) =>
    isSameValue(organisation(platform, orgId).institutionalnature, code),
  applyStartTime: ({ createTime }: Purchase, day: string) => notBefore(createTime, day),
  applyEndTime: ({ createTime }: Purchase, day: string) => notAfter(createTime, day),
  approvalStatus: (record: Purchase, code: string) => isSameValue(statusOf(platform, record), code),
})

/** Sorts by the time when a purchase was filed or sent to the user. */
export function newestFirst(platform: WithTables, user: User, found: Purchase[]) {
  const sent = sentRecords(platform, user)
  // A record sent to the user on the 5th counts as of the 5th, even if it was filed on the 1st.
  const reached = ({ id, createTime }: Purchase) => sent.get(id) ?? createTime
  // Sorts the given array in place. Comparing as text gives the right order only while the times
  // share one format.
  return found.sort((one, other) => reached(other).localeCompare(reached(one)))
}

export function serveOverstandard(platform: Platform) {
  const { post } = platform

  post<Partial<PurchaseRow>>(
    '/api/carSuperStandard/add',
    withPermission('车辆购置申请'),
    ({ body, user }) => {
      // The id decides: without one the application is new, with one a returned application is
      // sent again under the same id.
      if (!body.id) return filePurchase(platform, user, body).id
      const record = purchases(platform).get(body.id)
      return approvals.resubmit(platform, user, record, checked(body)).id
    },
    withCode0,
  )
  post(
    '/api/carSuperStandard/approve',
    whoMaySee(purchases, 'id'),
    ({ body: { taskId, approvalAdvice }, user }: Call<PurchaseRow>, record) => {
      approvals.recordDecision(platform, user, record, decision(user, approvalAdvice), taskId)
    },
    withCode0,
  )

  // `first` is the number that the client gives to the first page: 1 for the tasks and 0 for the
  // search. `totalSize` counts the matches before paging.
  const list = (
    found: { record: Purchase; taskId?: string }[],
    { pageNum, pageSize }: Query,
    first: 0 | 1,
  ) => ({
    data: page(found, pageNum, pageSize, first).map(({ record, taskId }): PurchaseRow => ({
      ...record,
      taskId,
      approvalStatus: statusOf(platform, record),
    })),
    totalSize: found.length,
  })
  post<Query>('/api/carSuperStandard/queryApproval', everybody, ({ body, user }) => {
    // Filters a list of one record at a time, so that each match keeps its task, whose id the
    // client needs for the decision.
    const found = purchaseTasks(platform, user, 'open').filter(
      ({ record }) => filter([record], body, purchaseFilters(platform)).length,
    )
    return list(
      found.map(({ record, task }) => ({ record, taskId: task.taskId })),
      body,
      1,
    )
  })
  // Inside this handler `purchases` is the list of records that the user may see, not the table of
  // the same name.
  post('/api/carSuperStandard/query', visibleRecords(purchases), ({ body, user }: Call<Query>, purchases) => {
    // Leaves out revoked purchases, because this interface has no status for them.
    const standing = newestFirst(platform, user, purchases).filter(({ isRevoked }) => !isRevoked)
    const found = filter(standing, body, purchaseFilters(platform))
    return list(
      found.map((record) => ({ record })),
      body,
      0,
    )
  })
}
