import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { type Failure, reasonOf } from '@/outside/backend'
import { onSessionRenewed } from '@/outside/session'
import { message, toast } from '../showing/messages'

type Key = string | number

/** The properties of a record that a tree needs. */
export interface NodeData<Item> {
  key?: Key
  name?: string | null
  children?: readonly Item[]
}

/** A record and its position in the tree. */
export interface TreeNode<Item> {
  item: Item
  key?: Key
  name: string
  parent?: TreeNode<Item>
  depth: number
  /** The child records. */
  below: readonly Item[]
  /** The nodes of the child records. They are created when first needed, so that a large tree opens fast. */
  children?: readonly TreeNode<Item>[]
}

export type Tree<Item extends object> = ReturnType<typeof useTree<Item>>

const none: readonly never[] = []

/** Returns all nodes in the order of the tree, each before its children. */
function inOrder<Node>(nodes: readonly Node[], below: (node: Node) => readonly Node[], all: Node[] = []) {
  for (const node of nodes) {
    all.push(node)
    const inside = below(node)
    if (inside.length) inOrder(inside, below, all)
  }
  return all
}

/** Returns the records of the nodes and of all their ancestors. */
function pathsTo<Item>(nodes: (TreeNode<Item> | undefined)[]) {
  const items = new Set<Item>()
  for (const node of nodes) {
    for (let above = node; above && !items.has(above.item); above = above.parent) items.add(above.item)
  }
  return items
}

const isLeaf = <Item>({ below }: TreeNode<Item>) => !below.length

interface Options<Item> {
  toNode: (item: Item) => NodeData<Item>
  /** Key of the node that is open at first. A single top node and its only child are always open. */
  startsOpen?: Key
  /** Messages while loading (default: "加载中...") and after a failure (default: none). */
  waiting?: string
  failed?: string
}

/** The records at the top of the tree, or the failed response. */
type Answer<Item> = readonly Item[] | Failure | undefined
const isTree = <Item>(answer: Answer<Item>): answer is readonly Item[] => Array.isArray(answer)

