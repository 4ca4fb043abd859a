import { computed, ref, shallowReactive, shallowRef } from 'vue'
import {
  type Failure,
  isUnanswered,
  type Prepared,
  reasonOf,
  type Reply,
  sendPrepared,
} from '@/outside/backend'
import { onSessionRenewed } from '@/outside/session'
import { isRefusal } from '@/outside/success'
import { type Fault, refuse } from '../asking/faults'
import { fetched } from '../reading/loaded'
import { noteLateWrite, type TextQuery, useScreen } from '../screen/screen'
import { toast } from '../showing/messages'
import { failureText, noNetwork, type Texts } from './failureText'
import {
  readWorkflowLines,
  readTask,
  type RecordWrite,
  type TaskChoice,
  taskCompletion,
  type TaskReference,
  type WorkflowLine,
} from './task'
import { inHand, type Standing, type Unfinished, unfinishedDecisions, valuesOf } from './unfinished'

export interface Decision<Subject> extends TaskChoice {
  record: Subject
}

export interface Approval<Subject> extends Texts {
  /** Where the query does not name it. */
  task?: Partial<TaskReference>
  /** How the record is read, or the record itself where the list has handed it over. */
  read: (() => Promise<Reply<Subject>>) | Subject | undefined
  /** Said when the record does not arrive. */
  unread?: string
  /**
   * What keeps the decision from being sent, such as a missing opinion. It is told the record: one that reads what
   * `useApproval` returns needs a return type of its own.
   */
  check?: (decision: Decision<Subject>) => string | Fault | false | undefined
  /** Has to succeed before the task is completed, such as a letter. */
  before?: (decision: Decision<Subject>) => Prepared | false | undefined
  /** Where `taskCompletion` as it stands does not serve. */
  complete?: (decision: Decision<Subject>) => Prepared
  /** Writes the decision into the record, where the server does not. */
  write?: (decision: Decision<Subject>) => RecordWrite | Promise<RecordWrite>
  /** Takes the place of the step back that follows a success. */
  after?: () => unknown
}

const notAsked = (isLoaded: boolean) =>
  shallowReactive({ isLoaded, isLoading: false, isRefused: false, refusal: '' })

/** What the server refuses in words stays untold, however often one asks. */
function answered(reply: Reply<unknown>) {
  const refuses = !reply.ok && (reply.refused ? isRefusal(reply.body) : [403, 404].includes(reply.status!))
  return {
    isLoading: false,
    isLoaded: reply.ok,
    isRefused: !reply.ok && reply.refused,
    refusal: (refuses && reasonOf(reply)) || '',
  }
}

