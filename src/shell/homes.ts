import { showToast } from 'vant/es'
import { ref, watch } from 'vue'
import { session } from '@/outside/session'
import { persistent } from '@/outside/storage'
import { http } from './http'
import { type MenuItem, permissionTree } from './menu'
import { isHome, router } from './navigation'
import { useStore } from './store'

let owner = ''

/** The pel home has functions of its own, and opens with a login of its own. */
const hasMenu = (route: unknown) => isHome(route) && route !== 'indexPEL'

/** Of the menu of whoever is signed in. */
export const menuState = ref<'missing' | 'asked' | 'there'>('missing')

const noticeTime = 2000

/**
 * A home gives way to the login; its menu may be refused before it is there itself. Over any other screen the user
 * signs in again, and keeps what was typed there.
 */
function leaveOnceOver() {
  const isDue = () => session.isOver() && hasMenu(router.currentRoute.value.name)
  watch(isDue, (isOver) => {
    if (!isOver) return
    showToast({ message: session.notice, duration: noticeTime })
    // Another message may take the place of the notice, which then never tells that it closes.
    setTimeout(() => isDue() && router.push({ name: 'enter' }), noticeTime)
  })
}

/** Each entry of a home asks for the menu anew; the home is shown meanwhile with the menu known so far. */
export function watchHomes() {
  leaveOnceOver()
  router.beforeEach((to) => {
    if (!isHome(to.name)) return
    // Whoever is at a home starts afresh: no form that was left open comes back, least of all another user's.
    useStore().keepAliveNames = []
    if (hasMenu(to.name)) void fetchMenu()
  })
}

export function fetchMissingMenu() {
  if (menuState.value === 'missing') void fetchMenu()
}

async function fetchMenu() {
  const user = persistent.read('userId')
  // Whoever signs in next must not get the functions of the one before.
  if (user !== owner) keepMenu([])
  if (user !== owner || menuState.value === 'missing') menuState.value = 'asked'
  owner = user
  const menu = (await http.get<MenuItem[]>('api/system/vornMenus').catch(() => undefined))?.data
  if (user !== persistent.read('userId')) return
  if (!Array.isArray(menu)) {
    if (menuState.value === 'asked') menuState.value = 'missing'
    return
  }
  menuState.value = 'there'
  // The same menu again changes nothing: a search that somebody has begun in a function grid goes on.
  if (JSON.stringify(menu) !== JSON.stringify(useStore().originMenu)) keepMenu(menu)
}

function keepMenu(menu: MenuItem[]) {
  const store = useStore()
  store.setOriginMenu(menu)
  store.setPermissionMenuList(permissionTree(menu))
}
