import type { Code, Reply } from '@/outside/backend'
import { ifReadable } from '../reading/ifReadable'

const holds = (ids: Code[]) => {
  const held = new Set(ids.map(String))
  return (id: Code) => held.has(String(id))
}

/** Two people may tick in one list: what each of them ticks and unticks holds, whatever the other has sent. */
export async function sendChanges<Id extends Code>(
  read: () => Promise<Reply<Id[]>>,
  before: Id[],
  after: Id[],
  send: (ids: Id[]) => Promise<Reply<unknown>>,
) {
  const now = await ifReadable(read())
  if (!now) return send(after)
  const [wasHeld, isTicked, isHeld] = [before, after, now].map(holds)
  const kept = now.filter((id) => isTicked(id) || !wasHeld(id))
  return send([...kept, ...after.filter((id) => !wasHeld(id) && !isHeld(id))])
}
