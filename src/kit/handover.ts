import { computed, getCurrentInstance, onMounted, type Ref } from 'vue'
import { temporary } from '@/outside/storage'
import { preloadScreens, type RouteName, router } from '@/shell/navigation'
import { tellUnkept } from './messages'
import { useEntry, useKept, wasAnswered } from './screen'

interface Handover {
  /** The screens that answer this one. */
  pickers: RouteName[]
  /** The screen's fields by the key under which a picker finds each and may change it. */
  fields: Record<string, Ref>
  /** Where these keys stand. */
  storage?: typeof temporary
  /** Back from a picker, with or without a choice. */
  returned?: (picker: RouteName) => unknown
  /** Back from a picker with a choice, which is in the fields by now. */
  answered?: (picker: RouteName) => unknown
}

/** Texts stand as they are, so that a picker can answer them; everything else as JSON. */
const textOf = ({ value }: Ref) => (typeof value === 'string' ? value : (JSON.stringify(value) ?? ''))

/** A whole form as one field, so that it comes back when the app is loaded anew inside a picker. */
export const whole = (form: () => object) =>
  computed({ get: form, set: (draft) => Object.assign(form(), draft) })

/**
 * Hands fields to a screen's pickers and takes their answers. The screen stays as it is meanwhile, so only
 * what a picker has changed changes. Call it before the screen's first request.
 */
export function useHandover({ pickers, fields, storage = temporary, returned, answered }: Handover) {
  const name = getCurrentInstance()!.type.name
  onMounted(() => preloadScreens(...pickers))
  const answers = (picker: RouteName) => router.resolve({ name: picker } as never).meta.answers ?? []
  if (import.meta.env.DEV) {
    const unheard = pickers.filter((picker) => {
      const keys = router.hasRoute(picker) ? answers(picker) : []
      return keys.length > 0 && !keys.some((key) => key in fields)
    })
    if (unheard.length) console.error(`${name} has no field for any answer of ${unheard.join(', ')}`)
  }

  /** Empty when the app was loaded anew inside the picker: then every field is read back. */
  const handed: Record<string, string> = {}

  useKept()
  useEntry({
    entered(from) {
      if (!from || !pickers.includes(from)) return
      for (const [key, field] of Object.entries(fields)) {
        if (!storage.has(key)) continue
        const text = storage.take(key)
        if (text === handed[key]) continue
        if (typeof field.value === 'string') field.value = text
        else if (text) field.value = JSON.parse(text)
      }
      storage.remove(...answers(from))
      returned?.(from)
      if (wasAnswered()) answered?.(from)
    },
    leaving(to) {
      if (!pickers.includes(to)) return
      storage.remove(...answers(to))
      for (const [key, field] of Object.entries(fields))
        if (!storage.write(key, (handed[key] = textOf(field)))) tellUnkept()
    },
  })
}
