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
  const stack: Unit[][] = [[]]
  for (const [token] of text.matchAll(/[^(),]+|[()]/g)) {
    if (token === '(') stack.push((stack.at(-1)!.at(-1)!.children = []))
    else if (token === ')') stack.pop()
    else stack.at(-1)!.push({ id: token })
  }
  return stack[0]
}

function treeOf(text: string, startsOpen?: string | number) {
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

test('the node with the key 1 starts open together with those above it, and so do a single top node and its only child', () => {
  expect(treeOf('1(a,b(c))').shown()).toBe('1 a b')
  expect(treeOf('top(x,1(a))').shown()).toBe('top x 1 a')
  expect(treeOf('top(a(b(c),d))').shown()).toBe('top a b d')
  expect(treeOf('top(1(a),b)', 0).shown()).toBe('top 1 b')
})

test('a record that names itself as its own ancestor ends there', () => {
  const parents: Record<string, string> = { a: 'c', b: 'a', c: 'b' }
  const records = Object.keys(parents).map((id) => ({ id }))
  const childrenOf = (id: string) => records.filter((record) => parents[record.id] === id)
  const tree = effectScope().run(() =>
    useTree<{ id: string }>({ toNode: ({ id }) => ({ key: id, name: id, children: childrenOf(id) }) }),
  )!
  tree.show([records[0]])
  expect(tree.nodes.value.map(({ name }) => name)).toEqual(['a', 'b', 'c'])
})

test('opening a tree does not read what lies deep in its closed branches', () => {
  const toNode = vi.fn(({ id, children }: Unit) => ({ key: id, name: String(id), children }))
  const tree = effectScope().run(() => useTree<Unit>({ toNode }))!
  tree.show(grown('1(north(fleet(car)),south)'))
  expect(tree.rows.value.map((node) => [tree.isBranch(node), tree.isTicked(node)])).toHaveLength(3)
  expect(toNode).not.toHaveBeenCalledWith({ id: 'car' })
})

test('the same search goes on to the next match, another one begins anew', () => {
  const tree = treeOf('top(car1(x),bus,car2(y(car3)))')
  const current = (text: string) => {
    tree.find(text)
    return tree.current.value?.id
  }
  expect(current('')).toBeUndefined()
  expect(['car', 'car', 'car', 'car'].map(current)).toEqual(['car1', 'car2', 'car3', 'car1'])
  expect(tree.shown()).toBe('top car1 bus car2 y car3')
  expect(['bus', 'car', 'nothing', 'nothing'].map(current)).toEqual(['bus', 'car1', undefined, undefined])
  expect(['', ''].map(current)).toEqual(['top', 'car1'])
})

test('a filter leaves what matches and what stands above it', () => {
  const tree = treeOf('top(north(car1,bus),car2(x))')
  tree.filter('car')
  expect(tree.shown()).toBe('top north car1 car2')
  expect(tree.isBranch(tree.node('car2'))).toBe(false)
  tree.toggle(tree.node('north'))
  expect(tree.shown()).toBe('top north car2')
  tree.filter('nothing')
  expect([tree.shown(), tree.isEmpty.value]).toEqual(['', true])
  tree.filter('')
  expect(tree.shown()).toContain('top')
})

test('ticks go down the whole branch and up to those whose branches are full', () => {
  const tree = treeOf('top(north(a,b),south(c))')
  tree.tick([tree.node('north')], true)
  expect([tree.ticked(), tree.partly()]).toEqual(['north a b', 'top'])
  tree.tick([tree.node('c')], true)
  expect([tree.ticked(), tree.partly()]).toEqual(['top north a b south c', ''])
  tree.tick([tree.node('a')], false)
  expect([tree.ticked(), tree.partly()]).toEqual(['b south c', 'top north'])
})

test('of two requests the later one is shown, whichever reply comes last', async () => {
  const tree = treeOf('')
  const answers: ((units: Unit[]) => void)[] = []
  const ask = () => tree.load(() => new Promise((resolve) => answers.push(resolve)))
  const loads = [ask(), ask()]
  answers[1](grown('new'))
  await loads[1]
  answers[0](grown('old'))
  await loads[0]
  expect(tree.shown()).toBe('new')
})
