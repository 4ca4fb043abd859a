import { type AsyncComponentLoader, type Component, defineAsyncComponent, h } from 'vue'
import { type RouteName, router } from '@/shell/navigation'
import AwaitedTab from './AwaitedTab.vue'

/** A screen of the route table as a tab, whatever feature it belongs to. */
export function tabScreen(name: RouteName, title: string): Component {
  if (!router.hasRoute(name)) return () => h(AwaitedTab, { title })
  const screen = router.resolve({ name } as never).matched[0]!.components!.default!
  return typeof screen === 'function' ? defineAsyncComponent(screen as AsyncComponentLoader) : screen
}
