/*
 * Builds the menu of the signed-in user from the functions that the user's roles allow. The groups
 * come first, each followed by its functions, then the single items that don't come from the
 * groups.
 */
import type { MenuItem } from '../../../src/shell/menu.ts'
import { groups } from '../../core/functions.ts'
import type { Platform } from '../../core/platform.ts'
import { everybody } from '../../core/rights.ts'
import { functionsOf, type Role } from '../../core/roles.ts'

/** Menu items that the client checks by id: the map, the analysis and two shortcuts to tasks. */
const singles = [
  { id: 2067, title: '北斗监控', type: 'menu', parentId: 0, with: '用车查询' },
  { id: 2300, title: '数据分析', type: 'menu', parentId: 0, with: '部门用车分析' },
  { id: 2125, title: '保险审批', type: 'button', parentId: 2228, with: '保险审批' },
  { id: 2130, title: '维保审批', type: 'button', parentId: 2242, with: '维保审批' },
]

export function serveMenus(platform: Platform) {
  platform.get('/api/system/vornMenus', everybody, ({ user }) => menuOf(user.roles))
}

function menuOf(roles: Role[]): MenuItem[] {
  const held = functionsOf(roles)
  const items = groups.flatMap(({ id: parentId, title, functions }) => {
    const own = functions.filter(([, name]) => held.has(name))
    // A group without any allowed function disappears with its heading.
    if (!own.length) return []
    return [
      { id: parentId, parentId: 0, type: 'menu', title },
      ...own.map(([id, title]) => ({ id, parentId, type: 'menu2', title })),
    ]
  })
  // `with` names the function that a single item depends on: 2067 appears only for users who hold
  // 用车查询.
  const extra = singles.filter((item) => held.has(item.with))
  // Numbers the joined list: after one group with two functions (1 to 3), the first single item
  // gets 4.
  return [...items, ...extra].map(({ id, parentId, type, title }, index) => ({
    id,
    parentId,
    type,
    name: title,
    title,
    icon: '',
    orderby: index + 1,
  }))
}
