import { isUnanswered, type Reply } from '@/outside/backend'
import { markNamed } from '../asking/faults'
import { ifReadable } from '../reading/ifReadable'
import { useActivity } from '../screen/activity'
import { noteLateWrite, useScreen } from '../screen/screen'
import { agrees, toast } from '../showing/messages'
import { failureText, type Texts } from './failureText'

interface Write extends Texts {
  /** A question that comes first, such as "是否确定删除？". */
  ask?: string
  /**
   * Reads the record as it stands. Its answer is called once it counts: it puts what a colleague has changed into the form
   * and words the question that takes the place of `ask`.
   */
  overwrites?: () => Promise<Reply<() => string | undefined>>
  /** Shown while the request is on its way. */
  sending?: string
  /** The list in which the user finds the record, should the answer get lost. */
  lookIn?: string
  /** Reads whether the write has arrived, should the answer get lost: then nobody has to be asked. */
  isDone?: () => Promise<Reply<boolean>>
  /** Takes the place of the step back that follows a success. */
  after?: () => unknown
  /** The same for what is shown here: read anew also after a refusal, which may be due to what others did meanwhile. */
  refresh?: () => unknown
}

type Send = () => Promise<Reply<unknown>>

/** How a write ended. */
type Outcome = Reply<unknown> & { wasDoneBefore?: boolean }

/** A first try stands that got no answer; what was changed since may not have been sent. */
export const sayFirstTryStands = () => toast('上次操作已生效，请核对')

export const mayRepeat = (list?: string) =>
  agrees(`上次提交未收到答复，可能已经成功，请先${list ? `到“${list}”` : '返回'}查看。`, '仍要提交')

/** Sends a screen's writes, one at a time, and says how each ended; a success takes the user a step back. */
export function useWrite() {
  const screen = useScreen()
  const activity = useActivity()

  /** Nothing, when the user would rather not. */
  async function attempt(send: Send, write: Write): Promise<Outcome | undefined> {
    const { ask, overwrites, isDone, sending, lookIn } = write
    const doubt = activity.doubt()
    const question = (overwrites && (await ifReadable(overwrites()))?.()) ?? ask
    if (question && !(await agrees(question))) return
    if (doubt.stood) {
      const wasDoneBefore = isDone && (await ifReadable(isDone()))
      if (wasDoneBefore) return (doubt.drop(), { ok: true, body: true, wasDoneBefore })
      if (wasDoneBefore === undefined && !(await mayRepeat(lookIn))) return
    }
    if (!screen.mayWrite()) return
    if (sending) toast.sending(sending)
    try {
      // Noted before it is sent: the app may end while the answer is on its way.
      doubt.raise()
      const sent = await send()
      const hasArrived = sent.ok || (isUnanswered(sent) && isDone && (await ifReadable(isDone())))
      if (hasArrived || !(doubt.stood || isUnanswered(sent))) doubt.drop()
      return sent.ok || !hasArrived ? sent : { ok: true, body: true }
    } finally {
      if (sending) toast.close()
    }
  }

  return async (send: Send, write: Write = {}) => {
    if (activity.is('writing')) return toast('正在处理，请稍候')
    await activity.during('writing', async () => {
      const { done, refresh, after = refresh ?? screen.goBack } = write
      const reply = await attempt(send, write)
      if (!reply) return
      if (!reply.ok) {
        if (!isUnanswered(reply)) void refresh?.()
        const text = failureText(reply, write)
        toast.failed(text)
        return markNamed(text)
      }
      if (reply.wasDoneBefore) sayFirstTryStands()
      else if (done) toast.done(done)
      if (!screen.isShown()) noteLateWrite()
      await after()
    })
  }
}

/** For a write of several calls: as long as `sent` is the same, the next try goes on where the last one stopped. */
export function useSteps() {
  let last = { sent: '', replies: [] as Reply<unknown>[] }

  return async <First>(
    sent: unknown,
    first: () => Promise<Reply<First>>,
    ...rest: ((first: First) => Promise<Reply<unknown>>)[]
  ) => {
    if (last.sent !== JSON.stringify(sent)) last = { sent: JSON.stringify(sent), replies: [] }
    const { replies } = last
    for (const step of [first, ...rest].slice(replies.length)) {
      const reply = await step(replies[0]?.body as First)
      if (!reply.ok) return reply
      replies.push(reply)
    }
    return replies.splice(0).at(-1)!
  }
}
