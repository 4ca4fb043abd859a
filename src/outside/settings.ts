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
  /** The server's RSA public key as Base64 text on one line. */
  passwordKey: string
  hotline: string
  supportAccount: string
  owner: string
  supportCompany: string
  privacyPage: string
  serviceLinePage: string
  mapKey: string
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
  passwordKey: '',
  hotline: '',
  supportAccount: '',
  owner: '',
  supportCompany: '',
  privacyPage: '',
  serviceLinePage: '',
  mapKey: '',
  rideName: '',
  ridePage: '',
  rideScene: '',
  rideTimestamp: '',
  rideSignature: '',
  ...(typeof window === 'undefined' ? undefined : window.settings),
}
