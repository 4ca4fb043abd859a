import { years } from '@/kit/asking/period'
import type { Amount } from '@/kit/money'
import type { Choice } from '@/kit/reading/dictionary'

/** What a vehicle, a unit or everybody cost: yuan in the rows of a report, 万元 in the tree and on the home. */
export type CostTotals = Partial<PeriodTotals & YearTotals>

type Totals<Type extends CostType> = Record<(typeof costTypes)[Type]['field'], Amount>
/** What every row of a report tells, and every sum of a year. */
export type PeriodTotals = Totals<ReportedType> & { totalAmount: Amount }
export type YearTotals = Totals<CostType>

export interface CostUnit {
  orgId: string | number
  orgName: string
}

export type UnitCosts = CostUnit & CostTotals
export type VehicleCosts = { carNo: string; unitName: string } & CostTotals

export interface CostNode extends CostUnit {
  summaryOfCost?: CostTotals | null
  childOrgList?: CostNode[] | null
}

/** The two ways in which lists are told a calendar year. */
const asYear = (year: string) => ({ timeTypevalue: '4', selectyearvalue: year })
const asDays = (year: string) => ({ startDate: `${year}-01-01`, endDate: `${year}-12-31` })

/** Each sum: where it stands in the totals, and the list of what it adds up. */
export const costTypes = {
  总: { field: 'summaryOfYearAmount', list: 'carCostList', year: asYear },
  维保: { field: 'maintenanceAmount', list: 'maintenanceCostList', year: asDays },
  年检: { field: 'yearAmount', list: 'inspectionCostList', year: asDays },
  能耗: { field: 'oilAmount', list: 'oilCostList', year: asYear },
  保险: { field: 'insuranceAmount', list: 'insuranceCostList', year: asDays },
  ETC: { field: 'etcAmount', list: 'etcCostList', year: asYear },
  其他: { field: 'otherAmount', list: 'otherCostList', year: asYear },
  停车: { field: 'parkAmount', list: 'parkingCostList', year: asYear },
} as const

export type CostType = keyof typeof costTypes

/** The lines of a report's row, in their order. */
export const reportedTypes = ['保险', '年检', '能耗', '维保', 'ETC', '其他'] as const
export type ReportedType = (typeof reportedTypes)[number]

/** The slices of the doughnut, in their order. */
export const slices = [
  { type: '维保', growth: 'yearGrowthMaintenanceAmount', colour: '#FFD86E' },
  { type: '年检', growth: 'yearGrowthYearAmount', colour: '#17C3FB' },
  { type: '能耗', growth: 'yearGrowthOilAmount', colour: '#49A9EE' },
  { type: '保险', growth: 'yearGrowthInsuranceAmount', colour: '#F3857B' },
  { type: 'ETC', growth: 'yearGrowthEtcAmount', colour: '#98D87D' },
  { type: '其他', growth: 'yearGrowthOtherAmount', colour: '#B4B4B4' },
] as const

/** With the growth over the year before, as fractions. */
export type YearlyCosts = CostTotals & Record<(typeof slices)[number]['growth'], Amount>

/** The n-th entry holds its amount under the key n. */
export type Months = Record<number, Amount>[]

export interface MonthlyCosts {
  oilAmountByMonth: { oilAmountMonth: Months }
  etcAmountByMonth: { etcAmountMonth: Months }
}

/** The years that the tree and the analysis offer, under their own numbers. */
export const summedYears = () =>
  years(2019).map(({ text }): Choice => ({ text, value: parseInt(text).toString() }))

/** Without it the lines would seem not to add up. */
export const parkingNote = '总费用含停车费用'
