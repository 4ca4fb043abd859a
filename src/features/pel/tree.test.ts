/*
 * Checks how `branches` turns a flat list into a tree, by drawing the result as text with a node's
 * children in brackets after its name.
 */
import { expect, test } from 'vitest'
import { branches, type PelNode } from './tree'

const node = (ID: number, PID: number | string | null = null): PelNode => ({ ID, PID, NAME: `${ID}` })

test.each([
  ['numbers and strings as ids', [node(1), node(2, '1'), node(3, 2)], '1(2(3))'],
  ['a second root and a node without its parent', [node(1), node(2), node(3, 2), node(4, 9)], '1 2 3 4'],
  ['a node that is its own parent', [node(1), node(5, 5)], '1 5'],
  ['no root', [node(2, 1)], ''],
])('a list with %s becomes the tree $2', (_, nodes, shape) => {
  const { tops, below } = branches(nodes)
  const drawn = (all: PelNode[]): string =>
    all.map((one) => one.NAME + (below(one) ? `(${drawn(below(one)!)})` : '')).join(' ')
  expect(drawn(tops)).toBe(shape)
})

test('a repeated id does not cause an endless tree', () => {
  // The third node is another object with the id 1. All three are reached from the first, and the
  // set takes each object once, so only the root remains on top.
  const { tops } = branches([node(1), node(2, 1), node(1, 2)])
  expect(tops).toHaveLength(1)
})
