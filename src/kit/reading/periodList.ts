import { daysOf, noPeriod, type Period } from '../asking/period'
import type { Searching } from './searchList'

/**
 * A filter by period, with fields of the list's own: `useSearchList({ ...byPeriod({ carNo: '' }), load })` and
 * `<PeriodFields v-model="filter" />`. It starts with `first`; "重置" leaves the year, the quarter and the month.
 */
export function byPeriod<Own extends object>(own: Own, first: Partial<Period> = {}): Searching<Period & Own> {
  return {
    noFilter: { ...noPeriod(), ...first, ...own },
    kept: [
      ...(['selectyear', 'selectyearvalue', 'selectquarter', 'selectquartervalue'] as const),
      ...(['selectmonth', 'selectmonthvalue'] as const),
    ],
    // Of all choices of a period only the days count.
    inEffect: (filter) => ({ ...filter, ...noPeriod(), days: daysOf(filter) }),
    onPull: ({ passes, search }) => passes() && search(),
  }
}
