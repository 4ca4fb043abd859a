import { amountsOver, bareAxis, hidden, legend, tooltip, wholeSteps } from '@/kit/showing/chartParts'
import type { Rentals, UseReport } from './api'
import { oneDecimal, reportedCarTypes } from './reports'

const figureAtEnd = { show: true, position: 'right' }

/** Returns one value per vehicle type. A type without data gets `undefined` and no bar. */
const byType = ({ userCarCount }: UseReport, figure: 'useCount' | 'mileage' | 'charge') =>
  reportedCarTypes.map(
    (_, place) => userCarCount?.find((row) => Number(row.carModelId) === place + 1)?.[figure],
  )

export const useCountChart = (report: UseReport) => ({
  tooltip,
  legend,
  grid: { left: 0, right: 44, top: 28, bottom: 0 },
  xAxis: { ...wholeSteps, name: '次数', splitLine: hidden },
  yAxis: { type: 'category', data: reportedCarTypes, axisLabel: { interval: 0 } },
  series: [
    { type: 'bar', name: '次数', colorBy: 'data', label: figureAtEnd, data: byType(report, 'useCount') },
  ],
})

export const useAnalysisChart = (report: UseReport) => ({
  tooltip,
  legend,
  // Fixed margins, because the automatic ones leave too little room for the ten names.
  grid: { left: 20, right: 56, top: 60, bottom: 64, outerBoundsMode: 'none' },
  xAxis: { type: 'category', data: reportedCarTypes, axisLabel: { interval: 0, rotate: 40, fontSize: 11 } },
  yAxis: [
    {
      ...wholeSteps,
      ...bareAxis,
      name: '里程(公里)',
      nameGap: 4,
      nameLocation: 'middle',
      axisLabel: hidden,
      splitLine: hidden,
    },
    {
      ...wholeSteps,
      ...bareAxis,
      name: '费用(元)',
      nameLocation: 'middle',
      nameRotate: 270,
      nameGap: 40,
      axisLabel: { margin: 2, fontSize: 11, formatter: String },
    },
  ],
  series: [
    {
      type: 'bar',
      name: '里程(公里)',
      // Shows the values above the bars, because their axis has no labels. They may overlap the next bar.
      label: { show: true, position: 'top', fontSize: 11, textBorderColor: '#fff', textBorderWidth: 2 },
      labelLayout: amountsOver(12),
      z: 3,
      data: byType(report, 'mileage').map((kilometres) => kilometres && Math.round(kilometres)),
    },
    { type: 'bar', name: '费用(元)', data: byType(report, 'charge'), yAxisIndex: 1 },
  ],
})

const shortened = (name: string) => (name.length > 4 ? `${name.slice(0, 4)}...` : name)

/** Returns an element, so that the server's text isn't parsed as HTML. */
const fullName = ({ value }: { value: string }) =>
  Object.assign(document.createElement('span'), { textContent: value })

export const satisfactionChart = ({ rentScoreCount }: UseReport) => ({
  tooltip,
  grid: { left: 0, right: 0, top: 20, bottom: 40 },
  xAxis: {
    type: 'category',
    data: rentScoreCount?.map(({ orgName }) => orgName ?? ''),
    axisLabel: { interval: 0, formatter: shortened },
    tooltip: {
      show: true,
      formatter: fullName,
      extraCssText: 'border: 0; background: var(--text); color: var(--card)',
      position: ([x, y]: number[]) => [x - 10, y + 15],
    },
  },
  // Hides all labels of this axis except 0, at which the other axis crosses it.
  yAxis: {
    ...bareAxis,
    name: '满意度',
    nameLocation: 'middle',
    min: -100,
    max: 100,
    splitLine: hidden,
    axisLabel: { formatter: (value: number) => (value ? '' : '0') },
  },
  series: [
    {
      type: 'bar',
      name: '满意度',
      barMaxWidth: 32,
      label: { show: true, position: 'top' },
      data: rentScoreCount?.map(({ driverScore }) => oneDecimal(driverScore)),
    },
  ],
})

export const rentalChargeChart = (rows: Rentals['userCarCount'] = []) => ({
  grid: { left: '3%', right: '15%', top: 8, bottom: '3%' },
  xAxis: { ...bareAxis, type: 'value', name: '万元', splitNumber: 3 },
  yAxis: { ...bareAxis, type: 'category', data: rows.map(({ carModelName }) => carModelName ?? '') },
  series: [
    { type: 'bar', name: '总计', barWidth: 12, label: figureAtEnd, data: rows.map(({ charge }) => charge) },
  ],
})
