import dayjs from 'dayjs'
import { byDays, daysText, type Period } from '@/kit/asking/period'
import type { Paging } from '@/kit/reading/pagedList'
import { byPeriod } from '@/kit/reading/periodList'
import { useSearchList } from '@/kit/reading/searchList'
import type { Lines } from '@/kit/showing/lines'
import { type CostTotals, costTypes, parkingNote, type ReportedType, reportedTypes } from './costTotals'

const anything = { carNo: '', carValue: '', carType: '', orgId: '', orgName: '' }
type Filter = typeof anything & Period

const today = () => byDays(dayjs().format('YYYY-MM-DD'), dayjs().format('YYYY-MM-DD'))

/** A report of cost sums by unit or by vehicle. "重置" sets the period to today, not back to `days`. */
export function useCostReport<Row extends object>(
  load: Paging<Row, Filter>['load'],
  { days = today(), preset = {} }: { days?: Partial<Period>; preset?: Partial<Filter> } = {},
) {
  const report = useSearchList<Row, Filter>({
    ...byPeriod(anything, days),
    preset,
    load,
    wait: 1000,
    failed: '',
    refused: '',
    onReset: ({ clear }): unknown => (clear(), Object.assign(report.filter, today())),
  })
  return report
}

/** Describes the period, unit and vehicle type of the sums. */
export const noteOf = (searched: Filter) => [
  daysText(searched),
  searched.orgName,
  searched.carType,
  parkingNote,
]

/** Returns a line for each cost type. With `open`, a tap on an amount opens its costs. */
export const costLines = (row: CostTotals, open?: (type: ReportedType) => unknown): Lines =>
  reportedTypes.map((type) => [
    `${type}费用(元)`,
    row[costTypes[type].field],
    { tap: open && (() => open(type)) },
  ])
