import { onActivated, onDeactivated, watch } from 'vue'

/** What a tap would close a popup with. Vant draws every sheet, calendar, dialog and photo as a popup. */
function wayOut(popup: HTMLElement) {
  if (!popup.getClientRects().length || popup.className.includes('leave-active')) return null
  if (popup.matches('.van-dialog')) {
    return (
      popup.querySelector<HTMLElement>('.van-dialog__cancel') ??
      popup.querySelector<HTMLElement>('.van-dialog__confirm')
    )
  }
  const behind = popup.previousElementSibling as HTMLElement | null
  return behind?.matches('.van-overlay[role=button]') ? behind : null
}

export function topmostPopup() {
  const open = [...document.querySelectorAll<HTMLElement>('.van-popup')].filter(wayOut)
  return open.sort((one, other) => Number(other.style.zIndex) - Number(one.style.zIndex))[0]
}

export function closeTopmost() {
  const top = topmostPopup()
  if (top) wayOut(top)!.click()
  return Boolean(top)
}

let closeOpen: (() => void) | undefined

/**
 * The back key also closes something that is no popup. It gets an entry of its own in the history: beneath a home
 * there is none, and the key would leave the app.
 */
export function useBackStep(isOpen: () => boolean, close: () => void) {
  const hasEntry = () => Boolean(window.history.state?.isOpen)
  function follow() {
    closeOpen = close
    if (isOpen() && !hasEntry()) window.history.pushState({ ...window.history.state, isOpen: true }, '')
    if (!isOpen() && hasEntry()) window.history.back()
  }
  watch(isOpen, follow)
  onActivated(follow)
  // Another tab of the home was chosen; another screen has an entry above this one.
  onDeactivated(() => hasEntry() && window.history.back())
}

/**
 * The phone's back key closes what is open before it leaves the screen. The step cannot be prevented, so it
 * is hidden from the router and taken forward again. It must listen before the router does.
 */
export function watchBackKey(journey: { depth: number; steppingBack: boolean }) {
  let isReturning = false
  window.addEventListener('popstate', (event) => {
    const steps = journey.depth - event.state?.depth
    // From an entry of `useBackStep` to that of its own screen, or forward to where a step was hidden.
    const isWithin = steps === 0
    const isBack = isWithin ? !isReturning && !event.state.isOpen : steps > 0
    const closes = isBack && !journey.steppingBack && closeTopmost()
    if (closes || isWithin) event.stopImmediatePropagation()
    if (isWithin && isBack && !closes) closeOpen?.()
    isReturning = closes
    if (closes) window.history.go(steps || 1)
  })
}
