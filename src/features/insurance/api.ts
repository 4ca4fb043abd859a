/*
 * Builds the insurance requests, from the application through approval, insurer and policy to the
 * rating. Reads, `apply`, `savePolicy` and `rate` go through `get` or `post`, while
 * `resubmission`, `completion`, `approval` and `designation` return a request for the caller to
 * carry out. Endpoints report success differently, so most calls name their own check. The
 * searches and `readRow` share `list`, which translates paging and field names.
 */
import { isApproving, type RecordWrite, type TaskChoice, taskCompletion } from '@/kit/deciding/task'
import type { Listed } from '@/kit/reading/pagedList'
import { type Code, get, mapBody, post, prepare } from '@/outside/backend'
import { anyReply, code0or200, dataOrCode, dataOrNoError, recordPresent } from '@/outside/success'
import type { Application } from './application'
import type {
  Insurance,
  InsuranceRow,
  NamedInsurer,
  PremiumView,
  RecentInsurer,
  SentPolicy,
  SentRating,
} from './records'

/**
 * Encoding keeps an id within one path segment: "A/1" becomes "A%2F1".
 */
const recordAt = (id: string) => `/api/talCarInsurances/${encodeURIComponent(id)}`

export const readInsurance = (id = '') => get<Insurance>(recordAt(id), { success: recordPresent })

export const readRecentInsurer = (userName: string) =>
  get<{ data?: RecentInsurer }>(`/api/insurance/recentCompany/${encodeURIComponent(userName)}`)

export const apply = (form: Application) => post('/api/insurance/apply', form, { success: anyReply })

export function resubmission(
  form: Application,
  id: string,
  { taskId, processInstanceId }: TaskChoice,
): RecordWrite {
  // A correction goes to the same endpoint as a first application, so these ids are what sets it
  // apart. The record's id is sent under two names.
  const sent = { ...form, taskId, id, processInstanceId, carInsuranceId: id }
  return { ...prepare('POST', '/api/insurance/apply', sent, 'anyReply'), isCorrection: true }
}

export const completion = (choice: TaskChoice, comment?: string) =>
  taskCompletion(choice, { persistentMap: null, comment })

/**
 * "0" approves and "1" rejects, the same coding as `approvaloption` in `Insurance`. An empty
 * opinion becomes undefined.
 */
export const approval = (carInsuranceId: string, { line, opinion }: TaskChoice) =>
  prepare('POST', '/api/insurance/approve', {
    carInsuranceId,
    approvalOption: isApproving(line) ? '0' : '1',
    approvalAdvice: opinion || undefined,
  })

/**
 * Takes the company id out of the insurer because this endpoint spells the key in lower case. The
 * other insurer fields keep their names.
 */
export const designation = (
  carInsuranceId: string,
  { insuranceCompanyId, ...insurer }: NamedInsurer,
): RecordWrite => ({
  ...prepare('POST', '/api/insurance/specifyCompany', {
    carInsuranceId,
    insurancecompanyid: insuranceCompanyId,
    ...insurer,
  }),
  reading: prepare('GET', recordAt(carInsuranceId), undefined, 'recordPresent'),
  members: ['status'],
})

/**
 * The first three fields are required but may be empty strings, as in `defaultSearch`.
 */
interface InsuranceSearch {
  carNo: string
  startTime: string
  endTime: string
  insuranceStatus?: Code[]
  carInsuranceId?: string
  frameNo?: string
  insuranceType?: string
  orgId?: string
  orgName?: string
}

/** Doesn't use `asPage`, which would treat a response without a body as an empty list. */
function list(path: string, search: Partial<InsuranceSearch>, page: number, pageSize: number) {
  const { startTime: applyStartTime, endTime: applyEndTime, ...others } = search
  // Callers count pages from 0 and the server from 1, so page 0 is sent as `pageNum` 1.
  const asked = { ...others, applyStartTime, applyEndTime, pageNum: page + 1, pageSize }
  // A missing or non-numeric `totalSize` gives a total of 0. `rows` is passed on as received, so
  // callers must allow for it being absent.
  return mapBody(post<Listed<InsuranceRow>>(path, asked, { success: dataOrCode }), (body) => ({
    rows: body.data,
    total: Number(body.totalSize) || 0,
  }))
}

export const listInsurancesForApproval = (search: InsuranceSearch, page: number, size: number) =>
  list('/api/insurance/queryApproval', search, page, size)

export function listInsurances(search: InsuranceSearch, page: number, size: number) {
  // Drops only empty strings; an empty array or undefined stays in. The approval search sends its
  // empty strings.
  const filled = Object.entries(search).filter(([, value]) => value !== '')
  return list('/api/insurance/query', Object.fromEntries(filled), page, size)
}

/** Reads the current list row of a record. */
export const readRow = (id: string) =>
  mapBody(list('/api/insurance/query', { carInsuranceId: id }, 0, 10), ({ rows }) =>
    rows?.find(({ carInsuranceId }) => String(carInsuranceId) === String(id)),
  )

/** Reads the premiums of a policy. The response has no body until a policy is entered. */
export const readPremiums = ({ carinsuranceid, insurancesynum }: Insurance) =>
  mapBody(
    post<{ data?: Partial<PremiumView> | null } | null>(
      '/api/insurance/view',
      { carInsuranceId: carinsuranceid, insuranceNo: insurancesynum ?? null },
      { success: dataOrNoError },
    ),
    (body) => body?.data,
  )

/**
 * A form's `Policy` has to pass through `asSent` first, which builds the `insuranceCostItems` it
 * lacks.
 */
export const savePolicy = (policy: SentPolicy) =>
  post('/api/insurance/completeCostDetail', policy, { success: code0or200 })

export const rate = (rating: SentRating) => post('/api/insurance/completeScore', rating)
