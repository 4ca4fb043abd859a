import dayjs from 'dayjs'
import { bareAxis, legend, tooltip, wholeSteps } from '@/kit/showing/chartParts'
import type { MonthlyUsage } from './api'

interface Dimension {
  name: string
  /** Of this year. */
  line: string
  total: string
  totalBefore: string
  unit: string
}

/** What the months are compared in. */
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

/** A month to come has no figure yet, whatever the server says. */
export const monthOf = (usage: MonthlyUsage, year: 'currentYear' | 'lastYear', month: number) =>
  year === 'currentYear' && month > dayjs().month() + 1 ? undefined : usage[`${year}-${month}`]

const years = ['currentYear', 'lastYear'] as const
const colours = ['#1f63d1', '#e08a1e']

/** A round step, of which four reach over the highest month. */
function stepOf(usage: MonthlyUsage) {
  const least =
    Math.max(
      4,
      ...monthNumbers.flatMap((month) => years.map((year) => Number(usage[`${year}-${month}`] ?? 0))),
    ) / 4
  const digit = 10 ** Math.floor(Math.log10(least))
  return Math.ceil(least / digit) * digit
}

/** This year on the left axis, the same months of the last on the right one, both on one scale. */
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
      // Two lines, for both names share the width of a phone.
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
