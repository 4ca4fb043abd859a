import { showToast } from 'vant/es'
import { ref, watch } from 'vue'
import { session } from '@/outside/session'
import { persistent } from '@/outside/storage'
import { http } from './http'
import { type MenuItem, permissionTree } from './menu'
import { isHome, router } from './navigation'
import { useStore } from './store'

let owner = ''

/** False for the pel home, which has its own functions and its own login. */
const hasMenu = (route: unknown) => isHome(route) && route !== 'indexPEL'

/** Loading state of the current user's menu. */
export const menuState = ref<'missing' | 'asked' | 'there'>('missing')

const noticeTime = 2000

/**
 * Redirects a home to the login page when the session is over. Other screens show a sign-in dialog instead,
 * which keeps the user's input.
 */
function leaveOnceOver() {
  const isDue = () => session.isOver() && hasMenu(router.currentRoute.value.name)
  watch(isDue, (isOver) => {
    if (!isOver) return
    showToast({ message: session.notice, duration: noticeTime })
    // Uses a timer, because the toast's `onClose` doesn't run if another toast replaces it.
    setTimeout(() => isDue() && router.push({ name: 'enter' }), noticeTime)
  })
}

/** Reloads the menu whenever a home is entered. Meanwhile the home shows the previous menu. */
export function watchHomes() {
  leaveOnceOver()
  router.beforeEach((to) => {
    if (!isHome(to.name)) return
    // Drops all cached screens, whose forms may belong to another user.
    useStore().keepAliveNames = []
    if (hasMenu(to.name)) void fetchMenu()
  })
}

export function fetchMissingMenu() {
  if (menuState.value === 'missing') void fetchMenu()
}

async function fetchMenu() {
  const user = persistent.read('userId')
  // Clears the menu of the previous user.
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
  // Storing an equal menu again would reset the user's search in a function grid.
  if (JSON.stringify(menu) !== JSON.stringify(useStore().originMenu)) keepMenu(menu)
}

function keepMenu(menu: MenuItem[]) {
  const store = useStore()
  store.setOriginMenu(menu)
  store.setPermissionMenuList(permissionTree(menu))
}
