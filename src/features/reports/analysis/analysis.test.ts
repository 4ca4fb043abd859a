/*
 * Checks the calculations behind the analysis screen: the tiles with their change since the
 * previous year, the days that a report covers, and the rows of the cost table. The expected
 * values sit on the edges where units, signs or rounding switch.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import type { YearlyCosts } from '../costs/costTotals'
import { computeLastYear, costTable, type Provision, provisionDays } from './analysis'
import { tiles } from './statistics'

// The large unit starts at exactly 10,000, and only for tiles that have one. In the third case,
// the change is 4,600 / 30,000 = 15.33 %; the rate has no sign, so `rises` carries the direction.
test.each([
  [0, 9999, 9999, '9999次', { rises: false, rate: '0.00' }],
  [0, 10_000, 0, '1万次', { rises: true, rate: '100' }],
  [1, 25_400, 30_000, '2.5万公里', { rises: false, rate: '15.33' }],
  [2, 0, 0, '0人', { rises: false, rate: '0' }],
  [5, 12_000, undefined, '12000.00小时/车', undefined],
])(
  'tile %i, with the value %d and the value %s in the previous year, shows "%s"',
  (index, now, before, shown, change) => {
    const { field } = tiles[index]
    const provision = { [field]: { [field]: now, [`${field}LastYear`]: before } } as Provision
    const figure = computeLastYear(tiles[index], provision)
    expect([figure.value + figure.unit, figure.change]).toEqual([shown, change])
  },
)

// 2023 has no 29 February, so the first case ends on the 28th.
test.each([
  ['1', '2023', '', '', { first: '2023-01-01', last: '2023-02-28' }],
  ['2', '2020', '02', '4', { first: '2020-02-01', last: '2020-02-29' }],
  ['3', '2021', '02', '4', { first: '2021-10-01', last: '2021-12-31' }],
  ['2', '2021', '', '4', undefined],
  ['3', '2021', '02', '', undefined],
])(
  'on 29 February, a report with type %s, year %s, month "%s" and quarter "%s" covers %j',
  (queryType, year, month, quarter, days) => {
    expect(provisionDays({ queryType, year, month, quarter }, dayjs('2024-02-29'))).toEqual(days)
  },
)

test('the cost table rounds to two decimals, and shows a share of 0 if there are no costs at all', () => {
  // 1.005 / 4.02 is a quarter. `(1.005).toFixed(2)` would give 1.00, because the binary number
  // lies just below 1.005.
  const costs = { summaryOfYearAmount: 4.02, maintenanceAmount: 1.005, yearGrowthMaintenanceAmount: -0.125 }
  expect(costTable(costs as YearlyCosts)[0]).toMatchObject({
    amount: '1.01',
    share: '25.00',
    growth: '-12.50',
  })
  expect(costTable({ summaryOfYearAmount: 0 } as YearlyCosts)[0].share).toBe('0')
})
