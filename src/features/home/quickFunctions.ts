import { useLoaded } from '@/kit/reading/loaded'
import { isSame } from '@/outside/backend'
import { type MenuFunction, routerBaseInfo } from '@/shell/routerBaseInfo'
import { fetchQuickFunctions, type QuickFunction } from './api'

export const mostQuickFunctions = 7

/** The functions that the user has added to the home, grouped as in the menu. */
export const useQuickFunctions = () =>
  useLoaded<MenuFunction[], QuickFunction[]>([], fetchQuickFunctions, (chosen) =>
    routerBaseInfo.Router.flatMap((group) =>
      chosen.flatMap(({ id }) => group.children.filter((entry) => isSame(entry.id, id))),
    ),
  )
