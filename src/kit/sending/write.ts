import { type Code, isUnanswered, type Reply } from '@/outside/backend'
import { markNamed } from '../asking/faults'
import { atMostASecond, ifReadable } from '../reading/ifReadable'
import { useActivity } from '../screen/activity'
import { noteLateWrite, useScreen } from '../screen/screen'
import { agrees, toast } from '../showing/messages'
import { failureText, type Texts } from './failureText'

interface Write extends Texts {
  /** A question that comes first, such as "是否确定删除？". */
  ask?: string
  /**
   * Where something is decided that may have changed since it was read: reads it anew, and words the question that then takes
   * the place of `ask`.
   */
  overwrites?: () => Promise<Reply<string | undefined>>
  /** A lost answer needs no question: a second try does no harm, or the screen itself has just asked. */
  isRepeatable?: boolean
  /** Which row or step this is, where a screen writes several. */
  about?: Code
  /** Shown while the request is on its way. */
  sending?: string
  /** The list in which the user finds the record, should the answer get lost. */
  lookIn?: string
  /** Takes the place of the step back that follows a success. */
  after?: () => unknown
  /** The same for what is shown here: read anew also after a refusal or a lost answer. What was typed has to stay. */
  refresh?: () => unknown
}

type Send = () => Promise<Reply<unknown>>

export const mayRepeat = (list?: string) =>
  agrees(`上次提交未收到答复，可能已经成功，请先${list ? `到“${list}”` : '返回'}查看。`, '仍要提交')

/** Sends a screen's writes, one at a time, and says how each ended; a success takes the user a step back. */
export function useWrite() {
  const screen = useScreen()
  const activity = useActivity()

  /** Nothing, when the user would rather not. */
  async function attempt(send: Send, write: Write) {
    const { ask, overwrites, isRepeatable, about, sending, lookIn, refresh } = write
    const doubt = activity.doubt(about)
    // What is asked anyway, such as a deletion, can be repeated.
    const isSafe = Boolean(ask) || isRepeatable
    const news = overwrites && (await ifReadable(overwrites()))
    const question = news || ask
    // Whoever would rather look at what has changed finds it on the screen.
    if (question && !(await agrees(question))) return void (news && refresh?.())
    if (!isSafe && doubt.stood && !(await mayRepeat(lookIn))) return
    if (!screen.mayWrite()) return
    if (sending) toast.sending(sending)
    try {
      // Noted before it is sent: the app may end while the answer is on its way.
      if (!isSafe) doubt.raise()
      const reply = await send()
      // The refusal of something else, such as a deletion, says nothing about it.
      if (reply.ok || !(isSafe || isUnanswered(reply))) doubt.drop()
      return reply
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
        // A reading that fails too would else have the last word.
        await atMostASecond(refresh?.())
        const text = failureText(reply, write)
        toast.failed(text)
        return markNamed(text)
      }
      if (done) toast.done(done)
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
