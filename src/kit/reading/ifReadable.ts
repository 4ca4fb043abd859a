import type { Failure, Reply } from '@/outside/backend'

/** A write waits for such a reading, and a server that is silent must not hold it up for the minute of a request. */
const patience = 10_000
const tooLate: Failure = { ok: false, refused: false, isLate: true }

/** The reply, or a failure where none comes in time. */
export const inTime = <Body>(asked: Promise<Reply<Body>>): Promise<Reply<Body>> =>
  Promise.race([
    asked.catch(() => tooLate),
    new Promise<Failure>((giveUp) => setTimeout(giveUp, patience, tooLate)),
  ]) as Promise<Reply<Body>>

/** A reading that is slow holds nobody up who can do without. */
export const atMostASecond = <Result>(work: Result | Promise<Result>) =>
  Promise.race([work, new Promise<undefined>((goOn) => setTimeout(goOn, 1000))])

/**
 * What a screen reads only to protect its user, beyond what it needs. Where no answer comes,
 * or none in time, nothing is said and the screen goes on as if it had not asked.
 */
export async function ifReadable<Body>(asked: Promise<Reply<Body>>): Promise<Body | undefined> {
  const reply = await inTime(asked)
  return reply.ok ? reply.body : undefined
}
