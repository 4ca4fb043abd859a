/*
 * Moves the focus by a day cell's index in the shown month, and turns the month through its header
 * buttons when the target index has no cell.
 */
import { nextTick } from 'vue'

const steps: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 }

/** Moves between days with the arrow keys, and between months with the page keys. */
export async function walkDays(event: KeyboardEvent) {
  const calendar = event.currentTarget as HTMLElement
  const days = () => [...calendar.querySelectorAll<HTMLElement>('[role=gridcell][tabindex]')]
  const step = steps[event.key]
  if (!step && !/^Page/.test(event.key)) return
  event.preventDefault()

  const shown = days()
  const at = shown.indexOf(document.activeElement as HTMLElement)
  const next = at + (step ?? 0)
  if (step && shown[next]) return shown[next].focus()

  const isBack = event.key === 'PageUp' || Number(step) < 0
  const [, before, after] = calendar.querySelectorAll<HTMLElement>('.van-calendar__header-action')
  ;(isBack ? before : after).click()
  await nextTick()
  const turned = days()
  // Up from index 2 gives -5, which becomes 25 in a previous month of 30 days. A page key keeps
  // the index, capped at the last day.
  const place = !step ? at : isBack ? next + turned.length : next - shown.length
  turned[Math.min(place, turned.length - 1)]?.focus()
}
