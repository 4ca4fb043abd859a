import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { message, toast } from './messages'

type Key = string | number

/** What a tree needs to know of a record. */
export interface Described<Item> {
  key?: Key
  name?: string | null
  children?: readonly Item[]
}

/** A record in its place. A tree is the list of its nodes, each before its children. */
export interface TreeNode<Item> {
  item: Item
  key?: Key
  name: string
  parent?: TreeNode<Item>
  depth: number
  place: number
  /** The place behind its branch. */
  end: number
}

export type Tree<Item extends object> = ReturnType<typeof useTree<Item>>

/** Puts the records in the order of the tree. A record that is its own ancestor is not entered again. */
export function layOut<Item>(roots: readonly Item[], describe: (item: Item) => Described<Item>) {
  const nodes: TreeNode<Item>[] = []
  const above = new Set<Item>()
  const add = (item: Item, parent?: TreeNode<Item>) => {
    if (above.has(item)) return
    const { key, name, children = [] } = describe(item)
    const depth = parent ? parent.depth + 1 : 0
    const node = { item, key, name: name ?? '', parent, depth, place: nodes.length, end: 0 }
    nodes.push(node)
    if (children.length) {
      above.add(item)
      for (const child of children) add(child, node)
      above.delete(item)
    }
    node.end = nodes.length
  }
  for (const root of roots) add(root)
  return nodes
}

/** The records of the nodes, and those above them. */
function pathsTo<Item>(nodes: (TreeNode<Item> | undefined)[]) {
  const items = new Set<Item>()
  for (const node of nodes) {
    for (let above = node; above; above = above.parent) items.add(above.item)
  }
  return items
}

const isLeaf = ({ place, end }: TreeNode<unknown>) => end === place + 1

interface Options<Item> {
  describe: (item: Item) => Described<Item>
  /** The key of the node that starts open; a single top node always does, and so does its only child. */
  startsOpen?: Key
  /** Said while the tree loads, and when it cannot be had; nothing by default. */
  waiting?: string
  failed?: string
}

/** A tree of records: what is open, found, filtered and ticked. `OrgTree` shows it. */
export function useTree<Item extends object>({ describe, startsOpen = 1, waiting, failed }: Options<Item>) {
  const roots = shallowRef<readonly Item[]>()
  const nodes = computed(() => layOut(roots.value ?? [], describe))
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
  /** A search that was made before the tree was there. */
  let early: (() => void) | undefined

  const rows = computed(() => {
    const shown: TreeNode<Item>[] = []
    for (let place = 0; place < nodes.value.length;) {
      const node = nodes.value[place]!
      const isKept = !kept.value || kept.value.has(node.item)
      if (isKept) shown.push(node)
      place = isKept && open.value.has(node.item) ? place + 1 : node.end
    }
    return shown
  })

  /** Whether there is a tree, and nothing in it to see. */
  const isEmpty = computed(() => Boolean(roots.value) && !rows.value.length)

  function show(items?: readonly Item[]) {
    roots.value = items
    const first = nodes.value.find(({ key }) => String(key) === String(startsOpen))
    const withoutChoice = nodes.value.filter(
      ({ place, depth, end }) => place === depth && end === nodes.value.length,
    )
    open.value = new Set([...pathsTo([first]), ...withoutChoice.map(({ item }) => item)])
    kept.value = undefined
    ticked.value = new Set()
    current.value = undefined
    early = undefined
    search = { text: '', matches: [], index: 0 }
  }

  /** Shows what a request brings; of several requests the latest counts. */
  async function load(request: Promise<readonly Item[] | undefined>) {
    const own = ++loads
    show()
    loading.value = true
    toast.loading(waiting)
    const items = await request
    if (own !== loads) return
    loading.value = false
    toast.close()
    const searched = early
    if (items) show(items)
    else if (failed) message(failed, 'danger')
    searched?.()
  }
  onScopeDispose(() => loads++)

  /** Reads the same tree anew: what is open stays open, and a failure leaves what is shown. */
  async function refresh(request: Promise<readonly Item[] | undefined>) {
    if (!roots.value) return load(request)
    const own = ++loads
    const items = await request
    if (own !== loads) return
    if (!items) return message(failed ?? '', 'danger')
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
    else return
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

  /** How many of the nodes before each place are meant. */
  function counted(isMeant: (node: TreeNode<Item>) => boolean) {
    const before = new Uint32Array(nodes.value.length + 1)
    for (const node of nodes.value) before[node.place + 1] = before[node.place]! + Number(isMeant(node))
    return ({ place, end }: TreeNode<Item>) => before[end]! - before[place]!
  }
  const countedIn = (items: ReadonlySet<Item>) => counted(({ item }) => items.has(item))
  const keptIn = computed(() => countedIn(kept.value!))
  const leavesIn = computed(() => counted(isLeaf))
  const ticksIn = computed(() => countedIn(ticked.value))

  /** Whether there is anything below the node to open. */
  const isBranch = (node: TreeNode<Item>) => (kept.value ? keptIn.value(node) > 1 : !isLeaf(node))
  const isTicked = (node: TreeNode<Item>) => ticksIn.value(node) === leavesIn.value(node)
  const isPartlyTicked = (node: TreeNode<Item>) => ticksIn.value(node) > 0 && !isTicked(node)

  /** Ticks the nodes, or unticks them, each with its whole branch. */
  function tick(chosen: TreeNode<Item>[], isOn: boolean) {
    const next = new Set(ticked.value)
    for (const { place, end } of chosen) {
      for (const node of nodes.value.slice(place, end).filter(isLeaf)) {
        if (isOn) next.add(node.item)
        else next.delete(node.item)
      }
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
