import dayjs from 'dayjs'
import { dateText } from '../publicFun'
import type { Choice } from '../reading/dictionary'
import type { TextQuery } from '../screen/screen'

/** The values of `PeriodFields`. `timeTypevalue` is the code and `timeType` its label, and so on. */
export type Period = {
  timeType: string
  timeTypevalue: string
  /** "YYYY-MM-DD". */
  startTime: string
  endTime: string
  selectyear: string
  /** The year minus 1: "2025" if `selectyear` is "2026年". */
  selectyearvalue: string
  selectquarter: string
  selectquartervalue: string
  selectmonth: string
  selectmonthvalue: string
}

export const periodTypes = { nothing: 0, day: 1, month: 2, quarter: 3, year: 4 } as const

const counted = (first: number, last: number, choice: (number: number) => Choice) =>
  Array.from({ length: last - first + 1 }, (_, step) => choice(first + step))
const year = (number: number) => ({ text: `${number}年`, value: String(number - 1) })
const quarter = (number: number) => ({ text: `第${number}季度`, value: String(number) })
const month = (number: number) => ({ text: `${number}月`, value: String(number).padStart(2, '0') })

export const timeTypes = ['请选择', '按天统计', '按月统计', '按季度统计', '按年统计'].map((text, value) => ({
  text,
  value: String(value),
}))
/** Choices from the year `first` to the current year. */
export const years = (first = 2016) => counted(first, dayjs().year(), year)
export const quarters = counted(1, 4, quarter)
export const months = counted(1, 12, month)

const typed = (type: number) => ({ timeType: timeTypes[type].text, timeTypevalue: String(type) })

/** An empty period. Year, quarter and month are preset to the current ones. */
export function noPeriod(): Period {
  const now = dayjs()
  const { text: selectyear, value: selectyearvalue } = year(now.year())
  const { text: selectquarter, value: selectquartervalue } = quarters[Math.floor(now.month() / 3)]
  const { text: selectmonth, value: selectmonthvalue } = months[now.month()]
  const lasting = {
    selectyear,
    selectyearvalue,
    selectquarter,
    selectquartervalue,
    selectmonth,
    selectmonthvalue,
  }
  return { timeType: '', timeTypevalue: '0', startTime: '', endTime: '', ...lasting }
}

/** `byDays` and `byYear` return the members of a `Period` that select a range of days or a calendar year. */
export const byDays = (startTime: string, endTime: string) => ({
  ...typed(periodTypes.day),
  startTime,
  endTime,
})
export function byYear(calendarYear: number) {
  const { text: selectyear, value: selectyearvalue } = year(calendarYear)
  return { ...typed(periodTypes.year), selectyear, selectyearvalue }
}

/** The initial period of most reports. */
export const thisMonthSoFar = () => byDays(dayjs().format('YYYY-MM-01'), dayjs().format('YYYY-MM-DD'))

/** Returns the first and the last day of a period, or empty strings if none is selected. */
export function firstAndLastDay(period: Period): [first: string, last: string] {
  const type = Number(period.timeTypevalue)
  if (type === periodTypes.day) return [period.startTime, period.endTime]
  const [firstMonth, count] =
    type === periodTypes.month
      ? [Number(period.selectmonthvalue), 1]
      : type === periodTypes.quarter
        ? [Number(period.selectquartervalue) * 3 - 2, 3]
        : [1, 12]
  if (!type || !period.selectyearvalue || firstMonth < 1) return ['', '']
  const first = dayjs(new Date(Number(period.selectyearvalue) + 1, firstMonth - 1))
  return [first.format('YYYY-MM-DD'), first.add(count, 'month').subtract(1, 'day').format('YYYY-MM-DD')]
}

/** Formats a range of days for display. */
export const spanText = (first: string, last: string) =>
  first === last ? first || '全部时间' : `${first} 至 ${last || '今'}`.trim()
export const daysText = (period: Period) => spanText(...firstAndLastDay(period))

/** Some endpoints need dates without leading zeros, such as "2026-3-8". */
export const withoutZeros = (day: string) => day.replace(/-0/g, '-')

/** Converts two dates to the query of a request: from 00:00:00 on the first to 23:59:59 on the last. */
export const wholeDays = (first: string, last: string) => ({
  startTime: first && `${first} 00:00:00`,
  endTime: last && `${last} 23:59:59`,
})

export const boundsOf = (period: Period) => wholeDays(...firstAndLastDay(period))

const members = [
  ...(['timeType', 'timeTypevalue', 'startTime', 'endTime', 'selectyear', 'selectyearvalue'] as const),
  ...(['selectquarter', 'selectquartervalue', 'selectmonth', 'selectmonthvalue'] as const),
]

const membersIn = (given: TextQuery) =>
  Object.fromEntries(members.flatMap((name) => (name in given ? [[name, given[name]]] : [])))

/** Returns only the period of a filter, so that one report can pass it to another. */
export const periodOf = (filter: Period) => membersIn(filter) as Period

/** Reads a period from a query. Without `startTime`, `selectyearvalue` is the year itself, not minus 1. */
export function periodIn(query: TextQuery): Partial<Period> {
  if (!query.startTime) return Number(query.selectyearvalue) ? byYear(Number(query.selectyearvalue)) : {}
  return membersIn(query)
}

/** Formats a time as records store it. Without a time, returns an empty string. */
export const formatTime = (time?: string | Date | null) => dateText(time, 'YYYY-MM-DD HH:mm:ss')
