import type { ApprovalRow } from './api'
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
