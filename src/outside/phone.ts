/** The services that the phone's app gives to its web view. */
interface Bridge {
  run(service: string, action: string, args: unknown[]): Promise<unknown>
  appVersion(): Promise<string>
}

declare global {
  interface Window {
    nativeBridge?: Bridge
  }
}

const isAndroid = () => navigator.userAgent.toLowerCase().includes('android')

/** Runs `action` when the phone's app is ready, on Android only; returns what ends the waiting. */
export function whenAndroidReady(action: (bridge: Bridge) => void) {
  const ready = () => {
    if (isAndroid() && window.nativeBridge) action(window.nativeBridge)
  }
  document.addEventListener('deviceready', ready, { once: true })
  return () => document.removeEventListener('deviceready', ready)
}

/** The app's version; empty where no app surrounds the page. */
export async function appVersion() {
  if (!isAndroid() || !window.nativeBridge) return ''
  return window.nativeBridge.appVersion().catch(() => '')
}

/** Opens the phone's dialler with the number. */
export const dial = (number = '') => void (location.href = `tel:${number.replace(/[^\d+]/g, '')}`)
