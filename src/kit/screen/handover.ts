import { computed, getCurrentInstance, onBeforeMount, onMounted, type Ref, ref } from 'vue'
import { persistent, temporary } from '@/outside/storage'
import { preloadScreens, type RouteName, router } from '@/shell/navigation'
import { tellUnkept } from '../showing/messages'
import { useScreenCache, useScreenEvents, wasAnswered } from './screen'

interface Handover<Row> {
  /** Routes of the screens that return a result to this screen. */
  pickers: RouteName[]
  /** The fields of the screen. Pickers read and write them in the storage under these keys. */
  fields: Record<string, Ref>
  /** The rows of a form, if a picker fills only one of them. Call `hold(row)` before you open the picker. */
  rows?: () => Row[]
  /** The members of a row, by their keys in the storage. */
  ofRow?: Record<string, keyof Row>
  /** Called when the user comes back from a picker, even without a choice. */
  returned?: (picker: RouteName, row?: Row) => unknown
  /** Called when the user comes back with a choice. The fields already contain it. */
  answered?: (picker: RouteName, row?: Row) => unknown
}

/** Strings are stored as they are, as pickers write them; other values as JSON. */
const textOf = ({ value }: Ref) => (typeof value === 'string' ? value : (JSON.stringify(value) ?? ''))

/** Treats a whole form as one field. This restores it if the app reloads while a picker is open. */
export const formAsField = (form: () => object) =>
  computed({ get: form, set: (draft) => Object.assign(form(), draft) })

/** Treats members of a record as fields. A missing member is an empty string. */
export const membersOf = <Form extends object>(
  form: () => Form | undefined,
  keys: Record<string, keyof Form>,
): Record<string, Ref> =>
  Object.fromEntries(
    Object.entries(keys).map(([key, name]) => [
      key,
      computed({
        get: () => form()?.[name] ?? '',
        set: (value) => Object.assign(form() ?? {}, { [name]: value }),
      }),
    ]),
  )

/** Storage key for the index of the row that a picker fills. The picker can read it with `placeInHand`. */
const placeKey = 'info-index'
export const placeInHand = () => (temporary.has(placeKey) ? Number(temporary.read(placeKey)) : undefined)

/** Storage key for the user who entered the fields. After a reload, another user may be signed in. */
const userKey = 'info-userId'

/**
 * Passes fields to the pickers of a screen and receives their results. Call it before the screen's first
 * request, which may depend on these fields.
 */
export function useHandover<Row extends object = never>({
  pickers,
  fields,
  rows,
  ofRow = {},
  returned,
  answered,
}: Handover<Row>) {
  const name = getCurrentInstance()!.type.name
  onMounted(() => preloadScreens(...pickers))
  const answers = (picker: RouteName) => router.resolve({ name: picker } as never).meta.answers ?? []
  if (import.meta.env.DEV) {
    const unheard = pickers.filter((picker) => {
      const keys = router.hasRoute(picker) ? answers(picker) : []
      return keys.length > 0 && !keys.some((key) => key in fields || key in ofRow)
    })
    if (unheard.length) console.error(`${name} has no field for any answer of ${unheard.join(', ')}`)
  }

  const place = ref(-1)
  const inHand = () => rows?.()[place.value]
  const rowFields = membersOf(inHand, ofRow)
  /** The fields of the row come last: after a reload, the other fields have to restore the row first. */
  const shared = () =>
    place.value < 0
      ? Object.entries(fields)
      : [...Object.entries(fields).filter(([key]) => !(key in ofRow)), ...Object.entries(rowFields)]

  /** The values that were passed to the picker. After a reload this is empty, so all fields are restored. */
  const handed: Record<string, string> = {}

  let isSetUp = false
  onBeforeMount(() => (isSetUp = true))

  useScreenCache()
  useScreenEvents({
    entered(from) {
      if (!from || !pickers.includes(from)) return
      const isLoadedAnew = !Object.keys(handed).length
      if (isLoadedAnew && temporary.read(userKey) !== persistent.read('userId'))
        return temporary.remove(placeKey, ...shared().map(([key]) => key), ...answers(from))
      // Only reads the index if there are `rows`, because some pickers return a result under the same key.
      const handedPlace = rows && temporary.take(placeKey)
      if (place.value < 0 && handedPlace) place.value = Number(handedPlace)
      for (const [key, field] of shared()) {
        if (!temporary.has(key)) continue
        const text = temporary.take(key)
        if (text === handed[key]) continue
        if (typeof field.value === 'string') field.value = text
        else if (text) field.value = JSON.parse(text)
      }
      temporary.remove(...answers(from))
      const row = inHand()
      place.value = -1
      const tell = () => {
        returned?.(from, row)
        if (wasAnswered()) answered?.(from, row)
      }
      // Waits until the setup is complete, because the callbacks may use variables that are declared later.
      if (isSetUp) tell()
      else onBeforeMount(tell)
    },
    leaving(to) {
      if (!pickers.includes(to)) return
      temporary.remove(...answers(to))
      temporary.write(userKey, persistent.read('userId'))
      if (place.value >= 0) temporary.write(placeKey, String(place.value))
      for (const [key, field] of shared())
        if (!temporary.write(key, (handed[key] = textOf(field)))) tellUnkept()
    },
  })

  return { hold: (row: Row) => void (place.value = rows!().indexOf(row)) }
}
