import { showToast } from 'vant/es'
import type { Component } from 'vue'
import {
  createRouter,
  createWebHashHistory,
  type HistoryState,
  type LocationQueryRaw,
  type RouteLocationNormalizedLoaded,
} from 'vue-router'
import { persistent } from '@/outside/storage'
import { fetchAhead, offerAgain } from './arrivals'
import { followOpen, hasOwnEntry, leaveOwnEntry, watchBackKey } from './backKey'
import { beforeReload, Declined } from './newVersion'
import { noticeableWait } from './waiting'

/** Extended by `src/routes.ts`, so that an unknown route name fails the type check. */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface RouteNames {}
export type RouteName = keyof RouteNames & string

declare module 'vue-router' {
  interface RouteMeta {
    /** Caches the screen until the app is closed. */
    keepAlive?: boolean
    /** Keys in `temporary` storage under which a picker returns its result. */
    answers?: readonly string[]
    home?: string
  }
}

type Load = () => Promise<{ default: Component }>
type LoadScreen = () => Promise<Component>

interface ScreenRoute {
  load: () => Promise<unknown>
  path?: string
  keepAlive?: boolean
  answers?: readonly string[]
  props?: Record<string, unknown>
  /** Target of the back button if the screen was opened by its URL. Default: the user's home. */
  home?: string
}

type PropsOf<Screen> = Screen extends new (...given: never[]) => { $props: infer Props } ? Props : never

/** Defines a route that passes props to its screen, so that several routes can share a component. */
export const withProps = <Screen>(load: () => Promise<{ default: Screen }>, props: PropsOf<Screen>) => ({
  load,
  props: props as Record<string, unknown>,
})

type Entry = ScreenRoute | (() => Promise<unknown>)
const asRoute = (entry: Entry) => (typeof entry === 'function' ? { load: entry } : entry)

/** Defines a route with a typed query, which the compiler checks in each `openScreen`. */
export const withQuery = <Query extends object>(entry: Entry) =>
  asRoute(entry) as ScreenRoute & { query: Query }

/** The type of a route's query. Any query fits while the compiler doesn't know which route it is. */
export type QueryOf<Name extends RouteName> = [Name] extends [never]
  ? object
  : RouteNames[Name] extends { query: infer Query }
    ? Query
    : RouteName extends Name
      ? LocationQueryRaw
      : object

/** `indexName` is the title of the menu function that opens the screen. */
type ScreenQuery<Name extends RouteName> = QueryOf<Name> & { indexName?: string }
type Opening<Name extends RouteName> =
  Record<string, never> extends QueryOf<Name>
    ? [query?: ScreenQuery<Name>, records?: object]
    : [query: ScreenQuery<Name>, records?: object]

/** Defines the routes of a feature. `common` applies to all of them. */
export function routes<Table extends Record<string, Entry>>(
  table: Table,
  common?: Pick<ScreenRoute, 'home'>,
) {
  const entries = Object.entries(table).map(([name, entry]) => [name, { ...common, ...asRoute(entry) }])
  return Object.fromEntries(entries) as {
    [Name in keyof Table]: Table[Name] extends { query: unknown } ? Table[Name] : ScreenRoute
  }
}

/** `visit` counts the changes of screen. `depth` is the position of the current screen in the history. */
const journey = { visit: 0, depth: 0, previous: undefined as RouteName | undefined, steppingBack: false }
watchBackKey(journey)

export const router = createRouter({
  history: createWebHashHistory(),
  routes: [],
  scrollBehavior: (_to, _from, saved) => saved ?? { left: 0, top: 0 },
})

/** Route of the last user's home; `indexQE` before the first login. */
export const ownHome = () => ((persistent.read('menuType') || '2') === '2' ? 'indexQE' : 'index')
export const isHome = (route: unknown) => ['index', 'indexQE', 'indexPEL'].includes(String(route))

/** Identifies the record that a screen shows. `indexName` is left out because it is only a title. */
export const recordOf = ({ path, query }: RouteLocationNormalizedLoaded) =>
  `${path} ${JSON.stringify({ ...query, indexName: undefined })}`

/** Fallback for unknown URLs, and for going back without a history. */
const startingPoint = () => ({ name: persistent.read('token') ? ownHome() : 'enter' })

/** Download of the screen that was requested last. */
let latest: Promise<unknown> = Promise.resolve()

export function installRoutes(table: Record<string, ScreenRoute>) {
  for (const [name, { load, path, keepAlive, answers, props, home }] of Object.entries(table)) {
    router.addRoute({
      path: path ?? `/${name}`,
      name,
      // Names the component after its route, because `keep-alive` selects screens by component name.
      component: () => (latest = (load as Load)().then((file) => ({ ...file.default, name }))),
      props,
      meta: { keepAlive, answers, home },
    })
  }
  router.addRoute({ path: '/:unknown(.*)*', redirect: startingPoint })
}

