import { defineTable } from '../../core/records.ts'

/** What the platform publishes: notices of type 1, service guides of type 2. */
export interface Notification {
  id: string
  notificationTitle: string
  createdby: string
  createdon: string
  /** The body as HTML. */
  richSnippets: string
  multifiles: { annexurl: string; annexname: string }[]
  deleteflag: number
  type: 1 | 2
}

export interface PublishedDocument {
  id: string
  documentTitle: string
  createdon: string
}

export const notifications = defineTable<Notification>('notifications', 'id')
export const documents = defineTable<PublishedDocument>('documents', 'id')
