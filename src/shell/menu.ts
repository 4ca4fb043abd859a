/** A function, group or button that the server grants to the current user. */
export interface MenuItem {
  id: number | string
  parentId: number | string
  type: string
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

type Nested<Item> = Item & { children?: Nested<Item>[] }

const defaultIcon = 'ios-cube-outline'
const inOrder = (a: { orderby: number }, b: { orderby: number }) => a.orderby - b.orderby

/** The groups with their functions, made from the server's flat list. */
export function permissionTree(menu: MenuItem[]): PermissionNode[] {
  const items = menu.filter((item) => item.type !== 'button').map((item): Nested<MenuItem> => ({ ...item }))
  const known = new Set(items.map((item) => String(item.id)))
  const isNested = (item: MenuItem) => item.type === 'menu2' && known.has(String(item.parentId))
  const roots = items.filter((item) => !isNested(item))
  const placed = new Map<string, Nested<MenuItem>>()
  const place = (item: Nested<MenuItem>) => {
    if (!placed.has(String(item.id))) placed.set(String(item.id), item)
  }
  roots.forEach(place)

  let waiting = items.filter(isNested)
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

function nodes(items: Nested<MenuItem>[]): PermissionNode[] {
  return items
    .filter((item) => item.type.startsWith('menu'))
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

// From here on nothing is used by the client itself: the system's contract names these functions.

interface MenuEntry {
  name: string
  title: string
  icon: string
  children?: MenuEntry[]
}

/** The items of type "menu" alone, unsorted. */
export function getMenuList(items: Nested<MenuItem>[]): MenuEntry[] {
  return items
    .filter((item) => item.type === 'menu')
    .map(({ name, title, icon, children }) => ({
      name,
      title,
      icon: icon || defaultIcon,
      ...(children && { children: getMenuList(children) }),
    }))
}

interface RouteDescription {
  path: string
  name: string
  meta: { title: string }
  component?: string
  children?: RouteDescription[]
}

/** Describes a route per item that names a screen, every deeper level moved up to its top-level ancestor. */
export function getMenuRoutes(items: Nested<MenuItem & { component?: string }>[]): RouteDescription[] {
  const describe = ({ name, title, component }: MenuItem & { component?: string }) => ({
    path: name,
    name,
    meta: { title },
    component,
  })
  const below = (item: (typeof items)[number]): RouteDescription[] =>
    (item.children ?? []).flatMap((child) => [describe(child), ...below(child)])
  return items
    .map((item) => ({ ...describe(item), children: below(item).filter((route) => route.component) }))
    .filter((route) => route.component || route.children.length)
}

/** The titles from the top-level item down to the one that a route is named after. */
export function initCurrentPath(route: { name: string }, tree: Nested<MenuItem>[]): string[] {
  if (route.name === 'home') return []
  const pathTo = (items: Nested<MenuItem>[]): Nested<MenuItem>[] | undefined => {
    for (const item of items) {
      if (item.name === route.name) return [item]
      const rest = pathTo(item.children ?? [])
      if (rest) return [item, ...rest]
    }
  }
  const [top, ...rest] = pathTo(tree) ?? []
  if (!top) return []
  return [...(top.type === 'menu' ? [top] : []), ...rest].map((item) => item.title)
}

export const indexOfCurrentPageOpened = (name: string, opened: { name: string }[]) =>
  opened.findIndex((page) => page.name === name)
