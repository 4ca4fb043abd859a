import type * as client from '../../../src/features/insurance/records.ts'

export const insuranceStatus = {
  filed: 0,
  rejected: 1,
  approved: 2,
  designated: 3,
  insured: 4,
  rated: 5,
} satisfies Record<keyof typeof client.insuranceStatus, number>

export const insuranceStatusNames: Record<number, string> = {
  [insuranceStatus.filed]: '未审批',
  [insuranceStatus.rejected]: '审批驳回',
  [insuranceStatus.approved]: '未选择保险公司',
  [insuranceStatus.designated]: '保费详情待填写',
  [insuranceStatus.insured]: '待评价',
  [insuranceStatus.rated]: '已评价',
}

/** The client recognises an application that was returned to its applicant by this node name. */
export const applicantsNode = '填写保险申请单'

/** Requests identify the premiums by these names. */
export const compulsoryItem = '交强险'
export const commercialItems = [
  '车损险',
  '三责险',
  '车上人员险',
  '盗抢险',
  '玻璃险',
  '划痕险',
  '自燃险',
  '涉水险',
  '新增设备险',
  '车辆损失扩展险',
  '设备、仪器损坏险',
]
