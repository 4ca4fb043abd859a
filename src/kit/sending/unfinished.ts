import { isUnanswered, type Prepared, sendPrepared } from '@/outside/backend'
import { persistent } from '@/outside/storage'
import { ifReadable } from '../reading/ifReadable'
import { noteLateWrite } from '../screen/screen'
import { message, tellUnkept, toast } from '../showing/messages'
import { type HistoryEntry, latestSteps, readHistory, readWorkflowLines, type TaskChoice } from './task'

/** A decision from just before its task is completed until its record is written. It outlasts a restart. */
export interface Unfinished extends TaskChoice {
  sentAt: number
  /** The opinion as it travelled, unless the server words it. */
  comment?: string
  /** Until the server has said so, the completion may not have arrived. */
  isCompleted?: boolean
  /** The server has refused to write the record: nothing of it stands. */
  isUnsaved?: boolean
  /** The record went out and got no answer. */
  mayBeSaved?: boolean
  write?: Prepared
}

/** What has become of a task for which decisions were sent. */
export type TaskStanding = { is: 'open' } | { is: 'unknown' } | SettledTask

export type SettledTask =
  /** One of these decisions completed it, and its record is still to be written. */
  | { is: 'own'; decision: Unfinished; mayBeOvertaken?: boolean }
  /** Another decision completed it, or a later step has been decided since. */
  | { is: 'gone'; overtaken?: Unfinished }

export const isSettled = (standing: TaskStanding): standing is SettledTask =>
  standing.is === 'own' || standing.is === 'gone'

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

  const isMadeBy = (step: HistoryEntry, { comment }: Unfinished) =>
    step.assigneeName === name && (comment === undefined || comment === (step.comment ?? ''))
  /** It tells too little to say who made it. */
  const isUnclear = ({ assigneeName, comment }: HistoryEntry) =>
    !name || !assigneeName || (assigneeName === name && !comment)
  const mayBeOwn = ({ assigneeName }: HistoryEntry) => !assigneeName || assigneeName.includes(name)

  /** Somebody else may have decided meanwhile, or the same account on another phone. */
  async function standing(taskId: string): Promise<TaskStanding> {
    const sent = about(taskId)
    const completed = sent.find(({ isCompleted }) => isCompleted)
    const [lines, history] = await Promise.all([
      completed ? [] : ifReadable(readWorkflowLines(taskId)),
      ifReadable(readHistory(sent[0].processInstanceId)),
    ])
    if (lines?.length) return { is: 'open' }
    if (!history?.length)
      return completed ? { is: 'own', decision: completed, mayBeOvertaken: true } : { is: 'unknown' }
    // An earlier step of the same user may have the same words.
    if (!lines && history.some((step) => step.active && mayBeOwn(step))) return { is: 'unknown' }
    const hasMade = (steps: HistoryEntry[]) => (decision: Unfinished) =>
      steps.some((step) => isMadeBy(step, decision))
    const latest = latestSteps(history)
    const fitting = sent.filter(hasMade(latest))
    // Two decisions may have the same words, and not every engine tells along which line the task was completed.
    const along = fitting.filter(({ line }) =>
      latest.some(({ lineKey }) => lineKey && lineKey === line.lineKey),
    )
    const [own, another] = fitting.length > 1 ? along : fitting
    if (!completed && (another || (fitting.length && !own))) return { is: 'unknown' }
    if (own) return { is: 'own', decision: completed ?? own }
    if (!completed && latest.some(isUnclear)) return { is: 'unknown' }
    const overtaken = sent.find(hasMade(history))
    if (completed && !overtaken) return { is: 'own', decision: completed }
    return lines ? { is: 'gone', overtaken } : { is: 'unknown' }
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

async function finish(decisions: ReturnType<typeof unfinishedDecisions>, { taskId, sentAt }: Unfinished) {
  const standing = await decisions.standing(taskId)
  const age = Date.now() - sentAt
  const isUnclear = standing.is === 'unknown' || (standing.is === 'own' && standing.mayBeOvertaken)
  if (isUnclear || !decisions.isSignedIn()) return
  if (standing.is === 'open' && age < longestWay) return
  if (standing.is === 'gone' && standing.overtaken?.write) giveUp(standing.overtaken)
  // By then others may have gone on with a record that had arrived after all.
  if (standing.is === 'own' && standing.decision.mayBeSaved && age > longestWay) giveUp(standing.decision)
  else if (standing.is === 'own' && standing.decision.write) {
    const reply = await sendPrepared(standing.decision.write)
    if (reply.ok) {
      toast.done(`上次未保存的“${standing.decision.line.name}”已补交`)
      noteLateWrite()
    } else if (isUnanswered(reply)) return decisions.keep({ ...standing.decision, mayBeSaved: true })
    else if (age < longestRefusal) return
    else giveUp(standing.decision)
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
