import type { Card } from '@/kit/showing/lines'
import type { Code } from '@/outside/backend'

/** What a check has found wrong with an official vehicle, and how it was dealt with. */
export interface Check {
  id: Code
  /** The unit that led the check. */
  inspectionOrgId: Code
  inspectionOrgName: string
  carNo: string
  /** As a text. */
  carNoColor: string
  /** The unit that holds the vehicle, and so was checked; the server knows its nature. */
  carOrgId: Code
  carOrgName: string
  carOrgNature: string
  happenTime: string
  /** These two are stored as their texts. */
  questionType: string
  inspectionDealType: string
  dealDes: string
  dealTime: string
  dealPersonCount: string
  /** The two times as the phone shows them; the list adds them. */
  happenTimeString?: string
  dealTimeString?: string
  /** Others look after it. Not every server says so. */
  readOnly?: boolean
}

export const blankCheck = {
  inspectionOrgId: '' as Code,
  inspectionOrgName: '',
  carNo: '',
  carNoColor: '',
  carOrgId: '' as Code,
  carOrgName: '',
  carOrgNature: '',
  dealDes: '',
  dealPersonCount: '',
  dealTime: '',
  happenTime: '',
  inspectionDealType: '',
  questionType: '',
}

export const checkCard = (check: Partial<Check>): Card => ({
  lead: [
    ['车牌号', check.carNo],
    ['问题类别', check.questionType],
  ],
  lines: [
    ['单位名称', check.carOrgName],
    ['发生时间', check.happenTimeString],
    ['监督检查处理类别', check.inspectionDealType],
    ['处理时间', check.dealTimeString],
    ['处理人数', check.dealPersonCount],
    ['检查牵头单位', check.inspectionOrgName],
    ['车牌颜色', check.carNoColor],
    ['单位名称性质', check.carOrgNature],
  ],
})

/** The `fault` of a number of persons. */
export function badCount(text: string) {
  if (!/^[1-9]\d*$/.test(text)) return '请输入正整数！'
  return text.length > 4 ? '请输入9999以内的数！' : undefined
}
