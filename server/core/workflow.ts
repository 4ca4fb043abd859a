import { unitOf } from './organisation.ts'
import type { Platform } from './platform.ts'
import { defineTable, nextKey, type WithTables } from './records.ts'
import { Refusal } from './refusal.ts'
import type { Role } from './roles.ts'
import { hasRole, type User, users } from './users.ts'

/** One possible decision at a node. The screen shows a button for each. */
export interface Line {
  name: string
  /** The next node. Without one, the process ends. */
  to?: string | ((variables: Variables) => string | undefined)
}

export interface Node {
  /** The applicant, or the users with this role in the department, the unit or the whole province. */
  decides: 'applicant' | { role: Role; in: 'department' | 'unit' | 'province' }
  lines: Line[]
}

/** The order in which people decide. `approvals.ts` adds the effects on the record. */
export interface Process {
  name: string
  /** Name of the submission in the history. */
  start: string
  first: string
  nodes: Record<string, Node>
  /**
   * True if clients complete a task at `/api/activiti/core/complete` and update the record in a second
   * request. Other processes have an endpoint of their own that does both.
   */
  isRecordedLater?: boolean
}

type Variables = Record<string, unknown>

export interface Instance {
  processInstanceId: string
  process: string
  /** Key of the record under approval. */
  business: string
  applicantId: string
  orgId: string
  /** The last completed task, until the record is updated with its result. */
  unrecorded?: string
}

export interface Task {
  taskId: string
  processInstanceId: string
  node: string
  /** Ids of the users who may complete the task. */
  handlers: string[]
  startTime: string
  /** Set when the task ends. `line` is the decision; it is missing if the task ended without one. */
  endTime?: string
  handledBy?: string
  line?: string
  comment?: string
}

export const instances = defineTable<Instance>('instances', 'processInstanceId')
export const tasks = defineTable<Task>('tasks', 'taskId')
/** Whether a user who takes no part in the approval may read its record. */
type Reading = (platform: WithTables, user: User, business: string) => boolean

const processes = new Map<string, Process & { mayRead: Reading }>()

export const defineProcess = (process: Process, mayRead: Reading) =>
  void processes.set(process.name, { ...process, mayRead })

/** Starts an approval: adds the submission to the history and opens the task of the first node. */
export function start(
  platform: Platform,
  process: Process,
  about: Omit<Instance, 'processInstanceId' | 'process'>,
) {
  const processInstanceId = nextKey(platform, 'P', 7)
  const instance = instances(platform).add({ processInstanceId, process: process.name, ...about })
  const { applicantId } = about
  const done = { endTime: platform.time(), handledBy: applicantId, comment: '提交申请' }
  open(platform, instance, process.start, [applicantId], done)
  enter(platform, instance, process.first)
  return processInstanceId
}

export interface Completion {
  taskId: string
  lineKey?: string | null
  comment?: string
  expressionMap?: Variables
}

/** Completes the user's task with the chosen line and opens the next task. */
export function complete(
  platform: Platform,
  user: User,
  { taskId, lineKey, comment, expressionMap }: Completion,
) {
  const task = tasks(platform).find(taskId)
  if (!task) throw new Refusal('申请内容已修改，请返回重新打开', 409)
  if (task.endTime) throw new Refusal(task.line ? '该任务已处理' : '该申请已被取消或撤回', 409)
  if (!task.handlers.includes(user.userId)) throw new Refusal('该任务不由当前用户处理', 403)
  const line = linesOf(platform, task).find(({ name }) => name === lineKey)
  if (!line) throw new Refusal('请选择处理意见')
  const next = typeof line.to === 'function' ? line.to(expressionMap ?? {}) : line.to
  const { unrecorded } = instances(platform).get(task.processInstanceId)
  const isOwn = (node = '') => processOf(platform, task).nodes[node]?.decides === 'applicant'
  if (unrecorded && isOwn(tasks(platform).get(unrecorded).node) && !isOwn(next)) {
    throw new Refusal('申请人修改的内容尚未保存，请稍后重新打开，或退回申请人', 409)
  }
  tasks(platform).change(taskId, {
    endTime: platform.time(),
    handledBy: user.userId,
    line: line.name,
    comment,
  })
  const instance = instances(platform).change(task.processInstanceId, { unrecorded: taskId })
  if (next) enter(platform, instance, next)
}

/** Replaces an open task by a new one. Approvers who still see the old data can't complete it any more. */
export function renew(platform: Platform, { taskId, processInstanceId, node }: Task) {
  tasks(platform).remove(taskId)
  enter(platform, instances(platform).get(processInstanceId), node)
}

/** Ends a process early. If no task is open, the end is added to the history as a step of its own. */
export function endProcess(platform: Platform, processInstanceId: string, user: User, comment: string) {
  const task = currentTask(platform, processInstanceId)
  const instance = instances(platform).change(processInstanceId, { unrecorded: undefined })
  const ended = { endTime: platform.time(), handledBy: user.userId, comment }
  if (task) tasks(platform).change(task.taskId, ended)
  else open(platform, instance, '取消', [user.userId], ended)
}

