/*
 * Checks the state that `useTree` keeps, without a component. `grown` turns a short text into
 * nested records, `treeOf` shows them in a new tree, and most tests compare node names joined by
 * blanks. Ids from the parser are strings, but `useTree` compares its start key as text, so the
 * default 1 finds the node "1".
 */
import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { useTree } from './tree'

vi.mock('../showing/messages', () => ({ toast: { loading: vi.fn(), close: vi.fn() }, message: vi.fn() }))

interface Unit {
  id: string | number
  children?: Unit[]
}

/** Parses a tree such as "a(b,c(d))". */
function grown(text: string): Unit[] {
  // The last array is the level being filled. At `d` in "a(b,c(d))" the stack holds the levels of
  // `a`, of `b` and `c`, and of `d`.
  const stack: Unit[][] = [[]]
  for (const [token] of text.matchAll(/[^(),]+|[()]/g)) {
    if (token === '(') stack.push((stack.at(-1)!.at(-1)!.children = []))
    else if (token === ')') stack.pop()
    else stack.at(-1)!.push({ id: token })
  }
  return stack[0]
}

function treeOf(text: string, startsOpen?: string | number) {
  // `useTree` calls `onScopeDispose`, which needs an active scope outside a component.
  const tree = effectScope().run(() =>
    useTree<Unit>({ toNode: ({ id, children }) => ({ key: id, name: String(id), children }), startsOpen }),
  )!
  const names = (nodes: { name: string }[]) => nodes.map(({ name }) => name).join(' ')
  tree.show(grown(text))
  return {
    ...tree,
    node: (name: string) => tree.nodes.value.find((node) => node.name === name)!,
    shown: () => names(tree.rows.value),
    ticked: () => names(tree.nodes.value.filter(tree.isTicked)),
    partly: () => names(tree.nodes.value.filter(tree.isPartlyTicked)),
  }
}

test('when a tree appears, its start node and all ancestors are open, and so is a single top node with its only child', () => {
  expect(treeOf('1(a,b(c))').shown()).toBe('1 a b')
  expect(treeOf('top(x,1(a))').shown()).toBe('top x 1 a')
  // `top` and its only child `a` open. `a` has two children, so the chain ends there and `b` stays
  // closed.
  expect(treeOf('top(a(b(c),d))').shown()).toBe('top a b d')
  expect(treeOf('top(1(a),b)', 0).shown()).toBe('top 1 b')
})

test('a tree whose records are their own ancestors shows each record only once', () => {
  const parents: Record<string, string> = { a: 'c', b: 'a', c: 'b' }
  const records = Object.keys(parents).map((id) => ({ id }))
  const childrenOf = (id: string) => records.filter((record) => parents[record.id] === id)
  const tree = effectScope().run(() =>
    useTree<{ id: string }>({ toNode: ({ id }) => ({ key: id, name: id, children: childrenOf(id) }) }),
  )!
  // From `a` the path goes to `b` and `c`. The child of `c` is `a` again, which is skipped as an
  // ancestor.
  tree.show([records[0]])
  expect(tree.nodes.value.map(({ name }) => name)).toEqual(['a', 'b', 'c'])
})

test('showing a tree does not process the records deep inside closed branches', () => {
  const toNode = vi.fn(({ id, children }: Unit) => ({ key: id, name: String(id), children }))
  const tree = effectScope().run(() => useTree<Unit>({ toNode }))!
  tree.show(grown('1(north(fleet(car)),south)'))
  // Reads what a display would read, because computed values run only when used.
  expect(tree.rows.value.map((node) => [tree.isBranch(node), tree.isTicked(node)])).toHaveLength(3)
  expect(toNode).not.toHaveBeenCalledWith({ id: 'car' })
})

test('searching for the same text again selects the next match, and a new text starts at its first match', () => {
  const tree = treeOf('top(car1(x),bus,car2(y(car3)))')
  const current = (text: string) => {
    tree.find(text)
    return tree.current.value?.id
  }
  expect(current('')).toBeUndefined()
  expect(['car', 'car', 'car', 'car'].map(current)).toEqual(['car1', 'car2', 'car3', 'car1'])
  // Each match opens its ancestors but not itself, so `x` below `car1` stays hidden.
  expect(tree.shown()).toBe('top car1 bus car2 y car3')
  expect(['bus', 'car', 'nothing', 'nothing'].map(current)).toEqual(['bus', 'car1', undefined, undefined])
  // After another text, the empty text counts as new and matches every node, unlike in the fresh
  // tree above.
  expect(['', ''].map(current)).toEqual(['top', 'car1'])
})

test('a filter shows only the matching nodes and their ancestors', () => {
  const tree = treeOf('top(north(car1,bus),car2(x))')
  tree.filter('car')
  expect(tree.shown()).toBe('top north car1 car2')
  expect(tree.isBranch(tree.node('car2'))).toBe(false)
  tree.toggle(tree.node('north'))
  expect(tree.shown()).toBe('top north car2')
  tree.filter('nothing')
  expect([tree.shown(), tree.isEmpty.value]).toEqual(['', true])
  tree.filter('')
  // The filter had opened `car2`, and that outlasts it, so `x` appears. `north` stays closed since
  // the toggle.
  expect(tree.shown()).toBe('top north car2 x')
})

test('ticking a node ticks everything below it, and a parent is ticked once all its children are', () => {
  const tree = treeOf('top(north(a,b),south(c))')
  tree.tick([tree.node('north')], true)
  expect([tree.ticked(), tree.partly()]).toEqual(['north a b', 'top'])
  tree.tick([tree.node('c')], true)
  expect([tree.ticked(), tree.partly()]).toEqual(['top north a b south c', ''])
  tree.tick([tree.node('a')], false)
  expect([tree.ticked(), tree.partly()]).toEqual(['b south c', 'top north'])
})

test('the tree shows the response to the latest request, even if an older response arrives later', async () => {
  const tree = treeOf('')
  const answers: ((units: Unit[]) => void)[] = []
  const ask = () => tree.load(() => new Promise((resolve) => answers.push(resolve)))
  // Both calls run up to their request at once, so `answers` already holds both resolvers.
  const loads = [ask(), ask()]
  answers[1](grown('new'))
  await loads[1]
  answers[0](grown('old'))
  await loads[0]
  expect(tree.shown()).toBe('new')
})
