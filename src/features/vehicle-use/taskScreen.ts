import { isSame, mapBody } from '@/outside/backend'
import { replaceScreen } from '@/shell/navigation'
import { type ApprovalRow, listTripsForApproval } from './api'
import { hasStatus, isOfKind } from './trip'

/**
 * Returns the screen for a row of the approval list. A returned trip goes to the applicant for correction.
 * Unless it is a normal trip, it can also go back to the first approval level. `isHandled` is true in the
 * list of handled trips, where a returned normal trip opens no screen.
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
  mapBody(listTripsForApproval({ ...anyone, bizid, vehicleType: '1' }, 0, 10), ({ rows }) => {
    const row = rows?.find((row) => isSame(row.bizid, bizid))
    const name = row && taskScreen(row)
    if (name !== 'carApplyAgain' && name !== 'otherUserCarApplyAgain') return undefined
    const { taskId, processInstanceId } = row!
    return () => replaceScreen(name, { taskId, id: bizid, processInstanceId })
  })
