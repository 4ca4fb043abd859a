import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { signIn } from './areas/account/index.ts'
import { users } from './core/users.ts'
import { createPlatform } from './index.ts'
import { sharedSeed } from './sharedSeed.ts'

const today = '2026-03-04T10:00:00+08:00'
// Creates the sample data during the import, so that they don't slow down the first test.
createPlatform({ now: () => new Date(today), seeding: sharedSeed })

/** Starts a fresh platform on its own port. `as('李明').get(path)` sends a request as that user. */
export async function servePlatform(
  now = today,
  { goesOn = false, file }: { goesOn?: boolean; file?: string } = {},
) {
  const clock = { time: new Date(now) }
  const messages: string[] = []
  const platform = createPlatform({
    now: () => clock.time,
    seeding: sharedSeed,
    goesOn,
    file,
    sendMessage: (_, text) => messages.push(text),
  })
  const server = platform.app.listen(0, '127.0.0.1')
  await once(server, 'listening')
  server.unref()
  const { port } = server.address() as AddressInfo

  const ask = async (method: string, path: string, body?: unknown, headers: Record<string, string> = {}) => {
    const isForm = body instanceof FormData
    const response = await fetch(`http://127.0.0.1:${port}${path}`, {
      method,
      headers: isForm ? headers : { 'Content-Type': 'application/json', ...headers },
      body: isForm ? body : JSON.stringify(body),
    })
    const isJson = response.headers.get('Content-Type')?.includes('json')
    // The tests check the response bodies, so they need no types.
    // eslint-disable-next-line @typescript-eslint/no-explicit-any
    return { status: response.status, body: (await (isJson ? response.json() : response.text())) as any }
  }
  const as = (username: string) => {
    const user = users(platform).rows.find((one) => one.username === username)!
    const headers = { Authorization: signIn(platform, user) }
    return {
      user,
      headers,
      get: async (path: string) => (await ask('GET', path, undefined, headers)).body,
      post: async (path: string, body?: unknown) => (await ask('POST', path, body, headers)).body,
      put: (path: string, body?: unknown) => ask('PUT', path, body, headers),
      remove: async (path: string, body?: unknown) => (await ask('DELETE', path, body, headers)).body,
    }
  }
  return { platform, clock, messages, ask, as }
}
