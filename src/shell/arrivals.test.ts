/*
 * Checks how preloads and urgent downloads share files, and when one aborts the other. The fake
 * `fetch` settles only through `arrive` or the abort signal, so the test sets the order of events.
 * Both rounds belong to one test because `arrivals.ts` remembers finished downloads in module
 * state.
 */
import { expect, test, vi } from 'vitest'
import { fetchAhead, whenArrived } from './arrivals'

/** Mocks `fetch`: a file loads only when the test calls `arrive`. */
function network() {
  const asked: string[] = []
  const arrive = new Map<string, () => void>()
  vi.stubGlobal('fetch', (address: string, { signal }: RequestInit) => {
    const name = address.split('/').pop()!
    asked.push(name)
    return new Promise((reply, fail) => {
      // A repeated request replaces the resolver, so `arrive` answers the latest one.
      arrive.set(name, () => reply(new Response('')))
      signal!.addEventListener('abort', () => fail(signal!.reason))
    })
  })
  const load = (...files: string[]) =>
    whenArrived(async () => 'module', files, 'http://phone/assets/start.js')
  return { asked, arrive: (name: string) => arrive.get(name)!(), load }
}

test('loading a module after a tap cancels a running preload, except for the files that both need', async () => {
  const { asked, arrive, load } = network()
  const ahead = fetchAhead(() => load('probable.js', 'shared.js'))
  // This claims `shared.js` from the preload before the abort, so only `probable.js` is cancelled.
  const tapped = load('tapped.js', 'shared.js')
  expect(await ahead).toBe(false)
  expect(asked).toEqual(['probable.js', 'shared.js', 'tapped.js'])

  arrive('tapped.js')
  arrive('shared.js')
  expect(await tapped).toBe('module')
  const again = fetchAhead(() => load('probable.js', 'shared.js'))
  // A file that has already loaded doesn't interrupt `fetchAhead`.
  await load('tapped.js')
  arrive('probable.js')
  expect(await again).toBe(true)
  // The abort made the module forget `probable.js`; the other files aren't requested again.
  expect(asked.slice(3)).toEqual(['probable.js'])
})
