import { onScopeDispose, reactive, ref, shallowReactive } from 'vue'
import type { Reply } from '@/outside/backend'
import { toast } from './messages'

/** How most lists answer. */
export interface Page<Row> {
  data?: Row[]
  recordsTotal?: number
}

interface Options<Row, Filter, Body> {
  /** The number of the first page, 0 or 1. */
  first?: 0 | 1
  size?: number
  /** Milliseconds between the end of the list coming into view and the request for the next page. */
  wait?: number
  /** What to search for; taken once for all pages of a listing. */
  filter: () => Filter
  load: (filter: Filter, page: number, size: number) => Promise<Reply<Body>>
  /** Where the reply holds its rows and their total number. */
  read?: (body: Body) => { rows?: Row[]; total?: number | string }
  /** Said when a request fails; nothing by default. */
  failed?: string
  /** Said when the server refuses, and the rows are emptied; without it a refusal counts as a failure. */
  refused?: string
  /** After a failed page: does scrolling ask again, or only a reload? */
  again?: 'scroll' | 'reload'
}

/**
 * The rows of a list that is loaded page by page. A reply that belongs to an older search is dropped, a
 * failed page is never skipped, and a failing server is not asked in a loop.
 */
export function usePagedList<Row extends object, Filter = void, Body = Page<Row>>({
  first = 0,
  size = 10,
  wait = 500,
  again = 'reload',
  read = (body) => ({ rows: (body as Page<Row>).data, total: (body as Page<Row>).recordsTotal }),
  ...options
}: Options<Row, Filter, Body>) {
  const rows = shallowReactive<Row[]>([])
  const loading = ref(false)
  const finished = ref(false)
  const broken = ref(false)
  let search = 0
  let filter: Filter
  let pagesRead = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  async function load() {
    const asked = search
    loading.value = true
    broken.value = false
    const reply = await options.load(filter, first + pagesRead, size)
    if (asked !== search) return
    loading.value = false
    if (!reply.ok) {
      broken.value = true
      const refused = reply.refused && options.refused
      if (refused) rows.length = 0
      return toast(refused || options.failed || '')
    }
    const page = read(reply.body)
    if (!page.rows) rows.length = 0
    rows.push(...(page.rows ?? []))
    pagesRead++
    finished.value = !page.rows?.length || pagesRead * size >= Number(page.total || 0)
  }

  /** Starts a new search with the filter as it stands now. */
  async function restart() {
    clearTimeout(timer)
    search++
    rows.length = 0
    pagesRead = 0
    finished.value = false
    filter = options.filter()
    await load()
  }

  /** The end of the list came into view. */
  function more() {
    if (loading.value || finished.value || !search || (broken.value && again === 'reload')) return
    loading.value = true
    timer = setTimeout(load, wait)
  }

  onScopeDispose(() => {
    clearTimeout(timer)
    search++
  })

  return reactive({ rows, loading, finished, broken, restart, more })
}
