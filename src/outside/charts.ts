import { BarChart, LineChart, PieChart } from 'echarts/charts'
import { DataZoomComponent, GridComponent, LegendComponent, TooltipComponent } from 'echarts/components'
import { type EChartsCoreOption, type EChartsType, getInstanceByDom, init, use } from 'echarts/core'
import { LabelLayout } from 'echarts/features'
import { SVGRenderer } from 'echarts/renderers'

/** Registers only the chart types in use. Import this module on demand: it is large. */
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

/** Limits how many values per series a screen reader reads out. */
const mostWords = 60

/** Describes a chart for screen readers: each series with its values. */
function inWords({ series, xAxis, yAxis }: ChartOption) {
  const axes = [xAxis, yAxis].flat() as ({ data?: unknown[] } | undefined)[]
  const categories = axes.find((axis) => axis?.data)?.data ?? []
  return ([series].flat() as { name?: string; data?: unknown[] }[])
    .map(({ name: title = '', data = [] }) => {
      const values = data.slice(0, mostWords).flatMap((item, index) => {
        const { name = categories[index] ?? '', value = item } = Object(item)
        return value === undefined || value === null ? [] : `${name} ${value}`
      })
      return `${title}：${values.join('，')}`
    })
    .join('；')
}

interface Names {
  interval?: number
  rotate?: number
  fontSize?: number
  formatter?: (name: string) => string
}

/** Breaks a name into even lines of about `most` Chinese characters. Two ASCII characters count as one. */
function broken(name: string, most: number) {
  const lines = Math.ceil(name.replace(/[ -~]{2}/g, '国').length / most)
  const each = Math.ceil(name.length / lines)
  return lines > 1 ? name.replace(new RegExp(`.{${each}}(?=.)`, 'gu'), '$&\n') : name
}

/** If an axis shows all of its labels (`interval: 0`), breaks them into lines where they would overlap. */
function fitNames(chart: EChartsType, { xAxis }: ChartOption) {
  const { axisLabel: names, data = [] }: { axisLabel?: Names; data?: unknown[] } = Object(xAxis)
  if (names?.interval !== 0) return
  const { rotate = 0, fontSize = 12, formatter = String } = names
  const [first, second] = [0, 1].map((place) => Number(chart.convertToPixel({ xAxisIndex: 0 }, place)))
  const room = data.length > 1 ? second - first : chart.getWidth()
  const leans = room * Math.sin((rotate * Math.PI) / 180) > fontSize * 1.1
  const most = Math.max(1, Math.floor((room - 4) / fontSize))
  chart.setOption({
    xAxis: {
      axisLabel: leans
        ? { rotate, formatter }
        : { rotate: 0, formatter: (name: string) => broken(formatter(name), most) },
    },
  })
}

const drawn = new WeakMap<object, ChartOption>()

/** Draws a chart in the theme's colours. For an unchanged `option`, adapts only the size, not the zoom. */
export function drawChart(element: HTMLElement, option: ChartOption, tapped: (index: number) => void) {
  const chart = getInstanceByDom(element) ?? init(element)
  const theme = getComputedStyle(element)
  const colours = ['blue', 'orange', 'teal', 'violet', 'green', 'red', 'star', 'edge', 'text', 'quiet']
  chart.resize()
  if (drawn.get(chart) === option) return fitNames(chart, option)
  drawn.set(chart, option)
  element.setAttribute('role', 'img')
  element.setAttribute('aria-label', inWords(option))
  chart.off('click').on('click', ({ dataIndex }) => tapped(dataIndex))
  chart.setOption(
    { color: colours.map((name) => theme.getPropertyValue(`--${name}`).trim()), ...option },
    true,
  )
  fitNames(chart, option)
}

export const removeChart = (element: HTMLElement) => getInstanceByDom(element)?.dispose()
