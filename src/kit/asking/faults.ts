import { inject, type InjectionKey, onScopeDispose, provide } from 'vue'
import { mark } from '../accessibility/beside'
import { hasPressed } from '../accessibility/keys'
import { toast } from '../showing/messages'

/** What a check found: the text, the field, heading or button concerned or its label, and which of several of that label. */
export type Fault = readonly [text: string, field?: string | Element, row?: number]

type Check = () => Fault | '' | false | undefined
const checksAround: InjectionKey<Set<Check>> = Symbol()

/** The own check of a field. It runs before the form or the filter in which the field stands is sent. */
export function useCheck(check: Check) {
  const checks = inject(checksAround, undefined)
  checks?.add(check)
  onScopeDispose(() => checks?.delete(check))
}

/** For a form or a filter: runs the checks of its fields, and tells the first fault. */
export function useChecks() {
  const checks = new Set<Check>()
  provide(checksAround, checks)
  return () => [...checks].map((check) => check()).find(Boolean) || undefined
}

/** Says why something is not taken, turns its field red and brings it into view. */
export function refuse(text: string, field?: string | Element, row = 0) {
  const concerned = typeof field === 'string' ? fieldsNamed(field)[row] : field
  // A field that is being left does not call the user back, nor does a reply call anybody away who types.
  if (concerned !== field && hasPressed()) focusIn(concerned)
  markField(concerned, text)
  // A field that loses the focus may have had something to say itself.
  toast.failed(text)
}

export const focusIn = (field?: Element | null) =>
  field?.querySelector<HTMLElement>('input, textarea, button, [tabindex="0"]')?.focus({ preventScroll: true })

/** Turns the field red that shows what a refusal names, such as a plate. Only what was picked: a typed word may be any. */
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

/** One field at a time is red, until the user turns to it; without a field, none is. */
export function markField(field?: Element | null, text = '必填') {
  if (marked) colour(marked)
  marked = field
  if (!field) return
  colour(field, text)
  // A field that grows ends a smooth scroll when it gets the focus.
  field.scrollIntoView({ block: 'nearest' })
  for (const part of partsOf(field))
    for (const event of ['click', 'input']) part.addEventListener(event, () => colour(field), { once: true })
}

/** What a heading is about stands beside it and under it. */
function partsOf(field: Element) {
  if (!field.matches('h2')) return [field]
  const head = field.closest('header') ?? field
  return [head, head.nextElementSibling ?? head]
}

/** Colours a field, and tells a screen reader why. */
function colour(field: Element, fault?: string) {
  field.toggleAttribute('data-refused', Boolean(fault))
  const control = field.querySelector('input, textarea')
  if (!control) return
  mark(control, 'aria-invalid', fault && 'true')
  mark(control, 'aria-description', fault)
}

/** A label without its colon. */
export const withoutColon = (label: string | null) => label?.trim().replace(/[:：]$/, '')

const fieldsNamed = (label: string) =>
  [...document.querySelectorAll<HTMLElement>('.van-field__label, h2, .van-button')]
    .filter((shown) => shown.offsetParent && withoutColon(shown.textContent) === withoutColon(label))
    .map((shown) => shown.closest('.van-field') ?? shown)
