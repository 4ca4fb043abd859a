import type * as client from '../../../src/features/applications/stages.ts'
import type * as lines from '../../../src/features/assets/lines/records.ts'
import type * as passes from '../../../src/features/assets/passes/records.ts'

/** The approval stage of one vehicle. The dictionary `applicationStages` contains the labels. */
export const stage = {
  handling: '0',
  review: '1',
  approval: '2',
  confirmation: '3',
  rejected: '4',
  approved: '5',
  returned: '6',
} satisfies Record<keyof typeof client.stage, string>

/** The overall progress of one vehicle's application, including the steps after the approval. */
export const progress = {
  filed: '0',
  accepted: '1',
  approved: '2',
  rejected: '3',
  planSent: '4',
  planConfirmed: '5',
  pickedUp: '6',
  withdrawn: '7',
} satisfies Record<keyof typeof client.progress, string>

/** Labels of `progress`; `pickedUp` has none. */
export const progressTexts: Record<string, string> = {
  [progress.filed]: '未受理',
  [progress.accepted]: '已受理',
  [progress.approved]: '审批通过',
  [progress.rejected]: '未通过',
  [progress.planSent]: '处置方案待确认',
  [progress.planConfirmed]: '处置方案已确认',
  [progress.withdrawn]: '已撤回',
}

export const fromWhere = { purchase: '0', disposal: '1' } satisfies Record<
  keyof typeof lines.fromWhere,
  string
>
export const orderStatus = { replacement: '0', addition: '1' } satisfies Record<
  keyof typeof lines.orderStatus,
  string
>
export const applyType = { new: '0', change: '1' } satisfies Record<keyof typeof passes.applyType, string>
