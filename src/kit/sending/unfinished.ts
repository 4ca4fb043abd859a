import {
  type Code,
  isGone,
  isSame,
  isUnanswered,
  type Prepared,
  type Reply,
  sendPrepared,
} from '@/outside/backend'
import { persistent } from '@/outside/storage'
import { ifReadable, inTime } from '../reading/ifReadable'
import { noteLateWrite } from '../screen/screen'
import { message, tellUnkept, toast } from '../showing/messages'
import {
  type HistoryEntry,
  latestSteps,
  readHistory,
  readWorkflowLines,
  type RecordWrite,
  type TaskChoice,
  type WorkflowLine,
} from './task'

/** A decision from just before its task is completed until its record is written. It outlasts a restart. */
export interface Unfinished extends TaskChoice {
  sentAt: number
  /** The opinion as it travelled, unless the server words it. */
  comment?: string
  /** Until the server has said so, the completion may not have arrived. */
  isCompleted?: boolean
  /** The server has refused to write the record: nothing of it stands. */
  isUnsaved?: boolean
  write?: RecordWrite
  /** What the record's members held when it was decided on. */
  held?: string[]
  /** The server did not show the record when it was decided on, so nothing follows from its not showing it later. */
  isHidden?: boolean
}

/** What was read about a task; what could not be read is `undefined`. */
export interface Findings {
  lines?: WorkflowLine[]
  history?: HistoryEntry[]
  /** `null` if there is none any more, or none for this user; `false` if it was refused otherwise. */
  record?: object | null | false
}

/** What has become of a task for which decisions were sent. */
export type TaskStanding = { is: 'open' } | { is: 'unknown' } | SettledTask

export type SettledTask =
  /** One of these decisions completed it. Its record is as it was, was never shown, or can't be read now. */
  | { is: 'own' | 'hidden' | 'unread'; decision: Unfinished }
  /** Another decision completed it, or others have gone on since. */
  | { is: 'gone' }

export const isSettled = (standing: TaskStanding): standing is SettledTask =>
  standing.is !== 'open' && standing.is !== 'unknown'

/** A member that is missing is like an empty one. */
export const heldIn = (record: object, members: readonly string[]) =>
  members.map((name) => String((record as Record<string, unknown>)[name] ?? ''))

/** Each business puts the opinion into a place of its own. */
export function commentIn({ data }: Prepared) {
  const [decision] = [(data as { data?: unknown }).data ?? data].flat() as { comment?: string }[]
  return 'comment' in decision ? (decision.comment ?? '') : undefined
}

const minute = 60_000
/** By then a completion has arrived, or never will. */
const longestWay = 10 * minute
/** A record that the server refuses for so long will not be taken any more. */
const longestRefusal = 14 * 24 * 60 * minute

/** The tasks that a screen or `finishAll` is working on. */
export const inHand = new Set<string>()

/** The record as it stands now. */
async function readRecord(write?: RecordWrite): Promise<Findings['record']> {
  if (!write) return undefined
  const reply = await inTime(sendPrepared(write.reading) as Promise<Reply<{ data?: { id: Code }[] }>>)
  if (!reply.ok && reply.refused) return false
  if (!reply.ok) return reply.status === 403 || isGone(reply) ? null : undefined
  const { row } = write
  return row === undefined ? reply.body : (reply.body.data?.find(({ id }) => isSame(id, row)) ?? null)
}

/** How the record stands when it is decided on: the step before may have been written after the screen had read it. */
export async function standingOf(write?: RecordWrite): Promise<Partial<Unfinished>> {
  const record = await readRecord(write)
  if (record) return { held: heldIn(record, write!.members) }
  return { isHidden: record !== undefined }
}

/** Whose decision completed the task, and whether its record may still be written. */
export function judge(sent: Unfinished[], name: string, { lines, history, record }: Findings): TaskStanding {
  /** Not every engine tells along which line a task was completed, and two decisions may have the same words. */
  const isMadeBy = (step: HistoryEntry, { comment, line }: Unfinished) =>
    step.assigneeName === name &&
    (comment === undefined || comment === (step.comment ?? '')) &&
    (!step.lineKey || !line.lineKey || step.lineKey === line.lineKey)
  /** It tells too little to say who made it. */
  const isUnclear = ({ assigneeName, comment }: HistoryEntry) =>
    !name || !assigneeName || (assigneeName === name && !comment)
  const mayBeOwn = ({ assigneeName }: HistoryEntry) => !assigneeName || assigneeName.includes(name)
  const hasMade = (steps: HistoryEntry[]) => (decision: Unfinished) =>
    steps.some((step) => !step.active && isMadeBy(step, decision))
  const latest = latestSteps(history ?? [])

  function own(decision: Unfinished): TaskStanding {
    const { write, held, isHidden } = decision
    if (!write) return { is: 'own', decision }
    if (!held) return { is: 'gone' }
    if (record) {
      const isAsItWas = heldIn(record, write.members).every((value, at) => isSame(value, held[at]))
      return isAsItWas ? { is: 'own', decision } : { is: 'gone' }
    }
    if (record !== undefined && isHidden) return { is: 'hidden', decision }
    return record === null ? { is: 'gone' } : { is: 'unread', decision }
  }

  const completed = sent.find(({ isCompleted }) => isCompleted)
  if (completed) {
    if (!history) return { is: 'unread', decision: completed }
    // What was returned and sent again since may read as before.
    const isOvertaken = hasMade(history)(completed) && !hasMade(latest)(completed)
    return isOvertaken ? { is: 'gone' } : own(completed)
  }
  if (lines?.length) return { is: 'open' }
  if (!history?.length) return { is: 'unknown' }
  // An earlier step of the same user may have the same words.
  if (!lines && history.some((step) => step.active && mayBeOwn(step))) return { is: 'unknown' }
  const made = sent.filter(hasMade(latest))
  if (made.length === 1) return own(made[0])
  if (made.length || latest.some(isUnclear)) return { is: 'unknown' }
  return { is: lines ? 'gone' : 'unknown' }
}

