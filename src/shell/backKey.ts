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

/** Something that is no popup, and that the back key closes all the same. */
let other: { isOpen: () => boolean; close: () => void } | undefined

export function useBackStep(isOpen: () => boolean, close: () => void) {
  const own = { isOpen, close }
  watch(isOpen, followOpen)
  onActivated(() => {
    other = own
    followOpen()
  })
  // Another tab of the home was chosen, or another screen.
  onDeactivated(() => {
    if (other === own) other = undefined
    followOpen()
  })
}

/** A step that was taken here and has yet to arrive. The router never hears of it. */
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
 * Beneath a home there is nothing in the history, and the back key would leave the app. So what is open there has an
 * entry of its own, as long as it is open.
 */
export const hasOwnEntry = () => Boolean(window.history.state?.isOpen)
const needsEntry = () => Boolean(other?.isOpen() || (window.history.state?.back === null && topmostPopup()))

/** Something was opened or closed. */
export function followOpen() {
  // What closes is marked a moment later.
  setTimeout(() => {
    if (ownStep) return void ownStep.then(followOpen)
    if (needsEntry() && !hasOwnEntry())
      window.history.pushState({ ...window.history.state, isOpen: true }, '')
    else if (!needsEntry() && hasOwnEntry()) step(-1)
  })
}

/** Another screen is opened from the screen's own entry, above which nothing of it may remain. */
export async function leaveOwnEntry() {
  await ownStep
  if (hasOwnEntry()) step(-1)
  await ownStep
}

/**
 * The phone's back key closes what is open before it leaves the screen. The step cannot be prevented, so it
 * is hidden from the router and taken forward again. It must listen before the router does.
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
    // One thing at a time: the entry stays for what is still open.
    setTimeout(() => needsEntry() && step(1))
  })
}
