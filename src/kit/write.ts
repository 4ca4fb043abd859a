import { type Failure, isUnanswered, reasonOf, type Reply } from '@/outside/backend'
import { router } from '@/shell/navigation'
import { useActivity } from './activity'
import { agrees, message, toast } from './messages'
import { noteLateWrite, useScreen } from './screen'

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
  /** A question that comes first, such as "是否确定删除？"; a function reads whether there is one. */
  ask?: string | (() => Promise<Reply<string | undefined>>)
  /** Shown while the request is on its way. */
  sending?: string
  /** The list in which the user finds the record, should the answer get lost. */
  lookIn?: string
  /** Reads whether the write has arrived, should the answer get lost: then nobody has to be asked. */
  isDone?: () => Promise<Reply<boolean>>
  /** What the user can change between two tries, where `isDone` cannot tell which of them has arrived. */
  entered?: unknown
  /** Takes the place of the step back that follows a success. */
  after?: () => unknown
  /** The same for what is shown here: read anew also after a refusal, which may be due to what others did meanwhile. */
  refresh?: () => unknown
}

export const noNetwork = '网络连接错误，请检查网络环境！'

export const topLine = {
  done: (text: string) => message(text, 'success'),
  failed: (text: string) => message(text, 'danger'),
}

/** What there is to say about a write that did not succeed; never nothing. */
export function failureText(reply: Failure, { refused, failed }: Texts = {}) {
  const worded = (wording?: Wording) =>
    typeof wording === 'function' ? wording(reply) || reasonOf(reply) : reasonOf(reply) || wording
  const text = worded(reply.refused ? refused : failed)
  if (text) return text
  // The phone's network is to blame only where no answer came.
  if (!isUnanswered(reply)) return worded(refused) || '操作失败'
  return !reply.refused && reply.isLate ? '网络连接超时，请重试！' : noNetwork
}

/** Whoever has waited for an answer in vain does not wait as long again for the look at what became of it. */
export const briefly = <Result>(look: Promise<Result>) =>
  Promise.race([look, new Promise<undefined>((giveUp) => setTimeout(giveUp, 10_000))])

/** It keeps taps off the screen that sends, and off no other. */
function showSending(text: string) {
  toast.sending(text)
  const stop = router.afterEach(() => close())
  const close = () => (stop(), toast.close())
  return close
}

export const sayFirstTryStands = () => toast.failed('上次提交已生效，之后的修改可能未保存，请核对')

const mayRepeat = (list?: string) =>
  agrees(`上次提交未收到答复，可能已经成功，请先${list ? `到“${list}”` : '返回'}查看。`, '仍要提交')

/** Sends a screen's writes, one at a time, and says how each ended; a success takes the user a step back. */
export function useWrite() {
  const screen = useScreen()
  const activity = useActivity()
  /** What was entered at the tries that may have arrived. Those of an earlier visit are not known. */
  const versions = new Set<string>()

  /** Nothing, when the user would rather not. */
  async function attempt(send: () => Promise<Reply<unknown>>, write: Write) {
    const { ask, sending, lookIn, isDone, entered } = write
    const doubt = activity.doubt()
    if (!doubt.stood) versions.clear()
    else if (!versions.size) versions.add('unknown')
    versions.add(JSON.stringify(entered))
    const found = (arrival: Reply<unknown>) => ({
      ...arrival,
      mayBeOlder: Boolean(entered) && versions.size > 1,
    })
    const question = typeof ask === 'function' ? await ask() : { ok: true as const, body: ask }
    if (!question.ok) return question
    if (question.body && !(await agrees(question.body))) return
    if (doubt.stood && !isDone && !(await mayRepeat(lookIn))) return
    if (!screen.mayWrite()) return
    const close = sending ? showSending(sending) : undefined
    try {
      const earlier = doubt.stood && isDone && (await isDone())
      if (earlier && (!earlier.ok || earlier.body)) return found(earlier)
      // Before it is sent: the app may end while the answer is on its way.
      doubt.raise()
      const sent = await send()
      const arrival = isUnanswered(sent) && isDone && (await briefly(isDone()))
      const reply = arrival && arrival.ok && arrival.body ? found(arrival) : sent
      // On a list, an earlier doubt may be about another card.
      if (doubt.stood ? reply.ok && !isDone : !isUnanswered(reply)) doubt.drop()
      return reply
    } finally {
      close?.()
    }
  }

  return async (send: () => Promise<Reply<unknown>>, write: Write = {}) => {
    if (activity.is('writing')) return
    await activity.during('writing', async () => {
      const { done, on = toast, refresh, after = refresh ?? screen.goBack } = write
      const reply = await attempt(send, write)
      if (!reply) return
      if (!reply.ok) {
        if (!isUnanswered(reply)) void refresh?.()
        return on.failed(failureText(reply, write))
      }
      if ('mayBeOlder' in reply && reply.mayBeOlder) sayFirstTryStands()
      else if (done) on.done(done)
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
