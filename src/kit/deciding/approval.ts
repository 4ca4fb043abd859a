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
import { type Fault, showFieldError } from '../asking/faults'
import { withLoadState } from '../reading/loaded'
import { noteLateWrite, type TextQuery, useScreen } from '../screen/screen'
import { maySend } from '../sending/write'
import { failureText, noNetwork, type Texts } from '../showing/failureText'
import { toast } from '../showing/messages'
import {
  readTask,
  readWorkflowLines,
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
  /** The task, if the query doesn't contain its ids. */
  task?: Partial<TaskReference>
  /** Loads the record. If the previous screen has passed the record, this is the record itself. */
  read: (() => Promise<Reply<Subject>>) | Subject | undefined
  /** Error message if the record can't be loaded. */
  unread?: string
  /**
   * Returns an error that prevents the decision, such as a missing opinion. Declare the return type if the
   * function uses the result of `useApproval`; TypeScript can't infer it.
   */
  check?: (decision: Decision<Subject>) => string | Fault | false | undefined
  /** Returns a request that has to succeed before the completion, such as one that stores a reply letter. */
  before?: (decision: Decision<Subject>) => Prepared | false | undefined
  /** Returns the request that completes the task. Default: `taskCompletion`. */
  completionRequest?: (decision: Decision<Subject>) => Prepared
  /** Returns the request that writes the decision into the record, if the server doesn't do this itself. */
  write?: (decision: Decision<Subject>) => RecordWrite | Promise<RecordWrite>
  /** Called after a success, instead of going back. */
  after?: () => unknown
}

const notAsked = (isLoaded: boolean) =>
  shallowReactive({ isLoaded, isLoading: false, isRefused: false, refusal: '' })

/** Converts a response to a loading state. `refusal` is set if a retry would be useless. */
function answered(reply: Reply<unknown>) {
  const refuses = !reply.ok && (reply.refused ? isRefusal(reply.body) : [403, 404].includes(reply.status!))
  return {
    isLoading: false,
    isLoaded: reply.ok,
    isRefused: !reply.ok && reply.refused,
    refusal: (refuses && reasonOf(reply)) || '',
  }
}

/**
 * Loads a task and its record, and sends the decision. If an earlier decision on the task is unfinished, the
 * next tap first checks what has become of the task:
 *
 * | the task is           | a tap on the same button                  | a tap on another button  |
 * | --------------------- | ----------------------------------------- | ------------------------ |
 * | still open            | completes the task                        | completes the task       |
 * | completed by the user | writes the record                         | names the earlier button |
 * | decided by others     | drops the decision and reloads the record | does the same            |
 * | unknown               | completes the task again                  | shows a network error    |
 *
 * "Unknown" counts as "completed by the user" if the server has confirmed the completion. A completed task
 * counts as "decided by others" if others have changed its record since.
 *
 * If the second attempt fails, the task is checked again. If the user has completed it, one of the two
 * decisions has arrived. After a refusal, this is the earlier one. After a server error or a lost response, it
 * is the earlier one only if the task wasn't known to be open before the second attempt (`unclear`).
 */
