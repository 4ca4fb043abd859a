import { defineTable } from '../../core/records.ts'

/** People whom a user often travels with or to. */
export interface Contact {
  contactId: string
  userId: string
  contactName: string
  contactMobile: string
  startPlace: string
  endPlace: string
}
export const contacts = defineTable<Contact>('contacts', 'contactId')
