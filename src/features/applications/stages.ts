/** Stages of an approval. Each vehicle of an application goes through them independently. */
export const stage = {
  handling: '0',
  review: '1',
  approval: '2',
  confirmation: '3',
  rejected: '4',
  approved: '5',
  returned: '6',
} as const

export const stageTexts: Record<string, string> = {
  [stage.handling]: '待业务处理人员处理',
  [stage.review]: '待业务审核员审核',
  [stage.approval]: '待业务审批人审批',
  [stage.confirmation]: '待业务处理人员确认',
  [stage.rejected]: '未通过',
  [stage.approved]: '审批通过',
  [stage.returned]: '待申请人处理',
}

/** Returns the code for a stage's label. Applications for plates and passes contain only the label. */
export const stageOf = (text?: string) => Object.values(stage).find((code) => stageTexts[code] === text)

/** Progress of each vehicle in an application. Only purchases and disposals continue after `approved`. */
export const progress = {
  filed: '0',
  accepted: '1',
  approved: '2',
  rejected: '3',
  planSent: '4',
  planConfirmed: '5',
  pickedUp: '6',
  withdrawn: '7',
} as const

/** `pickedUp` has no label, so query lists show no status for these vehicles. */
export const progressTexts: Record<string, string> = {
  [progress.filed]: '未受理',
  [progress.accepted]: '已受理',
  [progress.approved]: '审批通过',
  [progress.rejected]: '未通过',
  [progress.planSent]: '处置方案待确认',
  [progress.planConfirmed]: '处置方案已确认',
  [progress.withdrawn]: '已撤回',
}
