import { onActivated, onDeactivated, onScopeDispose, ref } from 'vue'
import type { Reply } from '@/outside/backend'
import { addressAt, type Position } from '@/outside/map'

const period = 10_000

/** Ignores a response if the response to a later request has already arrived. */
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

/** Polls every ten seconds while the component is shown. The returned ref is true after a failed request. */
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

/** Street address of the latest position. If a lookup fails, the previous address stays. */
export function useAddress() {
  const address = ref('')
  const latest = inOrder()
  function lookUp(position?: Position) {
    if (position) void latest(addressAt(position), (found) => (address.value = found ?? address.value))
  }
  return { address, lookUp }
}
