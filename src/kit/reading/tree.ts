import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { type Failure, reasonOf } from '@/outside/backend'
import { onSessionRenewed } from '@/outside/session'
import { message, toast } from '../showing/messages'

type Key = string | number

/** What a tree needs to know of a record. */
export interface Described<Item> {
  key?: Key
  name?: string | null
  children?: readonly Item[]
}

/** A record in its place. */
export interface TreeNode<Item> {
  item: Item
  key?: Key
  name: string
  parent?: TreeNode<Item>
  depth: number
  /** The records below it. */
  below: readonly Item[]
  /** Their nodes, once they have been asked for: so a tree of any size opens at once. */
  children?: readonly TreeNode<Item>[]
}

export type Tree<Item extends object> = ReturnType<typeof useTree<Item>>

const none: readonly never[] = []

/** The nodes in the order of the tree, each before those below it. */
function inOrder<Node>(nodes: readonly Node[], below: (node: Node) => readonly Node[], all: Node[] = []) {
  for (const node of nodes) {
    all.push(node)
    const inside = below(node)
    if (inside.length) inOrder(inside, below, all)
  }
  return all
}

/** The records of the nodes, and those above them. */
function pathsTo<Item>(nodes: (TreeNode<Item> | undefined)[]) {
  const items = new Set<Item>()
  for (const node of nodes) {
    for (let above = node; above && !items.has(above.item); above = above.parent) items.add(above.item)
  }
  return items
}

const isLeaf = <Item>({ below }: TreeNode<Item>) => !below.length

interface Options<Item> {
  describe: (item: Item) => Described<Item>
  /** The key of the node that starts open; a single top node always does, and so does its only child. */
  startsOpen?: Key
  /** Said while the tree loads, and when it cannot be had; nothing by default. */
  waiting?: string
  failed?: string
}

/** A failed reply tells why there is no tree. */
type Answer<Item> = readonly Item[] | Failure | undefined
const isTree = <Item>(answer: Answer<Item>): answer is readonly Item[] => Array.isArray(answer)

/** A tree of records: what is open, found, filtered and ticked. `OrgTree` shows it. */
export function useTree<Item extends object>({ describe, startsOpen = 1, waiting, failed }: Options<Item>) {
  const roots = shallowRef<readonly Item[]>()
  const tops = computed((): readonly TreeNode<Item>[] => (roots.value ?? []).map((item) => nodeOf(item)))
  /** All of them, open or not. */
  const nodes = computed(() => inOrder(tops.value, childrenOf))
  const open = shallowRef<ReadonlySet<Item>>(new Set())
  /** The records that a filter keeps; all of them without one. */
  const kept = shallowRef<ReadonlySet<Item>>()
  /** The ticked records without children; the others follow from them. */
  const ticked = shallowRef<ReadonlySet<Item>>(new Set())
  const current = shallowRef<Item>()
  /** The latest answer to a search; a new object each time, also when it leads to the same node. */
  const found = shallowRef<{ node?: TreeNode<Item> }>()
  const loading = ref(false)
  let search = { text: '', matches: [] as TreeNode<Item>[], index: 0 }
  let loads = 0
  /** Asks again for a tree that did not come. */
  const again = shallowRef<() => Promise<void>>()
  /** A search that was made before the tree was there. */
  let early: (() => void) | undefined

  function nodeOf(item: Item, parent?: TreeNode<Item>): TreeNode<Item> {
    const { key, name, children = none } = describe(item)
    // A record that is its own ancestor is not entered again.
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

  /** Whether there is a tree, and nothing in it to see. */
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

  /** Shows what a request brings; of several requests the latest counts. */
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

  /** Reads the same tree anew: what is open stays open, and a failure leaves what is shown. */
  async function refresh(ask: () => Promise<Answer<Item>>) {
    if (!roots.value) return load(ask)
    const own = ++loads
    const items = await ask()
    if (own !== loads) return
    if (!isTree(items)) return tellWhy(items)
    const keys = new Set([...open.value].map((item) => describe(item).key))
    show(items)
    open.value = new Set(nodes.value.filter(({ key }) => keys.has(key)).map(({ item }) => item))
  }

  function toggle({ item }: TreeNode<Item>) {
    const next = new Set(open.value)
    if (!next.delete(item)) next.add(item)
    open.value = next
  }

  const named = (text: string) => nodes.value.filter(({ name }) => name.includes(text))

  /** Goes to the first node whose name contains the text; asked for the same text again, to the next one. */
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

  /** Keeps only the nodes whose name contains the text, open below everything above them. */
  function filter(text: string) {
    if (loading.value) return void (early = () => filter(text))
    kept.value = text ? pathsTo(named(text)) : undefined
    if (kept.value) open.value = kept.value
  }

  /** The branches that hold a ticked record, and those that hold another. */
  const holding = computed(() => {
    const items = ticked.value
    const leaves = items.size ? nodes.value.filter(isLeaf) : []
    const above = (isOn: boolean) =>
      pathsTo(leaves.filter(({ item }) => items.has(item) === isOn).map(({ parent }) => parent))
    return { ticks: above(true), gaps: above(false) }
  })

  /** Whether there is anything below the node to open. */
  const isBranch = ({ below }: TreeNode<Item>) => below.some((item) => kept.value?.has(item) ?? true)
  const isPartlyTicked = ({ item }: TreeNode<Item>) =>
    holding.value.ticks.has(item) && holding.value.gaps.has(item)
  const isTicked = ({ item }: TreeNode<Item>) =>
    ticked.value.has(item) || (holding.value.ticks.has(item) && !holding.value.gaps.has(item))

  /** Ticks the nodes, or unticks them, each with its whole branch. */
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
