import type { UsualContact } from '../../../src/features/vehicle-use/api.ts'
import { defineTable } from '../../core/records.ts'

/** A person whom the user often travels with, offered as contact in trip forms. */
export interface Contact extends UsualContact {
  contactId: string
  userId: string
}
export const contacts = defineTable<Contact>('contacts', 'contactId')
