import dayjs from 'dayjs'
import type { Rentals, ReportSpan } from './api'

/** The vehicle types of this report, which differ from the dictionary `vehicleTypes`. */
export const reportedCarTypes = [
  '越野车',
  '轿车',
  '商务车',
  '小型面包车',
  '中型客车',
  '中型考斯特',
  '中型面包车',
  '大型客车',
  '大型考斯特',
  '其他',
]

/** The default period of the lease reports. */
export const lastThirtyDays = (): ReportSpan => ({
  startTime: dayjs().subtract(30, 'day').format('YYYY-MM-DD'),
  endTime: dayjs().format('YYYY-MM-DD'),
})

export const oneDecimal = (figure: unknown) => (Number(figure) || 0).toFixed(1)

/** "商务" has no tile of its own and counts under "其他". The server's id for "其他" covers both types. */
export function rentalTiles(rows: Rentals['userCarCount'] = []) {
  const named = (name: string) => rows.filter(({ carModelName }) => carModelName === name)
  return ['轿车', '其他', '中型客车', '大型客车'].map((name) => {
    const last = named(name).slice(-1)
    const counted = name === '其他' ? [...named('商务'), ...named(name)] : last
    return {
      name,
      count: counted.reduce((all, { useCount }) => all + (parseInt(`${useCount}`, 10) || 0), 0),
      carModelIds: String(last[0]?.carModelId ?? ''),
    }
  })
}
