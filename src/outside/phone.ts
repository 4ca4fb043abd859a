/** The interface that the native app offers to its web view. */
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

/** Runs `action` once the native app is ready, on Android only. Returns a function that cancels this. */
export function whenAndroidReady(action: (bridge: Bridge) => void) {
  const ready = () => {
    if (isAndroid() && window.nativeBridge) action(window.nativeBridge)
  }
  document.addEventListener('deviceready', ready, { once: true })
  return () => document.removeEventListener('deviceready', ready)
}

/** The native app's version; an empty string outside the Android app. */
export async function appVersion() {
  if (!isAndroid() || !window.nativeBridge) return ''
  return window.nativeBridge.appVersion().catch(() => '')
}

/** Opens the phone's dialler with the number. */
export const dial = (number = '') => void (location.href = `tel:${number.replace(/[^\d+]/g, '')}`)
