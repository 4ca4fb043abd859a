import type { Card } from '@/kit/showing/lines'
import type { Code } from '@/outside/backend'

/** A problem that a check has found with an official vehicle, and how the problem was handled. */
export interface Check {
  id: Code
  /** The unit that led the check. */
  inspectionOrgId: Code
  inspectionOrgName: string
  carNo: string
  /** Label of the colour, not its code. */
  carNoColor: string
  /** The checked unit, which holds the vehicle. The server adds `carOrgNature`. */
  carOrgId: Code
  carOrgName: string
  carOrgNature: string
  happenTime: string
  /** `questionType` and `inspectionDealType` are labels, not codes. */
  questionType: string
  inspectionDealType: string
  dealDes: string
  dealTime: string
  dealPersonCount: string
  /** `happenTime` and `dealTime` in local time. `listChecks` adds these two fields. */
  happenTimeString?: string
  dealTimeString?: string
  /** True if the user may not change the check. Some servers don't send this field. */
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

/** Checks a number of persons. Returns an error message, or `undefined` for a valid number. */
export function badCount(text: string) {
  if (!/^[1-9]\d*$/.test(text)) return '请输入正整数！'
  return text.length > 4 ? '请输入9999以内的数！' : undefined
}
