import { handedRecords } from '@/shell/navigation'
import type { Code } from '@/outside/backend'
import { ask } from '../api'
import type { PlateRequest } from './records'

/** No code tells its success: an answer without a vehicle is none. */
export const readPlate = (detailId?: Code) =>
  ask<PlateRequest>('CarNo/GetCarNoApplyById.aspx', { detailId }, (body) =>
    Boolean((body as Partial<PlateRequest> | null)?.ApplyDetailList?.length),
  )

/** What a screen is handed as a record, or as JSON in its address; unreadable is nothing. */
export function given<Value>(name: string, inAddress?: string) {
  const record = handedRecords<Record<string, Value>>()[name]
  if (record || !inAddress) return record
  try {
    return JSON.parse(inAddress) as Value
  } catch {
    return undefined
  }
}