/** A task of the current user with the record that it is about. It is never decided twice, nor said to be what it is not. */
export function useApproval<Subject extends object>(approval: Approval<Subject>) {
  const screen = useScreen()
  const { read, check, before, complete = taskCompletion, write, after = screen.goBack } = approval
  const { unread = '获取失败！' } = approval
  const { taskId = '', processInstanceId = '' } = approval.task ?? (screen.query as TextQuery)
  const decisions = unfinishedDecisions()

  const record = shallowRef(typeof read === 'function' ? undefined : read)
  const reading = notAsked(typeof read !== 'function')
  /** The record has arrived, or won't. */
  const settled = computed(() => !reading.isLoading)
  const offered = shallowRef<WorkflowLine[]>([])
  const asking = notAsked(!taskId)
  /** There was a task, and the engine says that it waits for the user no more: it was decided or taken back. */
  const isOver = computed(() => Boolean(taskId) && asking.isLoaded && !offered.value.length)
  /** Nobody decides before there is something to read. */
  const buttons = computed(() => {
    const source = {
      // What was decided meanwhile may have no record to tell of.
      isLoaded: asking.isLoaded && (reading.isLoaded || (isOver.value && reading.isRefused)),
      isLoading: asking.isLoading || reading.isLoading,
      refusal: reading.refusal || (reading.isLoaded ? asking.refusal : ''),
      load: loadMissing,
    }
    return fetched(source, record.value ? offered.value : [])
  })
  const info = shallowRef<{ key?: string; name?: string }>()
  const opinion = ref('')
  const mayBeDecided = ref(false)
  let sentBefore = ''

  async function loadRecord(ask: () => Promise<Reply<Subject>>) {
    reading.isLoading = true
    const reply = await ask()
    Object.assign(reading, answered(reply))
    if (reply.ok) record.value = reply.body
    // A refusal stands beside the buttons: a row may be older than what has become of its record.
    else if (!reply.refused && !reading.refusal && unread) toast.failed(unread)
  }

  async function loadTask() {
    void readTask(taskId).then((reply) => reply.ok && (info.value = reply.body))
    asking.isLoading = true
    const reply = await readWorkflowLines(taskId)
    if (reply.ok) offered.value = reply.body
    Object.assign(asking, answered(reply))
  }

  function loadMissing() {
    if (typeof read === 'function' && !record.value) void loadRecord(read as () => Promise<Reply<Subject>>)
    if (taskId && !offered.value.length) void loadTask()
  }
  loadMissing()
  onSessionRenewed(loadMissing)

  /** Nothing more is offered for a task that is done, and the record says what has become of it. */
  async function close() {
    offered.value = []
    const reply = typeof read === 'function' ? await (read as () => Promise<Reply<Subject>>)() : undefined
    if (reply?.ok) record.value = reply.body
  }

  /** What is refused may have been decided, taken back or cancelled meanwhile. */
  async function lookAgain() {
    const reply = await readWorkflowLines(taskId)
    if (reply.ok && !reply.body.length) await close()
  }

  /** Without an answer, nobody may be told that it failed. */
  const wording = (reply: Failure, text: string) =>
    failureText(reply, isUnanswered(reply) ? {} : { refused: text, failed: text, ...approval })
  const fail = (reply: Failure) => toast.failed(wording(reply, '操作失败'))

  /** `earlier` is a decision on the same task whose fate was not known. */
  async function completeTask(decision: Decision<Subject>, now: Unfinished, earlier?: Unfinished) {
    const first = before?.(decision)
    if (first && JSON.stringify(first) !== sentBefore) {
      const reply = await sendPrepared(first)
      if (!reply.ok) return fail(reply)
      sentBefore = JSON.stringify(first)
    }
    if (!screen.mayWrite()) return
    decisions.keep(now)
    const reply = await sendPrepared(complete(decision))
    if (reply.ok) return save(now)
    const isRefused = reply.refused || (reply.status ?? 500) < 500
    if (isRefused && !earlier) {
      decisions.forget(now)
      fail(reply)
      return lookAgain()
    }
    const standing = await look(now)
    // A second try may be refused because the first has arrived after all.
    if (standing === 'own' || standing === 'overtaken')
      return goOn(now, standing, isRefused ? earlier : undefined)
    if (standing === 'open' && !isUnanswered(reply)) decisions.forget(now)
    fail(reply)
    if (!isUnanswered(reply)) await lookAgain()
  }

  async function look(decision: Unfinished) {
    const standing = await decisions.standingOf(decision)
    mayBeDecided.value = standing !== 'open'
    return standing
  }

  /** The task is completed; `arrived` is the decision that did it, unless that was `now`. */
  async function goOn(now: Unfinished, standing: Standing, arrived?: Unfinished) {
    if (standing === 'overtaken') {
      decisions.forget(now)
      toast.failed('该任务已处理，请返回查看')
      return close()
    }
    if (arrived && arrived.line.name !== now.line.name) {
      decisions.keep(arrived)
      const { name } = arrived.line
      return toast.failed(`该任务已按“${name}”处理，请点“${name}”完成保存`)
    }
    return save(now, Boolean(arrived))
  }

  async function save(now: Unfinished, wasDoneBefore = false) {
    mayBeDecided.value = true
    decisions.keep({ ...now, isCompleted: true })
    if (!screen.mayWrite()) return
    const reply = now.write && (await sendPrepared(now.write))
    if (reply && !reply.ok) {
      const { name } = now.line
      const state = isUnanswered(reply) ? '可能尚未保存' : '尚未保存'
      return toast.failed(`${wording(reply, '操作失败！')}\n“${name}”已提交但${state}，请再点一次“${name}”`)
    }
    decisions.forget(now)
    // Without a record to write, what was entered since has not been sent.
    if (wasDoneBefore && !now.write) toast('该任务已处理，请核对')
    else toast.done(approval.done ?? '操作成功！')
    if (!screen.isShown()) noteLateWrite()
    await after()
  }

  async function decide(line: WorkflowLine) {
    if (!record.value) return toast.failed(unread || '获取失败！')
    if (!screen.mayWrite()) return
    if (inHand.has(taskId)) return toast('正在处理，请稍候')
    const choice = { taskId, processInstanceId, line, opinion: opinion.value }
    const decision = { ...choice, record: record.value as Subject }
    const fault = check?.(decision)
    if (fault) return typeof fault === 'string' ? toast(fault) : refuse(...fault)
    inHand.add(taskId)
    try {
      const recordWrite = await write?.(decision)
      const held = recordWrite && valuesOf(decision.record, recordWrite)
      const now: Unfinished = { ...choice, sentAt: Date.now(), write: recordWrite, held }
      const earlier = decisions.about(taskId)
      const standing = earlier ? await look(earlier) : 'open'
      if (standing === 'open') return await completeTask(decision, now, earlier)
      if (standing || earlier!.isCompleted) return await goOn(now, standing, earlier)
      if (earlier!.line.name === line.name) return await completeTask(decision, now, earlier)
      toast.failed(noNetwork)
    } finally {
      inHand.delete(taskId)
    }
  }

  /** The task still waits for the user: other ways of dealing with the record may be offered. */
  const isOpen = computed(() => buttons.value.length > 0 && !mayBeDecided.value)

  return { record, settled, buttons, info, opinion, isOpen, isOver, decide }
}
