import { onScopeDispose, shallowReactive } from 'vue'
import type { Failure, Reply } from '@/outside/backend'
import { onSessionRenewed } from '@/outside/session'
import { toast } from './messages'

export interface Loaded<Value> {
  value: Value
  /** False until a first success. */
  isLoaded: boolean
  /** The first request is still on its way. */
  isAwaited: boolean
  load: () => Promise<void>
  clear: () => void
}

/**
 * What the server tells, whenever `load` asks. It stays shown until there is news: a failure changes nothing,
 * and a reply counts only while nothing was asked after it.
 */
export function useLoaded<Value, Body = Value>(
  initial: Value,
  ask: () => Promise<Reply<Body>>,
  read: (body: Body, held: Value) => Value = (body) => body as unknown as Value,
  failed: string | ((reply: Failure) => string) = '',
): Loaded<Value> {
  let asked = 0
  let hasFailed = false
  const part = shallowReactive({
    value: initial,
    isLoaded: false,
    isAwaited: true,
    async load(): Promise<void> {
      const own = ++asked
      const reply = await ask()
      if (own !== asked) return
      hasFailed = !reply.ok
      if (reply.ok) Object.assign(part, { value: read(reply.body, part.value), isLoaded: true })
      else toast(typeof failed === 'string' ? failed : failed(reply))
      part.isAwaited = false
    },
    clear(): void {
      asked++
      hasFailed = false
      Object.assign(part, { value: initial, isLoaded: false, isAwaited: true })
    },
  })
  onScopeDispose(() => asked++)
  onSessionRenewed(() => hasFailed && part.load())
  return part
}

/** The record that a screen shows, asked for at once; `failed` is said when it cannot be had. */
export function useRecord<Body, Value = Body>(
  ask: () => Promise<Reply<Body>>,
  { read, failed }: { read?: (body: Body) => Value; failed?: string } = {},
) {
  const record = useLoaded<Value | undefined, Body>(undefined, ask, read, failed)
  void record.load()
  return record
}
