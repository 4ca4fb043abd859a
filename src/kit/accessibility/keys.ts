import { closeTopmost } from '@/shell/backKey'

/** What Vant draws as a button, tab or box without giving it keys, and the fields that only a picker fills. */
const pressable =
  '[role=button], [role=tab], [role=radio], [role=checkbox], [role=switch], [role=menuitem], [role=gridcell], [readonly]'

let isByKey = false

let isPressed = false
/** A button was the last thing that the user turned to: nobody types. */
export const hasPressed = () => isPressed

export function watchKeys() {
  document.addEventListener('pointerdown', () => (isByKey = isPressed = false), true)
  document.addEventListener(
    'click',
    ({ target }) => (isPressed = Boolean((target as Element).closest('button'))),
    true,
  )
  document.addEventListener('keydown', press, true)
  // Vant takes the focus from a field that only reads. With a finger this keeps the phone's keyboard away.
  document.addEventListener(
    'focus',
    (event) => isByKey && (event.target as Element).matches?.('[readonly]') && event.stopPropagation(),
    true,
  )
}

function press(event: KeyboardEvent) {
  isByKey = true
  isPressed = false
  // The key belongs to a word that is being composed. Safari says so only by this number.
  if (event.isComposing || event.keyCode === 229) return event.stopPropagation()
  const target = event.target as HTMLElement
  if (event.key === 'Escape' && closeTopmost()) return event.stopPropagation()
  const isPress = event.key === 'Enter' || event.key === ' '
  if (!isPress || target.matches('button, a') || !target.matches(pressable)) return
  event.preventDefault()
  if (!event.repeat) target.click()
}
