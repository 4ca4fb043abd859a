import { temporary } from '@/platform/storage'

type Fields = Record<string, unknown>

/**
 * The form or list of rows that a caller left in temporary storage, as text, with the changes put into it or
 * into one of its rows. Nothing when there is no such form or row.
 */
export function filledIn(key: string, changes: Fields, row?: string) {
  const form = JSON.parse(temporary.read(key) || 'null')
  const filled: Fields | undefined = row === undefined ? form : (form?.carTable ?? form)?.[row]
  if (!filled) return undefined
  Object.assign(filled, changes)
  return JSON.stringify(form)
}
