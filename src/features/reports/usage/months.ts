import dayjs from 'dayjs'
import { bareAxis, legend, tooltip, wholeSteps } from '@/kit/showing/chartParts'
import type { MonthlyUsage } from './api'

interface Dimension {
  name: string
  /** Label of this year's line in the chart. */
  line: string
  total: string
  totalBefore: string
  unit: string
}

/** The quantities that the chart can show. The keys are the codes for `type` in the request. */
export const dimensions: Record<string, Dimension> = {
  1: {
    name: '用车里程',
    line: '当年里程',
    total: '当年里程总计',
    totalBefore: '去年同期里程总计',
    unit: '公里',
  },
  2: {
    name: '用车费用',
    line: '用车费用',
    total: '当年费用总计',
    totalBefore: '去年同期费用总计',
    unit: '元',
  },
  3: {
    name: '用车次数',
    line: '用车次数',
    total: '当年用车次数总计',
    totalBefore: '去年同期用车次数总计',
    unit: '次',
  },
}
export const monthNumbers = Array.from({ length: 12 }, (_, index) => index + 1)

/** Returns `undefined` for future months, even if the server sends a value. */
export const monthOf = (usage: MonthlyUsage, year: 'currentYear' | 'lastYear', month: number) =>
  year === 'currentYear' && month > dayjs().month() + 1 ? undefined : usage[`${year}-${month}`]

const years = ['currentYear', 'lastYear'] as const
const colours = ['#1f63d1', '#e08a1e']

/** Returns the step of the y-axis: a round number, so that four steps cover the highest value. */
function stepOf(usage: MonthlyUsage) {
  const least =
    Math.max(
      4,
      ...monthNumbers.flatMap((month) => years.map((year) => Number(usage[`${year}-${month}`] ?? 0))),
    ) / 4
  const digit = 10 ** Math.floor(Math.log10(least))
  return Math.ceil(least / digit) * digit
}

/** Shows this year on the left axis and last year on the right one. Both axes have the same scale. */
export function monthsChart(usage: MonthlyUsage, { line, unit }: Dimension) {
  const lines = [line, '去年同期']
  const interval = stepOf(usage)
  return {
    color: colours,
    tooltip,
    legend: { ...legend, right: undefined, left: 'center' },
    grid: { left: 4, right: 4, top: 76, bottom: 4 },
    xAxis: { ...bareAxis, type: 'category', data: monthNumbers.map((month) => `${month}月`) },
    yAxis: lines.map((name, index) => ({
      ...wholeSteps,
      // Line break, because the names of both axes have to fit side by side on a phone.
      name: `${name}\n(${unit})`,
      nameTextStyle: { align: index ? 'right' : 'left' },
      interval,
      max: interval * 4,
      splitLine: { show: !index },
      axisLine: { show: true, lineStyle: { color: colours[index] } },
      axisLabel: { formatter: String },
    })),
    series: lines.map((name, index) => ({
      type: 'line',
      name,
      yAxisIndex: index,
      data: monthNumbers.map((month) => monthOf(usage, years[index], month)),
    })),
  }
}
