import type { Reply } from '@/outside/backend'
import { toast } from './messages'
import { useScreen } from './screen'

interface Texts {
  done: string
  /** Without a text these two only take the loading notice away. */
  refused?: string
  failed?: string
}

/** Says how a request ended; a success takes the user a step back. */
export function useOutcome() {
  const { goBack } = useScreen()
  return (reply: Reply<unknown>, { done, refused, failed }: Texts) => {
    if (reply.ok) {
      toast.done(done)
      return goBack()
    }
    const reason = reply.refused ? refused : failed
    if (reason) toast.failed(reason)
    else toast.close()
  }
}