/** Target of the current navigation. `theme.css` shows a loading sign if its screen loads slowly. */
let awaited: RouteLocationNormalizedLoaded | undefined
let sign: ReturnType<typeof setTimeout> | undefined
function markOpening(to?: RouteLocationNormalizedLoaded) {
  awaited = to
  clearTimeout(sign)
  if (to) sign = setTimeout(() => document.body.classList.add('opening'), noticeableWait)
  else document.body.classList.remove('opening')
}
router.beforeEach((to) => {
  offerAgain()
  markOpening(to)
})
router.beforeResolve(leaveOwnEntry)

router.afterEach((to, from, failure) => {
  if (!failure || to === awaited) markOpening()
  journey.steppingBack = false
  if (failure) return
  journey.visit++
  journey.depth = window.history.state?.depth ?? journey.depth + 1
  window.history.replaceState({ ...window.history.state, depth: journey.depth }, '')
  journey.previous = from.name as RouteName | undefined
  followOpen()
})

/** Runs if a screen's file fails to load. The previous screen stays, and the next tap retries. */
router.onError((error) => {
  markOpening()
  journey.steppingBack = false
  if (!(error instanceof Declined)) showToast('网络连接错误，请检查网络环境！')
})

/** The `records` for the screen that is being opened. */
let handed: HistoryState | undefined

/** Before a reload for a new version, adds the requested screen to the history. The reload then opens it. */
beforeReload(async () => {
  await leaveOwnEntry()
  const { state } = window.history
  const current = awaited?.fullPath
  // When the user goes back, the browser has already changed the URL.
  if (!current || current === state.current) return
  const place = { position: state.position + 1, depth: journey.depth + 1 }
  const entry = { ...state, ...place, back: state.current, current, forward: null, records: handed }
  window.history.pushState(entry, '', router.resolve(current).href)
})

export const currentVisit = () => journey.visit
export const currentDepth = () => journey.depth
/** Route of the previous screen; `undefined` right after the start. */
export const previousRoute = () => journey.previous
/** True from the call of `stepBack` until the previous screen is shown. */
export const isSteppingBack = () => journey.steppingBack

/** The history state can't store reactive proxies or functions. */
const plain = (records: object): object => JSON.parse(JSON.stringify(records))

/** Puts the query into the URL, and `records` into the history state, which survives a reload. */
function location(name: RouteName, query?: object, records?: object) {
  handed = records && (plain(records) as HistoryState)
  return { name, query: query as LocationQueryRaw, ...(handed && { state: { records: handed } }) }
}

/** Loads a screen's component, for example to show it as a tab of a home. */
export async function loadScreen(name: RouteName): Promise<Component> {
  const screen = router.resolve({ name } as never).matched[0].components!.default as Component | LoadScreen
  return typeof screen === 'function' ? (screen as LoadScreen)() : screen
}

/** Preloads screens that the user will probably open, so that they open fast on a weak network. */
export async function preloadScreens(...names: RouteName[]) {
  try {
    for (const name of names.filter((one) => router.hasRoute(one))) {
      // Waits while the user opens a screen, and retries a preload that was aborted for it.
      do await latest.catch(() => undefined)
      while (!(await fetchAhead(() => loadScreen(name))))
    }
  } catch {
    // Opening the screen will retry the download.
  }
}

export async function openScreen<Name extends RouteName>(name: Name, ...[query, records]: Opening<Name>) {
  await router.push(location(name, query, records))
}

export async function replaceScreen<Name extends RouteName>(name: Name, ...[query, records]: Opening<Name>) {
  await router.replace(location(name, query, records))
}

/** Returns the `records` that `openScreen` passed to the current screen. */
export const handedRecords = <Records>() => (window.history.state?.records ?? {}) as Partial<Records>

/** Parses JSON from a URL's query. Returns `undefined` if it is invalid. */
export function parseRecords<Records>(text = ''): Records | undefined {
  try {
    return JSON.parse(text) as Records
  } catch {
    return undefined
  }
}

const leave = (steps: number) => router.go(-steps - Number(hasOwnEntry()))

export function stepBack(steps = 1) {
  if (journey.steppingBack) return
  if (!window.history.state?.back) {
    const { home } = router.currentRoute.value.meta
    return void router.replace(home ? { name: home } : startingPoint())
  }
  // With an iframe, the step may move only the iframe back. The screen then stays, and so would this flag.
  journey.steppingBack = !window.frames.length
  leave(steps)
}

let onlyScreen: RouteName | undefined

router.beforeEach(() => {
  const name = onlyScreen
  onlyScreen = undefined
  return name && { name, replace: true }
})

/** Opens a screen as the first of the history, so that the user can't go back to earlier ones. */
export async function startOver(name: RouteName) {
  // Browsers limit the length of the history, so `depth` may exceed it.
  const steps = Math.min(journey.depth, window.history.length) - 1
  if (steps < 1) return router.replace({ name })
  onlyScreen = name
  journey.steppingBack = true
  leave(steps)
}
