import { asTime } from '@/kit/showing/lines'
import type { ChartOption } from '@/outside/charts'
import type { SpeedSample } from './records'

/** Breaks the label between date and time, and indents the first label so that it clears the axis. */
const timeLabel = (time: string, index: number) =>
  time.replace(' ', '\n').replace(/^/gm, index ? '' : ' '.repeat(8))

export const speedChart = (samples: SpeedSample[]): ChartOption => ({
  animation: false,
  grid: { top: 40, right: 30, bottom: 44, left: 36 },
  xAxis: {
    type: 'category',
    data: samples.map((sample) => asTime(sample.msg_time_new)),
    axisLabel: { formatter: timeLabel },
  },
  yAxis: { type: 'value', name: '车速（km/h）', nameTextStyle: { padding: [0, 0, 0, 20] }, min: 0 },
  series: {
    type: 'line',
    data: samples.map((sample) => Number(sample.msg_speed)),
    color: 'rgba(49, 174, 252, 1)',
    smooth: true,
    smoothMonotone: 'x',
    symbol: 'none',
    // Reduces the samples to the width of the chart, but keeps the peaks.
    sampling: 'minmax',
    silent: true,
  },
})
