import { isSame, partOf } from '@/outside/backend'
import { replaceScreen } from '@/shell/navigation'
import { type ApprovalRow, listTripsForApproval } from './api'
import { guaranteeOf, hasStatus, isOfKind } from './trip'

/**
 * Where a trip that waits for the user is decided, or corrected. A returned one comes back to its applicant; one of
 * the other kinds also to the first level. One that was handed to a guarantee is edited as it was filed.
 */
export function taskScreen(row: ApprovalRow) {
  const isNormal = isOfKind(row, 'normal')
  if (hasStatus(row, 'filed')) return isNormal ? 'approvalDetail' : 'otherUserCarApproval'
  if (!hasStatus(row, 'returned')) return undefined
  if (isNormal || guaranteeOf(row)) return 'carApplyAgain'
  return row.nodeName === '一级审批' ? 'otherUserCarApproval' : 'otherUserCarApplyAgain'
}

const anyone = { orgId: '', userName: '', startTime: '', endTime: '' }

export const tripCorrection = (bizid: string) =>
  partOf(listTripsForApproval({ ...anyone, bizid, vehicleType: '1' }, 0, 10), ({ rows }) => {
    const row = rows?.find((row) => isSame(row.bizid, bizid))
    const name = row && taskScreen(row)
    if (name !== 'carApplyAgain' && name !== 'otherUserCarApplyAgain') return undefined
    const { taskId, processInstanceId } = row!
    return () => replaceScreen(name, { taskId, id: bizid, processInstanceId })
  })
