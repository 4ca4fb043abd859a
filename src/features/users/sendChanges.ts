import type { Reply } from '@/outside/backend'

/** Two administrators may be at one user: what each of them ticks and unticks holds, whatever the other has sent. */
export async function sendChanges(
  read: () => Promise<Reply<string[]>>,
  before: string[],
  after: string[],
  send: (ids: string[]) => Promise<Reply<unknown>>,
) {
  const now = await read()
  if (!now.ok) return now
  const [held, ticked] = [new Set(before), new Set(after)]
  const added = after.filter((id) => !held.has(id))
  return send([...new Set([...now.body, ...added])].filter((id) => ticked.has(id) || !held.has(id)))
}
