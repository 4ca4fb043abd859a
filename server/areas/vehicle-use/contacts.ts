import type { UsualContact } from '../../../src/features/vehicle-use/api.ts'
import { defineTable } from '../../core/records.ts'

/** People whom a user often travels with or to. */
export interface Contact extends UsualContact {
  contactId: string
  userId: string
}
export const contacts = defineTable<Contact>('contacts', 'contactId')
