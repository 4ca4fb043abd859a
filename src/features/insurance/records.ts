import type { Code } from '@/outside/backend'

export const insuranceStatus = {
  filed: 0,
  rejected: 1,
  approved: 2,
  designated: 3,
  insured: 4,
  rated: 5,
} as const

export const insuranceStatusNames: Record<number, string> = {
  [insuranceStatus.filed]: '未审批',
  [insuranceStatus.rejected]: '审批驳回',
  [insuranceStatus.approved]: '未选择保险公司',
  [insuranceStatus.designated]: '保费详情待填写',
  [insuranceStatus.insured]: '待评价',
  [insuranceStatus.rated]: '已评价',
}

/** The insurance of one vehicle, from the application to the rating. Only the server changes its status. */
export interface Insurance {
  carinsuranceid: string
  status: Code
  orgid: string
  orgname: string
  applicantname: string
  applicantphone: string
  applicantremark?: string
  carno: string
  platecolor: string
  cartype: Code
  brandname: string
  carframeno: string
  engineid: string
  loadnumber: Code
  registerdate: string
  insurancecompany?: string
  insurancecompanyaddress?: string
  insurancecompanyphone?: string
  /** 1: rejected. */
  approvaloption?: Code | null
  approvaadvice?: string
  /** The numbers of the compulsory and of the commercial policy. */
  insuranceoddnum?: string
  insurancesynum?: string
  insurancestime?: string
  insuranceetime?: string
  residualvalue?: Code
  applyscore?: Code | null
  scorecontent?: string
}

/** True if the record has this status or a later one. */
export const hasReached = (
  record: Pick<Insurance, 'status'> | undefined,
  step: keyof typeof insuranceStatus,
) => Number(record?.status) >= insuranceStatus[step]

/** A record in a list. Detail screens receive it too, because `Insurance` lacks some of its labels. */
export interface InsuranceRow {
  carInsuranceId: string
  status: string
  carNo: string
  frameNo: string
  unit: string
  applyTime: string
  registerDate: string
  carType: string
  nodeName?: string
  taskId?: string
  processInstanceId: string
  insuranceStartTime?: string
  insuranceEndTime?: string
  insuranceMemo?: string
}

/** Workflow step in which the applicant corrects a rejected application. */
export const applicantsNode = '填写保险申请单'

export interface NamedInsurer {
  insuranceCompanyId: Code
  insuranceCompanyName: string
  insuranceAddr: string
  insurancePhone: string
}

export const noInsurer: NamedInsurer = {
  insuranceCompanyId: '',
  insuranceCompanyName: '',
  insuranceAddr: '',
  insurancePhone: '',
}

export interface RecentInsurer {
  insuranceCompanyName: string
  insuranceCompanyPhone: string
  insuranceAddress: string
}

/** Labels of the premiums. Requests and responses use them as ids. */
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

export interface PremiumView {
  jqFee: Code
  syFees: { costId: Code; insuranceType: string; insuranceMoney: Code; isNoDeductible: string }[]
}

export interface SentPolicy {
  carInsuranceId: string
  residualValue: Code
  insuranceStartTime: string
  insuranceEndTime: string
  insuranceMemo: string
  insuranceJqNo: string
  insuranceSyNo: string
  /** `isDeductible` is "1" if 不计免赔 (no deductible) is ticked. */
  insuranceCostItems: { costType: string; isDeductible: Code; price: Code }[]
}

export interface SentRating {
  carInsuranceId: string
  applyScore: number
  scoreContent: string
}
