import { failureText } from '@/kit/sending/failureText'
import type { Failure } from '@/outside/backend'

/** What is said about a reading of the older interface: what was refused has a text of its own. */
export const unread = (refused: string) => (reply: Failure) =>
  failureText(reply, { refused, failed: '数据接口异常！' })
