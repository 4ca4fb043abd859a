import { byDays, firstAndLastDay, type Period, periodIn, periodTypes, wholeDays } from '@/kit/asking/period'
import { byPeriod } from '@/kit/reading/periodList'
import type { Searching } from '@/kit/reading/searchList'
import type { TextQuery } from '@/kit/screen/screen'

/** Query with which a report opens the costs behind a sum: those of a vehicle or a unit in a period. */
export type CostQuery =
  | { carNo?: string; beginTime?: string; endTime?: string }
  | ({ orgId: string | number; orgName: string } & (
      | { startDate: string; endDate: string }
      | { timeTypevalue: string | number; selectyearvalue: string | number }
    ))

export interface Search<Filter> extends Omit<Searching<Filter>, 'preset'> {
  presetIn: (query: TextQuery) => Partial<Filter>
}

const anyVehicle = { carNo: '', orgId: '', orgName: '' }
type ByPeriod = typeof anyVehicle & Period
type ByTwoDays = typeof anyVehicle & Pick<Period, 'startTime' | 'endTime'>

const dayIn = (text = '') => /^\d{4}-\d\d-\d\d/.exec(text)?.[0] ?? ''
const unitIn = ({ orgId = '', orgName = '' }: TextQuery) => ({ orgId, orgName })

/** Filter by vehicle, unit and period. `own` adds the fields of one kind of cost. */
export const costsByPeriod = <Own extends object>(own: Own): Search<ByPeriod & Own> => ({
  ...byPeriod({ ...anyVehicle, ...own }),
  presetIn(query) {
    const { carNo, beginTime, endTime, selectyearvalue } = query
    const days = dayIn(beginTime) && byDays(dayIn(beginTime), dayIn(endTime))
    const year = Number(selectyearvalue) && { ...periodIn({ selectyearvalue }), ...unitIn(query) }
    return (carNo ? { carNo, ...days } : { ...year }) as Partial<ByPeriod & Own>
  },
  onReset: ({ clear }) => clear(),
})

/** Filter by vehicle, unit, first and last day. `own` adds the fields of one kind of cost. */
export const costsByTwoDays = <Own extends object>(own: Own): Search<ByTwoDays & Own> => ({
  defaultFilter: { ...anyVehicle, startTime: '', endTime: '', ...own },
  presetIn(query) {
    const { carNo, beginTime, endTime, startDate, endDate } = query
    const year = dayIn(startDate) && { ...wholeDays(dayIn(startDate), dayIn(endDate)), ...unitIn(query) }
    const days = wholeDays(dayIn(beginTime), dayIn(endTime))
    return (carNo ? { carNo, ...days } : { ...year }) as Partial<ByTwoDays & Own>
  },
  onReset: ({ clear }) => clear(),
})

/** Some endpoints expect the days of a search by month without the month's leading zero: "2024-3-01". */
export const withShortMonth = ({ timeTypevalue }: Period, day: string) =>
  Number(timeTypevalue) === periodTypes.month ? day.replace(/^(\d{4})-0/, '$1-') : day

/** Some endpoints expect days with slashes, except in a search by single days. */
export const slashed = (period: Period) =>
  firstAndLastDay(period).map((day) =>
    Number(period.timeTypevalue) === periodTypes.day ? day : withShortMonth(period, day).replace(/-/g, '/'),
  )
