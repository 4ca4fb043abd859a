import type { CountedBusiness } from '../../src/features/home/todo.ts'
import type { Platform } from './platform.ts'
import type { Table, WithTables } from './records.ts'
import { PartRefused, Refusal } from './refusal.ts'
import type { TableWithAccess } from './rights.ts'
import type { User } from './users.ts'
import * as workflow from './workflow.ts'
import { type Completion, currentTask, instances, type Task, tasks } from './workflow.ts'

/** A record that needs approval. The organisation in `orgId` determines who decides on it. */
interface Filed {
  processInstanceId: string
  orgId: string
}

export interface Line<Row> extends workflow.Line {
  /** Fields that this decision writes into the record. They override the `status` of the next node. */
  status?: Partial<Row>
  /** Side effect of this decision, such as adding a vehicle to the fleet. */
  effect?(platform: Platform, record: Row): void
}

export interface Node<Row, Status extends keyof Row> extends workflow.Node {
  /** Fields that the record gets when it reaches this node. */
  status: Pick<Row, Status> & Partial<Row>
  lines: Line<Row>[]
}

/** Defines an approval as data. `Status` names the fields of the record that every node sets. */
export interface Approval<Row extends Filed, Status extends keyof Row = never> extends workflow.Process {
  /** The table of the records. Users who may see a record may also read its approval. */
  records: ((platform: WithTables) => Table<Row>) & Pick<TableWithAccess<Row>, 'sees'>
  nodes: Record<string, Node<Row, Status>>
  /** Fields that the record gets after the last node, unless the last decision has its own `status`. */
  approved: Partial<Row>
  /** Fields that the record gets when the applicant withdraws it. */
  withdrawn?: Partial<Row>
  /** Returns the key of the vehicle that the record is about. `endAllAbout` uses it. */
  subject?(record: Row): unknown
  /** Fields that the record gets when `endAllAbout` ends its approval. */
  pointless?: Partial<Row>
  /** What is applied for, such as "通行证". `checkOnce` refuses a second application for the vehicle. */
  asksFor?: string
  /** Returns the form's values by label. The history lists those that a resubmission has changed. */
  formValues?(record: Row): workflow.Said
  /** Name of the count on the home screens that includes this approval's open tasks. */
  count?: CountedBusiness
}

const approvals = new Map<string, Approval<Filed>>()

export function defineApproval<Row extends Filed, Status extends keyof Row>(approval: Approval<Row, Status>) {
  const { records } = approval
  workflow.defineProcess(approval, (platform, user, business) => {
    const record = records(platform).find(business)
    return Boolean(record && records.sees(platform, user)(record))
  })
  approvals.set(approval.name, approval as unknown as Approval<Filed>)
  return approval
}

/** Adds the record to its table and opens the first task. */
export function startApproval<Row extends Filed, Status extends keyof Row>(
  platform: Platform,
  user: User,
  approval: Approval<Row, Status>,
  fields: NoInfer<Omit<Row, Status | 'processInstanceId'>>,
) {
  const table = approval.records(platform)
  const record = { ...fields, ...approval.nodes[approval.first].status } as Row
  const about = { business: String(record[table.key]), applicantId: user.userId, orgId: record.orgId }
  return table.add({ ...record, processInstanceId: workflow.start(platform, approval, about) })
}

/** Completes the task and updates the record, for clients that send both in one request. */
export function decide<Row extends Filed>(
  platform: Platform,
  user: User,
  record: Row,
  completion: Completion,
  changes: Partial<Row> = {},
) {
  const task = tasks(platform).find(completion.taskId)
  if (task && task.processInstanceId !== record.processInstanceId) throw new Refusal('该任务不属于这个申请')
  workflow.complete(platform, user, completion)
  return write(platform, record, changes)
}

/**
 * Updates the record after the client has completed the task in a separate request. The status follows from
 * that decision, not from this request. Repeated requests change nothing.
 */
export function recordDecision<Row extends Filed>(
  platform: Platform,
  user: User,
  record: Row,
  changes: Partial<Row> = {},
  taskId?: unknown,
) {
  const decided = decisions(platform, record).findLast(
    (task) => task.handledBy === user.userId && (!taskId || task.taskId === taskId),
  )
  if (!decided) throw new Refusal('请先处理该任务', 409)
  const isNew = instanceOf(platform, record).unrecorded === decided.taskId
  return isNew ? write(platform, record, changes) : record
}

