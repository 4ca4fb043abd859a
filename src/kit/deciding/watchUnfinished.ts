import { loadInBackground } from '@/shell/arrivals'
import { isHome, router } from '@/shell/navigation'

/** Recognises lists by their route name. Missing a few is harmless: the user returns to a home later. */
const isHomeOrList = (route: unknown) => isHome(route) || String(route).endsWith('List')

/** Completes unfinished decisions when the user opens a home or a list. Loads the code for this only then. */
export function watchUnfinished() {
  router.afterEach(async (to, _from, failure) => {
    if (failure || !isHomeOrList(to.name)) return
    const unfinished = await loadInBackground(() => import('./unfinished')).catch(() => undefined)
    unfinished?.finishAll()
  })
}
