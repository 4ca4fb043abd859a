import { type Failure, isUnanswered, reasonOf } from '@/outside/backend'

/** A text gives way to the server's own reason; a function words the whole message. */
type Wording = string | ((reply: Failure) => string | undefined)

export interface Texts {
  done?: string
  /** The server said no. */
  refused?: Wording
  /** An error status; no answer either, unless it says that something failed. */
  failed?: Wording
}

export const noNetwork = '网络连接错误，请检查网络环境！'

/** What there is to say about a write that did not succeed; never nothing. */
export function failureText(reply: Failure, { refused, failed }: Texts = {}) {
  const worded = (wording?: Wording) =>
    typeof wording === 'function' ? wording(reply) || reasonOf(reply) : reasonOf(reply) || wording
  const text = worded(reply.refused ? refused : failed)
  // Whether a write without an answer has failed is not known.
  if (text && !(isUnanswered(reply) && text.includes('失败'))) return text
  // The phone's network is to blame only where no answer came.
  if (!isUnanswered(reply)) return worded(refused) || '操作失败'
  return !reply.refused && reply.isLate ? '网络连接超时，请重试！' : noNetwork
}
