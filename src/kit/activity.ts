import { onActivated, reactive, shallowRef } from 'vue'
import { persistent } from '@/outside/storage'
import { router } from '@/shell/navigation'

type State = 'pressed' | 'writing' | 'unanswered'

const states = reactive(new Set<string>())

const shownRecord = () => `${persistent.read('userId')} ${router.currentRoute.value.fullPath}`

/** What goes on with the record of a screen. It belongs to the address, so it outlasts a picker and a way back. */
export function useActivity() {
  const record = shallowRef(shownRecord())
  onActivated(() => (record.value = shownRecord()))
  const is = (state: State) => states.has(`${state} ${record.value}`)

  /** Gives a switch that stays with this record, also when a cached screen goes on to another. */
  function mark(state: State) {
    const key = `${state} ${record.value}`
    return (isOn: boolean) => void (isOn ? states.add(key) : states.delete(key))
  }

  async function during(state: State, action: () => unknown) {
    const set = mark(state)
    set(true)
    try {
      await action()
    } finally {
      set(false)
    }
  }

  return { is, mark, during, isBusy: () => is('pressed') || is('writing') }
}
