import type { Fault } from '@/kit/asking/faults'
import { strictMobileFault } from '@/kit/asking/rules'
import { type RangeRule, requiredEndAfterStart } from '@/kit/asking/timeRules'
import type { Choice } from '@/kit/reading/dictionary'
import { type Lines, phoneLine } from '@/kit/showing/lines'
import { persistent } from '@/outside/storage'
import type { PurchaseRequest, PurchaseRow } from './records'

export const newPurchase = (): PurchaseRequest => ({
  orgName: persistent.read('unitName'),
  orgId: persistent.read('unitId'),
  contactPerson: '',
  contactPhone: '',
  carTotalCount: '',
  carEstablishmentCount: '',
  personEstablishmentCount: '',
  detail: '',
  applyReason: '',
  applicationLetterUrl: '',
  evidenceUrl: '',
})

const asked = {
  contactPerson: '联系人',
  contactPhone: '联系人手机号',
  carTotalCount: '车辆总数',
  carEstablishmentCount: '车辆编制数',
  personEstablishmentCount: '人员编制数',
  detail: '超标准事项',
  applyReason: '申请理由',
}
const pictures = { applicationLetterUrl: '申请函', evidenceUrl: '超标准证明材料' }

/** Returns the message for the first empty field or missing picture. */
export function purchaseRequestFault(form: PurchaseRequest): Fault | undefined {
  const firstEmpty = (labels: Partial<Record<keyof PurchaseRequest, string>>) =>
    Object.entries(labels).find(([name]) => !String(form[name as keyof PurchaseRequest] ?? '').trim())?.[1]
  const [text, picture] = [firstEmpty(asked), firstEmpty(pictures)]
  if (text) return ['数据填写不完整！', text]
  return picture ? ['请上传附件！', picture] : undefined
}

/** Content of a request, to detect changes. Pictures are compared by file name, as their paths can differ. */
export const contentOf = (form: PurchaseRequest): Lines =>
  Object.entries({ orgName: '申请单位', ...asked, ...pictures }).map(([name, label]) => {
    const value = form[name as keyof PurchaseRequest]
    return [label, name in pictures ? String(value).split('/').at(-1) : value]
  })

/** Returns the check for the phone number or for one of the counts. */
export const purchaseFaultOf = (label: string) =>
  label === asked.contactPhone
    ? strictMobileFault
    : (text: string) => (/^[1-9]\d*$/.test(text) ? undefined : `${label}请输入正整数！`)

export const purchaseLines = (row?: Partial<PurchaseRequest>): Lines => [
  ['申请单位：', row?.orgName],
  ['申请理由：', row?.applyReason],
  ['车辆总数：', row?.carTotalCount],
  ['车辆编制数：', row?.carEstablishmentCount],
  ['人员编制数：', row?.personEstablishmentCount],
  ['联系人：', row?.contactPerson],
  phoneLine('联系人手机号：', row?.contactPhone),
]

export const purchaseStatuses: Choice[] = [
  { value: '0', text: '待审批' },
  { value: '3', text: '被退回' },
  { value: '1', text: '审批通过' },
]
const [, , passed] = purchaseStatuses
export const purchaseStatusText = ({ approvalStatus }: PurchaseRow) =>
  (purchaseStatuses.find(({ value }) => value === String(approvalStatus)) ?? passed).text

/** Empty filter with the fields that all purchase lists share. */
export const defaultPurchaseFilter = { id: '', orgId: '', orgName: '', startTime: '', endTime: '' }

/** Clears a picked day if the period would end before its start. A search doesn't check the days again. */
export const daysFit: RangeRule = (from, to, asked) => {
  if (asked === 'to') return requiredEndAfterStart('申请')(from, to, asked)
  return asked === 'from' && Boolean(to) && to < from && { emptied: '申请开始时间不能大于申请结束时间！' }
}

/** Returns a message if the filter has a start date but no end date. */
export const missingEnd = ({ startTime, endTime }: typeof defaultPurchaseFilter) =>
  Boolean(startTime && !endTime) && '申请结束时间不能为空！'
