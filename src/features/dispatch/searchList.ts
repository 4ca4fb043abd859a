import { reactive, ref, type Ref, toRefs } from 'vue'
import { useHandover } from '@/kit/handover'
import { toast } from '@/kit/messages'
import { type Page, usePagedList } from '@/kit/pagedList'
import type { Reply } from '@/platform/backend'

interface Period {
  startTime: string
  endTime: string
}

interface Options<Row, Filter> {
  noFilter: Filter
  /** The fields of the filter by the temporary keys that carry them past the picker of units. */
  keys: Record<string, keyof Filter & string>
  /** What the period is about, as its messages name it; without it a period may have no end. */
  about?: string
  load: (filter: Filter, page: number, size: number) => Promise<Reply<Page<Row>>>
  /** Looks at a filter that came back from the picker. */
  returned?: (filter: Filter) => void
  /** Said when a page cannot be had. */
  failed?: string
  /** The first page waits for this answer, and is not asked for without it. */
  after?: Promise<Reply<unknown>>
}

/** A list of trips with its filter panel, loaded at once. */
export function useSearchList<Row extends object, Filter extends Period & Record<string, string>>({
  noFilter,
  keys,
  about,
  load,
  returned,
  failed = '数据接口异常！',
  after,
}: Options<Row, Filter>) {
  const filter = reactive({ ...noFilter }) as Filter
  const isPanelOpen = ref(false)

  const fields = toRefs(filter) as Record<keyof Filter, Ref<string>>
  useHandover({
    pickers: ['deptSelect'],
    fields: Object.fromEntries(Object.entries(keys).map(([key, field]) => [key, fields[field]])),
    returned() {
      returned?.(filter)
      isPanelOpen.value = true
    },
  })

  const list = usePagedList<Row, Filter>({ filter: () => ({ ...filter }), load, failed, refused: failed })
  if (after) void after.then(begin)
  else void list.restart()

  function begin(reply: Reply<unknown>) {
    if (reply.ok || reply.refused) void list.restart()
    else list.broken = true
  }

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
