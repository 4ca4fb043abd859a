import { onScopeDispose, shallowReactive } from 'vue'
import { type Failure, isGone, reasonOf, type Reply } from '@/outside/backend'
import { onSessionRenewed } from '@/outside/session'
import { toast } from '../showing/messages'

/** The loading state of data. `LoadState` displays it. */
export interface Source {
  /** False until the first successful response. */
  isLoaded: boolean
  isLoading: boolean
  /** The record no longer exists, so a retry is useless. */
  isGone?: boolean
  /** The server's error message if it refused the request. A retry is useless. */
  refusal?: string
  load: () => unknown
}

/** True if one of the sources is loading for the first time. */
export const isAwaited = (...parts: Source[]) =>
  parts.some(({ isLoaded, isLoading }) => isLoading && !isLoaded)

/** An array with its loading state. Components can distinguish an empty array from one that hasn't loaded. */
export type ArrayWithLoadState<Item> = Item[] & { source?: Source }
export const withLoadState = <Item>(source: Source, items: Item[] = []): ArrayWithLoadState<Item> =>
  Object.assign([...items], { source })
/** Returns the loading state of an array that hasn't loaded yet. */
export const pendingState = ({ source }: ArrayWithLoadState<unknown> = []) =>
  source?.isLoaded ? undefined : source

/** Returns a dash until the source has loaded. A 0 would be wrong. */
export const figureOrDash = <Figure>({ isLoaded }: Pick<Source, 'isLoaded'>, figure: Figure) =>
  isLoaded ? figure : '–'

export interface Loaded<Value> extends Source {
  value: Value
  /** True while the data are loading for the first time. */
  isAwaited: boolean
  load: () => Promise<void>
  clear: () => void
}

/**
 * Holds data that `load` requests from the server. The previous value stays until a new request succeeds.
 * Late responses to earlier requests are ignored.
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
    isLoading: true,
    isGone: false,
    isAwaited: true,
    async load(): Promise<void> {
      const own = ++asked
      Object.assign(part, { isLoading: true, isAwaited: !part.isLoaded })
      const reply = await ask()
      if (own !== asked) return
      hasFailed = !reply.ok
      part.isGone = isGone(reply)
      if (reply.ok) Object.assign(part, { value: read(reply.body, part.value), isLoaded: true })
      else toast(typeof failed === 'string' ? failed && (reasonOf(reply) || failed) : failed(reply))
      part.isLoading = part.isAwaited = false
    },
    clear(): void {
      asked++
      hasFailed = false
      Object.assign(part, { value: initial, isLoaded: false, isLoading: true, isAwaited: true })
    },
  })
  onScopeDispose(() => asked++)
  onSessionRenewed(() => hasFailed && part.load())
  return part
}

/**
 * Loads the record of a screen at once. `failed` is the error message. If the screen was opened without a
 * record, pass no `ask`.
 */
export function useRecord<Body, Value = Body>(
  ask: (() => Promise<Reply<Body>>) | '' | undefined,
  { read, failed }: { read?: (body: Body) => Value; failed?: string | ((reply: Failure) => string) } = {},
) {
  const record = useLoaded<Value | undefined, Body>(
    undefined,
    ask as () => Promise<Reply<Body>>,
    read,
    failed,
  )
  if (ask) void record.load()
  else Object.assign(record, { isLoaded: true, isLoading: false, isAwaited: false })
  return record
}
