import { onActivated, reactive, shallowRef } from 'vue'
import { persistent } from '@/outside/storage'
import { recordOf, router } from '@/shell/navigation'

type State = 'pressed' | 'writing'

const states = reactive(new Set<string>())

const shownRecord = () => `${persistent.read('userId')} ${recordOf(router.currentRoute.value)}`

/** After a day, a write is another one and no second try. */
const longestDoubt = 24 * 60 * 60_000

/** The records for which a write went out and no answer came, each with its time. They outlast a restart. */
const doubts = () =>
  (JSON.parse(persistent.read('unanswered') || '[]') as [record: string, since: number][]).filter(
    ([, since]) => Date.now() - since < longestDoubt,
  )

/** What goes on with the record of a screen. It belongs to the address, so it outlasts a picker and a way back. */
export function useActivity() {
  const record = shallowRef(shownRecord())
  onActivated(() => (record.value = shownRecord()))
  const is = (state: State) => states.has(`${state} ${record.value}`)

  /** It stays with this record, also when a cached screen goes on to another. */
  function doubt() {
    const own = record.value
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
