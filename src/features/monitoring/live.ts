import { onActivated, onDeactivated, onScopeDispose, ref } from 'vue'
import type { Reply } from '@/outside/backend'
import { addressAt, type Position } from '@/outside/map'

const period = 10_000

/** Requests don't wait for one another, so an answer counts unless that of a later one has come before it. */
function inOrder() {
  let [asked, taken] = [0, 0]
  return async <Answer>(request: Promise<Answer>, take: (answer: Answer) => void) => {
    const own = ++asked
    const answer = await request
    if (own < taken) return
    taken = own
    take(answer)
  }
}

/** Asks at once and then every ten seconds while the component is shown. Tells whether the latest try failed. */
export function usePoll<Body>(ask: () => Promise<Reply<Body>>, take: (body: Body) => void) {
  const hasFailed = ref(false)
  const latest = inOrder()
  let timer: ReturnType<typeof setInterval> | undefined

  const poll = () =>
    latest(ask(), (reply) => {
      if (!timer) return
      hasFailed.value = !reply.ok
      if (reply.ok) take(reply.body)
    })
  function start() {
    if (timer) return
    timer = setInterval(poll, period)
    void poll()
  }
  function stop() {
    clearInterval(timer)
    timer = undefined
  }
  start()
  onActivated(start)
  onDeactivated(stop)
  onScopeDispose(stop)
  return hasFailed
}

/** The street address of the position that was looked up last; where that fails, the one before stays. */
export function useAddress() {
  const address = ref('')
  const latest = inOrder()
  function lookUp(position?: Position) {
    if (position) void latest(addressAt(position), (found) => (address.value = found ?? address.value))
  }
  return { address, lookUp }
}
