import { nextTick } from 'vue'
import { type Code, isUnanswered, type Reply } from '@/outside/backend'
import { markNamed } from '../asking/faults'
import { atMostASecond, bodyIfOk } from '../reading/timeouts'
import { useActivity } from '../screen/activity'
import { noteLateWrite, useScreen } from '../screen/screen'
import { failureText, type Texts } from '../showing/failureText'
import { agrees, toast } from '../showing/messages'

interface Write extends Texts {
  /**
   * A question that the user has to confirm first, such as "是否确定删除？". The user is then not asked about a
   * lost response or a failed upload.
   */
  ask?: string
  /**
   * Reloads a record that others may have changed, and returns a question that names the changes. This
   * question replaces `ask`.
   */
  overwrites?: () => Promise<Reply<string | undefined>>
  /**
   * Skips the question "仍要提交" after a lost response, because a second request does no harm or the screen
   * has just asked a question itself.
   */
  isRepeatable?: boolean
  /** Identifies the row or step, if a screen writes several. */
  about?: Code
  /** Message while the request is running. */
  sending?: string
  /** Name of the list in which the user can check the result if the response was lost. */
  lookIn?: string
  /** Called after a success, instead of going back. */
  after?: () => unknown
  /** Reloads the screen after each write, even a failed one, instead of going back. Must keep the input. */
  refresh?: () => unknown
}

type Send = () => Promise<Reply<unknown>>

/**
 * Asks for a confirmation if the form that is being sent shows a failed upload, or if there is another `doubt`.
 * Returns false if the user cancels.
 */
export async function maySend(doubt = '') {
  // `RecordForm` sets the class `sending` when Vue next updates the page.
  await nextTick()
  const lostFile = document.querySelector('.sending .unsent') && '文件上传失败，点击它可重试。'
  const question = [doubt, lostFile].filter(Boolean).join('\n')
  return !question || agrees(question, '仍要提交')
}

const lostResponse = (list?: string) =>
  `上次提交未收到答复，可能已经成功，请先${list ? `到“${list}”` : '返回'}查看。`

/** Sends the writes of a screen one at a time and shows the result of each. Goes back after a success. */
export function useWrite() {
  const screen = useScreen()
  const activity = useActivity()

  /** Returns `undefined` if the user cancels. */
  async function attempt(send: Send, write: Write) {
    const { ask, overwrites, isRepeatable, about, sending, lookIn, refresh } = write
    const doubt = activity.doubt(about)
    // A write that always asks for confirmation, such as a deletion, needs no second question.
    const isSafe = Boolean(ask) || isRepeatable
    const news = overwrites && (await bodyIfOk(overwrites()))
    const question = news || ask
    // If the user cancels because of others' changes, the screen reloads to show them.
    if (question && !(await agrees(question))) return void (news && refresh?.())
    if (!ask && !(await maySend(!isSafe && doubt.stood ? lostResponse(lookIn) : ''))) return
    if (!screen.mayWrite()) return
    if (sending) toast.sending(sending)
    try {
      // Stored before sending, because the app may be closed before the response arrives.
      if (!isSafe) doubt.raise()
      const reply = await send()
      // After a refused deletion, for example, it is still unknown whether an earlier save has arrived.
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
        // Comes before the error message. Otherwise, an error during the refresh would replace it.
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

/** Sends several requests as one write. A retry with the same `sent` skips those that have succeeded. */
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
