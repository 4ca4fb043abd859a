import { persistent } from '@/platform/storage'
import { http } from './http'
import { type MenuItem, permissionTree } from './menu'
import { router } from './navigation'
import { useStore } from './store'

const homes = ['index', 'indexQE']

/** Each entry of a home asks for the menu anew; the home is shown meanwhile with the menu known so far. */
export function fetchMenuAtHomes() {
  router.beforeEach((to) => {
    if (homes.includes(String(to.name))) void fetchMenu()
  })
}

async function fetchMenu() {
  const user = persistent.read('userId')
  const reply = await http.get<MenuItem[]>('api/system/vornMenus').catch(() => undefined)
  if (!reply?.data || user !== persistent.read('userId')) return
  const store = useStore()
  store.setOriginMenu(reply.data)
  store.setPermissionMenuList(permissionTree(reply.data))
}
