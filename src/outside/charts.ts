import { BarChart, LineChart, PieChart } from 'echarts/charts'
import { DataZoomComponent, GridComponent, LegendComponent, TooltipComponent } from 'echarts/components'
import { type EChartsCoreOption, getInstanceByDom, init, use } from 'echarts/core'
import { LabelLayout } from 'echarts/features'
import { SVGRenderer } from 'echarts/renderers'

/** Only the kinds of chart that screens draw. Load this module when a chart comes into view: it is large. */
use([
  BarChart,
  LineChart,
  PieChart,
  DataZoomComponent,
  GridComponent,
  LegendComponent,
  TooltipComponent,
  LabelLayout,
  SVGRenderer,
])

export type ChartOption = EChartsCoreOption

/** More than these nobody listens to. */
const mostWords = 60

/** What a screen reader says in place of the drawing: each series with its values. */
function inWords({ series, xAxis, yAxis }: ChartOption) {
  const axes = [xAxis, yAxis].flat() as ({ data?: unknown[] } | undefined)[]
  const categories = axes.find((axis) => axis?.data)?.data ?? []
  return ([series].flat() as { name?: string; data?: unknown[] }[])
    .map(({ name: title = '', data = [] }) => {
      const values = data.slice(0, mostWords).flatMap((item, index) => {
        const { name = categories[index] ?? '', value = item } = Object(item)
        return value === undefined ? [] : `${name} ${value}`
      })
      return `${title}：${values.join('，')}`
    })
    .join('；')
}

const drawn = new WeakMap<object, ChartOption>()

/** Draws a chart into the element, in the colours of the theme. The same chart is only fitted, and keeps its zoom. */
export function drawChart(element: HTMLElement, option: ChartOption, tapped: (index: number) => void) {
  const chart = getInstanceByDom(element) ?? init(element)
  const theme = getComputedStyle(element)
  const colours = ['blue', 'orange', 'teal', 'violet', 'green', 'red', 'star', 'edge', 'text', 'quiet']
  chart.resize()
  if (drawn.get(chart) === option) return
  drawn.set(chart, option)
  element.setAttribute('role', 'img')
  element.setAttribute('aria-label', inWords(option))
  chart.off('click').on('click', ({ dataIndex }) => tapped(dataIndex))
  chart.setOption(
    { color: colours.map((name) => theme.getPropertyValue(`--${name}`).trim()), ...option },
    true,
  )
}

export const removeChart = (element: HTMLElement) => getInstanceByDom(element)?.dispose()
