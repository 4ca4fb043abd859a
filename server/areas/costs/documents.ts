import type { InspectionFile } from '../../../src/features/costs/kinds/inspection.ts'
import { defineTable } from '../../core/records.ts'

/** The receipt picture of a cost; each cost has one at most. */
export const receipts = defineTable<{ costId: string; annexUrl: string }>('costReceipts', 'costId')

/** The files attached to inspections. */
export const costDocuments = defineTable<InspectionFile & { costId: string; path: string }>(
  'costDocuments',
  'id',
)
