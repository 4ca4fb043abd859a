import { computed, reactive, ref, type Ref, shallowRef, toRef, toRefs } from 'vue'
import type { RouteName } from '@/shell/navigation'
import { refuse, useChecks } from '../asking/faults'
import { useHandover } from '../screen/handover'
import { type Paging, usePagedList } from './pagedList'

/** What the buttons of a filter can do. */
interface Steps {
  /** Empties the filter, but for the fields that are `kept`. */
  clear: () => void
  /** Says what is wrong with the filter, if anything is. */
  passes: () => boolean
  search: () => unknown
  close: () => void
}

export interface Filtering<Filter> {
  noFilter: Filter
  /** What the opener wants searched first; "重置" empties it too. */
  preset?: Partial<NoInfer<Filter>>
  /** What "重置" leaves as it was chosen. */
  kept?: (keyof NoInfer<Filter>)[]
  /** The screens that fill in some of its fields; by default the picker of units, where it has an `orgId`. */
  pickers?: RouteName[]
  /** Why it cannot be searched for, where no field says so. */
  fault?: (filter: NoInfer<Filter>) => string | false | undefined
  /** What of a filter is in effect, where hidden fields keep their values; the icon's sign goes by it. */
  inEffect?: (filter: NoInfer<Filter>) => object
  /** By default it clears and searches, and the panel stays open. */
  onReset?: (steps: Steps) => unknown
  /** By default a filter that passes is searched for, and the panel closes. */
  onSearch?: (steps: Steps) => unknown
  /** By default a picker's answer is searched for, and the panel stays open. */
  onAnswer?: (steps: Steps) => unknown
}

export const closeAndSearch = ({ close, search }: Steps) => (close(), search())

const copy = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value))
/** The name of a choice that chooses nothing. */
const noChoice = ['全部', '请选择']
const chosenIn = (filter: object) =>
  JSON.stringify(filter, (_, value: unknown) => (noChoice.includes(value as string) ? '' : value))
const differ = (one: object, other: object) => chosenIn(one) !== chosenIn(other)

/** The unit has the keys in which its picker answers; every other field travels under its own name. */
const unitKeys: Record<string, string> = { orgId: 'info-GroupId', orgName: 'info-GroupName' }

/**
 * A filter in a panel: `<FilterPanel v-bind="panel">`. The first search is the screen's own; a picker's answer
 * is searched for at once.
 */
export function useFilter<Filter extends object>(
  {
    noFilter,
    preset = {},
    kept = [],
    pickers = 'orgId' in noFilter ? ['deptSelect'] : [],
    fault = () => undefined,
    inEffect = (all) => all,
    onReset = ({ clear, search }) => (clear(), search()),
    onSearch = (steps) => steps.passes() && closeAndSearch(steps),
    onAnswer = ({ search }) => search(),
  }: Filtering<Filter>,
  load: (filter: Filter) => unknown,
) {
  const first = { ...noFilter, ...copy(preset) }
  const filter = reactive(copy(first)) as Filter
  const show = ref(false)
  /** The filter of what is shown; the panel's fields may be ahead of it. */
  const searched = shallowRef<Filter>()

  const fields: Record<string, Ref> = { 'info-TCshow': show }
  for (const name of Object.keys(noFilter) as (keyof Filter & string)[])
    fields[unitKeys[name] ?? `info-${name}`] = toRef(filter, name)
  useHandover({ pickers, fields, answered: () => onAnswer(steps) })
  searched.value = copy(filter)

  const faultOfFields = useChecks()
  const differsFrom = (other: Filter) => differ(inEffect(searched.value!), inEffect(other))

  const steps: Steps = {
    clear: () => Object.assign(filter, copy(noFilter), ...kept.map((name) => ({ [name]: filter[name] }))),
    passes() {
      const text = fault(filter)
      const found = text ? ([text] as const) : faultOfFields()
      if (found) refuse(...found)
      return !found
    },
    search: () => load((searched.value = copy(filter))),
    close: () => (show.value = false),
  }
  const panel = reactive({
    show,
    /** Whether somebody set it here: what the screen began with is nobody's doing. */
    isFiltered: computed(() => differsFrom(noFilter) && differsFrom(first)),
    'onUpdate:show': (isOpen: boolean) => (show.value = isOpen),
    onReset: () => onReset(steps),
    onSearch: () => onSearch(steps),
  })
  /** Also by the `preset`. */
  const isNarrowed = computed(() => differsFrom(noFilter))
  return { filter, panel, steps, isNarrowed, searched: searched as Readonly<Ref<Filter>> }
}

export interface Searching<Filter> extends Filtering<Filter> {
  /** By default a pull searches for the filter as it stands, unchecked. */
  onPull?: (steps: Steps) => unknown
}

/** A paged list with a filter panel. */
export function useSearchList<Row extends object, Filter extends object>({
  onPull = ({ search }) => search(),
  ...options
}: Searching<Filter> & Paging<Row, NoInfer<Filter>>) {
  const { filter, panel, steps, isNarrowed, searched } = useFilter(options, (): unknown => paged.restart())
  const paged = usePagedList({ failed: '数据接口异常！', ...options, filter: () => searched.value })
  const list = reactive({
    ...toRefs(paged),
    isFiltered: isNarrowed,
    restart: async () => void (await onPull(steps)),
  })
  return { filter, panel, list, searched }
}
