import { completeFields } from './fields'
import { watchKeys } from './keys'
import { alignValues } from './labels'
import { spareGivenTexts } from './limits'
import { guideFocus, speakMessages } from './popups'
import { watchRoom } from './room'

/** Adds what Vant's components lack for keyboards, switch devices and screen readers, on all screens. */
export function makeAccessible() {
  watchRoom()
  watchKeys()
  speakMessages()
  guideFocus()
  completeFields()
  spareGivenTexts()
  alignValues()
  // Some of Vant's components only handle touch events. This package creates them from mouse events.
  // @ts-expect-error The package has no types.
  if (!('ontouchstart' in window)) void import('@vant/touch-emulator')
}
