import { isUpdated, offerNewVersion } from './newVersion'

/**
 * A web view remembers a script that failed to load until the app is closed. So `import()` runs only when all
 * its files have arrived in the browser's cache; a fetch that got lost can be made again.
 */
const arrivals = new Map<string, Promise<unknown>>()

/** Files on their way for which nobody waits yet. They give way to those that somebody does wait for. */
const ahead = new Map<string, AbortController>()
let isAhead = false

/** The server does not have the file, or not any more. */
class Gone extends Error {}

function forget(address: string) {
  arrivals.delete(address)
  ahead.delete(address)
}

function arrived(address: string) {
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

/** The build lets every `import()` pass here. */
export function whenArrived<Module>(load: () => Promise<Module>, files: string[] = [], importer = '') {
  const addresses = files.map((file) => new URL(file, importer).href)
  const isLate = addresses.some((address) => !arrivals.has(address) || ahead.has(address))
  const all = Promise.all(addresses.map(arrived))
  if (!isAhead && isLate) {
    for (const [address, stop] of ahead) {
      forget(address)
      stop.abort()
    }
  }
  return (isAhead || isUnasked ? all : all.catch(unlessUpdated)).then(load)
}

/** Whoever would rather stay is asked again by the next tap or screen, not by tabs and maps that go on trying. */
let offer: Promise<void> | undefined
export const offerAgain = () => void (offer = undefined)

async function unlessUpdated(failure: unknown): Promise<never> {
  if (failure instanceof Gone && (offer || (await isUpdated()))) await (offer ??= offerNewVersion())
  throw failure
}

/** For what a tap asks for on a screen that stays. */
export function tapped<Module>(load: () => Promise<Module>) {
  offerAgain()
  return load()
}

let isUnasked = false
/** For what no tap has asked for: nobody is offered the new version in its place. */
export function unasked<Module>(load: () => Promise<Module>) {
  isUnasked = true
  const module = load()
  isUnasked = false
  return module
}

/** Fetches what will probably be opened; false when it gave way to what was. */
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
