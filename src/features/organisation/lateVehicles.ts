import { watch } from 'vue'
import type { Tree } from '@/kit/reading/tree'
import { findVehicle } from './api'
import type { Organisation } from './organisation'

/**
 * Returns the search function of a vehicle picker. Without a match in the tree, it asks the server, which
 * also finds vehicles that have left their unit, for example for a late bill.
 */
export function useLateVehicles<Item extends object>(
  tree: Tree<Item>,
  whole: () => Promise<readonly Item[] | undefined>,
  itemsOf: (found: Organisation[]) => readonly Item[],
) {
  let isNarrowed = false
  let searches = 0
  const isKnown = (text: string) => tree.nodes.value.some(({ name }) => name.includes(text))

  /** Returns false if another search or a reload of the tree has started meanwhile. */
  return async (text: string) => {
    const own = ++searches
    if (tree.loading.value) await new Promise((arrived) => watch(tree.loading, arrived, { once: true }))
    if (isNarrowed) {
      isNarrowed = false
      await tree.load(whole)
    }
    const nodes = tree.nodes.value
    const found = isKnown(text) ? undefined : await findVehicle(text)
    if (own !== searches || nodes !== tree.nodes.value) return false
    if (found?.some(({ count }) => Number(count))) {
      await tree.load(() => Promise.resolve(itemsOf(found)))
      isNarrowed = true
    }
    return true
  }
}
