import { BarChart } from 'echarts/charts'
import { GridComponent, LegendComponent, TooltipComponent } from 'echarts/components'
import { type EChartsCoreOption, getInstanceByDom, init, use } from 'echarts/core'
import { SVGRenderer } from 'echarts/renderers'

/** Only the kinds of chart that screens draw. Load this module when a chart comes into view: it is large. */
use([BarChart, GridComponent, LegendComponent, TooltipComponent, SVGRenderer])

export type ChartOption = EChartsCoreOption

/** Draws a chart into the element, or draws it anew, in the colours of the theme. */
export function drawChart(element: HTMLElement, option: ChartOption) {
  const chart = getInstanceByDom(element) ?? init(element)
  const theme = getComputedStyle(element)
  const colours = ['blue', 'teal', 'orange', 'violet', 'green', 'red']
  chart.resize()
  chart.setOption(
    { color: colours.map((name) => theme.getPropertyValue(`--${name}`).trim()), ...option },
    true,
  )
}

export const removeChart = (element: HTMLElement) => getInstanceByDom(element)?.dispose()
