import { by, byDays, daysOf, type Period, periodIn, wholeDays } from '@/kit/asking/period'
import { byPeriod } from '@/kit/reading/periodList'
import type { Searching } from '@/kit/reading/searchList'
import type { TextQuery } from '@/kit/screen/screen'

/** What the sums tell a cost list: a plate with two days, or a unit with two days or a calendar year. */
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

/** Plate, unit and a period, with the kind's own fields. */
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

/** Plate, unit and two days, with the kind's own fields. */
export const costsByTwoDays = <Own extends object>(own: Own): Search<ByTwoDays & Own> => ({
  noFilter: { ...anyVehicle, startTime: '', endTime: '', ...own },
  presetIn(query) {
    const { carNo, beginTime, endTime, startDate, endDate } = query
    const year = dayIn(startDate) && { ...wholeDays(dayIn(startDate), dayIn(endDate)), ...unitIn(query) }
    const days = wholeDays(dayIn(beginTime), dayIn(endTime))
    return (carNo ? { carNo, ...days } : { ...year }) as Partial<ByTwoDays & Own>
  },
  onReset: ({ clear }) => clear(),
})

/** Some endpoints get the month of a monthly search without its leading zero. */
export const withShortMonth = ({ timeTypevalue }: Period, day: string) =>
  Number(timeTypevalue) === by.month ? day.replace(/^(\d{4})-0/, '$1-') : day

/** For endpoints that want days with slashes, unless they were picked one by one. */
export const slashed = (period: Period) =>
  daysOf(period).map((day) =>
    Number(period.timeTypevalue) === by.day ? day : withShortMonth(period, day).replace(/-/g, '/'),
  )
