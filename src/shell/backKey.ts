import { onActivated, onDeactivated, watch } from 'vue'

/** Returns the element whose click closes a popup: a button of a dialog, else the overlay behind it. */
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

/** Set by `useBackStep`: a part of the screen that is no popup, but that the back key also closes. */
let other: { isOpen: () => boolean; close: () => void } | undefined

export function useBackStep(isOpen: () => boolean, close: () => void) {
  const own = { isOpen, close }
  watch(isOpen, followOpen)
  onActivated(() => {
    other = own
    followOpen()
  })
  onDeactivated(() => {
    if (other === own) other = undefined
    followOpen()
  })
}

/** Pending while this module itself goes back or forward. The router doesn't receive its `popstate` event. */
let ownStep: Promise<void> | undefined
let arrive = () => {}

function step(steps: number) {
  ownStep = new Promise((arrived) => {
    arrive = () => {
      ownStep = undefined
      arrived()
    }
  })
  window.history.go(steps)
}

/**
 * On the first screen of the history, the back key would leave the app. So an open popup gets a history entry
 * of its own there, which is removed when the popup closes.
 */
export const hasOwnEntry = () => Boolean(window.history.state?.isOpen)
const needsEntry = () => Boolean(other?.isOpen() || (window.history.state?.back === null && topmostPopup()))

/** Adds or removes the extra history entry after something was opened or closed. */
export function followOpen() {
  // A closing popup gets its `leave-active` class only after the current task.
  setTimeout(() => {
    if (ownStep) return void ownStep.then(followOpen)
    if (needsEntry() && !hasOwnEntry())
      window.history.pushState({ ...window.history.state, isOpen: true }, '')
    else if (!needsEntry() && hasOwnEntry()) step(-1)
  })
}

/** Removes the extra history entry before another screen opens, so that the way back skips it. */
export async function leaveOwnEntry() {
  await ownStep
  if (hasOwnEntry()) step(-1)
  await ownStep
}

/**
 * Makes the phone's back key close an open popup first. The browser has then already gone back, so this goes
 * forward again and hides both events from the router. Must run before `createRouter`.
 */
export function watchBackKey(journey: { depth: number; steppingBack: boolean }) {
  window.addEventListener('popstate', (event) => {
    const steps = journey.depth - event.state?.depth
    const isOwn = Boolean(ownStep)
    arrive()
    const closes = !isOwn && steps >= 0 && !journey.steppingBack && closeTopmost()
    if (closes || steps === 0) event.stopImmediatePropagation()
    if (closes && steps) return step(steps)
    if (isOwn || steps !== 0) return
    if (!closes) other?.close()
    // Restores the extra history entry if something else is still open.
    setTimeout(() => needsEntry() && step(1))
  })
}
