import { computed, shallowRef } from 'vue'
import { isVehicle, type OrgNode, toNode } from '@/features/organisation/organisation'
import { useTree } from '@/kit/reading/tree'
import type { Code } from '@/outside/backend'

/** A vehicle tree with checkboxes. Ticked vehicles stay ticked while a search hides them. */
export function useVehicleTicks() {
  const tree = useTree<OrgNode>({ toNode })
  const vehicles = computed(() => tree.nodes.value.filter(({ item }) => isVehicle(item)))
  /** Ids of ticked vehicles that the current tree doesn't contain. */
  const hidden = shallowRef<ReadonlyMap<string, Code>>(new Map())
  /** Index of each vehicle in the unfiltered tree. `undefined` until this tree is loaded. */
  const places = shallowRef<Map<string, number>>()

  const chosen = computed(() => {
    const placeOf = (id: Code) => places.value?.get(String(id)) ?? -1
    const ticked = vehicles.value.filter(tree.isTicked).map(({ key }) => key!)
    const others = [...hidden.value.values()].filter((id) => !places.value || placeOf(id) >= 0)
    return [...new Set([...ticked, ...others])].sort((one, other) => placeOf(one) - placeOf(other))
  })

  function add(ids: Code[]) {
    const all = new Map([...hidden.value.values(), ...ids].map((id) => [String(id), id]))
    const shown = vehicles.value.filter(({ key }) => all.has(String(key)))
    tree.tick(shown, true)
    for (const { key } of shown) all.delete(String(key))
    hidden.value = all
  }

  function show(units: readonly OrgNode[], isWhole: boolean) {
    const before = chosen.value
    tree.show(units)
    if (!vehicles.value.length) tree.show([])
    if (isWhole) places.value = new Map(vehicles.value.map(({ key }, place) => [String(key), place]))
    else tree.open.value = new Set(tree.nodes.value.map(({ item }) => item))
    add(before)
  }

  return { tree, chosen, add, show }
}
