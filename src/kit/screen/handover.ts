import { computed, getCurrentInstance, onBeforeMount, onMounted, type Ref, ref } from 'vue'
import { persistent, temporary } from '@/outside/storage'
import { preloadScreens, type RouteName, router } from '@/shell/navigation'
import { tellUnkept } from '../showing/messages'
import { useEntry, useKept, wasAnswered } from './screen'

interface Handover<Row> {
  /** The screens that answer this one. */
  pickers: RouteName[]
  /** The screen's fields by the key under which a picker finds each and may answer it. */
  fields: Record<string, Ref>
  /** Where pickers fill one row of a form: `hold` it before they open. */
  rows?: () => Row[]
  /** Its members by such keys. */
  ofRow?: Record<string, keyof Row>
  /** Back from a picker, with or without a choice. */
  returned?: (picker: RouteName, row?: Row) => unknown
  /** Back from a picker with a choice, which is in the fields by now. */
  answered?: (picker: RouteName, row?: Row) => unknown
}

/** Texts stand as they are, so that a picker can answer them; everything else as JSON. */
const textOf = ({ value }: Ref) => (typeof value === 'string' ? value : (JSON.stringify(value) ?? ''))

/** A whole form as one field, so that it comes back when the app is loaded anew inside a picker. */
export const whole = (form: () => object) =>
  computed({ get: form, set: (draft) => Object.assign(form(), draft) })

/** Members of a record as fields; one that is not there yet is an empty text. */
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

/** Where the row in hand stands among its kind, also for the picker that fills it. */
const placeKey = 'info-index'
export const placeInHand = () => (temporary.has(placeKey) ? Number(temporary.read(placeKey)) : undefined)

/** Whose fields these are: another tab may have signed somebody else in before the app is loaded anew. */
const userKey = 'info-userId'

/**
 * Hands fields to a screen's pickers and takes their answers. The screen stays as it is meanwhile, so only
 * what a picker has changed changes. Call it before the screen's first request.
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
  /** The row comes last: after a reload the fields bring the rows back. */
  const shared = () =>
    place.value < 0
      ? Object.entries(fields)
      : [...Object.entries(fields).filter(([key]) => !(key in ofRow)), ...Object.entries(rowFields)]

  /** Empty when the app was loaded anew inside the picker: then every field is read back. */
  const handed: Record<string, string> = {}

  let isSetUp = false
  onBeforeMount(() => (isSetUp = true))

  useKept()
  useEntry({
    entered(from) {
      if (!from || !pickers.includes(from)) return
      const isLoadedAnew = !Object.keys(handed).length
      if (isLoadedAnew && temporary.read(userKey) !== persistent.read('userId'))
        return temporary.remove(placeKey, ...shared().map(([key]) => key), ...answers(from))
      // Some pickers answer under the same key.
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
      // What they read may be declared further down in the screen's setup.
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
