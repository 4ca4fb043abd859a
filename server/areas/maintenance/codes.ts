/*
 * Defines the numbers that a repair application stores as its status, a text for each number, and
 * the names of the cost lines.
 */
import type * as client from '../../../src/features/maintenance/records.ts'

/**
 * The `satisfies` check fails to compile if the client gains or loses a status key, but it doesn't
 * compare the numbers.
 */
export const maintenanceStatus = {
  filed: 0,
  closed: 1,
  awaitsShop: 2,
  awaitsBudget: 3,
  awaitsSheet: 4,
  awaitsRating: 5,
  returned: 9,
} satisfies Record<keyof typeof client.maintenanceStatus, number>

export const maintenanceStatusNames: Record<number, string> = {
  [maintenanceStatus.filed]: '未审批',
  [maintenanceStatus.closed]: '已完结',
  [maintenanceStatus.awaitsShop]: '待选择维修厂',
  [maintenanceStatus.awaitsBudget]: '待添加费用',
  [maintenanceStatus.awaitsSheet]: '待上传附件',
  [maintenanceStatus.awaitsRating]: '待评价',
  [maintenanceStatus.returned]: '审批不通过',
}

/** Names of the cost lines by `costtype`, which starts at 1. */
export const costNames = ['维修诊断费', '检测费', '材料费', '工时费', '加工费', '管理费', '税金', '其他费用']
