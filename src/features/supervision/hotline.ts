import type { Card } from '@/kit/showing/lines'
import type { Code } from '@/outside/backend'

/** A complaint about an official vehicle, made to the public hotline 12345. */
export interface HotlineReport {
  id: Code
  carId: Code
  carNo: string
  carNoColor: Code
  carNoColorString: string
  /** The unit that holds the vehicle. */
  orgId: Code
  orgName: string
  time: string
  place: string
  driverId: Code
  driverName: string
  /** The next three fields are codes in requests, but labels in responses. */
  authenticity: string
  violationType: string
  complaintHandlingType: string
  /** True if the user may not change the complaint. Some servers don't send this field. */
  readOnly?: boolean
}

export const reportCard = (row: Partial<HotlineReport>): Card => ({
  lead: [
    ['车牌号', row.carNo],
    ['违规类别', row.violationType],
  ],
  lines: [
    ['时间', row.time],
    ['地点', row.place],
    ['驾驶员姓名', row.driverName],
    ['是否属实', row.authenticity],
    ['投诉处理类别', row.complaintHandlingType],
    ['单位名称名称', row.orgName],
    ['车牌颜色', row.carNoColorString],
  ],
})

const coded = (...texts: string[]) => texts.map((text, index) => ({ text, value: String(index + 1) }))

export const hotlineChoices = {
  authenticity: coded('属实', '不属实'),
  violationType: coded('公车私用', '不文明驾车', '未回场停车', '其他'),
  complaintHandlingType: coded('司法处理', '行政处分', '党纪处分', '经济处罚', '批评教育', '其他'),
}

type Coded = Record<keyof typeof hotlineChoices, string>

export const codesOf = (report: Coded) =>
  Object.fromEntries(
    Object.entries(hotlineChoices).map(([name, choices]) => {
      const held = report[name as keyof Coded]
      return [name, choices.find(({ text }) => text === held)?.value ?? '']
    }),
  ) as Coded
