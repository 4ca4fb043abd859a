import { reactive, ref, type Ref, toRefs } from 'vue'
import type { Reply } from '@/outside/backend'
import type { RouteName } from '@/shell/navigation'
import { useHandover } from './handover'
import { toast } from './messages'
import { type Page, usePagedList } from './pagedList'

interface Period {
  startTime: string
  endTime: string
}

interface Options<Row, Filter> {
  noFilter: Filter
  /** The screens that answer a field of the filter. */
  pickers?: RouteName[]
  /** The fields of the filter by the temporary keys that carry them past the pickers. */
  keys: Record<string, keyof Filter & string>
  /** What the period is about; with it, a first day needs a last one. */
  about?: string
  load: (filter: Filter, page: number, size: number) => Promise<Reply<Page<Row>>>
  /** Said when a page cannot be had. */
  failed?: string
  /** What the first request waits for; when that fails, the list waits for the user. */
  after?: Promise<Reply<unknown>>
  /** Looks at a filter that came back from a picker. */
  returned?: (filter: Filter) => void
}

/** A list with a filter panel, loaded at once. */
export function useSearchList<Row extends object, Filter extends Period & Record<string, string>>({
  noFilter,
  pickers = ['deptSelect'],
  keys,
  about,
  load,
  failed = '数据接口异常！',
  after,
  returned,
}: Options<Row, Filter>) {
  const filter = reactive({ ...noFilter }) as Filter
  const isPanelOpen = ref(false)

  const fields = toRefs(filter) as Record<keyof Filter, Ref<string>>
  useHandover({
    pickers,
    fields: {
      'info-TCshow': isPanelOpen,
      ...Object.fromEntries(Object.entries(keys).map(([key, field]) => [key, fields[field]])),
    },
    returned: () => returned?.(filter),
  })

  const list = usePagedList<Row, Filter>({
    filter: () => ({ ...filter }),
    load: async (...asked) => {
      // Only the first request waits, not one that the user asks for meanwhile.
      const awaited = after
      after = undefined
      const reply = await awaited
      return reply && !reply.ok && !reply.refused ? reply : load(...asked)
    },
    failed,
    refused: failed,
  })
  void list.restart()

  /** Empties the filter, but for what is given. */
  function reset(kept: Partial<Filter> = {}) {
    Object.assign(filter, noFilter, kept)
    void list.restart()
  }

  function apply() {
    if (about && filter.startTime && !filter.endTime) return toast.failed(`${about}结束时间不能为空！`)
    isPanelOpen.value = false
    void list.restart()
  }

  return { filter, isPanelOpen, list, reset, apply }
}
