import { onScopeDispose, reactive, ref, shallowReactive } from 'vue'
import type { Query } from '@/outside/address'
import { type Failure, postForm, type Reason, reasonOf, type Reply } from '@/outside/backend'
import { onSessionRenewed } from '@/outside/session'
import { isRefusal, type Success } from '@/outside/success'
import { useKept } from '../screen/screen'
import { toast } from '../showing/messages'

/** A part of a list, whatever form its endpoint gives it. */
export interface Page<Row> {
  rows?: Row[]
  /** The number of rows on all pages. */
  total: number
  /** The number of pages, where the endpoint tells it. */
  pages?: number
}

/** How many endpoints answer; they name the total in one of two ways. */
export interface Listed<Row> {
  data?: Row[]
  recordsTotal?: number | string
  totalSize?: number | string
}

type Read<Body, Row> = (
  body: Body,
) => [rows: Row[] | undefined, total?: number | string, pages?: number | string]

/**
 * An endpoint's reply as a page; `read` says where rows and total stand, or the number of pages behind them.
 * No body is an empty list.
 */
export function asPage<Row>(asked: Promise<Reply<Listed<Row>>>): Promise<Reply<Page<Row>>>
export function asPage<Body, Row>(
  asked: Promise<Reply<Body>>,
  read: Read<Body, Row>,
): Promise<Reply<Page<Row>>>
export async function asPage<Row>(
  asked: Promise<Reply<Listed<Row>>>,
  read: Read<Listed<Row>, Row> = ({ data, recordsTotal, totalSize }) => [data, recordsTotal ?? totalSize],
): Promise<Reply<Page<Row>>> {
  const reply = await asked
  if (!reply.ok && (reply.body || !reply.refused)) return reply as Reply<never>
  const { body } = reply
  const [found, total, pages] = reply.ok && body ? read(reply.body) : []
  const rows = Array.isArray(found) ? found : undefined
  // What a refusal has to tell may stand where the rows would.
  if (found && !rows && isRefusal(body)) return { ok: false, refused: true, body } as Reply<never>
  return {
    ok: true,
    body: { rows, total: Number(total) || 0, pages: pages === undefined ? undefined : Number(pages) },
  }
}

/** A page as the older interface answers it. */
export interface FormPage<Row> {
  dataList?: Row[]
  pages?: number | string
}

/** A list of that interface. */
export const formPage = <Row>(
  path: string,
  filter: Query,
  PageIndex: number,
  PageSize: number,
  success?: Success,
) =>
  asPage(
    postForm<FormPage<Row>>(path, { ...filter, PageIndex, PageSize }, success),
    ({ dataList, pages }) => [dataList, undefined, pages],
  )

/** What `PagedList` shows. */
export interface ShownList<Row> {
  rows: Row[]
  loading: boolean
  finished: boolean
  broken: boolean
  isFiltered?: boolean
  restart: () => Promise<void>
  refresh: () => unknown
  more: () => void
  shows?: (from: number, to: number) => void
}

export interface Paging<Row, Filter> {
  /** Pages are counted from 0; an endpoint that counts otherwise says so in its request. */
  load: (filter: Filter, page: number, size: number) => Promise<Reply<Page<Row>>>
  size?: number
  /** Milliseconds between the end of the list coming into view and the request for the next page. */
  wait?: number
  /** Said when a request fails. */
  failed?: string
  /** Said when the server refuses, and the rows are emptied; without it a refusal counts as a failure. */
  refused?: string | ((reason: Reason) => string | undefined)
}

/**
 * The rows of a list that is loaded at once and then page by page. A reply that belongs to an older search is
 * dropped, a failed page is never skipped, and a failing server is not asked in a loop. Whoever comes back to
 * it finds it where it was, with the rows there read anew.
 */
export function usePagedList<Row extends object, Filter = void>({
  size = 10,
  wait = 500,
  failed = '',
  refused,
  ...options
}: Paging<Row, Filter> & {
  /** What to search for; taken once for all pages of a listing. */
  filter?: () => Filter
}) {
  const rows = shallowReactive<Row[]>([])
  const total = ref<number>()
  const loading = ref(false)
  const finished = ref(false)
  const broken = ref(false)
  let latest = 0
  let filter: Filter
  const pages: Row[][] = []
  /** The rows near the screen. */
  let near = { from: 0, to: 0 }
  let timer: ReturnType<typeof setTimeout> | undefined

  /** Reads pages, and puts them in the place of all that is held from the first of them on. */
  async function load(first: number, count = 1, unread = failed) {
    clearTimeout(timer)
    const own = ++latest
    loading.value = true
    broken.value = false
    const asked = Array.from({ length: count }, (_, page) => options.load(filter, first + page, size))
    const replies = await Promise.all(asked)
    if (own !== latest) return
    loading.value = false

    const read: Page<Row>[] = []
    for (const reply of replies) {
      if (!reply.ok) return fail(reply, unread)
      read.push(reply.body)
    }
    hold(first, ...read.map((page) => page.rows ?? []))
    const last = read[count - 1]
    // An empty page tells no total, and nothing is behind it.
    total.value = last.rows?.length ? last.total : rows.length
    // Some lists come whole, however long they are.
    const isWhole = last.pages === undefined && rows.length >= last.total
    finished.value = !last.rows?.length || isWhole || pages.length >= (last.pages ?? last.total / size)
  }

  function hold(first: number, ...read: Row[][]) {
    pages.splice(first, Infinity, ...read)
    rows.splice(pages.slice(0, first).flat().length, Infinity, ...read.flat())
  }

  /** As with writes, a text gives way to the server's own reason. */
  function fail(reply: Failure, unread: string) {
    broken.value = true
    finished.value = false
    if (!reply.refused || refused === undefined) return toast(reasonOf(reply) || unread)
    hold(0)
    toast(typeof refused === 'string' ? reasonOf(reply) || refused : (refused(reply.body as Reason) ?? ''))
  }

  /** Starts a new search with the filter as it stands now. */
  async function restart() {
    hold(0)
    finished.value = false
    filter = options.filter?.() as Filter
    await load(0)
  }

  /** Reads the rows near the screen anew and stays in place; those behind them come again by scrolling. */
  function refresh() {
    const pageOf = (row: number) => Math.max(0, Math.min(Math.floor(row / size), pages.length - 1))
    const first = pageOf(near.from)
    return load(first, pageOf(near.to) - first + 1, failed || '刷新失败')
  }

  const shows = (from: number, to: number) => void (near = { from, to })

  /** The end of the list came into view. */
  function more() {
    if (loading.value || finished.value || broken.value) return
    loading.value = true
    timer = setTimeout(() => load(pages.length), wait)
  }

  onScopeDispose(() => {
    clearTimeout(timer)
    latest++
  })
  useKept(() => {
    // A search that is still on its way is fresh enough.
    if (pages.length || !loading.value) void refresh()
  })
  onSessionRenewed(() => broken.value && refresh())
  void restart()

  return reactive({ rows, total, loading, finished, broken, restart, refresh, more, shows })
}
