import dayjs from 'dayjs'

/** Returns the end of a picker's specified last day, or today in two years if that is later. */
export function lastDay(specified: string | Date) {
  const [end, inTwoYears] = [dayjs(specified), dayjs().add(2, 'year')].map((day) => day.endOf('day'))
  return end.isAfter(inTwoYears) ? end : inTwoYears
}
