import { defineStore } from 'pinia'
import { markRaw } from 'vue'
import { loadOnTap } from './arrivals'
import type { MenuItem, PermissionNode } from './menu'

/** Names of provinces, cities and counties by their GB/T 2260 code. */
interface AreaList {
  province_list: Record<string, string>
  city_list: Record<string, string>
  county_list: Record<string, string>
}

/**
 * State that several screens share. Forms don't belong here: `useHandover` caches a form's screen while a
 * picker is open.
 */
export const useStore = defineStore('store', {
  state: () => ({
    areaList: undefined as AreaList | undefined,
    /** Names of the screens that `keep-alive` caches in `App.vue`. */
    keepAliveNames: [] as string[],
    /** The menu as the server sent it, buttons included. */
    originMenu: [] as MenuItem[],
    menuList: [] as MenuItem[],
    permissionMenuList: [] as PermissionNode[],
    /**
     * Set after a fence that was drawn or changed on the map was saved. `carFenceIndex` then removes the shape
     * and resets this.
     */
    isFinish: false,
  }),
  actions: {
    pushKeepAliveItem(name: string) {
      if (!this.keepAliveNames.includes(name)) this.keepAliveNames.push(name)
    },
    removeKeepAliveItem(name: string) {
      const index = this.keepAliveNames.indexOf(name)
      if (index >= 0) this.keepAliveNames.splice(index, 1)
    },
    setOriginMenu(menu: MenuItem[]) {
      this.originMenu = markRaw(menu)
    },
    setMenuList(menu: MenuItem[]) {
      this.menuList = markRaw(menu)
    },
    setPermissionMenuList(tree: PermissionNode[]) {
      this.permissionMenuList = markRaw(tree)
    },
    isUpdateFinish(isFinish: boolean) {
      this.isFinish = isFinish
    },
    /** Loads the list on demand: only the area pickers need its 31 KB. */
    async loadAreaList() {
      const { areaList } = await loadOnTap(() => import('@vant/area-data'))
      this.areaList = markRaw({
        ...areaList,
        province_list: { ...areaList.province_list, 900000: '海外' },
      })
    },
  },
})
