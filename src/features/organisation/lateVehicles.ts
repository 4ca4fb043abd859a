import { watch } from 'vue'
import type { Tree } from '@/kit/reading/tree'
import { findVehicle } from './api'
import type { Organisation } from './organisation'

/**
 * What is entered late may belong to a vehicle that has left its unit, and is in no tree. It is looked for where the
 * `whole` tree has nothing of the text; the server finds it by its whole plate.
 */
export function useLateVehicles<Item extends object>(
  tree: Tree<Item>,
  whole: () => Promise<readonly Item[] | undefined>,
  itemsOf: (found: Organisation[]) => readonly Item[],
) {
  let isNarrowed = false
  let searches = 0
  const isKnown = (text: string) => tree.nodes.value.some(({ name }) => name.includes(text))

  /** Answers whether the search still counts: another one, or the whole tree, may have been asked for since. */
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
