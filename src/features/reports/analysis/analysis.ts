import dayjs from 'dayjs'
import { byYear, firstAndLastDay, months, noPeriod, periodTypes } from '@/kit/asking/period'
import { type Amount, cents, yuan } from '@/kit/money'
import { costTypes, slices, type YearlyCosts } from '../costs/costTotals'
import type { Statistic, Tile } from './statistics'

/** Groups of unit natures (机构性质). `value` lists their codes in the dictionary `unitNatures`. */
export const institutionGroups = [
  { text: '合计', value: '1,2,3,4,5,6,7' },
  { text: '参公事业单位', value: '2,3' },
  { text: '其他事业单位', value: '4,5,6,7' },
  { text: '党政机关', value: '1' },
]

/** One object per figure, for example `{ carUseNum: { carUseNum: 5, carUseNumLastYear: 4 } }`. */
export type Provision = { [Name in Statistic]: Partial<Record<Name | `${Name}LastYear`, number | null>> }

/** Returns a tile's displayed value, and its change since the same period of the previous year. */
export function computeLastYear(tile: Tile, provision: Provision) {
  const figures: Record<string, Amount> = provision[tile.field]
  const [now, before] = [Number(figures[tile.field]), Number(figures[`${tile.field}LastYear`] ?? NaN)]
  const [value, unit] =
    'largeUnit' in tile && now >= 10_000 ? [now / 10_000, tile.largeUnit] : [now, tile.unit]
  const rate = before ? ((Math.abs(now - before) / before) * 100).toFixed(2) : now ? '100' : '0'
  const change = Number.isNaN(before) ? undefined : { rises: now > before, rate }
  return { value: value.toFixed(tile.decimals), unit, change }
}

export const orderTypes = [
  { text: '请选择', value: '' },
  { text: '一般用车申请', value: '1' },
  { text: '执法执勤用车', value: '2' },
  { text: '租赁用车', value: '3' },
  { text: '其他用车', value: '4' },
  { text: '跨部门综合保障', value: '5' },
]

export const queryTypes = { year: '1', month: '2', quarter: '3' }

const unchosen = { text: '请选择', value: '' }

export const periodChoices = {
  kinds: [
    { text: '按月统计', value: queryTypes.month },
    { text: '按季度统计', value: queryTypes.quarter },
    { text: '按年统计', value: queryTypes.year },
  ],
  months: [unchosen, ...months],
  quarters: [
    unchosen,
    ...[...'一二三四'].map((name, index) => ({ text: `${name}季度`, value: String(index + 1) })),
  ],
}

type ProvisionPeriod = Record<'queryType' | 'year' | 'month' | 'quarter', string>

/** Returns `undefined` until a month or quarter is chosen. Past years also end on today's month and day. */
export function provisionDays({ queryType, year, month, quarter }: ProvisionPeriod, today = dayjs()) {
  if (queryType === queryTypes.year)
    return { first: `${year}-01-01`, last: today.year(Number(year)).format('YYYY-MM-DD') }
  const [first, last] = firstAndLastDay({
    ...noPeriod(),
    ...byYear(Number(year)),
    timeTypevalue: String(queryType === queryTypes.month ? periodTypes.month : periodTypes.quarter),
    selectmonthvalue: month,
    selectquartervalue: quarter,
  })
  return first ? { first, last } : undefined
}

export const twoDecimals = (amount: Amount) => yuan(cents(amount))

/** Returns the rows of the table below the chart. `share` and `growth` are percentages. */
export function costTable(costs: YearlyCosts) {
  const total = Number(costs.summaryOfYearAmount)
  return slices.map(({ type, growth, colour }) => {
    const amount = costs[costTypes[type].field]
    const share = total > 0 ? twoDecimals((Number(amount) / total) * 100) : '0'
    return {
      type,
      colour,
      amount: twoDecimals(amount),
      share,
      growth: twoDecimals(Number(costs[growth]) * 100),
    }
  })
}
