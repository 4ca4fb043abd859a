/*
 * Defines the tables of notices and documents, both keyed by `id`; guides share the table of
 * notices and differ by their type.
 */
import type { DocumentRecord, NoticeRecord } from '../../../src/features/home/news.ts'
import { defineTable } from '../../core/records.ts'

/** Notices have type 1, service guides type 2. */
export interface Notification extends Required<NoticeRecord> {
  id: string
  type: 1 | 2
}

interface PublishedDocument extends DocumentRecord {
  id: string
}

export const notifications = defineTable<Notification>('notifications', 'id')
export const documents = defineTable<PublishedDocument>('documents', 'id')
