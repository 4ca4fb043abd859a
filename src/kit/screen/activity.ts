import { onActivated, reactive, shallowRef } from 'vue'
import type { Code } from '@/outside/backend'
import { persistent } from '@/outside/storage'
import { recordOf, router } from '@/shell/navigation'

type State = 'pressed' | 'writing'

const states = reactive(new Set<string>())

const shownRecord = () => `${persistent.read('userId')} ${recordOf(router.currentRoute.value)}`

/** After a day, a write is another one and no second try. */
const longestDoubt = 24 * 60 * 60_000

/** The writes that went out and got no answer, each with its time. They outlast a restart. */
const doubts = () =>
  (JSON.parse(persistent.read('unanswered') || '[]') as [write: string, since: number][]).filter(
    ([, since]) => Date.now() - since < longestDoubt,
  )

/** What goes on with the record of a screen. It belongs to the address, so it outlasts a picker and a way back. */
export function useActivity() {
  const record = shallowRef(shownRecord())
  onActivated(() => (record.value = shownRecord()))
  const is = (state: State) => states.has(`${state} ${record.value}`)

  /** Of a row or a step of this record, with which it stays when a cached screen goes on to another. */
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
