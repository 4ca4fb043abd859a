/*
 * Defines the approval flows of trips as nodes whose lines lead to the next node. The second flow
 * copies the first and replaces only its second approval, so changes to the other nodes affect
 * both.
 */
import { defineApproval, type Line } from '../../core/approvals.ts'
import { type Trip, trips, tripStatus } from './trips.ts'

const filed = { isapproval: tripStatus.filed }
const returned = { isapproval: tripStatus.returned }

/**
 * The applicant's only line leads to the first approval, so a returned trip passes through every
 * approver again.
 */
const back: Line<Trip> = { name: '退回', to: '申请人修改' }
/**
 * Comparing as text accepts both 1 and '1' as a request for the leader's approval. Otherwise 同意
 * has no next node, as at the leader's own node.
 */
const second: Line<Trip>[] = [
  { name: '同意', to: ({ isSubmitTo }) => (String(isSubmitTo) === '1' ? '领导审批' : undefined) },
  back,
]

/** How a trip of the normal kind is approved. */
export const normalUse = defineApproval<Trip, 'isapproval'>({
  name: '用车申请',
  records: trips,
  count: 'userCarApproval',
  start: '用车申请',
  isRecordedLater: true,
  first: '一级审批',
  nodes: {
    一级审批: {
      decides: { role: '部门审批人', in: 'department' },
      status: filed,
      lines: [{ name: '同意', to: '二级审批' }, back],
    },
    二级审批: { decides: { role: '单位审批人', in: 'unit' }, status: filed, lines: second },
    领导审批: { decides: { role: '单位领导', in: 'unit' }, status: filed, lines: [{ name: '同意' }, back] },
    申请人修改: { decides: 'applicant', status: returned, lines: [{ name: '提交', to: '一级审批' }] },
  },
  approved: { isapproval: tripStatus.approved },
})

/** Approval of leases and errands. The second approver can also return them to the first one. */
export const otherUse = defineApproval<Trip, 'isapproval'>({
  ...normalUse,
  name: '其他用车申请',
  nodes: {
    ...normalUse.nodes,
    二级审批: {
      ...normalUse.nodes.二级审批,
      lines: [...second, { name: '退回一级审批', to: normalUse.first, status: returned }],
    },
  },
})
