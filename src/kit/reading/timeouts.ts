import type { Failure, Reply } from '@/outside/backend'

/** Timeout in milliseconds. Shorter than the usual minute, because a write may wait for these requests. */
const patience = 10_000
const tooLate: Failure = { ok: false, refused: false, isLate: true }

/** Returns the response, or a failure after the timeout. */
export const inTime = <Body>(asked: Promise<Reply<Body>>): Promise<Reply<Body>> =>
  Promise.race([
    asked.catch(() => tooLate),
    new Promise<Failure>((giveUp) => setTimeout(giveUp, patience, tooLate)),
  ]) as Promise<Reply<Body>>

/** Waits until `work` is done, but at most one second. */
export const atMostASecond = <Result>(work: Result | Promise<Result>) =>
  Promise.race([work, new Promise<undefined>((goOn) => setTimeout(goOn, 1000))])

/**
 * For optional requests, such as a check whether others have changed the record. After a failure or a
 * timeout, returns `undefined` and shows no message, so that the screen can go on.
 */
export async function bodyIfOk<Body>(asked: Promise<Reply<Body>>): Promise<Body | undefined> {
  const reply = await inTime(asked)
  return reply.ok ? reply.body : undefined
}
