/** A function, group or button that the server grants to the current user. */
export interface MenuItem {
  id: number | string
  parentId: number | string
  type?: string | null
  name: string
  title: string
  icon?: string
  orderby: number
}

export interface PermissionNode {
  id: number | string
  name: string
  icon: string
  title: string
  orderby: number
  children?: PermissionNode[]
}

export type Nested<Item> = Item & { children?: Nested<Item>[] }

export const defaultIcon = 'ios-cube-outline'
const inOrder = (a: { orderby: number }, b: { orderby: number }) => a.orderby - b.orderby

/** Builds a tree of groups and functions from the server's flat list. */
export function permissionTree(menu: MenuItem[]): PermissionNode[] {
  // Copies the items because `children` is added to them below. The caller's list must stay as
  // received: `homes.ts` compares it with the next reply.
  const items = menu.filter((item) => item.type !== 'button').map((item): Nested<MenuItem> => ({ ...item }))
  // Ids are compared as text, since the server may send 1 in one place and '1' in another.
  const known = new Set(items.map((item) => String(item.id)))
  const isNested = (item: MenuItem) => item.type === 'menu2' && known.has(String(item.parentId))
  // Items of unknown types also land here. `nodes` drops them later, together with everything
  // below them.
  const roots = items.filter((item) => !isNested(item))
  const placed = new Map<string, Nested<MenuItem>>()
  const place = (item: Nested<MenuItem>) => {
    // If an id occurs twice, the first item placed receives the children.
    if (!placed.has(String(item.id))) placed.set(String(item.id), item)
  }
  roots.forEach(place)

  let waiting = items.filter(isNested)
  // Repeats until a pass places nothing. With 3 under 2 under 1, listed as 3, 2, 1, the first pass
  // places 2 and the second 3. Items that are each other's parents keep waiting, which ends the
  // loop and leaves them out.
  for (let before = Infinity; waiting.length < before;) {
    before = waiting.length
    waiting = waiting.filter((item) => {
      const parent = placed.get(String(item.parentId))
      if (!parent) return true
      parent.children = [...(parent.children ?? []), item]
      place(item)
      return false
    })
  }
  return nodes(roots)
}

/**
 * `filter` returns a new array, so `sort` doesn't reorder the input. Items with equal `orderby`
 * keep their order.
 */
function nodes(items: Nested<MenuItem>[]): PermissionNode[] {
  return items
    .filter((item) => item.type?.startsWith('menu'))
    .sort(inOrder)
    .map(({ id, name, icon, title, orderby, children }) => ({
      id,
      name,
      icon: icon || defaultIcon,
      title,
      orderby,
      ...(children && { children: nodes(children) }),
    }))
}
