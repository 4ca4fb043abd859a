import {
  by,
  byDays,
  keptByReset,
  noPeriod,
  type Period,
  periodIn,
  periodInEffect,
  wholeDays,
} from '@/kit/period'
import type { TextQuery } from '@/kit/screen'
import { daysOutOfOrder, type Filtering } from '@/kit/searchList'

/** What the sums tell a cost list: a plate with two days, or a unit with two days or a calendar year. */
export type CostQuery =
  | { carNo?: string; beginTime?: string; endTime?: string }
  | ({ orgId: string | number; orgName: string } & (
      | { startDate: string; endDate: string }
      | { timeTypevalue: string | number; selectyearvalue: string | number }
    ))

export interface Search<Filter> extends Omit<Filtering<Filter>, 'preset' | 'keys'> {
  presetIn: (query: TextQuery) => Partial<Filter>
  /** A picker's answer is searched for at once; this closes the panel too. */
  answerCloses?: boolean
  onPull?: Filtering<Filter>['onSearch']
}

const anyVehicle = { carNo: '', orgId: '', orgName: '' }
type ByPeriod = typeof anyVehicle & Period
type ByTwoDays = typeof anyVehicle & Pick<Period, 'beginTime' | 'endTime'>

const dayIn = (text = '') => /^\d{4}-\d\d-\d\d/.exec(text)?.[0] ?? ''
const unitIn = ({ orgId = '', orgName = '' }: TextQuery) => ({ orgId, orgName })

const daysFault = ({ beginTime, endTime }: ByTwoDays) => daysOutOfOrder(dayIn(beginTime), dayIn(endTime))

/** Plate, unit and a period, with the kind's own fields. "重置" leaves the year, the quarter and the month. */
export function byPeriod<Own extends object>(own: Own): Search<ByPeriod & Own> {
  const noFilter = { ...anyVehicle, ...noPeriod(), ...own }
  return {
    noFilter,
    presetIn(query) {
      const { carNo, beginTime, endTime, selectyearvalue } = query
      const days = dayIn(beginTime) && byDays(dayIn(beginTime), dayIn(endTime))
      const year = Number(selectyearvalue) && { ...periodIn({ selectyearvalue }), ...unitIn(query) }
      return (carNo ? { carNo, ...days } : { ...year }) as Partial<ByPeriod & Own>
    },
    inEffect: periodInEffect,
    fault: (filter) => Number(filter.timeTypevalue) === by.day && daysFault(filter),
    onReset: ({ clear }) => clear(...(Object.keys(keptByReset(noFilter)) as (keyof Period)[])),
    onPull: ({ passes, search }) => passes() && search(),
  }
}

/** Plate, unit and two days, with the kind's own fields. */
export function byTwoDays<Own extends object>(own: Own): Search<ByTwoDays & Own> {
  const days = (first?: string, last?: string) => {
    const { startTime: beginTime, endTime } = wholeDays(dayIn(first), dayIn(last))
    return { beginTime, endTime }
  }
  return {
    noFilter: { ...anyVehicle, beginTime: '', endTime: '', ...own },
    presetIn(query) {
      const { carNo, beginTime, endTime, startDate, endDate } = query
      const year = dayIn(startDate) && { ...days(startDate, endDate), ...unitIn(query) }
      return (carNo ? { carNo, ...days(beginTime, endTime) } : { ...year }) as Partial<ByTwoDays & Own>
    },
    fault: (filter) => (filter.beginTime && !filter.endTime ? '结束时间不能为空！' : daysFault(filter)),
    onReset: ({ clear }) => clear(),
  }
}

/** Some endpoints get the month of a monthly search without its leading zero. */
export const withShortMonth = ({ timeTypevalue }: Period, day: string) =>
  Number(timeTypevalue) === by.month ? day.replace(/^(\d{4})-0/, '$1-') : day
