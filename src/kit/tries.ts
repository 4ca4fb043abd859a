import { isUnanswered, type Reply } from '@/outside/backend'
import { useActivity } from './activity'

/** How a write ended; what was found on the server may be an earlier try than the last. */
export type Outcome = Reply<unknown> & { mayBeOlder?: boolean }

/** What was entered at the tries that may have arrived. Those of an earlier visit are not known. */
export function useTries() {
  const activity = useActivity()
  const versions = new Set<string>()

  return function begin(entered: unknown) {
    const { stood: isRepeated, raise, drop } = activity.doubt()
    if (!isRepeated) versions.clear()
    else if (!versions.size) versions.add('unknown')
    versions.add(JSON.stringify(entered))
    return {
      /** The one before got no answer. */
      isRepeated,
      /** Noted before it is sent: the app may end while the answer is on its way. */
      isSent: raise,
      /** On a list, an earlier doubt may be about another card, of which a look at this one tells nothing. */
      hasEnded(reply: Outcome, wasLookedFor: boolean) {
        if (isRepeated ? reply.ok && !wasLookedFor : !isUnanswered(reply)) drop()
      },
      found: (reply: Reply<unknown>): Outcome => ({
        ...reply,
        mayBeOlder: Boolean(entered) && versions.size > 1,
      }),
    }
  }
}

export type Try = ReturnType<ReturnType<typeof useTries>>
