import { type Failure, isUnanswered, reasonOf } from '@/outside/backend'

/** A string is only shown if the server sends no error message. A function returns the whole message. */
type Wording = string | ((reply: Failure) => string | undefined)

export interface Texts {
  done?: string
  /** Message if the server refuses the request. */
  refused?: Wording
  /** Message after an error status. Also used after a lost response, unless it claims a failure ("失败"). */
  failed?: Wording
}

export const noNetwork = '网络连接错误，请检查网络环境！'

/** Returns the error message for a write. It is never empty. */
export function failureText(reply: Failure, { refused, failed }: Texts = {}) {
  const worded = (wording?: Wording) =>
    typeof wording === 'function' ? wording(reply) || reasonOf(reply) : reasonOf(reply) || wording
  const text = worded(reply.refused ? refused : failed)
  // Without a response, the write may have succeeded. The message must not claim a failure.
  if (text && !(isUnanswered(reply) && text.includes('失败'))) return text
  // Only a missing response is a network error.
  if (!isUnanswered(reply)) return worded(refused) || '操作失败'
  return !reply.refused && reply.isLate ? '网络连接超时，请重试！' : noNetwork
}
