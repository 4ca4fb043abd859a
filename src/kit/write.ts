import { isUnanswered, type Reply } from '@/outside/backend'
import { useActivity } from './activity'
import { failureText, type Texts } from './failureText'
import { agrees, toast } from './messages'
import { noteLateWrite, useScreen } from './screen'
import { type Outcome, type Try, useTries } from './tries'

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

type Send = () => Promise<Reply<unknown>>

/** Whoever has waited for an answer in vain does not wait as long again for the look at what became of it. */
export const briefly = <Result>(look: Promise<Result>) =>
  Promise.race([look, new Promise<undefined>((giveUp) => setTimeout(giveUp, 10_000))])

export const sayFirstTryStands = () => toast.failed('上次提交已生效，之后的修改可能未保存，请核对')

const mayRepeat = (list?: string) =>
  agrees(`上次提交未收到答复，可能已经成功，请先${list ? `到“${list}”` : '返回'}查看。`, '仍要提交')

/** Asks the user what there is to ask before it is sent; a question that cannot be read is a failure. */
async function isWanted({ ask, lookIn, isDone }: Write, isRepeated: boolean): Promise<Reply<unknown>> {
  const question = typeof ask === 'function' ? await ask() : { ok: true as const, body: ask }
  if (!question.ok) return question
  const agreed = !question.body || (await agrees(question.body))
  return { ok: true, body: agreed && (!isRepeated || Boolean(isDone) || (await mayRepeat(lookIn))) }
}

/** Sends it unless an earlier try has arrived, and looks what has become of it where no answer comes. */
async function deliver(send: Send, own: Try, isDone: Write['isDone']) {
  const earlier = own.isRepeated && isDone && (await isDone())
  if (earlier && (!earlier.ok || earlier.body)) return own.found(earlier)
  own.isSent()
  const sent = await send()
  const arrival = isUnanswered(sent) && isDone && (await briefly(isDone()))
  const reply = arrival && arrival.ok && arrival.body ? own.found(arrival) : sent
  own.hasEnded(reply, Boolean(isDone))
  return reply
}

/** Sends a screen's writes, one at a time, and says how each ended; a success takes the user a step back. */
export function useWrite() {
  const screen = useScreen()
  const activity = useActivity()
  const beginTry = useTries()

  /** Nothing, when the user would rather not. */
  async function attempt(send: Send, write: Write): Promise<Outcome | undefined> {
    const own = beginTry(write.entered)
    const wanted = await isWanted(write, own.isRepeated)
    if (!wanted.ok) return wanted
    if (!wanted.body || !screen.mayWrite()) return
    if (write.sending) toast.sending(write.sending)
    try {
      return await deliver(send, own, write.isDone)
    } finally {
      if (write.sending) toast.close()
    }
  }

  return async (send: Send, write: Write = {}) => {
    if (activity.is('writing')) return
    await activity.during('writing', async () => {
      const { done, refresh, after = refresh ?? screen.goBack } = write
      const reply = await attempt(send, write)
      if (!reply) return
      if (!reply.ok) {
        if (!isUnanswered(reply)) void refresh?.()
        return toast.failed(failureText(reply, write))
      }
      if (reply.mayBeOlder) sayFirstTryStands()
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
