import { useWrite } from '@/kit/sending/write'
import type { Texts } from '@/kit/showing/failureText'
import type { Reply } from '@/outside/backend'

/** `useWrite` with the messages that all writes to the older interface share. */
export function useReportWrite() {
  const write = useWrite()
  return (
    send: () => Promise<Reply<unknown>>,
    done: string,
    refused: Texts['refused'],
    more: Parameters<typeof write>[1] = {},
  ) => write(send, { ...more, done, refused, failed: '数据接口异常！', lookIn: '超标准购车查询' })
}