export function useApproval<Subject extends object>(approval: Approval<Subject>) {
  const screen = useScreen()
  const { read, check, before, completionRequest = taskCompletion, write, after = screen.goBack } = approval
  const { unread = '获取失败！' } = approval
  const { taskId = '', processInstanceId = '' } = approval.task ?? (screen.query as TextQuery)
  const decisions = unfinishedDecisions()

  const record = shallowRef(typeof read === 'function' ? undefined : read)
  const reading = notAsked(typeof read !== 'function')
  /** True if the record has loaded or failed to load. */
  const settled = computed(() => !reading.isLoading)
  const offered = shallowRef<WorkflowLine[]>([])
  const asking = notAsked(!taskId)
  /** True if the task no longer waits for the user, because it was decided or withdrawn. */
  const isOver = computed(() => Boolean(taskId) && asking.isLoaded && !offered.value.length)
  /** The possible decisions. Empty until the record has loaded, because the user has to read it first. */
  const buttons = computed(() => {
    const source = {
      // The server may refuse to return the record of a task that is over.
      isLoaded: asking.isLoaded && (reading.isLoaded || (isOver.value && reading.isRefused)),
      isLoading: asking.isLoading || reading.isLoading,
      refusal: reading.refusal || (reading.isLoaded ? asking.refusal : ''),
      load: loadMissing,
    }
    return withLoadState(source, record.value ? offered.value : [])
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
    // After a refusal, there is no toast: `TaskButtons` shows the error in place of the buttons.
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

  /** Removes the buttons of a completed task and reloads its record. */
  async function close() {
    offered.value = []
    const reply = typeof read === 'function' ? await (read as () => Promise<Reply<Subject>>)() : undefined
    if (reply?.ok) record.value = reply.body
  }

  /** Checks after a refusal whether the task has been decided or withdrawn in the meantime. */
  async function lookAgain() {
    const reply = await readWorkflowLines(taskId)
    if (reply.ok && !reply.body.length) await close()
  }

  /** Without a response, the decision may have arrived. The message then doesn't claim a failure. */
  const wording = (reply: Failure, text: string) =>
    failureText(reply, isUnanswered(reply) ? {} : { refused: text, failed: text, ...approval })
  const fail = (reply: Failure) => toast.failed(wording(reply, '操作失败'))

  /** Completes the task and writes the record. `earlier` is a previous decision that may have arrived. */
  async function completeTask(decision: Decision<Subject>, now: Unfinished, earlier?: Unfinished) {
    const first = before?.(decision)
    if (first && JSON.stringify(first) !== sentBefore) {
      const reply = await sendPrepared(first)
      if (!reply.ok) return fail(reply)
      sentBefore = JSON.stringify(first)
    }
    if (!screen.mayWrite()) return
    // Until a response confirms the new opinion, the earlier one may be the task's.
    const unclear = mayBeDecided.value ? earlier : undefined
    decisions.keep({ ...now, opinion: (unclear ?? now).opinion })
    const reply = await sendPrepared(completionRequest(decision))
    if (reply.ok) return save({ ...now, isCompleted: true })
    const isRefused = reply.refused || (reply.status ?? 500) < 500
    if (isRefused && !earlier) {
      decisions.forget(now)
      fail(reply)
      return lookAgain()
    }
    const standing = await look(now)
    // The server may refuse a retry because the first attempt has arrived.
    if (standing === 'own' || standing === 'overtaken')
      return goOn(now, standing, isRefused ? earlier : unclear)
    if (standing === 'open' && !isUnanswered(reply)) decisions.forget(now)
    fail(reply)
    if (!isUnanswered(reply)) await lookAgain()
  }

  async function look(decision: Unfinished) {
    const standing = await decisions.standingOf(decision)
    mayBeDecided.value = standing !== 'open'
    return standing
  }

  /**
   * Handles a task that is already completed: by somebody else, by an earlier attempt (`arrived`) or by the
   * one just made.
   */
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
    if (!arrived) return save(now)
    // The server has the earlier opinion. Without a record update, it also lacks all other changes.
    return save({ ...now, opinion: arrived.opinion }, !now.write || arrived.opinion !== now.opinion)
  }

  async function save(now: Unfinished, mayLackInput = false) {
    mayBeDecided.value = true
    decisions.keep(now)
    if (!screen.mayWrite()) return
    const reply = now.write && (await sendPrepared(now.write))
    if (reply && !reply.ok) {
      const { name } = now.line
      const state = isUnanswered(reply) ? '可能尚未保存' : '尚未保存'
      const next = screen.isShown() ? `请再点一次“${name}”` : '稍后将自动重试'
      return toast.failed(`${wording(reply, '操作失败！')}\n“${name}”已提交但${state}，${next}`)
    }
    decisions.forget(now)
    if (mayLackInput) toast('该任务已处理，请核对')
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
    if (fault) return typeof fault === 'string' ? toast(fault) : showFieldError(...fault)
    inHand.add(taskId)
    try {
      if (!(await maySend())) return
      const recordWrite = await write?.(decision)
      const held = recordWrite && valuesOf(decision.record, recordWrite)
      const earlier = decisions.about(taskId)
      const isCompleted = earlier?.isCompleted
      const now: Unfinished = { ...choice, sentAt: Date.now(), isCompleted, write: recordWrite, held }
      const standing = earlier ? await look(earlier) : 'open'
      if (standing === 'open') return await completeTask(decision, now, earlier)
      if (standing || isCompleted) return await goOn(now, standing, earlier)
      if (earlier!.line.name === line.name) return await completeTask(decision, now, earlier)
      toast.failed(noNetwork)
    } finally {
      inHand.delete(taskId)
    }
  }

  /** True while the task is undecided. Only then, a screen may offer other actions that change the record. */
  const isOpen = computed(() => buttons.value.length > 0 && !mayBeDecided.value)

  return { record, settled, buttons, info, opinion, isOpen, isOver, decide }
}
