import { type Code, isSame, isUnanswered, type Reply } from '@/outside/backend'

/** What a leader who was sent a request thought of it. */
export interface Opinion {
  leader: string
  opinion?: string
}

const wasRead = 3

/**
 * Of all that the pel service knows of a request, what leaders thought of it. It need not know those of the main backend,
 * and then nobody was sent one.
 */
export async function leadersAmong<Entry extends { RESULT: Code; OPINION?: string }>(
  asked: Promise<Reply<Entry[]>>,
  leaderOf: (entry: Entry) => string,
): Promise<Reply<Opinion[]>> {
  const reply = await asked
  if (isUnanswered(reply)) return reply as Reply<never>
  const entries = reply.ok ? reply.body.filter(({ RESULT }) => isSame(RESULT, wasRead)) : []
  return {
    ok: true,
    body: entries.map((entry) => ({ leader: leaderOf(entry), opinion: entry.OPINION })),
  }
}
