import { computed, reactive, ref, type Ref, shallowRef, toRef, toRefs } from 'vue'
import type { RouteName } from '@/shell/navigation'
import { useHandover } from './handover'
import { toast } from './messages'
import { type Paging, usePagedList } from './pagedList'

/** What the buttons of a filter can do. */
interface Steps<Filter> {
  /** Empties the filter, but for the fields named. */
  clear: (...kept: (keyof Filter)[]) => void
  /** Says what is wrong with the filter, if anything is. */
  passes: () => boolean
  search: () => unknown
  close: () => void
}

export interface Filtering<Filter> {
  noFilter: Filter
  /** What the opener wants searched first; "重置" empties it too. */
  preset?: Partial<NoInfer<Filter>>
  /** The fields of the filter by the temporary keys that carry them past the pickers. */
  keys?: Record<string, keyof NoInfer<Filter>>
  /** The screens that answer some of these keys; the picker of units by default. */
  pickers?: RouteName[]
  /** Why the filter cannot be searched for. */
  fault?: (filter: NoInfer<Filter>) => string | false | undefined
  /** What of a filter is in effect, where hidden fields keep their values; the icon's sign goes by it. */
  inEffect?: (filter: NoInfer<Filter>) => object
  /** By default it clears and searches, and the panel stays open. */
  onReset?: (steps: Steps<NoInfer<Filter>>) => unknown
  /** By default a filter that passes is searched for, and the panel closes. */
  onSearch?: (steps: Steps<NoInfer<Filter>>) => unknown
}

const copy = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value))
const differ = (one: object, other: object) => JSON.stringify(one) !== JSON.stringify(other)

/** A fault of a filter: a first day without a last one. `about` names the time in the message. */
export const lacksLastDay =
  (about = '') =>
  ({ startTime, endTime }: { startTime: string; endTime: string }) =>
    startTime && !endTime && `${about}结束时间不能为空！`

/** A fault of a filter: its first day lies after its last. */
export const daysOutOfOrder = (first: string, last: string, text = '开始时间不可大于结束时间') =>
  Boolean(last) && first > last && text

/**
 * A filter in a panel: `<FilterPanel v-bind="panel">`. The first search is the screen's own; a picker's answer
 * is searched for at once.
 */
export function useFilter<Filter extends object>(
  {
    noFilter,
    preset = {},
    keys,
    pickers = keys ? ['deptSelect'] : [],
    fault,
    inEffect = (all) => all,
    onReset = ({ clear, search }) => (clear(), search()),
    onSearch = ({ passes, search, close }) => passes() && (close(), search()),
  }: Filtering<Filter>,
  load: (filter: Filter) => unknown,
) {
  const filter = reactive({ ...copy(noFilter), ...copy(preset) }) as Filter
  const show = ref(false)
  /** The filter of what is shown; the panel's fields may be ahead of it. */
  const searched = shallowRef<Filter>()

  const fields: Record<string, Ref> = { 'info-TCshow': show }
  for (const [key, field] of Object.entries(keys ?? {})) fields[key] = toRef(filter, field)
  useHandover({ pickers, fields, answered: () => searched.value && steps.search() })
  searched.value = copy(filter)

  const steps: Steps<Filter> = {
    clear: (...kept) =>
      Object.assign(filter, copy(noFilter), ...kept.map((field) => ({ [field]: filter[field] }))),
    passes() {
      const text = fault?.(filter)
      if (text) toast.failed(text)
      return !text
    },
    search: () => load((searched.value = copy(filter))),
    close: () => (show.value = false),
  }
  const panel = reactive({
    show,
    isFiltered: computed(() => differ(inEffect(searched.value!), inEffect(noFilter))),
    'onUpdate:show': (isOpen: boolean) => (show.value = isOpen),
    onReset: () => onReset(steps),
    onSearch: () => onSearch(steps),
  })
  return { filter, panel, steps, searched: searched as Readonly<Ref<Filter>> }
}

interface Options<Row, Filter> extends Filtering<Filter>, Paging<Row, NoInfer<Filter>> {
  /** By default a pull searches for the filter as it stands, unchecked. */
  onPull?: (steps: Steps<NoInfer<Filter>>) => unknown
}

/** A paged list with a filter panel. */
export function useSearchList<Row extends object, Filter extends object>({
  onPull = ({ search }) => search(),
  ...options
}: Options<Row, Filter>) {
  const { filter, panel, steps, searched } = useFilter(options, (): unknown => paged.restart())
  const paged = usePagedList({ failed: '数据接口异常！', ...options, filter: () => searched.value })
  const list = reactive({
    ...toRefs(paged),
    isFiltered: toRef(panel, 'isFiltered'),
    restart: async () => void (await onPull(steps)),
  })
  return { filter, panel, list, searched }
}
