import { onActivated, reactive, shallowRef } from 'vue'
import type { Code } from '@/outside/backend'
import { persistent } from '@/outside/storage'
import { recordOf, router } from '@/shell/navigation'

type State = 'pressed' | 'writing'

const states = reactive(new Set<string>())

const shownRecord = () => `${persistent.read('userId')} ${recordOf(router.currentRoute.value)}`

/** Milliseconds. After a day, the same write counts as a new one and not as a retry. */
const longestDoubt = 24 * 60 * 60_000

/** Returns the writes that got no response, with their times. They are stored, so they survive a restart. */
const doubts = () =>
  (JSON.parse(persistent.read('unanswered') || '[]') as [write: string, since: number][]).filter(
    ([, since]) => Date.now() - since < longestDoubt,
  )

/** Tracks the running writes of a record. A reopened screen still knows them, as their key is its URL. */
export function useActivity() {
  const record = shallowRef(shownRecord())
  onActivated(() => (record.value = shownRecord()))
  const is = (state: State) => states.has(`${state} ${record.value}`)

  /** Remembers whether a write got no response. `about` identifies a row or step of the record. */
  function doubt(about: Code = '') {
    const own = `${record.value} ${about}`
    const others = () => doubts().filter(([other]) => other !== own)
    return {
      stood: doubts().some(([other]) => other === own),
      raise: () => persistent.write('unanswered', JSON.stringify([...others(), [own, Date.now()]])),
      drop: () => persistent.write('unanswered', JSON.stringify(others())),
    }
  }

  async function during(state: State, action: () => unknown) {
    const key = `${state} ${record.value}`
    states.add(key)
    try {
      await action()
    } finally {
      states.delete(key)
    }
  }

  return { is, doubt, during, isBusy: () => is('pressed') || is('writing') }
}
