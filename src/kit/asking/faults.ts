import { inject, type InjectionKey, onScopeDispose, provide } from 'vue'
import { hasPressed } from '../accessibility/keys'
import { mark } from '../accessibility/vantSetup'
import { toast } from '../showing/messages'

/** An error message and its field: an element or a label. `row` selects one of several equal labels. */
export type Fault = readonly [text: string, field?: string | Element, row?: number]

type Check = () => Fault | '' | false | undefined
const checksAround: InjectionKey<Set<Check>> = Symbol()

/** Registers a field's own check. It runs before the surrounding form or filter is sent. */
export function useCheck(check: Check) {
  const checks = inject(checksAround, undefined)
  checks?.add(check)
  onScopeDispose(() => checks?.delete(check))
}

/** Returns a function that runs the checks of all fields in a form or filter and returns the first error. */
export function useChecks() {
  const checks = new Set<Check>()
  provide(checksAround, checks)
  return () => [...checks].map((check) => check()).find(Boolean) || undefined
}

/** Shows an error message, marks the field red and scrolls to it. */
export function showFieldError(text: string, field?: string | Element, row = 0) {
  const concerned = typeof field === 'string' ? fieldsNamed(field)[row] : field
  // Doesn't move the focus while the user types, nor back to a field whose check on blur has failed.
  if (concerned !== field && hasPressed()) focusIn(concerned)
  markField(concerned, text)
  // Comes last, because a field that loses the focus may show an error of its own.
  toast.failed(text)
}

export const focusIn = (field?: Element | null) =>
  field?.querySelector<HTMLElement>('input, textarea, button, [tabindex="0"]')?.focus({ preventScroll: true })

/** Marks the picker field whose value the server's error message contains, such as a licence plate. */
export function markNamed(refusal: string) {
  const picked = [...document.querySelectorAll<HTMLInputElement>('.van-field__control[readonly]')]
  const [named] = picked
    .filter(({ offsetParent }) => offsetParent)
    .flatMap((field) => field.value.split(' ').map((name) => ({ field, name })))
    .filter(({ name }) => name.length > 1 && refusal.includes(name))
    .sort((one, other) => other.name.length - one.name.length)
  if (named) markField(named.field.closest('.van-field'), refusal)
}

let marked: Element | null | undefined

/** Marks a field red until the user taps it or types in it. Always removes the previous mark. */
export function markField(field?: Element | null, text = '必填') {
  if (marked) colour(marked)
  marked = field
  if (!field) return
  colour(field, text)
  // Doesn't scroll smoothly: a growing textarea would stop the animation when it gets the focus.
  field.scrollIntoView({ block: 'nearest' })
  for (const part of partsOf(field))
    for (const event of ['click', 'input']) part.addEventListener(event, () => colour(field), { once: true })
}

/** Returns the elements in which a tap removes the mark: for a heading, its row and the element below. */
function partsOf(field: Element) {
  if (!field.matches('h2')) return [field]
  const head = field.closest('header') ?? field
  return [head, head.nextElementSibling ?? head]
}

/** Marks a field red and describes the error to screen readers. Without `fault`, removes both. */
function colour(field: Element, fault?: string) {
  field.toggleAttribute('data-refused', Boolean(fault))
  const control = field.querySelector('input, textarea')
  if (!control) return
  mark(control, 'aria-invalid', fault && 'true')
  mark(control, 'aria-description', fault)
}

export const withoutColon = (label: string | null) => label?.trim().replace(/[:：]$/, '')

const fieldsNamed = (label: string) =>
  [...document.querySelectorAll<HTMLElement>('.van-field__label, h2, .van-button')]
    .filter((shown) => shown.offsetParent && withoutColon(shown.textContent) === withoutColon(label))
    .map((shown) => shown.closest('.van-field') ?? shown)
