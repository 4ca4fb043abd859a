/*
 * Tests the arithmetic of budgets: how typed prices are cut, which total and faults `countall`
 * yields, and when stored sums contradict their lines.
 */
import { expect, test } from 'vitest'
import type { MaterialLine, WorkLine } from '../records'
import { budgetOf, countall, newMaterial, newWork, typedPrice } from './budget'

// Decimals survive only after at most six digits: '123456.789' keeps two, while '1234567.5' loses
// its fraction.
test.each([
  ['0012.345', '12.34'],
  ['00.5', '0.5'],
  ['.5', '0.5'],
  ['12 345', '12345'],
  ['123456789', '12345678'],
  ['123456.789', '123456.78'],
  ['1234567.5', '1234567'],
  ['1.2.3', '1.2'],
  ['元', ''],
])('a price typed as %j becomes %j', (typed, kept) => expect(typedPrice(typed)).toBe(kept))

/**
 * The stored 999 for materials is replaced by the sum of the lines, so 0.1 from type 7 is the
 * total of a budget without valid lines.
 */
const budgetWith = (materials: Partial<MaterialLine>[], work: Partial<WorkLine>[] = []) =>
  budgetOf(
    {
      maintenanceCostTableData: [
        { costtype: 7, costname: '', price: 0.1, remark: '' },
        { costtype: 3, costname: '', price: 999, remark: '' },
      ],
      materialsData: materials.map((line) => ({ ...newMaterial('1'), ...line })),
      manhourData: work.map((line) => ({ ...newWork('1'), ...line })),
    },
    '1',
  )

// In the second case, 2.9 is cut to 2 and 3.456 rounded to 3.46: 6.92 + 120 + 0.1 = 127.02. The
// third total has more digits than a number can hold exactly. '.5' and '-3' don't begin with a
// digit and so count as 0, and a price of 0.004 rounds to 0.
test.each<[Partial<MaterialLine>[], Partial<WorkLine>[], total: string, faults: string[]]>([
  [[], [], '0.1', []],
  [[{ amount: '2.9', price: '3.456' }], [{ totalhour: '1.5', unitprice: 80 }], '127.02', []],
  [[{ amount: '9999999999', price: '9999999999' }], [], '99999999980000000001.1', []],
  [[{ amount: '.5' }, { amount: '-3' }, {}], [], '0.1', ['数量必须大于零', '数量必须大于零', '数量不能为空']],
  [
    [{ amount: 1 }, { amount: 1, price: '0.004' }, { amount: 1, price: 0.2 }],
    [],
    '0.3',
    ['单价不能为空', '单价必须大于零'],
  ],
  [
    [],
    [{}, { totalhour: '0' }, { totalhour: 1 }],
    '0.1',
    ['总结工时不能为空', '总结工时必须大于零', '单价不能为空'],
  ],
])(
  'a budget with the materials %j and the work %j has the total %s',
  (materials, work, totalPrice, faults) => {
    const budget = budgetWith(materials, work)
    expect(budget.isCount).toBe(false)
    // `countall` changes the budget in place, so it has to run before the totals are compared.
    expect(countall(budget, '1').map(([text]) => text)).toEqual(faults)
    expect(budget).toMatchObject({ totalPrice, isCount: true, canSubmit: !faults.length })
  },
)

test('a budget is marked as inconsistent if a stored sum differs from the sum of its lines', () => {
  const stored = (price?: number) => ({
    maintenanceCostTableData: [{ costtype: 3, costname: '', price, remark: '' }],
    materialsData: [{ ...newMaterial('1'), amount: 2, price: 50 }],
    manhourData: [],
  })
  // Without a stored sum there is nothing to contradict. 100 equals 2 × 50, and 999 doesn't.
  expect([undefined, 100, 999].map((price) => budgetOf(stored(price), '1').isTorn)).toEqual([
    false,
    false,
    true,
  ])
})
