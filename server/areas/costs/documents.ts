import type { InspectionFile } from '../../../src/features/costs/kinds/inspection.ts'
import { defineTable } from '../../core/records.ts'

/** The one picture of a parking fee or of another cost. */
export const receipts = defineTable<{ costId: string; annexUrl: string }>('costReceipts', 'costId')

/** The files of an inspection. */
export const costDocuments = defineTable<InspectionFile & { costId: string; path: string }>(
  'costDocuments',
  'id',
)
