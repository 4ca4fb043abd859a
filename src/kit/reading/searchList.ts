import { computed, reactive, ref, type Ref, shallowRef, toRef, toRefs } from 'vue'
import { handedRecords, type RouteName } from '@/shell/navigation'
import { showFieldError, useChecks } from '../asking/faults'
import { useHandover } from '../screen/handover'
import { useScreen, useScreenEvents, wasAnswered } from '../screen/screen'
import { type Paging, usePagedList } from './pagedList'

/** Actions for the buttons of a filter. */
interface Steps {
  /** Clears the filter, except for the fields in `kept`. */
  clear: () => void
  /** Returns true if the filter is valid. Otherwise, shows the error. */
  passes: () => boolean
  search: () => unknown
  close: () => void
}

export interface Filtering<Filter> {
  defaultFilter: Filter
  /** Initial values, usually from the screen's query. "重置" also clears them. */
  preset?: Partial<NoInfer<Filter>>
  /** Fields that "重置" doesn't change. */
  kept?: (keyof NoInfer<Filter>)[]
  /** Routes of the pickers that fill in fields. Default: the unit picker, if the filter has an `orgId`. */
  pickers?: RouteName[]
  /** Returns an error message if the filter is invalid. Fields can also have their own checks. */
  fault?: (filter: NoInfer<Filter>) => string | false | undefined
  /** Returns the values that affect the result. Hidden fields may have values that have no effect. */
  inEffect?: (filter: NoInfer<Filter>) => object
  /** Default: clears the filter and searches. The panel stays open. */
  onReset?: (steps: Steps) => unknown
  /** Default: closes the panel and searches, if the filter is valid. */
  onSearch?: (steps: Steps) => unknown
  /** Called when a picker has returned a value. Default: searches. The panel stays open. */
  onAnswer?: (steps: Steps) => unknown
}

export const closeAndSearch = ({ close, search }: Steps) => (close(), search())

const copy = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value))
/** Labels of choices that don't restrict the search. */
const noChoice = ['全部', '请选择']
const chosenIn = (filter: object) =>
  JSON.stringify(filter, (_, value: unknown) => (noChoice.includes(value as string) ? '' : value))
const differ = (one: object, other: object) => chosenIn(one) !== chosenIn(other)

/** Keys in which the unit picker returns its result. Other fields have the key `info-` and their name. */
const unitKeys: Record<string, string> = { orgId: 'info-GroupId', orgName: 'info-GroupName' }

/** Creates a filter for `<FilterPanel v-bind="panel">`. The caller has to start the first search. */
export function useFilter<Filter extends object>(
  {
    defaultFilter,
    preset = {},
    kept = [],
    pickers = 'orgId' in defaultFilter ? ['deptSelect'] : [],
    fault = () => undefined,
    inEffect = (all) => all,
    onReset = ({ clear, search }) => (clear(), search()),
    onSearch = (steps) => steps.passes() && closeAndSearch(steps),
    onAnswer = ({ search }) => search(),
  }: Filtering<Filter>,
  load: (filter: Filter) => unknown,
) {
  const first = { ...defaultFilter, ...copy(preset) }
  const filter = reactive(copy(first)) as Filter
  const show = ref(false)
  /** The filter of the last search. `filter` may already contain new input. */
  const searched = shallowRef<Filter>()

  const fields: Record<string, Ref> = { 'info-TCshow': show }
  for (const name of Object.keys(defaultFilter) as (keyof Filter & string)[])
    fields[unitKeys[name] ?? `info-${name}`] = toRef(filter, name)
  useHandover({ pickers, fields, answered: () => onAnswer(steps) })
  searched.value = copy(filter)

  const faultOfFields = useChecks()
  const given = Object.keys({ ...useScreen().query, ...handedRecords() })
  const isOpenedWithFilter = given.some((name) => name !== 'indexName')
  const differsFrom = (other: Filter) => differ(inEffect(searched.value!), inEffect(other))

  const steps: Steps = {
    clear: () =>
      Object.assign(filter, copy(defaultFilter), ...kept.map((name) => ({ [name]: filter[name] }))),
    passes() {
      const text = fault(filter)
      const found = text ? ([text] as const) : faultOfFields()
      if (found) showFieldError(...found)
      return !found
    },
    search: () => load((searched.value = copy(filter))),
    close: () => (show.value = false),
  }
  const panel = reactive({
    show,
    /** True if the filter differs from both the empty and the initial filter. */
    isFiltered: computed(() => differsFrom(defaultFilter) && differsFrom(first)),
    'onUpdate:show': (isOpen: boolean) => (show.value = isOpen),
    onReset: () => onReset(steps),
    onSearch: () => onSearch(steps),
  })
  /** True if the user has set a filter, here or by opening the screen with one. */
  const isNarrowed = computed(() => differsFrom(defaultFilter) && (isOpenedWithFilter || differsFrom(first)))
  return { filter, panel, steps, isNarrowed, searched: searched as Readonly<Ref<Filter>> }
}

export interface Searching<Filter> extends Filtering<Filter> {
  /** Called when the user pulls down the list. Default: searches without checking the filter. */
  onPull?: (steps: Steps) => unknown
  /**
   * Route of the form for a new record. After a success, it has to call `answer({})`. This clears the filter,
   * which might hide the record.
   */
  addedIn?: RouteName
}

/** A paged list with a filter panel. */
export function useSearchList<Row extends object, Filter extends object>({
  onPull = ({ search }) => search(),
  addedIn,
  ...options
}: Searching<Filter> & Paging<Row, NoInfer<Filter>>) {
  const { filter, panel, steps, isNarrowed, searched } = useFilter(options, (): unknown => paged.restart())
  const paged = usePagedList({ failed: '数据接口异常！', ...options, filter: () => searched.value })
  const list = reactive({
    ...toRefs(paged),
    isFiltered: isNarrowed,
    restart: async () => void (await onPull(steps)),
  })
  useScreenEvents({
    entered(from) {
      if (!addedIn || from !== addedIn || !wasAnswered()) return
      steps.clear()
      void steps.search()
    },
  })
  return { filter, panel, list, searched }
}
