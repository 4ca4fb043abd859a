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

/** Filled by the table in `src/routes.ts`, so that a route that does not exist fails the type check. */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface RouteNames {}
export type RouteName = keyof RouteNames & string

declare module 'vue-router' {
  interface RouteMeta {
    /** The screen stays as it is for the whole run. */
    keepAlive?: boolean
    /** The temporary keys in which a picker answers. */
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
  /** Where the way back ends for whoever opened the screen by its address, if not at the user's own home. */
  home?: string
}

type PropsOf<Screen> = Screen extends new (...given: never[]) => { $props: infer Props } ? Props : never

/** A route that hands its screen properties, so that several routes can share one. */
export const given = <Screen>(load: () => Promise<{ default: Screen }>, props: PropsOf<Screen>) => ({
  load,
  props: props as Record<string, unknown>,
})

type Entry = ScreenRoute | (() => Promise<unknown>)
const asRoute = (entry: Entry) => (typeof entry === 'function' ? { load: entry } : entry)

/** A route whose screen wants a query; whoever opens it is held to that. */
export const told = <Query extends object>(entry: Entry) => asRoute(entry) as ScreenRoute & { told: Query }

/** What a screen wants to be told; anything while it is not known which one it is. */
export type QueryOf<Name extends RouteName> = [Name] extends [never]
  ? object
  : RouteNames[Name] extends { told: infer Query }
    ? Query
    : RouteName extends Name
      ? LocationQueryRaw
      : object

/** Every screen may be told the title of the function that opens it. */
type Told<Name extends RouteName> = QueryOf<Name> & { indexName?: string }
type Opening<Name extends RouteName> =
  Record<string, never> extends QueryOf<Name>
    ? [query?: Told<Name>, records?: object]
    : [query: Told<Name>, records?: object]

/** A feature's part of the route table: the screen of each route, with what is special about it. */
export function routes<Table extends Record<string, Entry>>(
  table: Table,
  common?: Pick<ScreenRoute, 'home'>,
) {
  const entries = Object.entries(table).map(([name, entry]) => [name, { ...common, ...asRoute(entry) }])
  return Object.fromEntries(entries) as {
    [Name in keyof Table]: Table[Name] extends { told: unknown } ? Table[Name] : ScreenRoute
  }
}

/** Each change of screen starts a new visit; `depth` is the place of its entry in the history. */
const journey = { visit: 0, depth: 0, previous: undefined as RouteName | undefined, steppingBack: false }
watchBackKey(journey)

export const router = createRouter({
  history: createWebHashHistory(),
  routes: [],
  scrollBehavior: (_to, _from, saved) => saved ?? { left: 0, top: 0 },
})

/** The home of whoever has signed in last; most people's before that. */
export const ownHome = () => ((persistent.read('menuType') || '2') === '2' ? 'indexQE' : 'index')
export const isHome = (route: unknown) => ['index', 'indexQE', 'indexPEL'].includes(String(route))

/** What a screen shows. The title that its opener gives it makes no other record of it. */
export const recordOf = ({ path, query }: RouteLocationNormalizedLoaded) =>
  `${path} ${JSON.stringify({ ...query, indexName: undefined })}`

/** Where a way ends that leads nowhere. */
const startingPoint = () => ({ name: persistent.read('token') ? ownHome() : 'enter' })

/** The screen that was asked for last. */
let latest: Promise<unknown> = Promise.resolve()

export function installRoutes(table: Record<string, ScreenRoute>) {
  for (const [name, { load, path, keepAlive, answers, props, home }] of Object.entries(table)) {
    router.addRoute({
      path: path ?? `/${name}`,
      name,
      // The caches find a screen by its name, also where two routes share one.
      component: () => (latest = (load as Load)().then((file) => ({ ...file.default, name }))),
      props,
      meta: { keepAlive, answers, home },
    })
  }
  router.addRoute({ path: '/:unknown(.*)*', redirect: startingPoint })
}

/** The theme shows a sign while a screen's file keeps the user waiting. */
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

/** A screen that could not be fetched: the one before stays, and the next tap tries again. */
router.onError((error) => {
  markOpening()
  journey.steppingBack = false
  if (!(error instanceof Declined)) showToast('网络连接错误，请检查网络环境！')
})

/** What the screen that is being opened is handed beside its query. */
let handed: HistoryState | undefined

/** The screen that was tapped opens in the new version. A picker finds there what its form has handed over. */
beforeReload(async () => {
  await leaveOwnEntry()
  const { state } = window.history
  const current = awaited?.fullPath
  // A step back has changed the address already.
  if (!current || current === state.current) return
  const place = { position: state.position + 1, depth: journey.depth + 1 }
  const entry = { ...state, ...place, back: state.current, current, forward: null, records: handed }
  window.history.pushState(entry, '', router.resolve(current).href)
})

export const currentVisit = () => journey.visit
export const currentDepth = () => journey.depth
/** The screen that was shown before; nothing right after the start. */
export const previousRoute = () => journey.previous
/** A step back was asked for and the other screen is not there yet. */
export const isSteppingBack = () => journey.steppingBack

/** A copy without what the browser's history could not hold. */
const plain = (records: object): object => JSON.parse(JSON.stringify(records))

/** Small texts go into the address; whole records stay out of it and survive a way back and a reload. */
function location(name: RouteName, query?: object, records?: object) {
  handed = records && (plain(records) as HistoryState)
  return { name, query: query as LocationQueryRaw, ...(handed && { state: { records: handed } }) }
}

/** The component of a screen, which a home shows as a tab. */
export async function loadScreen(name: RouteName): Promise<Component> {
  const screen = router.resolve({ name } as never).matched[0].components!.default as Component | LoadScreen
  return typeof screen === 'function' ? (screen as LoadScreen)() : screen
}

/** Fetches screens that will probably be opened, so that they show at once on a weak network too. */
export async function preloadScreens(...names: RouteName[]) {
  try {
    for (const name of names.filter((one) => router.hasRoute(one))) {
      // One after the other, and none beside what the user has asked for meanwhile.
      do await latest.catch(() => undefined)
      while (!(await fetchAhead(() => loadScreen(name))))
    }
  } catch {
    // Opening the screen asks for it again.
  }
}

export async function openScreen<Name extends RouteName>(name: Name, ...[query, records]: Opening<Name>) {
  await router.push(location(name, query, records))
}

export async function replaceScreen<Name extends RouteName>(name: Name, ...[query, records]: Opening<Name>) {
  await router.replace(location(name, query, records))
}

/** What the opener handed over beside the query. */
export const handedRecords = <Records>() => (window.history.state?.records ?? {}) as Partial<Records>

/** Records that an address carries as text. What cannot be read is not there. */
export function recordsIn<Records>(text = ''): Records | undefined {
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
  // A framed page in which a link was followed takes the step for itself, and nothing tells us.
  journey.steppingBack = !window.frames.length
  leave(steps)
}

let onlyScreen: RouteName | undefined

router.beforeEach(() => {
  const name = onlyScreen
  onlyScreen = undefined
  return name && { name, replace: true }
})

/** Shows a screen in place of all that were opened, so that no way back leads to them. */
export async function startOver(name: RouteName) {
  // The browser forgets the oldest entries of a long way.
  const steps = Math.min(journey.depth, window.history.length) - 1
  if (steps < 1) return router.replace({ name })
  onlyScreen = name
  journey.steppingBack = true
  leave(steps)
}
