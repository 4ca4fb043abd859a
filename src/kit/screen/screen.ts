import { onActivated, ref, shallowReactive, watch } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'
import { session, signedIn } from '@/outside/session'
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

/** The query as the address carries it: texts. */
export type TextQuery = Partial<Record<string, string>>

let answeredVisit = NaN
/** The screen before was a picker, and something was chosen in it. */
export const wasAnswered = () => answeredVisit === currentVisit() - 1

const opening = { visit: NaN, user: signedIn() }
/** Who was signed in when the screen that is shown was opened. Somebody else may have signed in from another window. */
export function openedBy() {
  if (opening.visit !== currentVisit()) Object.assign(opening, { visit: currentVisit(), user: signedIn() })
  return opening.user
}

/**
 * The screen that a component belongs to. Its steps back count only while the screen is still shown; a cached
 * screen gets the query of each entry. With the name of its route it knows what it is told.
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
    // A home stays for the whole run, whoever signs in.
    if (router.currentRoute.value.meta.keepAlive) opener = openedBy()
    else Object.assign(opening, { visit, user: opener })
    readQuery()
  })
  const isShown = () => visit === currentVisit() && !isSteppingBack()

  return {
    query: query as { [Member in keyof QueryOf<Name> | 'indexName']?: string },
    isShown,
    /** What one user has entered is not sent in the name of another. Whoever opened the screen may sign in again. */
    mayWrite() {
      const isOpener = !opener.userId || opener.userId === signedIn().userId
      if (!isOpener && isShown()) session.ended()
      return isOpener
    },
    goBack(steps = 1) {
      if (isShown()) stepBack(steps)
    },
    /** A picker's reply: its answer in temporary storage, then one step back. */
    answer(keys: Record<string, string | number | undefined | null>) {
      if (!isShown()) return
      for (const [key, value] of Object.entries(keys)) temporary.write(key, String(value ?? ''))
      answeredVisit = visit
      stepBack()
    },
  }
}

/** Runs when the screen is first shown, at every later show of a cached screen, and when it is left. */
export function useEntry(on: {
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
  // What the callback returns is no answer to the router: a false would keep the user here.
  onBeforeRouteLeave((to) => void on.leaving?.(to.name as RouteName))
}

const lateWrites = ref(0)
/** A write has ended after its screen was left: what is shown now was read before it. */
export const noteLateWrite = () => void lateWrites.value++

/**
 * The screen stays as it is while the user is further in: fields, open tab, place. It may be out of date when
 * the user comes back, and after a late write.
 */
export function useKept(readAnew?: () => void) {
  let visit = currentVisit()
  keepScreen()
  onActivated(() => {
    if (visit === currentVisit()) return
    visit = currentVisit()
    // A list is activated before its screen has taken the answer of a picker, which may begin another search.
    queueMicrotask(() => readAnew?.())
  })
  watch(lateWrites, () => visit === currentVisit() && readAnew?.())
}

/** Ignores taps while the action runs, and after it has taken the user a step back. */
export function once<Given extends unknown[]>(action: (...given: Given) => unknown) {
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
