import { isSame } from '@/shell/menu'
import { type MenuFunction, routerBaseInfo } from '@/shell/routerBaseInfo'
import type { QuickFunction } from './api'

export const mostQuickFunctions = 7

/** The functions that a user has chosen, group by group. */
export const quickFunctionsOf = (chosen: QuickFunction[]): MenuFunction[] =>
  routerBaseInfo.Router.flatMap((group) =>
    chosen.flatMap(({ id }) => group.children.filter((entry) => isSame(entry.id, id))),
  )
