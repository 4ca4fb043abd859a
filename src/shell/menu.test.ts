/*
 * Tests the way from the server's flat menu to the functions on display. The first part checks the
 * tree that `permissionTree` builds; the second passes such a tree to `grantFunctions` and reads
 * the outcome from the shared `routerBaseInfo`, before and after searches.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { type MenuItem, permissionTree } from './menu'
import { grantFunctions, routerBaseInfo, searchFunctions } from './routerBaseInfo'

// Vitest hoists this above the imports, so loading the modules under test doesn't create the real
// router.
vi.mock('./navigation', () => ({}))

const item = (id: number | string, parentId: number | string, type = 'menu2', orderby = 0): MenuItem => ({
  id,
  parentId,
  type,
  orderby,
  name: `n${id}`,
  title: `标题${id}`,
})

/**
 * Reduces a tree to its ids: a leaf becomes its id, a parent a pair of id and children, as in [1,
 * [2, 3]].
 */
const shape = (tree: ReturnType<typeof permissionTree>): unknown =>
  tree.map((node) => (node.children ? [node.id, shape(node.children)] : node.id))

test.each<[string, MenuItem[], unknown]>([
  [
    'functions are placed in their groups, sorted by the order number that the server gives',
    [item(1, 0, 'menu'), item(3, 1, 'menu2', 2), item(2, '1')],
    [[1, [2, 3]]],
  ],
  [
    'a menu with several levels can be built from a list in any order',
    [item(3, 2), item(2, 1), item(1, 0, 'menu')],
    [[1, [[2, [3]]]]],
  ],
  [
    'a group stays at the top level even if it has a parent',
    [item(1, 0, 'menu'), item(2, 1, 'menu')],
    [1, 2],
  ],
  ['a function whose group is missing is placed at the top level', [item(5, 99), item(1, 0, 'menu')], [5, 1]],
  [
    'buttons and items of unknown types are left out of the menu',
    [item(1, 0, 'menu'), item(2, 1, 'button'), item(3, 0, 'page'), item(4, 3), { ...item(5, 0), type: null }],
    [1],
  ],
  [
    'functions that are parents of each other are left out of the menu',
    [item(1, 0, 'menu'), item(2, 3), item(3, 2)],
    [1],
  ],
])('%s', (_, menu, expected) => {
  expect(shape(permissionTree(menu))).toEqual(expected)
})

// Grants persist in `routerBaseInfo` between tests, so each test starts with none.
beforeEach(() => grantFunctions([]))

const shown = () =>
  routerBaseInfo.Router.filter((group) => group.authority && group.isShow).map((group) => [
    group.childname,
    ...group.children.filter((entry) => entry.authority && entry.isShow).map((entry) => entry.name),
  ])

test('a function is shown only in its own group, and a search hides the functions that do not match', () => {
  const menu = [
    item(2008, 0, 'menu'),
    item('2010', 2008),
    item(2009, '2008'),
    item(2093, 2008),
    item(2268, 0, 'menu'),
    item(2170, 2268),
  ]
  // `functionTable` has 2093 in group 2267, but this menu puts it under 2008, so it is expected in
  // neither. 2010 comes as text and 2170 as a number, the reverse of the table, and both must
  // still match.
  grantFunctions(permissionTree(menu))
  expect(shown()).toEqual([
    ['车辆调度', '用车申请', '用车审批'],
    ['业务审批', '车牌上牌审批'],
  ])
  searchFunctions('用车审批')
  expect(shown()).toEqual([['车辆调度', '用车审批']])
  // A blank search brings back both groups.
  searchFunctions(' ')
  expect(shown()).toHaveLength(2)
})
