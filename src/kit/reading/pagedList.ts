import { onScopeDispose, reactive, ref, shallowReactive } from 'vue'
import type { Query } from '@/outside/address'
import { type Failure, postForm, type Reason, reasonOf, type Reply } from '@/outside/backend'
import { onSessionRenewed } from '@/outside/session'
import { isRefusal, type Success } from '@/outside/success'
import { useScreenCache } from '../screen/screen'
import { toast } from '../showing/messages'

/** One page of a list, whatever the format of the endpoint. */
export interface Page<Row> {
  rows?: Row[]
  /** The number of rows on all pages. */
  total: number
  /** The number of pages, if the endpoint returns it. */
  pages?: number
}

/** The response format of many endpoints. The total is in one of two fields. */
export interface Listed<Row> {
  data?: Row[]
  recordsTotal?: number | string
  totalSize?: number | string
}

type Read<Body, Row> = (
  body: Body,
) => [rows: Row[] | undefined, total?: number | string, pages?: number | string]

/**
 * Converts a response to a `Page`. `read` returns the rows and their total, or else the number of pages. An
 * empty body becomes an empty list.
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
  if (!reply.ok && (reply.body || !reply.refused)) return reply
  const { body } = reply
  const [found, total, pages] = reply.ok && body ? read(reply.body) : []
  const rows = Array.isArray(found) ? found : undefined
  // An error response may contain a description of the error in place of the rows.
  if (found && !rows && isRefusal(body)) return { ok: false, refused: true, body }
  return {
    ok: true,
    body: { rows, total: Number(total) || 0, pages: pages === undefined ? undefined : Number(pages) },
  }
}

/** The response format of lists in the older interface. */
export interface FormPage<Row> {
  dataList?: Row[]
  pages?: number | string
}

/** Requests a page of a list from the older interface. */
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

/** The data and functions that `PagedList` needs. */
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
  /** Loads a page. The first page is 0, so send `page + 1` if the endpoint starts with 1. */
  load: (filter: Filter, page: number, size: number) => Promise<Reply<Page<Row>>>
  size?: number
  /** Milliseconds between the end of the list coming into view and the request for the next page. */
  wait?: number
  /** Error message after a failed request, if the server sends none. */
  failed?: string
  /** Message if the server refuses, which also clears the list. Default: as after a failed request. */
  refused?: string | ((reason: Reason) => string | undefined)
}

/**
 * Loads a list page by page, and ignores late responses to an older search. After a failure, it waits for a
 * retry by the user. When the user comes back to the screen, the position is the same and the visible rows
 * are reloaded.
 */
export function usePagedList<Row extends object, Filter = void>({
  size = 10,
  wait = 500,
  failed = '',
  refused,
  ...options
}: Paging<Row, Filter> & {
  /** Returns the filter. Called once for each search, so that all pages have the same filter. */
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
  /** Indexes of the first and the last row near the screen. */
  let near = { from: 0, to: 0 }
  let timer: ReturnType<typeof setTimeout> | undefined

  /** Loads `count` pages. They replace the page `first` and all pages after it. */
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
    // If the last page is empty, the list ends there. The response may contain no total.
    total.value = last.rows?.length ? last.total : rows.length
    // Some endpoints return all rows at once, whatever the page size.
    const isWhole = last.pages === undefined && rows.length >= last.total
    finished.value = !last.rows?.length || isWhole || pages.length >= (last.pages ?? last.total / size)
  }

  function hold(first: number, ...read: Row[][]) {
    pages.splice(first, Infinity, ...read)
    rows.splice(pages.slice(0, first).flat().length, Infinity, ...read.flat())
  }

  /** Shows the server's error message, or the given one if there is none. */
  function fail(reply: Failure, unread: string) {
    broken.value = true
    finished.value = false
    if (!reply.refused || refused === undefined) return toast(reasonOf(reply) || unread)
    hold(0)
    toast(typeof refused === 'string' ? reasonOf(reply) || refused : (refused(reply.body as Reason) ?? ''))
  }

  /** Starts a new search with the current filter. */
  async function restart() {
    hold(0)
    finished.value = false
    filter = options.filter?.() as Filter
    await load(0)
  }

  /** Reloads the rows near the screen and keeps the position. Later rows load again when the user scrolls. */
  function refresh() {
    const pageOf = (row: number) => Math.max(0, Math.min(Math.floor(row / size), pages.length - 1))
    const first = pageOf(near.from)
    return load(first, pageOf(near.to) - first + 1, failed || '刷新失败')
  }

  const shows = (from: number, to: number) => void (near = { from, to })

  /** Loads the next page when the end of the list becomes visible. */
  function more() {
    if (loading.value || finished.value || broken.value) return
    loading.value = true
    timer = setTimeout(() => load(pages.length), wait)
  }

  onScopeDispose(() => {
    clearTimeout(timer)
    latest++
  })
  useScreenCache(() => {
    // Skips the refresh while a new search is running.
    if (pages.length || !loading.value) void refresh()
  })
  onSessionRenewed(() => broken.value && refresh())
  void restart()

  return reactive({ rows, total, loading, finished, broken, restart, refresh, more, shows })
}
