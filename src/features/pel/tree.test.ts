import { expect, test } from 'vitest'
import { branches, type PelNode } from './tree'

const node = (ID: number, PID: number | string | null = null): PelNode => ({ ID, PID, NAME: `${ID}` })

test.each([
  ['numbers and texts', [node(1), node(2, '1'), node(3, 2)], '1(2(3))'],
  ['a second root and a lost branch', [node(1), node(2), node(3, 2), node(4, 9)], '1 2 3 4'],
  ['a node that is its own parent', [node(1), node(5, 5)], '1 5'],
  ['no root', [node(2, 1)], ''],
])('the tree of %s', (_, nodes, shape) => {
  const { tops, below } = branches(nodes)
  const drawn = (all: PelNode[]): string =>
    all.map((one) => one.NAME + (below(one) ? `(${drawn(below(one)!)})` : '')).join(' ')
  expect(drawn(tops)).toBe(shape)
})

test('a repeated id makes no endless tree', () => {
  const { tops } = branches([node(1), node(2, 1), node(1, 2)])
  expect(tops).toHaveLength(1)
})
