import type { Fault } from '@/kit/asking/faults'
import { strictMobileFault } from '@/kit/asking/rules'
import { endFits, type RangeRule } from '@/kit/asking/timeRules'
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

/** The first thing without which a request is not sent. */
export function purchaseRequestFault(form: PurchaseRequest): Fault | undefined {
  const firstEmpty = (labels: Partial<Record<keyof PurchaseRequest, string>>) =>
    Object.entries(labels).find(([name]) => !String(form[name as keyof PurchaseRequest] ?? '').trim())?.[1]
  const [text, picture] = [firstEmpty(asked), firstEmpty(pictures)]
  if (text) return ['数据填写不完整！', text]
  return picture ? ['请上传附件！', picture] : undefined
}

/** What is decided on; of its pictures the file's name, since their paths may be written in two ways. */
export const contentOf = (form: PurchaseRequest): Lines =>
  Object.entries({ orgName: '申请单位', ...asked, ...pictures }).map(([name, label]) => {
    const value = form[name as keyof PurchaseRequest]
    return [label, name in pictures ? String(value).split('/').at(-1) : value]
  })

/** What is wrong with a contact's number, or with one of the figures. */
export const purchaseFaultOf = (label: string) =>
  label === asked.contactPhone
    ? strictMobileFault
    : (text: string) => (/^[1-9]\d*$/.test(text) ? undefined : `${label}请输入正整数！`)

/** What a detail shows. */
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

/** What its lists search for; others add to it. */
export const noPurchaseFilter = { id: '', orgId: '', orgName: '', startTime: '', endTime: '' }

/** Either day is emptied when it does not fit the other; a search takes them as they are. */
export const daysFit: RangeRule = (from, to, asked) => {
  if (asked === 'to') return endFits('申请')(from, to, asked)
  return asked === 'from' && Boolean(to) && to < from && { emptied: '申请开始时间不能大于申请结束时间！' }
}

/** Said at "查询" where a first day needs a last one. */
export const endGivenWith = ({ startTime, endTime }: typeof noPurchaseFilter) =>
  Boolean(startTime && !endTime) && '申请结束时间不能为空！'
