import type { Code, Reply } from '@/outside/backend'
import { ifReadable } from '../reading/ifReadable'

const holds = (ids: Code[]) => {
  const held = new Set(ids.map(String))
  return (id: Code) => held.has(String(id))
}

/** Two people may tick in one list: what each of them ticks and unticks holds, whatever the other has sent. */
export function useSendChanges<Id extends Code>() {
  /** What went out without an answer may stand, and is no colleague's. */
  let sent: Id[] = []

  return async (
    read: () => Promise<Reply<Id[]>>,
    before: Id[],
    after: Id[],
    send: (ids: Id[]) => Promise<Reply<unknown>>,
  ) => {
    const now = await ifReadable(read())
    const [wasHeld, wasSent, isTicked, isHeld] = [before, sent, after, now ?? []].map(holds)
    const kept = now?.filter((id) => isTicked(id) || !(wasHeld(id) || wasSent(id)))
    const reply = await send(kept ? [...kept, ...after.filter((id) => !wasHeld(id) && !isHeld(id))] : after)
    sent = reply.ok ? [] : [...sent, ...after]
    return reply
  }
}
