import { closeTopmost } from '@/shell/backKey'

/** Elements that Vant doesn't activate with Enter or space, and read-only fields, which open a picker. */
const pressable =
  '[role=button], [role=tab], [role=radio], [role=checkbox], [role=switch], [role=menuitem], [role=gridcell], [readonly]'

let isByKey = false

let isPressed = false
/** True if the last user action was a click on a button. Moving the focus then doesn't interrupt typing. */
export const hasPressed = () => isPressed

export function watchKeys() {
  // Without a touch listener, iOS doesn't apply the styles of `:active`.
  document.addEventListener('touchstart', () => {}, { passive: true })
  document.addEventListener('pointerdown', () => (isByKey = isPressed = false), true)
  document.addEventListener(
    'click',
    ({ target }) => (isPressed = Boolean((target as Element).closest('button'))),
    true,
  )
  document.addEventListener('keydown', press, true)
  // Vant blurs a focused read-only field to hide the phone's keyboard. Keyboard users need the focus.
  document.addEventListener(
    'focus',
    (event) => isByKey && (event.target as Element).matches?.('[readonly]') && event.stopPropagation(),
    true,
  )
}

function press(event: KeyboardEvent) {
  isByKey = true
  isPressed = false
  // The key belongs to an input method (IME). Safari only signals this by the key code 229.
  if (event.isComposing || event.keyCode === 229) return event.stopPropagation()
  const target = event.target as HTMLElement
  if (event.key === 'Escape' && closeTopmost()) return event.stopPropagation()
  const isPress = event.key === 'Enter' || event.key === ' '
  if (!isPress || target.matches('button, a') || !target.matches(pressable)) return
  event.preventDefault()
  if (!event.repeat) target.click()
}
