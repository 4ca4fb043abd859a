import dayjs, { type Dayjs } from 'dayjs'

const units = ['年', '月', '日', '时', '分']

export const wheelsOf = (time: Dayjs) => [
  time.year(),
  time.month() + 1,
  time.date(),
  time.hour(),
  time.minute(),
]

/** Converts the values of the wheels to a time. A day that the month doesn't have becomes its last day. */
export function timeOn([year, month, day, hour, minute]: number[]) {
  const first = dayjs(new Date(year, month - 1, 1, hour, minute))
  return first.date(Math.min(day, first.daysInMonth()))
}

/** Returns the options of each wheel. In the year of `latest`, for example, later months are missing. */
export function wheelColumns(time: Dayjs, earliest: Dayjs, latest: Dayjs) {
  const turned = wheelsOf(time)
  const bound = (edge: number[], usual: number[], depth: number) =>
    (edge.slice(0, depth).every((part, index) => part === turned[index]) ? edge : usual)[depth]
  return units.map((unit, depth) => {
    const from = bound(wheelsOf(earliest), [0, 1, 1, 0, 0], depth)
    const to = bound(wheelsOf(latest), [0, 12, time.daysInMonth(), 23, 59], depth)
    return Array.from({ length: to - from + 1 }, (_, step) => ({
      text: `${String(from + step).padStart(2, '0')}${unit}`,
      value: from + step,
    }))
  })
}
