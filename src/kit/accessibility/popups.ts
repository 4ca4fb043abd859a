import { Popup, setNotifyDefaultOptions, setToastDefaultOptions } from 'vant/es'
import { nextTick, type Ref, watch } from 'vue'
import { followOpen, topmostPopup } from '@/shell/backKey'
import { beside, mark } from './beside'

/** What is read first: the choice that stands, the wheel, or the button that changes nothing. */
const firstStop = '[aria-current=true], [role=spinbutton], .van-calendar__day--selected, .van-dialog__cancel'

/** A sheet or dialog takes the focus, keeps it while it is open, and gives it back. */
export function guideFocus() {
  beside<{ show: boolean; popupRef: Ref<HTMLElement | undefined> }>(Popup, (popup) => {
    let opener: HTMLElement | null = null
    let name: string | null = null
    watch(
      () => popup.show,
      async (isShown) => {
        if (isShown) opener = document.activeElement as HTMLElement
        await nextTick()
        const box = popup.popupRef.value
        if (!box) return
        if (spoken.contains(box)) {
          mark(box, 'role')
          mark(box, 'tabindex')
          return
        }
        followOpen()
        name ??= box.getAttribute('aria-label')
        mark(box, 'aria-label', isShown && nameOf(box, name, opener))
        if (isShown) enter(box)
        else if (document.activeElement === document.body || box.contains(document.activeElement)) {
          const former = opener === document.body ? topmostPopup() : opener
          former?.focus({ preventScroll: true })
        }
      },
      { immediate: true },
    )
  })
  document.addEventListener('focusin', ({ target }) => {
    const top = topmostPopup()
    if (top && !top.contains(target as Element)) top.focus({ preventScroll: true })
  })
}

/** A dialog is called what it asks, a sheet what it was given or what opened it. */
const nameOf = (box: HTMLElement, given: string | null, opener: HTMLElement | null) =>
  box.querySelector('.van-dialog__header, .van-dialog__message')?.textContent ??
  given ??
  (opener?.textContent?.trim() || '选择')

function enter(box: HTMLElement) {
  // Vant puts the text itself where the name of an element belongs.
  mark(box, 'aria-labelledby')
  mark(box, 'aria-modal', 'true')
  const behind = box.previousElementSibling
  if (behind?.matches('.van-overlay')) {
    mark(behind, 'tabindex', '-1')
    mark(behind, 'aria-hidden', 'true')
  }
  const { activeElement } = document
  if (activeElement !== box && box.contains(activeElement)) return
  const first = box.querySelector<HTMLElement>(firstStop) ?? box
  first.focus({ preventScroll: true })
}

/** Messages appear in a place that is there before them: only then are they read out. */
const spoken = document.createElement('div')

export function speakMessages() {
  spoken.setAttribute('role', 'status')
  document.body.append(spoken)
  const place = { teleport: spoken }
  setToastDefaultOptions(place)
  setNotifyDefaultOptions(place)
}
