import { Popup, setNotifyDefaultOptions, setToastDefaultOptions } from 'vant/es'
import { nextTick, type Ref, watch } from 'vue'
import { followOpen, topmostPopup } from '@/shell/backKey'
import { extendSetup, mark } from './vantSetup'

/** Elements that get the focus when a popup opens: the current choice, a wheel or the cancel button. */
const firstStop = '[aria-current=true], [role=spinbutton], .van-calendar__day--selected, .van-dialog__cancel'

/** Moves the focus into an open popup, keeps it there, and returns it when the popup closes. */
export function guideFocus() {
  extendSetup<{ show: boolean; popupRef: Ref<HTMLElement | undefined> }>(Popup, (popup) => {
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

/** Name for screen readers: a dialog's text, else the popup's own label, else the text of its opener. */
const nameOf = (box: HTMLElement, given: string | null, opener: HTMLElement | null) =>
  box.querySelector('.van-dialog__header, .van-dialog__message')?.textContent ??
  given ??
  (opener?.textContent?.trim() || '选择')

function enter(box: HTMLElement) {
  // Vant wrongly sets this attribute to a text. It has to contain the id of an element.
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

/** Container for toasts. Screen readers only announce them if their `role=status` element already exists. */
const spoken = document.createElement('div')

export function speakMessages() {
  spoken.setAttribute('role', 'status')
  document.body.append(spoken)
  const place = { teleport: spoken }
  setToastDefaultOptions(place)
  setNotifyDefaultOptions(place)
}
