import { isSame, partOf } from '@/outside/backend'
import { replaceScreen } from '@/shell/navigation'
import { type ApprovalRow, listTripsForApproval } from './api'
import { hasStatus, isOfKind } from './trip'

/**
 * Where a trip is decided, or corrected. A returned one comes back to its applicant, one of the other kinds also to the
 * first level. Among those that were handled, a normal one is not the applicant's to correct.
 */
export function taskScreen(row: ApprovalRow, isHandled = false) {
  const isNormal = isOfKind(row, 'normal')
  if (hasStatus(row, 'filed')) return isNormal ? 'approvalDetail' : 'otherUserCarApproval'
  if (!hasStatus(row, 'returned')) return undefined
  const isApprovers = row.nodeName === '一级审批'
  if (isNormal) return isHandled || isApprovers ? undefined : 'carApplyAgain'
  return isApprovers ? 'otherUserCarApproval' : 'otherUserCarApplyAgain'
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
