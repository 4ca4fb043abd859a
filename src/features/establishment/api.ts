/*
 * Holds the requests for quota and vehicle adjustments, which go to two backends. Lists, filing,
 * correction, confirmation, withdrawal and deletion use the main backend under `resource`, and
 * list rows pass through `withCodes`, so that screens can compare codes as strings. Opinions,
 * consultation and batch decisions use the pel service, where a decision first needs the pel user.
 * Each call names the success rule that fits its reply, because the endpoints report success
 * differently.
 */
import type { Business, Filter } from '@/features/applications/business'
import { submission, workflowAt } from '@/features/applications/decision'
import { consultationAt } from '@/features/pel/api'
import type { ApprovalItem, ItemDecision as PelDecision } from '@/features/pel/approvalItems'
import { asPelUser } from '@/features/pel/user'
import type { AttachmentReference } from '@/kit/asking/uploads'
import { completionOf, isApproving, type TaskChoice } from '@/kit/deciding/task'
import { asPage, type Listed } from '@/kit/reading/pagedList'
import { withoutEmpty } from '@/outside/address'
import { type Code, get, mapBody, pel, post, prepare } from '@/outside/backend'
import { persistent } from '@/outside/storage'
import { code0or100or200, code200, dataOrCode, dataPresent } from '@/outside/success'
import type {
  AdjustableCar,
  AdjustmentOpinion,
  AdjustmentRequest,
  AdjustmentRow,
  EnteredAdjustment,
} from './records'

const resource = '/api/establishAdjust'

/** Converts the codes to strings, because the server may send numbers. */
const withCodes = (row: AdjustmentRow): AdjustmentRow => ({
  ...row,
  adjustType: String(row.adjustType ?? ''),
  approveStatus: String(row.approveStatus ?? ''),
})

/**
 * Pages count from 0 in the app and from 1 on this server, so page 0 is sent as `pageNum` 1. If
 * the reply has no `data`, the rows stay undefined instead of becoming an empty list.
 */
const list = (operation: string, filter: Filter, page: number, pageSize: number) =>
  asPage(
    post<Listed<AdjustmentRow>>(
      `${resource}/${operation}`,
      {
        pageNum: page + 1,
        pageSize,
        isExport: 0,
        ...withoutEmpty({
          establishmentId: filter.number,
          applyOrgId: filter.orgId,
          applyOrgName: filter.orgName,
          applyStartTime: filter.startTime,
          applyEndTime: filter.endTime,
          approveStatus: filter.status,
          adjustType: filter.kind,
        }),
      },
      { success: dataOrCode, keepsNulls: true },
    ),
    ({ data, totalSize }) => [data?.map(withCodes), totalSize],
  )

/** An empty `kind` lists requests of all kinds. */
export const adjustmentLists = (kind: string): Business<AdjustmentRow>['lists'] => ({
  // `kind` comes after the spread, so the kind of the list replaces one in the filter, even when
  // it is empty.
  waiting: (filter, page, size) => list('queryApproval', { ...filter, kind }, page, size),
  all: (filter, page, size) => list('query', { ...filter, kind }, page, size),
})

/** Fields of the request that the form doesn't contain. */
const notEntered = { applyReason: '', applyUrl: '', productionUrl: '' }

/**
 * `entered` is spread last, so the empty defaults apply just to fields it lacks.
 */
export const fileAdjustment = (entered: EnteredAdjustment) =>
  post(`${resource}/apply`, { ...notEntered, ...entered } satisfies AdjustmentRequest, {
    success: dataPresent,
    headers: { 'Content-Type': 'application/json;' },
  })

/** Saves a corrected request and completes its task. Unchanged fields are sent as they were received. */
export const fileAdjustmentAgain = (
  row: AdjustmentRow | undefined,
  request: EnteredAdjustment,
  choice: TaskChoice,
) => {
  // The form holds numbers as text, so values are compared as strings: a received 30 and an
  // entered '30' are equal, and the number 30 is sent back. A received null equals an empty input
  // and stays null. Objects, such as the arrays of cars and letters, count as changed without a
  // comparison.
  const changes = Object.entries(request).filter(
    ([name, value]) =>
      typeof value === 'object' || value !== String(row?.[name as keyof AdjustmentRow] ?? ''),
  )
  // The order of the spreads matters: changes override the received row, and `data`, which
  // completes the task, overrides a field of that name in the row. The record and its task thus
  // travel in one request.
  return post(
    `${resource}/updateOneRecord`,
    { ...row, ...Object.fromEntries(changes), data: completionOf(choice) },
    { success: code0or100or200 },
  )
}

/**
 * The line chosen for the task also determines whether the submission counts as an approval.
 */
export const adjustmentSubmission = ({ establishCarId }: AdjustmentRow, choice: TaskChoice) =>
  submission(resource, establishCarId, choice, isApproving(choice.line))

/**
 * Describes the request with `prepare` instead of posting it here. The reply letter is sent as the
 * name and URL of an uploaded attachment.
 */
export const adjustmentConfirmation = (
  { establishCarId, taskDTO }: AdjustmentRow,
  { annexname, annexurl }: AttachmentReference,
) =>
  prepare('POST', `${resource}/confirm`, {
    processInstanceId: taskDTO?.processInstanceId,
    establishCarId,
    replayLetterName: annexname,
    replyLetter: annexurl,
  })

export const withdrawAdjustment = ({ establishCarId, taskDTO }: AdjustmentRow) =>
  workflowAt(resource).withdraw(establishCarId, taskDTO?.processInstanceId)

export const deleteAdjustment = ({ establishCarId }: AdjustmentRow) =>
  post(`${resource}/delAdjustApply`, { establishCarId }, { success: code200 })

/** Reads how many vehicles the unit may have. */
export const readQuota = (id: Code) =>
  mapBody(
    get<{ data?: { unitcarnum?: Code }[] }>('/api/system/getVornOrgs', { query: { id } }),
    ({ data }) => data?.[0]?.unitcarnum,
  )

/**
 * Limits the search to the unit in storage, read anew on each call. Page 0 is requested as 1.
 */
export const listAdjustable = (carNo: string, page: number, size: number) =>
  asPage(
    get<Listed<AdjustableCar>>('/api/getCarChooseListForEstablishment', {
      query: { carNo, page: page + 1, size, orgId: persistent.read('unitId') },
    }),
  )

/** Loads the approvers' and leaders' opinions on a request from the pel service. */
export const readAdjustmentOpinions = ({ ID }: ApprovalItem) =>
  mapBody(
    pel.post<{ listData?: AdjustmentOpinion[] }>('Authorization/getApprovalInfo', { ID }),
    ({ listData }) => listData ?? [],
  )

export const consultAdjustment = consultationAt('Authorization/consult')

export const decideAdjustments = (items: ApprovalItem[], decision: PelDecision) =>
  asPelUser(({ user_id, family_name }) => {
    // `STATE`, `APPLYTYPE` and `APPLYLEVEL` follow the spread, so the values of each item win over
    // fields of the same name in the shared decision.
    const decisions = items.map(({ ID, STATE, APPLYTYPE, APPLYLEVEL }) => ({
      ID,
      USERID: user_id,
      ...decision,
      STATE,
      APPLYTYPE,
      APPLYLEVEL,
      family_name,
    }))
    // Converts the array to an object with the indexes as keys, as the service expects it.
    return pel.post('Authorization/batchApprovalAuthorization', { ...decisions })
  })
