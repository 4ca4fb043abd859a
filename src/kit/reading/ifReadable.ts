import type { Reply } from '@/outside/backend'

/** A write waits for such a reading, and a server that is silent must not hold it up for the minute of a request. */
const patience = 10_000

/**
 * What a screen reads only to protect its user, beyond what it needs. Where no answer comes,
 * or none in time, nothing is said and the screen goes on as if it had not asked.
 */
export async function ifReadable<Body>(asked: Promise<Reply<Body>>): Promise<Body | undefined> {
  const tooLate = new Promise<undefined>((giveUp) => setTimeout(giveUp, patience))
  const reply = await Promise.race([asked.catch(() => undefined), tooLate])
  return reply?.ok ? reply.body : undefined
}
