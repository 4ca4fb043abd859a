import { unasked } from '@/shell/arrivals'
import { isHome, router } from '@/shell/navigation'

/** Most lists are named so; whoever works in another comes by a home. */
const isHomeOrList = (route: unknown) => isHome(route) || String(route).endsWith('List')

/** What was left half done is finished when its user next enters a home or a list. The login needs nothing of it. */
export function watchUnfinished() {
  router.afterEach(async (to, _from, failure) => {
    if (failure || !isHomeOrList(to.name)) return
    const unfinished = await unasked(() => import('./unfinished')).catch(() => undefined)
    unfinished?.finishAll()
  })
}
