import { toast } from '@/kit/messages'
import { useScreen } from '@/kit/screen'
import type { Reply } from '@/platform/backend'

/** What follows when a request form was sent. */
export function useFiling() {
  const screen = useScreen()
  return (reply: Reply<unknown>) => {
    if (reply.ok) {
      toast('数据提交成功！')
      screen.goBack()
    } else if (reply.refused) toast('数据加载错误！')
  }
}
