import { isUpdated, offerNewVersion } from './newVersion'

/**
 * Downloads by URL. `import()` runs only when its files are in the browser's cache: web views repeat a failed
 * `import()` only after a restart, but a failed `fetch` can be retried.
 */
const arrivals = new Map<string, Promise<unknown>>()

/** Running preloads by URL. They are aborted when the user needs another file. */
const ahead = new Map<string, AbortController>()
let isAhead = false

/** The server responded with 404. The file may belong to an older version of the app. */
class Gone extends Error {}

function forget(address: string) {
  arrivals.delete(address)
  ahead.delete(address)
}

function download(address: string) {
  if (!isAhead) ahead.delete(address)
  const known = arrivals.get(address)
  if (known) return known
  const stop = new AbortController()
  if (isAhead) ahead.set(address, stop)
  const arrival = fetch(address, { signal: stop.signal })
    .then((reply) => {
      if (reply.ok) return reply.blob()
      throw reply.status === 404 ? new Gone(address) : new Error(address)
    })
    .then(() => void ahead.delete(address))
    .catch((error) => {
      if (!stop.signal.aborted) forget(address)
      throw error
    })
  arrivals.set(address, arrival)
  return arrival
}

/** Downloads the files of an `import()` before it runs. Replaces Vite's preload function. */
export function whenArrived<Module>(load: () => Promise<Module>, files: string[] = [], importer = '') {
  const addresses = files.map((file) => new URL(file, importer).href)
  const isLate = addresses.some((address) => !arrivals.has(address) || ahead.has(address))
  const all = Promise.all(addresses.map(download))
  if (!isAhead && isLate) {
    for (const [address, stop] of ahead) {
      forget(address)
      stop.abort()
    }
  }
  return (isAhead || isInBackground ? all : all.catch(unlessUpdated)).then(load)
}

/** The last offer of a new version, kept so that retries don't repeat it. Taps and new screens reset this. */
let offer: Promise<void> | undefined
export const offerAgain = () => void (offer = undefined)

async function unlessUpdated(failure: unknown): Promise<never> {
  if (failure instanceof Gone && (offer || (await isUpdated()))) await (offer ??= offerNewVersion())
  throw failure
}

/** Loads a module after a tap. If an update removed the file, offers the new version, even a second time. */
export function loadOnTap<Module>(load: () => Promise<Module>) {
  offerAgain()
  return load()
}

let isInBackground = false
/** Loads a module in the background. If a file is missing, the user isn't asked to load a new version. */
export function loadInBackground<Module>(load: () => Promise<Module>) {
  isInBackground = true
  const module = load()
  isInBackground = false
  return module
}

/** Preloads a module. Resolves to false if a more urgent download aborted the preload. */
export async function fetchAhead(load: () => Promise<unknown>) {
  isAhead = true
  const fetched = load()
  isAhead = false
  try {
    await fetched
    return true
  } catch (error) {
    if ((error as Error).name === 'AbortError') return false
    throw error
  }
}
