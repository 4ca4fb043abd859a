import { onActivated, ref, shallowReactive, watch } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'
import { session, signedInUser } from '@/outside/session'
import { temporary } from '@/outside/storage'
import { keepScreen } from '@/shell/keptScreens'
import {
  currentVisit,
  isSteppingBack,
  previousRoute,
  type QueryOf,
  type RouteName,
  router,
  stepBack,
} from '@/shell/navigation'

/** The query of a URL, which only contains strings. */
export type TextQuery = Partial<Record<string, string>>

let answeredVisit = NaN
/** True if the previous screen was a picker and the user selected something. */
export const wasAnswered = () => answeredVisit === currentVisit() - 1

const opening = { visit: NaN, user: signedInUser() }
/** Returns the user who opened the screen. Somebody else may have signed in since, in another window. */
export function openedBy() {
  if (opening.visit !== currentVisit())
    Object.assign(opening, { visit: currentVisit(), user: signedInUser() })
  return opening.user
}

/**
 * Gives a component access to its screen. `useScreen<'thingDetail'>()` returns the typed query of this route.
 * `goBack` and `answer` do nothing if the user has already left the screen.
 */
export function useScreen<Name extends RouteName = never>() {
  let visit = currentVisit()
  let opener = openedBy()
  const query = shallowReactive<TextQuery>({})
  const readQuery = () => {
    for (const name of Object.keys(query)) delete query[name]
    Object.assign(query, router.currentRoute.value.query)
  }
  readQuery()
  onActivated(() => {
    visit = currentVisit()
    // A home stays cached when another user signs in. It then belongs to this user.
    if (router.currentRoute.value.meta.keepAlive) opener = openedBy()
    else Object.assign(opening, { visit, user: opener })
    readQuery()
  })
  const isShown = () => visit === currentVisit() && !isSteppingBack()

  return {
    query: query as { [Member in keyof QueryOf<Name> | 'indexName']?: string },
    isShown,
    /** Returns false if another user has signed in since the screen was opened, and asks for a new login. */
    mayWrite() {
      const isOpener = !opener.userId || opener.userId === signedInUser().userId
      if (!isOpener && isShown()) session.end()
      return isOpener
    },
    goBack(steps = 1) {
      if (isShown()) stepBack(steps)
    },
    /** Returns the result of a picker: writes it to the temporary storage and goes back. */
    answer(keys: Record<string, string | number | undefined | null>) {
      if (!isShown()) return
      for (const [key, value] of Object.entries(keys)) temporary.write(key, String(value ?? ''))
      answeredVisit = visit
      stepBack()
    },
  }
}

/** Calls `entered` whenever the screen is shown, even from the cache, and `leaving` when the user leaves. */
export function useScreenEvents(on: {
  entered?: (from: RouteName | undefined) => void
  leaving?: (to: RouteName) => void
}) {
  let visit = currentVisit()
  on.entered?.(previousRoute())
  onActivated(() => {
    if (visit === currentVisit()) return
    visit = currentVisit()
    on.entered?.(previousRoute())
  })
  // Ignores the result of the callback, because `false` would cancel the navigation.
  onBeforeRouteLeave((to) => void on.leaving?.(to.name as RouteName))
}

const lateWrites = ref(0)
/** Reports a write that ended after its screen was left. The current screen then reloads its data. */
export const noteLateWrite = () => void lateWrites.value++

/**
 * Keeps the screen in the cache, with its input and scroll position, until the user goes back from it.
 * `readAnew` reloads the data when the user returns to the screen, and when a write of an earlier screen ends.
 */
export function useScreenCache(readAnew?: () => void) {
  let visit = currentVisit()
  keepScreen()
  onActivated(() => {
    if (visit === currentVisit()) return
    visit = currentVisit()
    // Runs after the screen has received a picker's result. If the result starts a new search, no reload is needed.
    queueMicrotask(() => readAnew?.())
  })
  watch(lateWrites, () => visit === currentVisit() && readAnew?.())
}

/** Wraps an action. Ignores further taps while it runs, and while the app goes back a screen. */
export function oneAtATime<Given extends unknown[]>(action: (...given: Given) => unknown) {
  const running = ref(false)
  const run = async (...given: Given) => {
    if (running.value || isSteppingBack()) return
    running.value = true
    try {
      await action(...given)
    } finally {
      running.value = false
    }
  }
  return Object.assign(run, { running })
}
