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

/**
 * The phone's back key closes what is open before it leaves the screen. The step cannot be prevented, so it
 * is hidden from the router and taken forward again. It must listen before the router does.
 */
export function watchBackKey(journey: { depth: number; steppingBack: boolean }) {
  let isReturning = false
  window.addEventListener('popstate', (event) => {
    const steps = journey.depth - event.state?.depth
    const closes = steps > 0 && !journey.steppingBack && closeTopmost()
    if (closes || (isReturning && steps === 0)) event.stopImmediatePropagation()
    isReturning = closes
    if (closes) window.history.go(steps)
  })
}
