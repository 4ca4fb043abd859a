import { shallowReactive } from 'vue'

/** What an installation configures. `settings.js`, loaded by the start page, sets `window.settings`. */
export interface Settings {
  /** Main backend: scheme, host and port without a trailing "/"; empty for the address that serves the client. */
  backend: string
  /** Put in front of the stored path of a picture of the form-post interface. */
  images: string
  /** Pel service, ending in "/". */
  pelService: string
  /** Put in front of the stored path of a file of the pel service. */
  pelFiles: string
  /** The name at the top of the pel service's tree of units. */
  pelRoot: string
  /** The server's RSA public key as Base64 text on one line. */
  passwordKey: string
  hotline: string
  supportAccount: string
  owner: string
  supportCompany: string
  privacyPage: string
  serviceLinePage: string
  /** The map's tiles on the GCJ-02 grid, with {x}, {y} and {z} for column, row and zoom. */
  mapTiles: string
  /** The map service's look-up of addresses, ending in "/", and its key. */
  mapService: string
  mapKey: string
  /** Where a map starts that has nothing to show yet. */
  mapCentre: [longitude: number, latitude: number]
  /** The outside ride-hailing service: its name and page, and what its page wants to be told. */
  rideName: string
  ridePage: string
  rideScene: string
  /** In milliseconds; belongs to the signature. */
  rideTimestamp: string
  rideSignature: string
}

declare global {
  interface Window {
    settings?: Partial<Settings>
  }
}

/** Screens open also before `settings.js` has come, and show then what it tells. */
export const settings: Settings = shallowReactive({
  backend: '',
  images: '',
  pelService: '',
  pelFiles: '',
  pelRoot: '',
  passwordKey: '',
  hotline: '',
  supportAccount: '',
  owner: '',
  supportCompany: '',
  privacyPage: '',
  serviceLinePage: '',
  mapTiles: '',
  mapService: '',
  mapKey: '',
  mapCentre: [115.875, 28.68],
  rideName: '',
  ridePage: '',
  rideScene: '',
  rideTimestamp: '',
  rideSignature: '',
  ...(typeof window === 'undefined' ? undefined : window.settings),
})

let arrival: Promise<boolean> | undefined

/**
 * Asks for a `settings.js` that got lost at the start, once for all who wait; false when it does not come. Until then
 * nobody knows to which server a request belongs.
 */
export const fetchSettings = () => (arrival ??= askAgain().finally(() => (arrival = undefined)))

async function askAgain() {
  const script = Object.assign(document.createElement('script'), { src: './settings.js' })
  await new Promise<unknown>((ended) => {
    script.onload = script.onerror = () => ended(Object.assign(settings, window.settings))
    setTimeout(ended, 30_000)
    document.head.append(script)
  })
  return Boolean(window.settings)
}
