import { failureText } from '@/kit/showing/failureText'
import type { Failure } from '@/outside/backend'

/** Error message for a failed read from the older interface. `refused` is the text for a refusal. */
export const loadFailureText = (refused: string) => (reply: Failure) =>
  failureText(reply, { refused, failed: '数据接口异常！' })
