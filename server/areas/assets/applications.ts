import type { CountedBusiness } from '../../../src/features/home/todo.ts'
import type { RowTask } from '../../../src/features/applications/records.ts'
import * as approvals from '../../core/approvals.ts'
import { isWithin, organisation } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { filter, type Filters, notAfter, notBefore, type Query } from '../../core/queries.ts'
import { defineTable, nextKey, type WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { type Test, withAccess } from '../../core/rights.ts'
import type { Role } from '../../core/roles.ts'
import { maySeeOrg, type User } from '../../core/users.ts'
import { type Completion, currentTask, noteChanges, noteOutcome, type Said } from '../../core/workflow.ts'
import { vehicles } from '../fleet/vehicles.ts'
import { progress, stage } from './codes.ts'
import { sendToRead, sentRecords } from './readings.ts'
import type { AttachmentReference } from '../../../src/kit/asking/uploads.ts'
import type { Code } from '../../../src/outside/backend.ts'

/** The fields that all vehicles of an application share. */
export interface Head {
  contact: string
  phone: string
  letters: AttachmentReference[]
  remark?: string
  opinion?: string
}

interface Application extends Head {
  number: string
  orgId: string
  applicantId: string
  filed: string
}

/** Visible to users who see the unit, and to leaders who were sent one of the application's vehicles. */
export const byApplication: Test<Pick<Item, 'orgId' | 'number'>> = (platform, user) => {
  const sees = maySeeOrg(platform, user)
  const sent = [...sentRecords(platform, user).keys()]
  return ({ orgId, number }) => sees(orgId) || sent.some((id) => id.startsWith(`${number}-`))
}

/** The older screens let every user of the applying unit change an application. */
export const byOwnUnit: Test<Item> =
  (_, { unitId }) =>
  ({ orgId }) =>
    orgId === unitId

export const applications = withAccess(
  defineTable<Application>('applications', 'number'),
  '申请',
  byApplication,
)

/** One vehicle of an application, with its own approval process. */
export interface Item {
  id: string
  number: string
  orgId: string
  processInstanceId: string
  stage: string
  progress: string
}

/** The fields that a business adds to `Item`. */
export type Own<Row> = Omit<Row, keyof Item>

interface Description<Row extends Item> {
  name: string
  /** Name of the applicant's step in the history. Default: `name`. */
  start?: string
  /** Prefix of the application numbers. */
  prefix: string
  records: approvals.Approval<Row>['records']
  /** The menu functions that allow users to apply, decide and search. */
  functions: { apply: string; approve: string; query: string }
  count?: CountedBusiness
  asksFor?: string
  /** Id of the existing vehicle, if any. The application ends when this vehicle leaves its unit. */
  vehicleOf(item: NoInfer<Row>): unknown
  /** Form fields about the vehicle, by label. The history names those that a resubmission changed. */
  asks(item: NoInfer<Row>): Said
  /** The negative decisions that an approver can choose. Default: all. */
  objections?: (keyof typeof objections)[]
  /** Called when the application is confirmed. */
  confirmed?(platform: Platform, item: Row): void
}

const objections = {
  退回: (start: string) => ({ name: '退回', to: start, status: { progress: progress.accepted } }),
  不通过: () => ({ name: '不通过', status: { stage: stage.rejected, progress: progress.rejected } }),
}

/** Adds the approval that all businesses share: handler, reviewer, approver, confirmation. */
export function defineBusiness<Row extends Item>(description: Description<Row>) {
  const { name, start = name, objections: ways = ['退回', '不通过'], confirmed } = description
  const waitsFor = (role: Role, stage: string, lines: approvals.Line<Item>[]) => ({
    decides: { role, in: 'province' as const },
    status: { stage },
    lines,
  })
  const passOn = (to: string) => [
    { name: '通过', to, status: { progress: progress.accepted } },
    ...ways.map((way) => objections[way](start)),
  ]
  const approval = approvals.defineApproval<Item, 'stage'>({
    ...description,
    records: description.records as unknown as Description<Item>['records'],
    start,
    first: '业务处理',
    nodes: {
      业务处理: waitsFor('业务处理人员', stage.handling, passOn('业务审核')),
      业务审核: waitsFor('业务审核员', stage.review, passOn('业务审批')),
      业务审批: waitsFor('业务审批人', stage.approval, passOn('业务确认')),
      业务确认: waitsFor('业务处理人员', stage.confirmation, [{ name: '通过', effect: confirmed }]),
      [start]: {
        decides: 'applicant',
        status: { stage: stage.returned },
        lines: [{ name: '提交', to: '业务处理' }],
      },
    },
    approved: { stage: stage.approved, progress: progress.approved },
    subject: description.vehicleOf as Description<Item>['vehicleOf'],
    pointless: { stage: stage.rejected, progress: progress.rejected },
    withdrawn: { stage: '', progress: progress.withdrawn },
  })
  return { ...description, approval }
}

export type Business<Row extends Item> = ReturnType<typeof defineBusiness<Row>>

/** Files an application for the user's unit, with one process for each vehicle. */
export function apply<Row extends Item>(
  platform: Platform,
  user: User,
  business: Business<Row>,
  head: Head,
  own: Own<Row>[],
) {
  if (!own.length) throw new Refusal('请添加车辆信息')
  if (!head.letters?.length) throw new Refusal('请至少上传一个申请函')
  const named = own.flatMap((fields) => business.vehicleOf(fields as Row) ?? [])
  if (new Set(named).size < named.length) throw new Refusal('同一车辆不能重复申请')
  const filed = platform.time()
  const number = nextKey(platform, business.prefix + filed.slice(2, 10).replaceAll('-', ''), 3)
  const orgId = user.unitId
  applications(platform).add({ ...head, number, orgId, applicantId: user.userId, filed })
  return own.map((fields, index) => {
    const item = { ...fields, id: `${number}-${index + 1}`, number, orgId, progress: progress.filed }
    return approvals.startApproval(platform, user, business.approval, item) as Row
  })
}

function said<Row extends Item>(
  platform: WithTables,
  { asks, records }: Business<Row>,
  { id, number }: Row,
): Said {
  const { contact, phone, letters } = applications(platform).get(number)
  return { 联系人: contact, 联系人手机号: phone, ...asks(records(platform).get(id) as Row), 申请函: letters }
}

/** Resubmits a returned application. `changes` is a function, so that it runs after the permission check. */
export function applyAgain<Row extends Item>(
  platform: Platform,
  user: User,
  business: Business<Row>,
  item: Row,
  { letters, ...head }: Partial<Head>,
  changes: () => Partial<Own<Row>>,
) {
  if (item.stage !== stage.returned) throw new Refusal('该申请当前不能修改', 409)
  if (entry(platform, item).applicantId !== user.userId) throw new Refusal('只有申请人可以修改', 403)
  const before = said(platform, business, item)
  approvals.resubmit(platform, user, item, changes() as Partial<Row>)
  applications(platform).change(item.number, { ...head, ...(letters?.length && { letters }) })
  noteChanges(platform, item, before, said(platform, business, item))
}

/** Request body of the endpoints `buyOrHandle/complete` and `buyOrHandle/undo`. */
export interface Completing {
  data?: Completion & { bizid: Code }
}

export function decide(
  platform: Platform,
  user: User,
  item: Item & { letter?: AttachmentReference },
  completion: Completion,
) {
  const isCurrent = completion.taskId === currentTask(platform, item.processInstanceId)?.taskId
  if (isCurrent && item.stage === stage.confirmation && !item.letter) throw new Refusal('请上传批复函')
  approvals.decide(platform, user, item, completion)
}

/** Applicants can withdraw an application only before the handler's decision or after a return. */
export const mayWithdraw = (platform: WithTables, user: User, item: Item) =>
  (item.stage === stage.handling || item.stage === stage.returned) &&
  approvals.mayWithdraw(platform, user, item)

export function withdraw(platform: Platform, user: User, item: Item) {
  if (!mayWithdraw(platform, user, item)) throw new Refusal('该申请当前不能撤回', 409)
  approvals.withdraw(platform, user, item)
}

/** Sends the vehicle's application to leaders for reading, and notes their names in the history. */
export function sendToLeaders(platform: Platform, item: Item, userIds: unknown[]) {
  const names = sendToRead(platform, item.id, userIds)
  if (names.length) noteOutcome(platform, item, `已送${names.join('、')}查阅`)
}

/** Returns the open task if it is the confirmation step and the user may complete it; otherwise refuses. */
export function confirmationOf(platform: WithTables, user: User, item: Item) {
  const task = currentTask(platform, item.processInstanceId)
  if (item.stage !== stage.confirmation || !task?.handlers.includes(user.userId)) {
    throw new Refusal('该申请当前不由您确认', 409)
  }
  return task
}

/** Returns the vehicle if it belongs to the user's unit; otherwise refuses. */
export function ownVehicle(platform: WithTables, user: User, carId?: Code) {
  const vehicle = vehicles(platform).find(carId)
  if (!vehicle) throw new Refusal('请选择本单位的车辆')
  if (!isWithin(platform, vehicle.orgId, user.unitId)) throw new Refusal(`${vehicle.carNo}不是本单位的车辆`)
  return vehicle
}

/** A vehicle with the shared fields of its application, as lists and forms show it. */
export type Entry<Row> = Row & Application & { orgName: string; task: RowTask }

export const entry = <Row extends Item>(platform: WithTables, item: Row): Entry<Row> => ({
  ...item,
  ...applications(platform).get(item.number),
  orgName: organisation(platform, item.orgId).orgName,
  task: {
    taskId: currentTask(platform, item.processInstanceId)?.taskId,
    processInstanceId: item.processInstanceId,
  },
})

/** `waiting`: the user's open tasks. `all`: everything that the user may see or was sent for reading. */
export type Listing = 'waiting' | 'all'

/** Returns the matching vehicles. The newest come first, by the time they were filed or sent to the user. */
export function find<Row extends Item>(
  platform: WithTables,
  user: User,
  business: Business<Row>,
  listing: Listing,
  query: Query,
  filters: Filters<Entry<Row>>,
) {
  const sees = maySeeOrg(platform, user)
  const sent = sentRecords(platform, user)
  const reached = ({ id, filed }: Entry<Row>) => sent.get(id) ?? filed
  const items =
    listing === 'waiting'
      ? approvals.tasksOf(platform, user, [business.approval], 'open').map(({ record }) => record as Row)
      : business.records(platform).rows.filter(({ id, orgId }) => sees(orgId) || sent.has(id))
  const entries = items.map((item) => entry(platform, item))
  return filter(entries, query, filters).sort(
    (one, other) => reached(other).localeCompare(reached(one)) || one.id.localeCompare(other.id),
  )
}

/** Date filters that all lists share under different parameter names. */
export const filedSince = ({ filed }: Application, day: string) => notBefore(filed, day)
export const filedUntil = ({ filed }: Application, day: string) => notAfter(filed, day)

/** Applications belong to units, so a search by department or fleet finds all applications of its unit. */
export const filedIn =
  (platform: WithTables) =>
  ({ orgId }: Application, place: string) =>
    isWithin(platform, orgId, place) || isWithin(platform, place, orgId)