/** Decides on each item in its own transaction. Returns the number of refusals and their reasons. */
export function inBatch<Item>(
  { records }: WithTables,
  items: Item[],
  nameOf: (item: Item) => unknown,
  decideOn: (item: Item) => unknown,
) {
  if (!Array.isArray(items)) throw new Refusal('请求数据格式不正确')
  const failed = new Map<string, unknown[]>()
  for (const item of items) {
    try {
      records.whole(() => decideOn(item))
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      failed.set(error.message, [...(failed.get(error.message) ?? []), nameOf(item)])
    }
  }
  const isAlone = items.length === 1
  const reasons = [...failed].map(([reason, names]) =>
    isAlone ? reason : `${names.join('、')}（${reason}）`,
  )
  return { fail_count: [...failed.values()].flat().length, message: reasons.join('；') }
}

/** Like `inBatch`, but the message also contains how many items were decided. */
export function decideAll<Item>(
  platform: WithTables,
  items: Item[],
  nameOf: (item: Item) => unknown,
  decideOn: (item: Item) => unknown,
) {
  if (!items.length) throw new Refusal('请选择审批记录!')
  const { fail_count, message } = inBatch(platform, items, nameOf, decideOn)
  const decided = items.length - fail_count
  if (!fail_count) return {}
  return new PartRefused(decided ? `${decided}条已审批，其余未成功：${message}` : message, 409)
}

/**
 * Resubmits a returned record. If the client has already completed the applicant's task, the next task is
 * replaced, so that no approver decides on the old data.
 */
export function resubmit<Row extends Filed>(
  platform: Platform,
  user: User,
  record: Row,
  changes: Partial<Row>,
  comment = '重新提交',
) {
  if (instanceOf(platform, record).applicantId !== user.userId) throw new Refusal('只有申请人可以修改', 403)
  const { nodes, formValues } = approvalOf(platform, record)
  const isOwn = (task?: Task): task is Task => nodes[task?.node ?? '']?.decides === 'applicant'
  const open = currentTask(platform, record.processInstanceId)
  if (!open || !(isOwn(open) || isOwn(decisions(platform, record).at(-1)))) {
    throw new Refusal('该申请当前不能修改', 409)
  }
  // After a change to another unit's vehicle, the staff of that unit decide.
  if (changes.orgId) instances(platform).change(record.processInstanceId, { orgId: changes.orgId })
  if (nodes[open.node].decides === 'applicant') {
    const [{ name: lineKey }] = nodes[open.node].lines
    workflow.complete(platform, user, { taskId: open.taskId, lineKey, comment })
  } else if (!isRepeated(platform, record, changes)) workflow.renew(platform, open)
  const now = write(platform, record, changes)
  if (formValues) workflow.noteChanges(platform, record, formValues(record), formValues(now))
  return now
}

/** True if the same changes were written before. The next task can then stay as it is. */
const isRepeated = <Row extends Filed>(platform: WithTables, record: Row, changes: Partial<Row>) =>
  !instanceOf(platform, record).unrecorded &&
  Object.entries(changes).every(
    ([name, value]) => JSON.stringify(value) === JSON.stringify(record[name as keyof Row]),
  )

/** Changes a waiting record and replaces its task, so that no approver decides on the old data. */
export function correct<Row extends Filed>(platform: Platform, record: Row, changes: Partial<Row>) {
  const open = currentTask(platform, record.processInstanceId)
  if (open && approvalOf(platform, record).nodes[open.node].decides !== 'applicant') {
    workflow.renew(platform, open)
  }
  return change(platform, record, changes)
}

/** True for the applicant while the approval has an open task. */
export const mayWithdraw = (platform: WithTables, user: User, record: Filed) =>
  instanceOf(platform, record).applicantId === user.userId &&
  Boolean(currentTask(platform, record.processInstanceId))

export function withdraw<Row extends Filed>(platform: Platform, user: User, record: Row, comment = '撤回') {
  if (!mayWithdraw(platform, user, record)) throw new Refusal('该申请当前不能撤回', 409)
  workflow.endProcess(platform, record.processInstanceId, user, comment)
  return change(platform, record, approvalOf(platform, record).withdrawn ?? {})
}

/** Returns the user's latest decision, as long as the next approver has not decided. */
export function passedOnBy<Row extends Filed>(platform: WithTables, user: User, record: Row) {
  const { nodes } = approvalOf(platform, record)
  const last = decisions(platform, record).at(-1)
  const open = currentTask(platform, record.processInstanceId)
  const isPassedOn = open && last?.handledBy === user.userId && open.node !== last.node
  return isPassedOn && [open, last].every(({ node }) => nodes[node].decides !== 'applicant')
    ? last
    : undefined
}

/** Revokes the user's decision, unless the next approver has already decided. */
export function takeBack<Row extends Filed>(platform: Platform, user: User, record: Row, comment = '撤回') {
  const { nodes } = approvalOf(platform, record)
  const last = passedOnBy(platform, user, record)
  if (!last) throw new Refusal('该申请当前不能撤回', 409)
  workflow.reopen(platform, last, comment)
  return change(platform, record, nodes[last.node].status as Partial<Row>)
}

