import { nextTick, onActivated, onMounted, ref } from 'vue'
import { persistent, temporary } from '@/outside/storage'

interface Part {
  load: () => unknown
  clear: () => void
}

interface HomeParts {
  brief?: Part[]
  lasting?: Part[]
  /** Before the lasting parts load again. */
  reset?: () => void
}

/** The user's functions have been fetched ahead. What is large and only to be looked at waits for that. */
export const isNetworkFree = ref(false)

const lastsFor = 20_000
/** The login and the pel home each leave their mark. */
const viewer = () => `${persistent.read('userId')} ${temporary.read('loginusername')}`

/**
 * Homes are kept for the whole run. Their parts load at first, each time they are shown, and from nothing when
 * somebody else has signed in. The lasting ones wait until the last load of any dashboard is a while ago.
 */
export function useHomeParts({ brief = [], lasting = [], reset }: HomeParts) {
  let user = viewer()
  // A part of a tab that was fetched is not told of its first showing, so that one cannot be counted on.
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
