import { persistent } from '@/platform/storage'
import { http } from './http'
import { type MenuItem, permissionTree } from './menu'
import { router } from './navigation'
import { useStore } from './store'

const homes = ['index', 'indexQE']
let owner = ''

/** Each entry of a home asks for the menu anew; the home is shown meanwhile with the menu known so far. */
export function fetchMenuAtHomes() {
  router.beforeEach((to, from) => {
    if (!homes.includes(String(to.name))) return
    // No form of the last user may come back after a sign-in.
    if (from.name === 'enter') useStore().keepAliveNames = []
    void fetchMenu()
  })
}

async function fetchMenu() {
  const user = persistent.read('userId')
  // Whoever signs in next must not get the functions of the one before.
  if (user !== owner) keepMenu([])
  owner = user
  const reply = await http.get<MenuItem[]>('api/system/vornMenus').catch(() => undefined)
  if (!reply?.data || user !== persistent.read('userId')) return
  // The same menu again changes nothing: a search that somebody has begun in a function grid goes on.
  if (JSON.stringify(reply.data) !== JSON.stringify(useStore().originMenu)) keepMenu(reply.data)
}

function keepMenu(menu: MenuItem[]) {
  const store = useStore()
  store.setOriginMenu(menu)
  store.setPermissionMenuList(permissionTree(menu))
}