/** Removes the record from its table and closes its open task. */
export function discard(platform: Platform, user: User, record: Filed) {
  workflow.endProcess(platform, record.processInstanceId, user, '删除')
  approvalOf(platform, record).records(platform).remove(instanceOf(platform, record).business)
}

/** Returns the open applications for a vehicle, each with its open task. */
const openAbout = (platform: WithTables, subject: unknown) =>
  tasks(platform)
    .by('endTime', undefined)
    .flatMap((task) => {
      const { process, business } = instanceOf(platform, task)
      const approval = approvals.get(process)!
      const record = approval.subject && approval.records(platform).find(business)
      const isAbout = record && String(approval.subject!(record)) === String(subject)
      return isAbout ? { approval, record, business, task } : []
    })

/** Ends all open applications for a vehicle after its disposal or transfer. */
export function endAllAbout(platform: Platform, user: User, subject: string, comment: string) {
  for (const { approval, record, task } of openAbout(platform, subject)) {
    workflow.endProcess(platform, task.processInstanceId, user, comment)
    change(platform, record, approval.pointless ?? {})
  }
}

/**
 * Refuses a second application for the same vehicle while another one awaits a decision. `name` is the
 * vehicle's name in the message. `corrected` is the application being changed, which doesn't count.
 */
export function checkOnce(
  platform: WithTables,
  asksFor: string,
  subject: unknown,
  name: string,
  corrected?: Partial<Filed>,
) {
  const other = openAbout(platform, subject).find(
    ({ approval, task }) =>
      approval.asksFor === asksFor &&
      approval.nodes[task.node].decides !== 'applicant' &&
      task.processInstanceId !== corrected?.processInstanceId,
  )
  if (other) throw new Refusal(`${name}已有${asksFor}申请正在办理（${other.business}）`, 409)
}

/** Returns the records that wait for the user or that the user has decided on, newest first, with tasks. */
export function tasksOf<Row extends Filed>(
  platform: WithTables,
  user: User,
  among: Pick<Approval<Row>, 'name' | 'records'>[],
  which: 'open' | 'done',
) {
  const own =
    which === 'open'
      ? openTasks(platform, user)
      : tasks(platform)
          .by('handledBy', user.userId)
          .filter(({ line }) => line)
  const found = new Map<string, { record: Readonly<Row>; task: Task }>()
  for (const task of own.reverse()) {
    const { process, business } = instanceOf(platform, task)
    const record = among
      .find(({ name }) => name === process)
      ?.records(platform)
      .find(business)
    if (record && !found.has(task.processInstanceId)) found.set(task.processInstanceId, { record, task })
  }
  return [...found.values()]
}

/** Returns the number of the user's open tasks, grouped by the `count` of their approval. */
export function pendingCounts(platform: WithTables, user: User) {
  const counts: Record<string, number> = {}
  for (const { count } of approvals.values()) if (count) counts[count] = 0
  for (const task of openTasks(platform, user)) {
    const { count } = approvals.get(instanceOf(platform, task).process)!
    if (count) counts[count]++
  }
  return counts
}

/** Writes the result of the latest decision into the record. Its status overrides `changes`. */
function write<Row extends Filed>(platform: Platform, record: Row, changes: Partial<Row>) {
  const { nodes, approved } = approvalOf(platform, record)
  const { processInstanceId, unrecorded } = instanceOf(platform, record)
  const decided = decisions(platform, record).at(-1)!
  const line = nodes[decided.node].lines.find(({ name }) => name === decided.line)!
  const open = currentTask(platform, processInstanceId)
  const reached = open ? nodes[open.node].status : line.status ? {} : approved
  const written = change(platform, record, { ...changes, ...reached, ...line.status })
  instances(platform).change(processInstanceId, { unrecorded: undefined })
  if (unrecorded) line.effect?.(platform, written)
  return change(platform, record, {})
}

const change = <Row extends Filed>(platform: WithTables, record: Row, changes: Partial<Row>) =>
  approvalOf(platform, record).records(platform).change(instanceOf(platform, record).business, changes)

type InProcess = Pick<Filed, 'processInstanceId'>

const instanceOf = (platform: WithTables, { processInstanceId }: InProcess) =>
  instances(platform).get(processInstanceId)

const approvalOf = <Row extends Filed>(platform: WithTables, record: Row) =>
  approvals.get(instanceOf(platform, record).process) as unknown as Approval<Row>

const decisions = (platform: WithTables, { processInstanceId }: InProcess) =>
  tasks(platform)
    .by('processInstanceId', processInstanceId)
    .filter(({ line }) => line)

const openTasks = (platform: WithTables, { userId }: User) =>
  tasks(platform)
    .by('endTime', undefined)
    .filter(({ handlers }) => handlers.includes(userId))
