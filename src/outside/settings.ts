import { shallowReactive } from 'vue'

/**
 * The settings of an installation. `settings.js` assigns them to `window.settings`;
 * `public/settings.sample.js` explains each one.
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

/** Reactive, because screens can open before `settings.js` has loaded. */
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

/** Retries loading `settings.js`, once for all concurrent callers. Resolves to false on failure. */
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
