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
  const isKnown = (text: string) => tree.nodes.value.some(({ name }) => name.includes(text))

  return async (text: string) => {
    if (tree.loading.value) await new Promise((arrived) => watch(tree.loading, arrived, { once: true }))
    if (isNarrowed) await tree.load(whole)
    isNarrowed = false
    if (isKnown(text)) return
    const found = await findVehicle(text)
    if (!found?.some(({ count }) => Number(count))) return
    await tree.load(() => Promise.resolve(itemsOf(found)))
    isNarrowed = true
  }
}
