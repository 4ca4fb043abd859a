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

const drawn = new WeakMap<object, ChartOption>()

/** Draws a chart into the element, in the colours of the theme. The same chart is only fitted, and keeps its zoom. */
export function drawChart(element: HTMLElement, option: ChartOption, tapped: (index: number) => void) {
  const chart = getInstanceByDom(element) ?? init(element)
  const theme = getComputedStyle(element)
  const colours = ['blue', 'orange', 'teal', 'violet', 'green', 'red', 'star', 'edge', 'text', 'quiet']
  chart.resize()
  if (drawn.get(chart) === option) return
  drawn.set(chart, option)
  chart.off('click').on('click', ({ dataIndex }) => tapped(dataIndex))
  chart.setOption(
    { color: colours.map((name) => theme.getPropertyValue(`--${name}`).trim()), ...option },
    true,
  )
}

export const removeChart = (element: HTMLElement) => getInstanceByDom(element)?.dispose()
