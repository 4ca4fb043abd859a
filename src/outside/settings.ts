import { shallowReactive } from 'vue'

/**
 * What an installation configures. `settings.js`, loaded by the start page, sets `window.settings`;
 * `public/settings.sample.js` explains each member.
 */
export interface Settings {
  backend: string
  images: string
  pelService: string
  pelFiles: string
  pelRoot: string
  passwordKey: string
  hotline: string
  supportAccount: string
  owner: string
  supportCompany: string
  privacyPage: string
  serviceLinePage: string
  mapTiles: string
  mapService: string
  mapKey: string
  mapCentre: [longitude: number, latitude: number]
  rideName: string
  ridePage: string
  rideScene: string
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
