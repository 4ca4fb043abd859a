import { defineStore } from 'pinia'
import { markRaw } from 'vue'
import { tapped } from './arrivals'
import type { MenuItem, PermissionNode } from './menu'

/** Division codes of GB/T 2260 to names. */
interface AreaList {
  province_list: Record<string, string>
  city_list: Record<string, string>
  county_list: Record<string, string>
}

/**
 * What several screens share. No form is in here: its screen stays in memory under its pickers (`useHandover`), so what
 * was typed lies in one place and ends with the screen.
 */
export const useStore = defineStore('store', {
  state: () => ({
    areaList: undefined as AreaList | undefined,
    /** The screens that stay as they are while one of their pickers is open. */
    keepAliveNames: [] as string[],
    /** The menu as the server sent it, buttons included. */
    originMenu: [] as MenuItem[],
    menuList: [] as MenuItem[],
    permissionMenuList: [] as PermissionNode[],
    /** A fence was saved, so its map has to be drawn again. */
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
    /** 31 KB that only the area pickers need. */
    async loadAreaList() {
      const { areaList } = await tapped(() => import('@vant/area-data'))
      this.areaList = markRaw({
        ...areaList,
        province_list: { ...areaList.province_list, 900000: '海外' },
      })
    },
  },
})
