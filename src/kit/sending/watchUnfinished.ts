import { unasked } from '@/shell/arrivals'
import { isHome, router } from '@/shell/navigation'

/** Most list routes end with "List". From the other lists, the user returns to a home at some point. */
const isHomeOrList = (route: unknown) => isHome(route) || String(route).endsWith('List')

/** Completes unfinished decisions when the user opens a home or a list. The login doesn't load this code. */
export function watchUnfinished() {
  router.afterEach(async (to, _from, failure) => {
    if (failure || !isHomeOrList(to.name)) return
    const unfinished = await unasked(() => import('./unfinished')).catch(() => undefined)
    unfinished?.finishAll()
  })
}
