import { toast } from './messages'

/** What a check found: the text, the label of the field or heading concerned, and which of several of that label. */
export type Fault = readonly [text: string, label?: string, row?: number]

/** Says why something is not taken, turns its field red and brings it into view. */
export function refuse(text: string, field?: string | Element, row = 0) {
  toast.failed(text)
  markField(typeof field === 'string' ? fieldsNamed(field)[row] : field)
}

let marked: Element | null | undefined

/** One field at a time is red, until the user turns to it; without a field, none is. */
export function markField(field?: Element | null) {
  marked?.removeAttribute('data-refused')
  marked = field
  if (!field) return
  field.setAttribute('data-refused', '')
  field.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
  for (const event of ['pointerdown', 'input']) {
    field.addEventListener(event, () => field.removeAttribute('data-refused'), { once: true })
  }
}

const bare = (label: string | null) => label?.trim().replace(/[:：]$/, '')

const fieldsNamed = (label: string) =>
  [...document.querySelectorAll<HTMLElement>('.van-field__label, h2')]
    .filter((shown) => shown.offsetParent && bare(shown.textContent) === bare(label))
    .map((shown) => shown.closest('.van-field') ?? shown)
