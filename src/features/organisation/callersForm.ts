import { temporary } from '@/outside/storage'

/** The establishment-adjustment form, as far as the pickers fill it in. */
export interface AdjustmentForm {
  carTable?: object[]
}

/**
 * Puts the changes into a part of the form that the caller left under a key of temporary storage, and returns
 * the answer with the whole form. Without the form or the part there is no answer.
 */
export function fillIn<Form>(key: string, partOf: (form: Form) => object | undefined, changes: object) {
  const form = JSON.parse(temporary.read(key) || 'null') as Form | null
  const part = form && partOf(form)
  if (!part) return undefined
  Object.assign(part, changes)
  return { [key]: JSON.stringify(form) }
}
