import { type Card, type Lines, phoneLine } from '@/kit/showing/lines'
import { dial } from '@/outside/phone'
import { hasReached, type Insurance, type InsuranceRow, insuranceStatusNames } from './records'

export const insuranceCard = (row: InsuranceRow): Card => ({
  lead: [['车牌号', row.carNo]],
  // Some servers send the label, others the code.
  status: insuranceStatusNames[Number(row.status)] ?? row.status,
  lines: [
    ['所属部门', row.unit],
    ['车架号', row.frameNo],
    ['申请时间', row.applyTime],
  ],
  serial: ['订单号', row.carInsuranceId],
})

export const applicantLines = (record: Insurance): Lines => [
  ['申请单位：', record.orgname],
  ['联系人：', record.applicantname],
  phoneLine('联系人手机号：', record.applicantphone),
  ['申请单号：', record.carinsuranceid],
]

export const insuredVehicleLines = (record: Insurance, row: Partial<InsuranceRow>): Lines => [
  ['登记日期：', row.registerDate],
  ['核载人数：', record.loadnumber],
  ['车辆类型：', row.carType],
  ['品牌型号：', record.brandname],
  ['车辆识别代号：', record.carframeno],
  ['发动机号：', record.engineid],
]

/** For a screen that was opened without an application. */
export const blankLines: Lines = [
  ['车牌号：', ''],
  ...applicantLines({} as Insurance),
  ...insuredVehicleLines({} as Insurance, {}),
]

/** Before an insurer is designated, the record contains the one that the applicant requested. */
const insurerLabel = (record: Insurance) =>
  hasReached(record, 'designated') ? '保险公司：' : '申请的保险公司：'

export const insurerLines = (record: Insurance): Lines => [
  [insurerLabel(record), record.insurancecompany],
  ['保险公司地址：', record.insurancecompanyaddress],
  // Not a `phoneLine`: the address before it needs the whole row.
  [
    '保险公司联系手机号：',
    record.insurancecompanyphone,
    { tap: () => dial(record.insurancecompanyphone ?? '') },
  ],
]

export const insuranceDecisionLines = (
  { approvaloption, approvaadvice }: Insurance,
  undecided = '',
): Lines => [
  Number(approvaloption) === 1
    ? ['审批结果：', '驳回', { tone: 'bad' }]
    : ['审批结果：', String(approvaloption ?? '') ? '同意' : undecided, { tone: 'done' }],
  ['审批意见：', approvaadvice],
]
