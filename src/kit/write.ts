import { type Failure, isUnanswered, reasonOf, type Reply } from '@/outside/backend'
import { useActivity } from './activity'
import { agrees, message, toast } from './messages'
import { useScreen } from './screen'

/** A text gives way to the server's own reason; a function words the whole message. */
type Wording = string | ((reply: Failure) => string | undefined)

export interface Texts {
  done?: string
  /** The server said no. */
  refused?: Wording
  /** An error status, or no answer. */
  failed?: Wording
  /** Where it is said: `toast`, or `topLine`. */
  on?: { done: (text: string) => void; failed: (text: string) => void }
}

interface Write extends Texts {
  /** A question that comes first, such as "是否确定删除？". */
  ask?: string
  /** Shown while the request is on its way. */
  sending?: string
  /** The list in which the user finds the record, should the answer get lost. */
  lookIn?: string
  /** Reads whether the write has arrived, should the answer get lost: then nobody has to be asked. */
  isDone?: () => Promise<Reply<boolean>>
  /** Takes the place of the step back that follows a success. */
  after?: () => unknown
}

export const noNetwork = '网络连接错误，请检查网络环境！'

export const topLine = {
  done: (text: string) => message(text, 'success'),
  failed: (text: string) => message(text, 'danger'),
}

/** What there is to say about a write that did not succeed; never nothing. */
export function failureText(reply: Failure, { refused, failed }: Texts = {}) {
  const wording = reply.refused ? refused : failed
  const text = typeof wording === 'function' ? wording(reply) || reasonOf(reply) : reasonOf(reply) || wording
  if (text) return text
  if (reply.refused) return '操作失败'
  return reply.isLate ? '网络连接超时，请重试！' : noNetwork
}

const mayRepeat = (list?: string) =>
  agrees(`上次提交未收到答复，可能已经成功，请先${list ? `到“${list}”` : '返回'}查看。`, '仍要提交')

/** Sends a screen's writes, one at a time, and says how each ended; a success takes the user a step back. */
export function useWrite() {
  const screen = useScreen()
  const activity = useActivity()

  /** Nothing, when the user would rather not. */
  async function attempt(send: () => Promise<Reply<unknown>>, { ask, sending, lookIn, isDone }: Write) {
    const setUnanswered = activity.mark('unanswered')
    const isInDoubt = activity.is('unanswered')
    if (ask && !(await agrees(ask))) return
    if (isInDoubt && !isDone && !(await mayRepeat(lookIn))) return
    if (sending) toast.sending(sending)
    if (isInDoubt && isDone) {
      const earlier = await isDone()
      if (!earlier.ok || earlier.body) return earlier
    }
    const reply = await send()
    // On a list, the doubt may be about another card.
    if (reply.ok && !isDone) setUnanswered(false)
    if (!isUnanswered(reply)) return reply
    setUnanswered(true)
    const arrival = await isDone?.()
    return arrival?.ok && arrival.body ? arrival : reply
  }

  return async (send: () => Promise<Reply<unknown>>, write: Write = {}) => {
    if (activity.is('writing')) return
    await activity.during('writing', async () => {
      const { done, sending, on = toast, after = screen.goBack } = write
      const reply = await attempt(send, write)
      if (!reply) return
      if (sending) toast.close()
      if (!reply.ok) return on.failed(failureText(reply, write))
      if (done) on.done(done)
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
