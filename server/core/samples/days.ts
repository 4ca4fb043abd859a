import dayjs from 'dayjs'

/** The day so many days before the given one; a negative number looks ahead. */
export const dayBefore = (now: Date, days: number) => dayjs(now).subtract(days, 'day').format('YYYY-MM-DD')
