import { isUnanswered, type Reply, sendPrepared } from '@/outside/backend'
import { persistent } from '@/outside/storage'
import { bodyIfOk, inTime } from '../reading/timeouts'
import { noteLateWrite } from '../screen/screen'
import { message, tellUnkept, toast } from '../showing/messages'
import {
  type HistoryEntry,
  latestSteps,
  readHistory,
  readWorkflowLines,
  type RecordWrite,
  type TaskChoice,
} from './task'

/** A decision whose task or record may not have been written yet. It is stored, so it survives a restart. */
export interface Unfinished extends TaskChoice {
  sentAt: number
  /** The server has confirmed that the task is completed. */
  isCompleted?: boolean
  write?: RecordWrite
  /** The values that the write's `members` had when the decision was made. */
  held?: string[]
}

/**
 * `open`: the task still waits for a decision. `own`: the decision has arrived, and its record may be
 * written. `overtaken`: somebody else has decided since. `undefined`: unknown, for example after a failed
 * request.
 */
export type Standing = 'open' | 'own' | 'overtaken' | undefined

/** Missing and empty members count as the same value. */
export const valuesOf = (record: unknown, { members = [] }: RecordWrite) =>
  members.map((name) => String((record as Record<string, unknown>)[name] ?? ''))

const minute = 60_000
/** Milliseconds after which a request that got no response can no longer arrive. */
const longestWay = 10 * minute
const longestWait = 14 * 24 * 60 * minute

/** The tasks that a screen or `finishAll` is working on. */
export const inHand = new Set<string>()

/** The unfinished decisions of the current user: the last one of each process. */
export function unfinishedDecisions() {
  const [userId, name] = [persistent.read('userId'), persistent.read('name')]
  const key = `unfinished-${userId}`
  const all = () => JSON.parse(persistent.read(key) || '[]') as Unfinished[]
  function store(decisions: Unfinished[]) {
    if (!decisions.length) persistent.remove(key)
    else if (!persistent.write(key, JSON.stringify(decisions))) tellUnkept()
  }
  const isOwn = ({ assigneeName }: HistoryEntry) => assigneeName === name

  /**
   * Checks what has become of a decision. With `needsRecord`, returns `undefined` instead of `own` while the
   * record can't be loaded. Only the automatic retry sets this, so that a user's tap isn't held up.
   */
  async function standingOf(decision: Unfinished, needsRecord = false): Promise<Standing> {
    const { taskId, processInstanceId, isCompleted, write, held = [] } = decision
    const [lines, history, record] = await Promise.all([
      isCompleted ? undefined : inTime(readWorkflowLines(taskId)),
      bodyIfOk(readHistory(processInstanceId)),
      write?.reading && bodyIfOk(sendPrepared(write.reading) as Promise<Reply<object>>),
    ])
    if (lines?.ok && lines.body.length) return 'open'
    if (lines && isUnanswered(lines)) return undefined
    const decided = latestSteps(history ?? [])
    // If the user has completed the task but isn't in the history, the server uses other names for users.
    const tellsUsers = !isCompleted || history?.some(isOwn)
    // The server may respond with an error to a request for the lines of a completed task. The task may also be open.
    if (decided.length && tellsUsers && !decided.some(isOwn))
      return lines?.ok === false ? undefined : 'overtaken'
    if (write && record) {
      const sent = valuesOf(write.data, write)
      const isKnown = (value: string, at: number) => value === held[at] || value === sent[at]
      if (!valuesOf(record, write).every(isKnown)) return 'overtaken'
    }
    const lacksRecord = needsRecord && write?.reading && !record
    return decided.length && !lacksRecord ? 'own' : undefined
  }

  return {
    all,
    about: (taskId: string) => all().find((decision) => decision.taskId === taskId),
    standingOf,
    isSignedIn: () => userId === persistent.read('userId'),
    keep(decision: Unfinished) {
      const others = all().filter(({ processInstanceId }) => processInstanceId !== decision.processInstanceId)
      store([...others, decision])
    },
    forget: (decision: Unfinished) => store(all().filter(({ taskId }) => taskId !== decision.taskId)),
  }
}

async function finish(decisions: ReturnType<typeof unfinishedDecisions>, decision: Unfinished) {
  const { line, write, sentAt } = decision
  const standing = await decisions.standingOf(decision, true)
  if (!decisions.isSignedIn()) return
  if (standing === 'own') {
    const reply = write && (await sendPrepared(write))
    if (reply?.ok) {
      toast.done(`上次的“${line.name}”已补交`)
      noteLateWrite()
    }
    if (!reply || reply.ok) return decisions.forget(decision)
  }
  const age = Date.now() - sentAt
  if (standing !== 'overtaken' && age < (standing === 'open' ? longestWay : longestWait)) return
  if (write?.isCorrection && standing !== 'open')
    message(`上次“${line.name}”时填写的内容可能未保存，请核对该申请`, 'warning')
  decisions.forget(decision)
}

export function finishAll() {
  const decisions = unfinishedDecisions()
  for (const decision of decisions.all()) {
    if (inHand.has(decision.taskId)) continue
    inHand.add(decision.taskId)
    void finish(decisions, decision).finally(() => inHand.delete(decision.taskId))
  }
}