/** The state of a tree: which nodes are open, found, filtered and ticked. `OrgTree` displays it. */
export function useTree<Item extends object>({ toNode, startsOpen = 1, waiting, failed }: Options<Item>) {
  const roots = shallowRef<readonly Item[]>()
  const tops = computed((): readonly TreeNode<Item>[] => (roots.value ?? []).map((item) => nodeOf(item)))
  /** All nodes, even those in closed branches. */
  const nodes = computed(() => inOrder(tops.value, childrenOf))
  const open = shallowRef<ReadonlySet<Item>>(new Set())
  /** The records that match the filter, and their ancestors; `undefined` without a filter. */
  const kept = shallowRef<ReadonlySet<Item>>()
  /** Only ticked records without children. `holding` derives the state of the others. */
  const ticked = shallowRef<ReadonlySet<Item>>(new Set())
  const current = shallowRef<Item>()
  /** Result of the last search. Always a new object, so that watchers run even if the node is the same. */
  const found = shallowRef<{ node?: TreeNode<Item> }>()
  const loading = ref(false)
  let search = { text: '', matches: [] as TreeNode<Item>[], index: 0 }
  let loads = 0
  /** Repeats the last request. Only set if it has failed. */
  const again = shallowRef<() => Promise<void>>()
  /** A search that the user started before the tree had loaded. */
  let early: (() => void) | undefined

  function nodeOf(item: Item, parent?: TreeNode<Item>): TreeNode<Item> {
    const { key, name, children = none } = toNode(item)
    // Skips children that are also ancestors, because they would cause an endless loop.
    const above = children.length ? pathsTo([parent]).add(item) : undefined
    const below = above ? children.filter((child) => !above.has(child)) : none
    return { item, key, name: name ?? '', parent, depth: parent ? parent.depth + 1 : 0, below }
  }

  function childrenOf(node: TreeNode<Item>): readonly TreeNode<Item>[] {
    return isLeaf(node) ? none : (node.children ??= node.below.map((item) => nodeOf(item, node)))
  }

  function withKey(among: readonly TreeNode<Item>[], key: string): TreeNode<Item> | undefined {
    for (const node of among) {
      const first = String(node.key) === key ? node : withKey(childrenOf(node), key)
      if (first) return first
    }
  }

  const keptOf = (all: readonly TreeNode<Item>[], items = kept.value) =>
    items ? all.filter(({ item }) => items.has(item)) : all

  const rows = computed(() => {
    const opened = open.value
    const below = (node: TreeNode<Item>) =>
      !isLeaf(node) && opened.has(node.item) ? keptOf(childrenOf(node)) : none
    return inOrder(keptOf(tops.value), below)
  })

  /** True if the tree has loaded but shows no nodes. */
  const isEmpty = computed(() => Boolean(roots.value) && !rows.value.length)

  function show(items?: readonly Item[]) {
    roots.value = items
    const starting = [withKey(tops.value, String(startsOpen))]
    for (let only = tops.value; only.length === 1; only = childrenOf(only[0])) starting.push(only[0])
    open.value = pathsTo(starting)
    kept.value = undefined
    ticked.value = new Set()
    current.value = undefined
    early = undefined
    search = { text: '', matches: [], index: 0 }
  }

  const tellWhy = (reply?: Failure) => message((failed && reply && reasonOf(reply)) || failed || '', 'danger')

  /** Loads a new tree. Ignores late responses to earlier requests. */
  async function load(ask: () => Promise<Answer<Item>>): Promise<void> {
    const own = ++loads
    show()
    loading.value = true
    again.value = undefined
    toast.loading(waiting)
    const items = await ask()
    if (own !== loads) return
    loading.value = false
    toast.close()
    const searched = early
    if (isTree(items)) show(items)
    else {
      again.value = () => load(ask)
      tellWhy(items)
    }
    searched?.()
  }
  onScopeDispose(() => loads++)
  onSessionRenewed(() => again.value?.())

  /** Reloads the current tree. Open branches stay open. After a failure, the old tree stays. */
  async function refresh(ask: () => Promise<Answer<Item>>) {
    if (!roots.value) return load(ask)
    const own = ++loads
    const items = await ask()
    if (own !== loads) return
    if (!isTree(items)) return tellWhy(items)
    const keys = new Set([...open.value].map((item) => toNode(item).key))
    show(items)
    open.value = new Set(nodes.value.filter(({ key }) => keys.has(key)).map(({ item }) => item))
  }

  function toggle({ item }: TreeNode<Item>) {
    const next = new Set(open.value)
    if (!next.delete(item)) next.add(item)
    open.value = next
  }

  const named = (text: string) => nodes.value.filter(({ name }) => name.includes(text))

  /** Selects the first node whose name contains the text. With the same text again, selects the next one. */
  function find(text: string) {
    if (loading.value) return void (early = () => find(text))
    if (text !== search.text) search = { text, matches: named(text), index: 0 }
    else if (search.matches.length) search.index = (search.index + 1) % search.matches.length
    else if (!text) return
    const node = search.matches[search.index]
    open.value = new Set([...open.value, ...pathsTo([node?.parent])])
    current.value = node?.item
    found.value = { node }
  }

  /** Shows only the nodes whose name contains the text, and their ancestors. */
  function filter(text: string) {
    if (loading.value) return void (early = () => filter(text))
    kept.value = text ? pathsTo(named(text)) : undefined
    if (kept.value?.size) open.value = kept.value
  }

  /** The branches that contain ticked records, and those that contain unticked ones. Some contain both. */
  const holding = computed(() => {
    const items = ticked.value
    const leaves = items.size ? nodes.value.filter(isLeaf) : []
    const above = (isOn: boolean) =>
      pathsTo(leaves.filter(({ item }) => items.has(item) === isOn).map(({ parent }) => parent))
    return { ticks: above(true), gaps: above(false) }
  })

  /** True if the node has children that the filter shows. */
  const isBranch = ({ below }: TreeNode<Item>) => below.some((item) => kept.value?.has(item) ?? true)
  const isPartlyTicked = ({ item }: TreeNode<Item>) =>
    holding.value.ticks.has(item) && holding.value.gaps.has(item)
  const isTicked = ({ item }: TreeNode<Item>) =>
    ticked.value.has(item) || (holding.value.ticks.has(item) && !holding.value.gaps.has(item))

  /** Ticks or unticks the nodes and everything below them. */
  function tick(chosen: TreeNode<Item>[], isOn: boolean) {
    const next = new Set(ticked.value)
    for (const { item } of inOrder(chosen, childrenOf).filter(isLeaf)) {
      if (isOn) next.add(item)
      else next.delete(item)
    }
    ticked.value = next
  }

  return {
    nodes,
    rows,
    isEmpty,
    open,
    kept,
    current,
    found,
    loading,
    again,
    show,
    load,
    refresh,
    toggle,
    find,
    filter,
    tick,
    isBranch,
    isTicked,
    isPartlyTicked,
  }
}
