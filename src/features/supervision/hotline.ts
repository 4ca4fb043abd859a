import type { Code } from '@/outside/backend'

/** What somebody told the public hotline 12345 about an official vehicle. */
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
  /** These three are written as codes and answered as their texts. */
  authenticity: string
  violationType: string
  complaintHandlingType: string
}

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
