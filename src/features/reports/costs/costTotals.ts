import { years } from '@/kit/asking/period'
import type { Amount } from '@/kit/money'
import type { Choice } from '@/kit/reading/dictionary'

/** Cost sums of a vehicle, a unit or all units. Reports use yuan, yearly overviews 10,000 yuan (万元). */
export type CostTotals = Partial<PeriodTotals & YearTotals>

type Totals<Type extends CostType> = Record<(typeof costTypes)[Type]['field'], Amount>
/** `PeriodTotals` are the sums in a row of a report, `YearTotals` those of a calendar year. */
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

/** Some cost lists expect a calendar year as a filter by year (`asYear`), others as two days (`asDays`). */
const asYear = (year: string) => ({ timeTypevalue: '4', selectyearvalue: year })
const asDays = (year: string) => ({ startDate: `${year}-01-01`, endDate: `${year}-12-31` })

/** For each type: its field in `CostTotals`, the list of its costs, and this list's query for a year. */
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

/** Cost types in each row of a report, in this order. */
export const reportedTypes = ['保险', '年检', '能耗', '维保', 'ETC', '其他'] as const
export type ReportedType = (typeof reportedTypes)[number]

/** Slices of the doughnut chart, in this order. */
export const slices = [
  { type: '维保', growth: 'yearGrowthMaintenanceAmount', colour: '#FFD86E' },
  { type: '年检', growth: 'yearGrowthYearAmount', colour: '#17C3FB' },
  { type: '能耗', growth: 'yearGrowthOilAmount', colour: '#49A9EE' },
  { type: '保险', growth: 'yearGrowthInsuranceAmount', colour: '#F3857B' },
  { type: 'ETC', growth: 'yearGrowthEtcAmount', colour: '#98D87D' },
  { type: '其他', growth: 'yearGrowthOtherAmount', colour: '#B4B4B4' },
] as const

/** Yearly sums with their growth since the previous year. A growth of 0.1 means 10 %. */
export type YearlyCosts = CostTotals & Record<(typeof slices)[number]['growth'], Amount>

/** One object per month, with the number of the month as its key: `[{ 1: 20 }, { 2: 35 }]`. */
export type Months = Record<number, Amount>[]

export interface MonthlyCosts {
  oilAmountByMonth: { oilAmountMonth: Months }
  etcAmountByMonth: { etcAmountMonth: Months }
}

/** Years to choose from. The values are the real years, while those of `years` are reduced by 1. */
export const summedYears = () =>
  years(2019).map(({ text }): Choice => ({ text, value: parseInt(text).toString() }))

/** Explains why the total is higher than the sum of the listed types. */
export const parkingNote = '总费用含停车费用'
