import { nextTick } from 'vue'
import { type RouteName, router } from './navigation'
import { useStore } from './store'

/** The screens that wait under the one shown, each with its depth in the history. */
const kept = new Map<RouteName, number>()
let depth = 0

const entryDepth = (): number | undefined => window.history.state?.depth

function drop(name: RouteName) {
  kept.delete(name)
  useStore().removeKeepAliveItem(name)
}

/** The screen that is shown stays as it is while the user is further in, and ends when it is left backwards. */
export function keepScreen() {
  const { name, meta } = router.currentRoute.value
  if (meta.keepAlive) return
  kept.set(name as RouteName, depth)
  useStore().pushKeepAliveItem(name as RouteName)
}

export function watchKeptScreens() {
  router.beforeResolve(async (to, from) => {
    const name = to.name as RouteName
    if (name === from.name || !kept.has(name) || kept.get(name) === entryDepth()) return
    // Opened once more, not come back to: the cache needs a tick to forget it.
    drop(name)
    await nextTick()
  })
  router.afterEach((to, _from, failure) => {
    if (failure) return
    depth = entryDepth() ?? depth + 1
    window.history.replaceState({ ...window.history.state, depth }, '')
    for (const [name, own] of kept) if (own >= depth && name !== to.name) drop(name)
  })
}