/** True if the last step was a decision, and not a withdrawal or cancellation. */
export const wasDecided = (platform: WithTables, processInstanceId: string) =>
  Boolean(
    tasks(platform)
      .by('processInstanceId', processInstanceId)
      .findLast(({ endTime }) => endTime)?.line,
  )

/** Returns the comment with which a process was ended early. */
export function endComment(platform: WithTables, processInstanceId: string) {
  const last = tasks(platform).by('processInstanceId', processInstanceId).at(-1)
  return last?.endTime && !last.line ? last.comment : undefined
}

/** Revokes a decision: notes it in the history, closes the task that followed, and reopens the node. */
export function reopen(
  platform: Platform,
  { taskId, processInstanceId, node, handledBy, comment: opinion }: Task,
  comment: string,
) {
  tasks(platform).change(taskId, { line: undefined, comment: opinion ? `已撤回：${opinion}` : '已撤回' })
  const followed = currentTask(platform, processInstanceId)!
  tasks(platform).change(followed.taskId, { node: '撤回', endTime: platform.time(), handledBy, comment })
  enter(platform, instances(platform).get(processInstanceId), node)
}

/** Appends a text to the comment of the last decision in the history. */
export function noteOutcome(
  platform: WithTables,
  { processInstanceId }: { processInstanceId: string },
  text: string,
) {
  const { taskId, comment } = tasks(platform)
    .by('processInstanceId', processInstanceId)
    .findLast(({ line }) => line)!
  tasks(platform).change(taskId, { comment: comment ? `${comment}，${text}` : text })
}

/** The values of a form, by label. */
export type Said = Record<string, unknown>

/** Lists in the history which fields a resubmission has changed, for the next approver. */
export function noteChanges(
  platform: WithTables,
  instance: { processInstanceId: string },
  before: Said,
  now: Said,
) {
  // Forms send numbers as strings, and missing values as empty strings.
  const text = (said: unknown) =>
    JSON.stringify(said, (_, part) => (part && typeof part === 'object' ? part : String(part ?? '')))
  const changed = Object.keys(now).filter((name) => text(now[name]) !== text(before[name]))
  if (changed.length) noteOutcome(platform, instance, `修改了${changed.join('、')}`)
}

export const currentTask = (platform: WithTables, processInstanceId: string) =>
  tasks(platform)
    .by('processInstanceId', processInstanceId)
    .find(({ endTime }) => !endTime)

export const takesPart = (platform: WithTables, user: User, processInstanceId: string) =>
  tasks(platform)
    .by('processInstanceId', processInstanceId)
    .some(({ handlers }) => handlers.includes(user.userId))

function enter(platform: Platform, instance: Instance, node: string) {
  open(platform, instance, node, handlersOf(platform, instance, processOf(platform, instance).nodes[node]))
}

function open(
  platform: Platform,
  { processInstanceId }: Instance,
  node: string,
  handlers: string[],
  done: Partial<Task> = {},
) {
  const taskId = nextKey(platform, 'T', 8)
  tasks(platform).add({ taskId, processInstanceId, node, handlers, startTime: platform.time(), ...done })
}

/** Returns the users who decide: those of the department, else of the unit, else the administrators. */
function handlersOf(platform: WithTables, { applicantId, orgId }: Instance, { decides }: Node) {
  if (decides === 'applicant') return [applicantId]
  const unit = decides.in === 'province' ? undefined : unitOf(platform, orgId).orgId
  const staff = unit ? users(platform).by('unitId', unit) : users(platform).rows
  const holders = staff.filter((user) => hasRole(user, decides.role))
  const nearest = decides.in === 'department' ? holders.filter((user) => user.orgId === orgId) : []
  const found = nearest.length ? nearest : holders.length ? holders : administrators(platform)
  return found.map(({ userId }) => userId)
}

/** Reassigns the open tasks after the roles of users have changed. */
export function renewHandlers(platform: WithTables) {
  for (const task of tasks(platform).by('endTime', undefined)) {
    const node = nodeOf(platform, task)
    if (!node || node.decides === 'applicant') continue
    const handlers = handlersOf(platform, instances(platform).get(task.processInstanceId), node)
    if (String(handlers) !== String(task.handlers)) tasks(platform).change(task.taskId, { handlers })
  }
}

const administrators = (platform: WithTables) =>
  users(platform).rows.filter((user) => hasRole(user, '省级管理员'))

type InProcess = Pick<Instance, 'processInstanceId'>

export const processOf = (platform: WithTables, { processInstanceId }: InProcess) =>
  processes.get(instances(platform).get(processInstanceId).process)!

const nodeOf = (platform: WithTables, task: Task): Node | undefined =>
  processOf(platform, task).nodes[task.node]

export const linesOf = (platform: WithTables, task: Task) => nodeOf(platform, task)?.lines ?? []
