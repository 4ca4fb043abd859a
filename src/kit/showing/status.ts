/**
 * waiting (orange): needs an action. going (blue): in progress. done (green): successful. bad (red): refused,
 * returned or overdue. past (grey): cancelled or no longer relevant.
 */
export type Tone = 'waiting' | 'going' | 'done' | 'bad' | 'past'

/** Status labels of all features. A label that is missing here is orange if it contains "待", else grey. */
const words: Record<Tone, string> = {
  waiting: '未反馈 未审批 未处理 未受理 未选择保险公司 部分分派 部分派车 未回场 部分回场 未评价 部分评价',
  going: '已审批 已受理 已分派 已派车 已回场 出车中 审批中 未读',
  done: '已确认 已反馈 通过 审批通过 已通过 已经通过 已处理 处置方案已确认 已评价 已完结 空闲 空闲中 在线 开启',
  bad: '驳回 已退回 被退回 已驳回 未通过 审批驳回 审批不通过 待申请人处理 无单',
  past: '已取消 已终止 已撤回 已经选择 已读 离线 关闭',
}
const tones = new Map(
  Object.entries(words).flatMap(([tone, joined]) => joined.split(' ').map((word) => [word, tone as Tone])),
)

export const toneOf = (status: string): Tone =>
  tones.get(status) ?? (status.includes('待') ? 'waiting' : 'past')
