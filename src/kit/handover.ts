import { getCurrentInstance, onMounted, type Ref } from 'vue'
import { temporary } from '@/outside/storage'
import { preloadScreens, type RouteName, router } from '@/shell/navigation'
import { useStore } from '@/shell/store'
import { useEntry } from './screen'

interface Handover {
  /** The screens that answer this one. */
  pickers: RouteName[]
  /** The screen's fields by the temporary key that carries each past a picker; a picker writes some of them. */
  fields: Record<string, Ref>
  /** The screen itself stays as it is meanwhile: only the answer is read, and backing out empties it. */
  kept?: boolean
  /** After the fields are back, before the screen asks for anything. */
  returned?: (picker: RouteName) => void
}

/** Takes a screen's fields past its pickers. Call it before the screen's first request. */
export function useHandover({ pickers, fields, kept, returned }: Handover) {
  const name = getCurrentInstance()!.type.name!
  onMounted(() => preloadScreens(...pickers))
  const answers = (picker: RouteName) => router.resolve({ name: picker } as never).meta.answers ?? []
  if (import.meta.env.DEV) {
    const unheard = pickers.filter((picker) => {
      const keys = router.hasRoute(picker) ? answers(picker) : []
      return keys.length > 0 && !keys.some((key) => key in fields)
    })
    if (unheard.length) console.error(`${name} has no field for any answer of ${unheard.join(', ')}`)
  }

  useEntry({
    entered(from) {
      if (kept) useStore().pushKeepAliveItem(name)
      if (!from || !pickers.includes(from)) return
      const expected = kept ? answers(from).filter((key) => key in fields) : Object.keys(fields)
      for (const key of expected) restore(fields[key]!, key)
      temporary.remove(...answers(from))
      returned?.(from)
    },
    leaving(to) {
      if (!pickers.includes(to)) return useStore().removeKeepAliveItem(name)
      temporary.remove(...answers(to))
      if (kept) useStore().pushKeepAliveItem(name)
      else for (const [key, field] of Object.entries(fields)) save(field, key)
    },
  })
}

/** Texts are kept as they are, so that a picker can answer them; everything else as JSON. */
function save(field: Ref, key: string) {
  const { value } = field
  if (value !== undefined) temporary.write(key, typeof value === 'string' ? value : JSON.stringify(value))
}

function restore(field: Ref, key: string) {
  const text = temporary.take(key)
  field.value = typeof field.value === 'string' ? text : text ? JSON.parse(text) : field.value
}
