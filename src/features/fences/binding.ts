import { computed, shallowRef } from 'vue'
import { describe, isVehicle, type OrgNode } from '@/features/organisation/organisation'
import { useTree } from '@/kit/reading/tree'
import type { Code } from '@/outside/backend'

/** A tree whose ticks belong to the vehicles: they outlast a search that shows only a few of them. */
export function useVehicleTicks() {
  const tree = useTree<OrgNode>({ describe })
  const vehicles = computed(() => tree.nodes.value.filter(({ item }) => isVehicle(item)))
  const shown = computed(() => new Set(vehicles.value.map(({ key }) => String(key))))
  /** What was chosen when the tree last changed. */
  const held = shallowRef<Code[]>([])
  /** The place of each vehicle in the whole tree, once that was seen. */
  const places = shallowRef<Map<string, number>>()

  const chosen = computed(() => {
    const placeOf = (id: Code) => places.value?.get(String(id)) ?? -1
    const hidden = held.value.filter(
      (id) => !shown.value.has(String(id)) && (!places.value || placeOf(id) >= 0),
    )
    const ticked = vehicles.value.filter(tree.isTicked).map(({ key }) => key!)
    return [...new Set([...ticked, ...hidden])].sort((one, other) => placeOf(one) - placeOf(other))
  })

  /** These, and no others. */
  function choose(ids: Code[]) {
    const all = new Set(ids.map(String))
    const isChosen = ({ key }: (typeof vehicles.value)[number]) => all.has(String(key))
    held.value = ids
    tree.tick(
      vehicles.value.filter((vehicle) => !isChosen(vehicle)),
      false,
    )
    tree.tick(vehicles.value.filter(isChosen), true)
  }

  const add = (ids: Code[]) =>
    choose([...new Map([...chosen.value, ...ids].map((id) => [String(id), id])).values()])

  function show(units: readonly OrgNode[], isWhole: boolean) {
    const before = chosen.value
    tree.show(units)
    if (!vehicles.value.length) tree.show([])
    if (isWhole) places.value = new Map(vehicles.value.map(({ key }, place) => [String(key), place]))
    else tree.open.value = new Set(tree.nodes.value.map(({ item }) => item))
    add(before)
  }

  return { tree, chosen, add, choose, show }
}
