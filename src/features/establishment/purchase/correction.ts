/*
 * Looks up a returned purchase request among the waiting ones and yields a function that opens it
 * for correction.
 */
import { type Code, isSame, mapBody } from '@/outside/backend'
import { replaceScreen } from '@/shell/navigation'
import { listWaitingPurchases } from './api'
import { defaultPurchaseFilter } from './purchase'
import { purchaseStatus } from './records'

export const purchaseCorrection = (id: Code) =>
  mapBody(listWaitingPurchases({ ...defaultPurchaseFilter, id: String(id) }, 0, 10), ({ rows }) => {
    // The search covers one page of ten rows, and a match must also have the returned status.
    const row = rows?.find((row) => isSame(row.id, id) && isSame(row.approvalStatus, purchaseStatus.returned))
    if (!row) return undefined
    const { taskId, processInstanceId } = row
    return () => replaceScreen('pelOverproofAdd', { id, taskId, processInstanceId }, { row })
  })
