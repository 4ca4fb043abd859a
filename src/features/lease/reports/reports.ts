import dayjs from 'dayjs'
import type { Rentals, ReportSpan } from './api'

/** The report's own list of car types, which is not the dictionary's. */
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

/** Where the reports of leases start. */
export const lastThirtyDays = (): ReportSpan => ({
  startTime: dayjs().subtract(30, 'day').format('YYYY-MM-DD'),
  endTime: dayjs().format('YYYY-MM-DD'),
})

export const oneDecimal = (figure: unknown) => (Number(figure) || 0).toFixed(1)

/** The four tiles; "其他" also counts the business cars, and its id has to lead to them too. */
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
