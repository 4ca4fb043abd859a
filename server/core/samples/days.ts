import dayjs from 'dayjs'

/** Returns the date `days` days before `now`, or after it if `days` is negative. */
export const dayBefore = (now: Date, days: number) => dayjs(now).subtract(days, 'day').format('YYYY-MM-DD')
