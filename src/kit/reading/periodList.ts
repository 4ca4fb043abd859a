import { firstAndLastDay, noPeriod, type Period } from '../asking/period'
import type { Searching } from './searchList'

/**
 * Options for a list with a period and its own fields: `useSearchList({ ...byPeriod({ carNo: '' }), load })`.
 * Its panel contains `<PeriodFields v-model="filter" />`. `first` is the initial period.
 */
export function byPeriod<Own extends object>(own: Own, first: Partial<Period> = {}): Searching<Period & Own> {
  return {
    defaultFilter: { ...noPeriod(), ...first, ...own },
    kept: [
      ...(['selectyear', 'selectyearvalue', 'selectquarter', 'selectquartervalue'] as const),
      ...(['selectmonth', 'selectmonthvalue'] as const),
    ],
    // Compares only the first and last day. A hidden field, such as the month for a full year, has no effect.
    inEffect: (filter) => ({ ...filter, ...noPeriod(), days: firstAndLastDay(filter) }),
    onPull: ({ passes, search }) => passes() && search(),
  }
}
