/*
 * Checks that `useSteps` resumes a chain of requests after the last success, and starts again for
 * a changed form or a completed chain.
 */
import { expect, test, vi } from 'vitest'
import type { Reply } from '@/outside/backend'
import { useSteps } from './write'

vi.mock('../screen/activity', () => ({}))
vi.mock('../showing/messages', () => ({}))
vi.mock('@/shell/navigation', () => ({}))
vi.mock('../screen/screen', () => ({}))

test('a retry skips the requests that have already succeeded, unless the form has changed', async () => {
  const steps = useSteps()
  const calls: string[] = []
  const save = (form: string, isSecondTaken: boolean) =>
    steps(
      { form },
      async (): Promise<Reply<string>> => (calls.push(`head ${form}`), { ok: true, body: `key of ${form}` }),
      async (key) => (calls.push(key), isSecondTaken ? { ok: true, body: 1 } : { ok: false, refused: false }),
    )

  await save('A', false)
  await save('A', false)
  // The head ran once, and its stored reply supplied the key for the retry. `splice(0)` also
  // empties the log.
  expect(calls.splice(0)).toEqual(['head A', 'key of A', 'key of A'])
  expect(await save('B', true)).toEqual({ ok: true, body: 1 })
  // Complete success cleared the stored replies, so the same form sends both requests again.
  await save('B', true)
  expect(calls).toEqual(['head B', 'key of B', 'head B', 'key of B'])
})
