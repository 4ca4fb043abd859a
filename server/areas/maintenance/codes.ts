import type * as client from '../../../src/features/maintenance/records.ts'

export const status = {
  filed: 0,
  closed: 1,
  awaitsShop: 2,
  awaitsBudget: 3,
  awaitsSheet: 4,
  awaitsRating: 5,
  returned: 9,
} satisfies Record<keyof typeof client.maintenanceStatus, number>

export const statusNames: Record<number, string> = {
  [status.filed]: '未审批',
  [status.closed]: '已完结',
  [status.awaitsShop]: '待选择维修厂',
  [status.awaitsBudget]: '待添加费用',
  [status.awaitsSheet]: '待上传附件',
  [status.awaitsRating]: '待评价',
  [status.returned]: '审批不通过',
}

/** By `costtype`, from 1. */
export const costNames = ['维修诊断费', '检测费', '材料费', '工时费', '加工费', '管理费', '税金', '其他费用']
