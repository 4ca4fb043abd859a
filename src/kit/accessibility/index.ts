import { completeFields } from './fields'
import { watchKeys } from './keys'
import { alignValues } from './labels'
import { spareGivenTexts } from './limits'
import { guideFocus, speakMessages } from './popups'
import { watchRoom } from './room'

/** What Vant leaves out for those who use a keyboard, a switch or a screen reader, once for all screens. */
export function makeAccessible() {
  watchRoom()
  watchKeys()
  speakMessages()
  guideFocus()
  completeFields()
  spareGivenTexts()
  alignValues()
  // Wheels, photos and lists that are pulled listen to fingers only.
  // @ts-expect-error It has no types.
  if (!('ontouchstart' in window)) void import('@vant/touch-emulator')
}
