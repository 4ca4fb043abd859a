import { type Component, defineAsyncComponent, h } from 'vue'
import { loadScreen, type RouteName, router } from '@/shell/navigation'
import AwaitedTab from './AwaitedTab.vue'

/** A screen of the route table as a tab, whatever feature it belongs to. */
export const tabScreen = (name: RouteName, title: string): Component =>
  router.hasRoute(name) ? defineAsyncComponent(() => loadScreen(name)) : () => h(AwaitedTab, { title })
