import dayjs from 'dayjs'
import { dateText } from '../publicFun'
import type { Choice } from '../reading/dictionary'
import type { TextQuery } from '../screen/screen'

/** What the fields of a period hold; each choice with its label. What the time type hides keeps its value. */
export type Period = {
  timeType: string
  timeTypevalue: string
  /** "YYYY-MM-DD". */
  startTime: string
  endTime: string
  selectyear: string
  /** The calendar year minus 1. */
  selectyearvalue: string
  selectquarter: string
  selectquartervalue: string
  selectmonth: string
  selectmonthvalue: string
}

export const by = { nothing: 0, day: 1, month: 2, quarter: 3, year: 4 } as const

const counted = (first: number, last: number, choice: (number: number) => Choice) =>
  Array.from({ length: last - first + 1 }, (_, step) => choice(first + step))
const year = (number: number) => ({ text: `${number}年`, value: String(number - 1) })
const quarter = (number: number) => ({ text: `第${number}季度`, value: String(number) })
const month = (number: number) => ({ text: `${number}月`, value: String(number).padStart(2, '0') })

export const timeTypes = ['请选择', '按天统计', '按月统计', '按季度统计', '按年统计'].map((text, value) => ({
  text,
  value: String(value),
}))
/** Up to the current one. */
export const years = (first = 2016) => counted(first, dayjs().year(), year)
export const quarters = counted(1, 4, quarter)
export const months = counted(1, 12, month)

const typed = (type: number) => ({ timeType: timeTypes[type].text, timeTypevalue: String(type) })

/** No time type and no days; year, quarter and month are the present ones. */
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

/** The parts of a period that make it a range of days, or a calendar year. */
export const byDays = (startTime: string, endTime: string) => ({ ...typed(by.day), startTime, endTime })
export function byYear(calendarYear: number) {
  const { text: selectyear, value: selectyearvalue } = year(calendarYear)
  return { ...typed(by.year), selectyear, selectyearvalue }
}

/** Where most reports start. */
export const thisMonthSoFar = () => byDays(dayjs().format('YYYY-MM-01'), dayjs().format('YYYY-MM-DD'))

/** The first and the last day; empty where the period names none. */
export function daysOf(period: Period): [first: string, last: string] {
  const type = Number(period.timeTypevalue)
  if (type === by.day) return [period.startTime, period.endTime]
  const [firstMonth, count] =
    type === by.month
      ? [Number(period.selectmonthvalue), 1]
      : type === by.quarter
        ? [Number(period.selectquartervalue) * 3 - 2, 3]
        : [1, 12]
  if (!type || !period.selectyearvalue || firstMonth < 1) return ['', '']
  const first = dayjs(new Date(Number(period.selectyearvalue) + 1, firstMonth - 1))
  return [first.format('YYYY-MM-DD'), first.add(count, 'month').subtract(1, 'day').format('YYYY-MM-DD')]
}

/** Says which days figures are of. */
export const spanText = (first: string, last: string) =>
  first === last ? first || '全部时间' : `${first} 至 ${last || '今'}`.trim()
export const daysText = (period: Period) => spanText(...daysOf(period))

/** Some endpoints want a day as "2026-3-8". */
export const withoutZeros = (day: string) => day.replace(/-0/g, '-')

/** Two days as a request sends them: from the start of the first to the end of the last. */
export const wholeDays = (first: string, last: string) => ({
  startTime: first && `${first} 00:00:00`,
  endTime: last && `${last} 23:59:59`,
})

export const boundsOf = (period: Period) => wholeDays(...daysOf(period))

const members = [
  ...(['timeType', 'timeTypevalue', 'startTime', 'endTime', 'selectyear', 'selectyearvalue'] as const),
  ...(['selectquarter', 'selectquartervalue', 'selectmonth', 'selectmonthvalue'] as const),
]

const membersIn = (given: TextQuery) =>
  Object.fromEntries(members.flatMap((name) => (name in given ? [[name, given[name]]] : [])))

/** The period of a filter, as one report hands it to another. */
export const periodOf = (filter: Period) => membersIn(filter) as Period

/** What a query presets: a period that was handed over whole, or else a calendar year. */
export function periodIn(query: TextQuery): Partial<Period> {
  if (!query.startTime) return Number(query.selectyearvalue) ? byYear(Number(query.selectyearvalue)) : {}
  return membersIn(query)
}

/** A time as records hold it; an empty one stays empty. */
export const toTheSecond = (time?: string | Date | null) => dateText(time, 'YYYY-MM-DD HH:mm:ss')