/** The unfinished decisions of whoever is signed in now. */
export function unfinishedDecisions() {
  const [userId, name] = [persistent.read('userId'), persistent.read('name')]
  const key = `unfinished-${userId}`
  const all = () => JSON.parse(persistent.read(key) || '[]') as Unfinished[]
  const without = (taskId: string, line?: string) =>
    all().filter((other) => other.taskId !== taskId || (line && other.line.name !== line))
  function store(decisions: Unfinished[]) {
    if (!decisions.length) persistent.remove(key)
    else if (!persistent.write(key, JSON.stringify(decisions))) tellUnkept()
  }
  const about = (taskId: string) => all().filter((decision) => decision.taskId === taskId)

  /**
   * Somebody else may have decided meanwhile, or the same account on another phone. Whoever taps is not held up by a history
   * that is refused; what nobody has asked for waits for it, unless it is forbidden and will not be told later either.
   */
  async function standing(taskId: string, isTapped = false) {
    const sent = about(taskId)
    const [lines, history, record] = await Promise.all([
      sent.some(({ isCompleted }) => isCompleted) ? [] : ifReadable(readWorkflowLines(taskId)),
      inTime(readHistory(sent[0].processInstanceId)),
      readRecord(sent.find(({ held }) => held)?.write),
    ])
    const isForbidden = !history.ok && !history.refused && [403, 404].includes(history.status!)
    const isRefused = isForbidden || (isTapped && !isUnanswered(history))
    const steps = history.ok ? history.body : isRefused ? [] : undefined
    return judge(sent, name, { lines, history: steps, record })
  }

  return {
    all,
    about,
    standing,
    isSignedIn: () => userId === persistent.read('userId'),
    keep: (decision: Unfinished) => store([...without(decision.taskId, decision.line.name), decision]),
    forget: (taskId: string, line?: string) => store(without(taskId, line)),
  }
}

const giveUp = ({ line }: Unfinished) =>
  message(`上次“${line.name}”时填写的内容可能未保存，请核对该申请`, 'warning')

/** Something of it is known to be lost, or may be; otherwise the record tells how it stands. */
const isLost = ({ write, held, isUnsaved }: Unfinished) =>
  Boolean(write) && (isUnsaved || write!.isCorrection || !held)

async function finish(decisions: ReturnType<typeof unfinishedDecisions>, { taskId, sentAt }: Unfinished) {
  const standing = await decisions.standing(taskId)
  const age = Date.now() - sentAt
  if (standing.is === 'unknown' || standing.is === 'unread' || !decisions.isSignedIn()) return
  if (standing.is === 'open' && age < longestWay) return
  if (standing.is === 'gone') decisions.about(taskId).filter(isLost).slice(0, 1).forEach(giveUp)
  const decision = 'decision' in standing ? standing.decision : undefined
  // Others may have gone on with what was sent, and nobody can look.
  if (standing.is === 'hidden' && decision!.isCompleted && !decision!.isUnsaved) giveUp(decision!)
  else if (decision?.write) {
    const reply = await sendPrepared(decision.write)
    const isUnsaved = !isUnanswered(reply)
    if (reply.ok) {
      toast.done(`上次的“${decision.line.name}”已补交`)
      noteLateWrite()
    } else if (!isUnsaved || age < longestRefusal)
      return decisions.keep({ ...decision, isCompleted: true, isUnsaved })
    else giveUp(decision)
  }
  decisions.forget(taskId)
}

export function finishAll() {
  const decisions = unfinishedDecisions()
  for (const decision of decisions.all().reverse()) {
    if (inHand.has(decision.taskId)) continue
    inHand.add(decision.taskId)
    void finish(decisions, decision).finally(() => inHand.delete(decision.taskId))
  }
}
