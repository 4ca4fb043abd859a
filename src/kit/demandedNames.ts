import dayjs from 'dayjs'
import { persistent } from '@/outside/storage'
import { defaultIcon, type MenuItem, type Nested } from '@/shell/menu'
import { toast } from './showing/messages'

// The province requires these functions under these names, although no screen uses them. Keep them.

const fiveMegabytes = 5 * 1024 * 1024

const useReasons: Record<string, string> = {
  1: '接待调研',
  2: '老干部服务',
  3: '机要通信',
  4: '重大突发事件',
  5: '跨部门会议或活动',
  6: '单位集体活动',
  7: '送取较多公务用品',
  8: '财务人员取送大额现金',
  9: '干部职工因病紧急送医',
  10: '特殊情况用车',
}

interface FlatNode {
  id: string | number
  pId: string | number
  name: string
}
interface NestedNode {
  id: string | number
  name: string
  children: NestedNode[]
}

/** `publicFun` includes these functions. */
export const publicFunOfNoScreen = {
  timeTypeChange: (date: Date) => dayjs(date).format('YYYY-MM-DD HH:mm'),
  timeChange: (date: Date) => dayjs(date).format('YYYY/MM/DD HH:mm:ss'),
  convertDateFromString(text: string) {
    if (!text) return undefined
    const [year, month, day] = text.split('-').map(Number)
    return new Date(year, month - 1, day)
  },

  beforePDFUpload(file: { type: string; size: number }) {
    const isPdf = file.type === 'application/pdf'
    const isSmall = file.size < fiveMegabytes
    if (!isPdf) toast.failed('上传附件只能是 pdf 格式!')
    else if (!isSmall) toast.failed('上传附件大小不能超过 5MB!')
    return isPdf && isSmall
  },

  useCarWhy: (code: string) => useReasons[code] ?? '',

  /** Moves the items of `list` into a tree. Items without a parent in the list stay in the list. */
  toTreeData(list: FlatNode[]) {
    const roots: NestedNode[] = []
    const placed = new Map<string, NestedNode>()
    for (let before = Infinity; list.length < before;) {
      before = list.length
      for (const item of list.splice(0)) {
        const siblings = String(item.pId) === '0' ? roots : placed.get(String(item.pId))?.children
        if (!siblings) {
          list.push(item)
          continue
        }
        const node = { id: item.id, name: item.name, children: [] }
        siblings.push(node)
        placed.set(String(item.id), node)
      }
    }
    return roots
  },

  timeFilter: (type: string, values: string[]) =>
    type === 'minute' ? values.filter((value) => Number(value) % 30 === 0) : values,

  judgeParentIsRoot: () => persistent.read('parentId') === '1',

  /** Removes the first element that equals the value. */
  removeFrom<Item>(list: Item[], value: Item) {
    const index = list.indexOf(value)
    if (index >= 0) list.splice(index, 1)
  },
}

export function formUrlencoded(record: Record<string, string>) {
  return new URLSearchParams(record).toString()
}

interface MenuEntry {
  name: string
  title: string
  icon: string
  children?: MenuEntry[]
}

/** Keeps only the items of type "menu", in their original order. */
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

/** Returns a route for each top-level item. All items below it become its direct children. */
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

/** Returns the titles on the path from the top of the menu to the item with the route's name. */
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
