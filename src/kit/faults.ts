import { toast } from './messages'

/** What a check found: the text, the label of the field or heading concerned, and which of several of that label. */
export type Fault = readonly [text: string, label?: string, row?: number]

/** Says why something is not taken, turns its field red and brings it into view. */
export function refuse(text: string, field?: string | Element, row = 0) {
  toast.failed(text)
  markFields([typeof field === 'string' ? fieldsNamed(field)[row] : field])
}

/** Only these are red, each until the user turns to it. */
export function markFields(fields: (Element | null | undefined)[]) {
  for (const marked of document.querySelectorAll('[data-refused]')) marked.removeAttribute('data-refused')
  for (const field of fields) {
    field?.setAttribute('data-refused', '')
    for (const event of ['pointerdown', 'input']) {
      field?.addEventListener(event, () => field.removeAttribute('data-refused'), { once: true })
    }
  }
  fields[0]?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
}

const bare = (label: string | null) => label?.trim().replace(/[:：]$/, '')

const fieldsNamed = (label: string) =>
  [...document.querySelectorAll<HTMLElement>('.van-field__label, h2')]
    .filter((shown) => shown.offsetParent && bare(shown.textContent) === bare(label))
    .map((shown) => shown.closest('.van-field') ?? shown)
