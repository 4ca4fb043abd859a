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

export const settings: Settings = {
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
}

/** For a start at which `settings.js` got lost. */
export async function fetchSettings() {
  const script = Object.assign(document.createElement('script'), { src: './settings.js' })
  await new Promise((ended) => {
    script.onload = script.onerror = ended
    document.head.append(script)
  })
  script.remove()
  Object.assign(settings, window.settings)
}
