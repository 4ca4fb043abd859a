import dayjs from 'dayjs'
import type { Amount } from '@/kit/money'
import { bareAxis, hidden, legend, tooltip, wholeSteps } from '@/kit/showing/chartParts'

/** A year, or one of its months or weeks. `number` is the month or week. */
export type AnalysedPeriod = { type: string; years: number | ''; number: number | '' }

export const [yearly, monthly, weekly] = ['1', '2', '3']

/** Returns the year, month or week of a time. Weeks start on Sunday at noon, because days are rounded. */
export function periodAround(type: string, time: Date): AnalysedPeriod {
  const newYear = dayjs(time).startOf('year')
  const week = Math.ceil((Math.round(dayjs(time).diff(newYear, 'day', true)) + newYear.day()) / 7)
  const number = type === weekly ? week : type === monthly ? time.getMonth() + 1 : ''
  return { type, years: time.getFullYear(), number }
}

export const periodText = ({ type, years, number }: AnalysedPeriod) =>
  type === yearly ? `${years}年` : `${years}年 ${number}${type === weekly ? '周' : '月'}`

type Bars = [name: string | undefined, cost: Amount][]

const names = (bars: Bars) => ({ type: 'category', data: bars.map(([name]) => name ?? '') })
const costs = (bars: Bars) => ({
  type: 'bar',
  barMaxWidth: 32,
  data: bars.map(([, cost]) => Number(cost) || 0),
})

export const typeChart = (bars: Bars) => ({
  tooltip,
  grid: { left: 0, right: 0, top: 32, bottom: 4, containLabel: true },
  xAxis: { ...names(bars), axisLabel: { interval: 0 } },
  yAxis: { ...wholeSteps, name: '元', splitLine: hidden },
  series: [{ ...costs(bars), name: '费用（元）', colorBy: 'data' }],
})

export const ageChart = (bars: Bars) => ({
  tooltip,
  // Keeps the name of the y-axis inside the chart, even if the amounts beside it are long.
  grid: { left: 0, right: 0, top: 32, bottom: 0, outerBoundsMode: 'same' },
  legend,
  xAxis: { ...names(bars), axisLabel: { interval: 0, rotate: 40 } },
  yAxis: {
    ...wholeSteps,
    name: '费用(元)',
    nameLocation: 'middle',
    nameRotate: 270,
    ...bareAxis,
  },
  series: [{ ...costs(bars), name: '费用(元)' }],
})
