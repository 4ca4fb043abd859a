import { nextTick, onActivated, onMounted, ref } from 'vue'
import { persistent, temporary } from '@/outside/storage'

interface Part {
  load: () => unknown
  clear: () => void
}

interface HomeParts {
  brief?: Part[]
  lasting?: Part[]
  /** Called before the `lasting` parts are reloaded. */
  reset?: () => void
}

/** True when the user's screens are preloaded, or after 20 seconds. Charts load only then. */
export const isNetworkFree = ref(false)

const lastsFor = 20_000
/** Identifies the current user: the login stores `userId`, the pel home stores `loginusername`. */
const viewer = () => `${persistent.read('userId')} ${temporary.read('loginusername')}`

/**
 * Loads the parts of a cached home. When the home is shown again, `brief` parts reload; `lasting` parts only
 * reload if their last reload was over 20 seconds ago. If the user has changed, all parts are cleared first.
 */
export function useHomeParts({ brief = [], lasting = [], reset }: HomeParts) {
  let user = viewer()
  // Skips the reload after mounting. `nextTick` ends this, because async tabs get no `onActivated` call then.
  let isFirst = true
  onMounted(() => nextTick(() => (isFirst = false)))
  const load = (parts: Part[]) => parts.forEach((part) => void part.load())
  load([...lasting, ...brief])

  onActivated(() => {
    const former = user
    user = viewer()
    if (isFirst) return
    const isNew = former !== user
    if (isNew) for (const part of [...lasting, ...brief]) part.clear()
    const isDue = isNew || Date.now() - Number(temporary.read('dateUpdateTime')) > lastsFor
    if (lasting.length && isDue) {
      temporary.write('dateUpdateTime', String(Date.now()))
      reset?.()
      load(lasting)
    }
    load(brief)
  })
}
