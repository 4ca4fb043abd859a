import { onActivated, shallowReactive } from 'vue'
import type { Reply } from '@/outside/backend'
import { persistent, temporary } from '@/outside/storage'

interface Part {
  load: () => unknown
  clear: () => void
}
export interface Loaded<Value> extends Part {
  value: Value
  /** False until a first success. */
  isLoaded: boolean
  /** The first request is still on its way. */
  isAwaited: boolean
}

/**
 * What the server tells a home. It stays shown until there is news: a failure changes nothing, and a reply
 * counts only while nothing was asked after it.
 */
export function useLoaded<Value, Body = Value>(
  initial: Value,
  ask: () => Promise<Reply<Body>>,
  read: (body: Body, held: Value) => Value = (body) => body as unknown as Value,
): Loaded<Value> {
  let asked = 0
  const part = shallowReactive({
    value: initial,
    isLoaded: false,
    isAwaited: true,
    async load(): Promise<void> {
      const own = ++asked
      const reply = await ask()
      if (own !== asked) return
      if (reply.ok) Object.assign(part, { value: read(reply.body, part.value), isLoaded: true })
      part.isAwaited = false
    },
    clear(): void {
      asked++
      Object.assign(part, { value: initial, isLoaded: false, isAwaited: true })
    },
  })
  return part
}

interface HomeParts {
  brief?: Part[]
  lasting?: Part[]
  /** Before the lasting parts load again. */
  reset?: () => void
}

const lastsFor = 20_000
/** The login and the pel home each leave their mark. */
const viewer = () => `${persistent.read('userId')} ${temporary.read('loginusername')}`

/**
 * Homes are kept for the whole run. Their parts load at first, each time they are shown, and from nothing when
 * somebody else has signed in. The lasting ones wait until the last load of any dashboard is a while ago.
 */
export function useHomeParts({ brief = [], lasting = [], reset }: HomeParts) {
  let user: string | undefined
  const load = (parts: Part[]) => parts.forEach((part) => void part.load())
  load([...lasting, ...brief])

  onActivated(() => {
    const former = user
    user = viewer()
    if (former === undefined) return
    const isNew = former !== user
    if (isNew) for (const part of [...lasting, ...brief]) part.clear()
    const isDue = isNew || Date.now() - Number(temporary.read('dateUpdateTime')) > lastsFor
    if (lasting.length && isDue) {
      temporary.write('dateUpdateTime', String(Date.now()))
      reset?.()
      load(lasting)
    }
    load(brief)
  })
}
