import { unitOf } from './organisation.ts'
import type { Platform } from './platform.ts'
import { defineTable, type WithTables, nextKey } from './records.ts'
import { Refusal } from './refusal.ts'
import type { Role } from './roles.ts'
import { hasRole, type User, users } from './users.ts'

/** A way out of a node; each is a button on the screen. */
export interface Line {
  name: string
  /** The node that follows; none ends the process. */
  to?: string | ((variables: Variables) => string | undefined)
}

export interface Node {
  /** Who decides: the applicant, or who holds the role in the department, in the unit or anywhere. */
  decides: 'applicant' | { role: Role; in: 'department' | 'unit' | 'province' }
  lines: Line[]
}

/** Who decides after whom. What that means for a record is added by `approvals.ts`. */
export interface Process {
  name: string
  /** What the history calls the filing. */
  start: string
  first: string
  nodes: Record<string, Node>
  /**
   * Its screens complete a task at the common address and write the record afterwards. All other tasks are completed
   * at the business's own address, which knows what has to be right and what follows.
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
  /** The task that was completed last, until its outcome stands in the record. */
  unrecorded?: string
}

export interface Task {
  taskId: string
  processInstanceId: string
  node: string
  /** Who may complete it. */
  handlers: string[]
  startTime: string
  /** Set on completion, with who did it and along which line. */
  endTime?: string
  handledBy?: string
  line?: string
  comment?: string
}

export const instances = defineTable<Instance>('instances', 'processInstanceId')
export const tasks = defineTable<Task>('tasks', 'taskId')
/** Whether a user may read the record under approval without a part in it. */
type Reading = (platform: WithTables, user: User, business: string) => boolean

const processes = new Map<string, Process & { mayRead: Reading }>()

export const defineProcess = (process: Process, mayRead: Reading) =>
  void processes.set(process.name, { ...process, mayRead })

/** Files a record: the applicant's own step is done, the first node's task is open. */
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

/** Completes a task of the user along one of its lines. */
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

/** Whoever has opened this task has read what is no longer so: it is another one now. */
export function renew(platform: Platform, { taskId, processInstanceId, node }: Task) {
  tasks(platform).remove(taskId)
  enter(platform, instances(platform).get(processInstanceId), node)
}

/** Ends a process before its time. After its last decision, the end is a step of its own in the history. */
export function stop(platform: Platform, processInstanceId: string, user: User, comment: string) {
  const task = openTask(platform, processInstanceId)
  const instance = instances(platform).change(processInstanceId, { unrecorded: undefined })
  const ended = { endTime: platform.time(), handledBy: user.userId, comment }
  if (task) tasks(platform).change(task.taskId, ended)
  else open(platform, instance, '取消', [user.userId], ended)
}

/** Who comes too late for a task hears that it was decided, unless somebody has only undone a step. */
export const wasDecided = (platform: WithTables, processInstanceId: string) =>
  Boolean(
    tasks(platform)
      .by('processInstanceId', processInstanceId)
      .findLast(({ endTime }) => endTime)?.line,
  )

/** Why a process was ended before its time. */
export function whyStopped(platform: WithTables, processInstanceId: string) {
  const last = tasks(platform).by('processInstanceId', processInstanceId).at(-1)
  return last?.endTime && !last.line ? last.comment : undefined
}

/** Takes a decision back, and the history says so: its node is open again in place of the one that had followed. */
export function reopen(
  platform: Platform,
  { taskId, processInstanceId, node, handledBy, comment: opinion }: Task,
  comment: string,
) {
  tasks(platform).change(taskId, { line: undefined, comment: opinion ? `已撤回：${opinion}` : '已撤回' })
  const followed = openTask(platform, processInstanceId)!
  tasks(platform).change(followed.taskId, { node: '撤回', endTime: platform.time(), handledBy, comment })
  enter(platform, instances(platform).get(processInstanceId), node)
}

/** Adds to the last step of a history what came of it. */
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

/** What a form says, by the names that people know. */
export type Said = Record<string, unknown>

/** Tells in the history what a resubmission has changed, so that nobody has to compare who decides on it again. */
export function noteChanges(
  platform: WithTables,
  instance: { processInstanceId: string },
  before: Said,
  now: Said,
) {
  // A form sends its numbers as texts, and what is empty as one.
  const text = (said: unknown) =>
    JSON.stringify(said, (_, part) => (part && typeof part === 'object' ? part : String(part ?? '')))
  const changed = Object.keys(now).filter((name) => text(now[name]) !== text(before[name]))
  if (changed.length) noteOutcome(platform, instance, `修改了${changed.join('、')}`)
}

export const openTask = (platform: WithTables, processInstanceId: string) =>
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

/** A department without a holder of the role is served by its unit, a unit by the province. */
function handlersOf(platform: WithTables, { applicantId, orgId }: Instance, { decides }: Node) {
  if (decides === 'applicant') return [applicantId]
  const unit = decides.in === 'province' ? undefined : unitOf(platform, orgId).orgId
  const staff = unit ? users(platform).by('unitId', unit) : users(platform).rows
  const holders = staff.filter((user) => hasRole(user, decides.role))
  const nearest = decides.in === 'department' ? holders.filter((user) => user.orgId === orgId) : []
  const found = nearest.length ? nearest : holders.length ? holders : administrators(platform)
  return found.map(({ userId }) => userId)
}

/** The open tasks go to those who hold the roles now. */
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
