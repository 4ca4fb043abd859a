import type { Reply } from '@/platform/backend'
import { toast } from './messages'
import { useScreen } from './screen'

interface Texts {
  done: string
  refused: string
  /** Without it a failed request only takes the loading notice away. */
  failed?: string
}

/** Says how a request ended; a success takes the user a step back. */
export function useOutcome() {
  const { goBack } = useScreen()
  return (reply: Reply<unknown>, { done, refused, failed }: Texts) => {
    if (reply.ok) {
      toast.done(done)
      goBack()
    } else if (reply.refused) toast.failed(refused)
    else if (failed) toast.failed(failed)
    else toast.close()
  }
}
