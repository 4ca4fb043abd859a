import type { DataPlace } from './api'

/**
 * The departments of a data permission. One that has others below it stands for all of those, so only the lowest are
 * held and merged with a colleague's; which of the others count follows from them.
 */
export function dataPlacesOf(rows: readonly DataPlace[]) {
  const root = rows.find((row) => row.root)
  const below: Partial<Record<string, DataPlace[]>> = {}
  for (const row of rows) if (!row.root) (below[row.pId] ??= []).push(row)
  const childrenOf = ({ id }: DataPlace) => below[id] ?? []

  function heldIn(place: DataPlace, isAboveHeld = false): string[] {
    const children = childrenOf(place)
    const isHeld = isAboveHeld || (place.checked && !(place.root && children.length))
    if (children.length) return children.flatMap((child) => heldIn(child, isHeld))
    return isHeld ? [String(place.id)] : []
  }

  /** With those above them of which nothing is missing, each before what is below it. */
  function withAbove(lowest: string[]) {
    const ticked = new Set(lowest)
    const ids: string[] = []
    function add(place: DataPlace): boolean {
      const index = ids.push(String(place.id)) - 1
      const children = childrenOf(place)
      const isWhole = children.length ? children.map(add).every(Boolean) : ticked.has(String(place.id))
      if (!isWhole) ids.splice(index, 1)
      return isWhole
    }
    if (root) add(root)
    return ids
  }

  return { root, childrenOf, held: root ? heldIn(root) : [], withAbove }
}
