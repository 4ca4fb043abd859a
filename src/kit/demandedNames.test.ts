/*
 * Checks the menu and tree conversions on small nested data, including which items they drop,
 * flatten or leave behind.
 */
import { expect, test, vi } from 'vitest'
import { getMenuRoutes, initCurrentPath } from './demandedNames'
import { publicFun } from './publicFun'

vi.mock('./showing/messages', () => ({ toast: {} }))

/**
 * Nesting comes from `children` alone; `parentId` stays 0 throughout.
 */
const item = (id: string, type = 'menu2') => ({
  id,
  parentId: 0,
  type,
  orderby: 0,
  name: `n${id}`,
  title: `标题${id}`,
})

test('a menu is converted to routes, and the name of a route gives the menu titles that lead to it', () => {
  const tree = [
    {
      ...item('1', 'menu'),
      children: [{ ...item('2'), component: 'a', children: [{ ...item('3'), component: 'b' }] }],
    },
  ]
  // The top item has no component but is kept for its children, and n3 moves up beside n2.
  expect(getMenuRoutes(tree).map((route) => route.children!.map((child) => child.name))).toEqual([
    ['n2', 'n3'],
  ])
  expect(initCurrentPath({ name: 'n3' }, tree)).toEqual(['标题1', '标题2', '标题3'])
  expect(initCurrentPath({ name: 'home' }, tree)).toEqual([])
})

test('a list in any order is converted to a tree, and items whose parent is missing stay in the list', () => {
  // Children precede their parents, so each pass places one more level: 1, then 2, then 3. A
  // fourth pass places nothing and ends the loop.
  const list = [
    { id: 3, pId: 2, name: '车队' },
    { id: 2, pId: 1, name: '处室' },
    { id: 1, pId: 0, name: '单位' },
    { id: 8, pId: 9, name: '无上级' },
  ]
  expect(publicFun.toTreeData(list)).toEqual([
    {
      id: 1,
      name: '单位',
      children: [{ id: 2, name: '处室', children: [{ id: 3, name: '车队', children: [] }] }],
    },
  ])
  expect(list).toEqual([{ id: 8, pId: 9, name: '无上级' }])
})
