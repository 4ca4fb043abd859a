import { onScopeDispose, shallowReactive } from 'vue'
import { type Failure, isGone, reasonOf, type Reply } from '@/outside/backend'
import { onSessionRenewed } from '@/outside/session'
import { toast } from '../showing/messages'

/** How far something has come; `LoadState` shows it. */
export interface Source {
  /** False until a first success. */
  isLoaded: boolean
  isLoading: boolean
  /** There is no such record any more, however often one asks. */
  isGone?: boolean
  /** The server has refused to tell, in these words; asking again is no use. */
  refusal?: string
  load: () => unknown
}

/** One of them has yet to arrive for the first time. */
export const isAwaited = (...parts: Source[]) =>
  parts.some(({ isLoaded, isLoading }) => isLoading && !isLoaded)

/** A list that knows its source, so that whoever shows it can tell "not here yet" from "there are none". */
export type Fetched<Item> = Item[] & { source?: Source }
export const fetched = <Item>(source: Source, items: Item[] = []): Fetched<Item> =>
  Object.assign([...items], { source })
/** The source of a list that has not arrived. */
export const lacking = ({ source }: Fetched<unknown> = []) => (source?.isLoaded ? undefined : source)

/** A figure of something that has not arrived is not known; it is no 0. */
export const known = <Figure>({ isLoaded }: Pick<Source, 'isLoaded'>, figure: Figure) =>
  isLoaded ? figure : '–'

export interface Loaded<Value> extends Source {
  value: Value
  /** There is nothing to show yet, and it is on its way. */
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
 * The record that a screen shows, asked for at once; `failed` is said when it cannot be had. Where the screen was opened
 * without one there is nothing to `ask`.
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
