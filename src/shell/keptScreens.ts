import { nextTick } from 'vue'
import { currentDepth, type RouteName, router } from './navigation'
import { useStore } from './store'

/** The screens that wait under the one shown, each with its depth in the history. */
const kept = new Map<RouteName, number>()

function drop(name: RouteName) {
  kept.delete(name)
  useStore().removeKeepAliveItem(name)
}

/** The screen that is shown stays as it is while the user is further in, and ends when it is left backwards. */
export function keepScreen() {
  const { name, meta } = router.currentRoute.value
  if (meta.keepAlive) return
  kept.set(name as RouteName, currentDepth())
  useStore().pushKeepAliveItem(name as RouteName)
}

export function watchKeptScreens() {
  router.beforeResolve(async (to, from) => {
    const name = to.name as RouteName
    if (name === from.name || !kept.has(name) || kept.get(name) === window.history.state?.depth) return
    // Opened once more, not come back to: the cache needs a tick to forget it.
    drop(name)
    await nextTick()
  })
  router.afterEach((to, from, failure) => {
    if (failure) return
    // Another record on the same screen.
    if (to.name === from.name && kept.has(to.name as RouteName))
      kept.set(to.name as RouteName, currentDepth())
    for (const [name, own] of kept) if (own >= currentDepth() && name !== to.name) drop(name)
  })
}
