import { nextTick } from 'vue'
import { currentDepth, type RouteName, router } from './navigation'
import { useStore } from './store'

/** Screens that stay cached while the user opens others from them, with their depth in the history. */
const kept = new Map<RouteName, number>()

function drop(name: RouteName) {
  kept.delete(name)
  useStore().removeKeepAliveItem(name)
}

/** Keeps the current screen cached until the user goes back from it. */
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
    // The user opens the screen anew, not by going back. `keep-alive` needs a tick to drop the old instance.
    drop(name)
    await nextTick()
  })
  router.afterEach((to, from, failure) => {
    if (failure) return
    // The same screen now shows another record, at another depth.
    if (to.name === from.name && kept.has(to.name as RouteName))
      kept.set(to.name as RouteName, currentDepth())
    for (const [name, own] of kept) if (own >= currentDepth() && name !== to.name) drop(name)
  })
}
