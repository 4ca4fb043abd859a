import type { Fault } from '@/kit/asking/faults'
import { type Amount, plain, product, sum } from '@/kit/money'
import { type BudgetLines, type CostLine, costNames, type MaterialLine, type WorkLine } from '../records'

export interface Budget extends BudgetLines {
  totalPrice: string
  /** True if the totals were computed after the last change. */
  isCount: boolean
  /** True if the last computation found no invalid line. */
  canSubmit: boolean
  /** True if stored sums don't match the stored lines, for example after an interrupted save. */
  isTorn?: boolean
}

const [materials, work] = [3, 4]

/** True for material and work, whose price is the sum of their lines. */
export const isSummed = ({ costtype }: Pick<CostLine, 'costtype'>) => [materials, work].includes(costtype)

export const newMaterial = (bizid: string): MaterialLine => ({
  bizid,
  materialname: '',
  materialspecifications: '',
  materialunit: '',
  amount: '',
  price: '',
  sumprice: '',
  remark: '',
})

export const newWork = (bizid: string): WorkLine => ({
  bizid,
  fixpro: '',
  totalhour: '',
  unitprice: '',
  fixcharge: '',
  fixremark: '',
})

/** Creates a budget with all eight cost types. The user must compute the totals again before sending. */
export function budgetOf(stored: BudgetLines, bizid: string): Budget {
  const maintenanceCostTableData = costNames.map((costname, index): CostLine => {
    const costtype = index + 1
    const line = stored.maintenanceCostTableData.find((line) => Number(line.costtype) === costtype)
    const remark = line?.remark ?? (isSummed({ costtype }) ? '详见下表' : '')
    return { costtype, costname, price: line?.price, remark, costid: line?.costid }
  })
  const budget = { ...stored, maintenanceCostTableData, totalPrice: '0', isCount: false, canSubmit: true }
  const sums = maintenanceCostTableData.filter(isSummed)
  const storedSums = sums.map(({ price }) => price ?? '')
  countall(budget, bizid)
  const isTorn = sums.some(
    ({ price }, index) => storedSums[index] !== '' && plain(storedSums[index]) !== price,
  )
  return { ...budget, isCount: false, isTorn }
}

/** Limits a typed price to eight digits, or to six digits and two decimals. */
export function typedPrice(text: string) {
  const digits = text
    .replace(/[^\d.]/g, '')
    .replace(/^0+(?=\d)/, '')
    .replace(/^\./, '0.')
  return /^\d{0,6}(\.\d{0,2}|\d{0,2})/.exec(digits)![0]
}

const wholeOf = (amount: Amount) => plain(/^\d*/.exec(String(amount).trim())![0])

/** Rounds a number of a line in place. Returns a fault if it is empty or not positive. */
function settle<Line extends object>(line: Line, field: keyof Line, label: string, round = plain) {
  const name = label.replace('(元)', '')
  const figure = (line[field] ?? '') as Amount
  if (figure === '') return [`${name}不能为空`, label] as const
  Object.assign(line, { [field]: round(figure) })
  return Number(line[field]) > 0 ? undefined : ([`${name}必须大于零`, label] as const)
}

/** Computes all amounts and totals, and returns the faults. Invalid lines count as 0. */
export function countall(budget: Budget, bizid: string) {
  const faults: Fault[] = []
  budget.materialsData.forEach((line, index) => {
    const fault = settle(line, 'amount', '数量', wholeOf) ?? settle(line, 'price', '单价')
    if (fault) faults.push([...fault, index])
    line.sumprice = fault ? '' : plain(product(line.price, line.amount))
  })
  budget.manhourData.forEach((line, index) => {
    const fault = settle(line, 'totalhour', '总结工时') ?? settle(line, 'unitprice', '单价(元)')
    if (fault) faults.push([...fault, index])
    line.fixcharge = fault ? '' : plain(product(line.unitprice, line.totalhour))
  })

  const materialsPrice = sum(budget.materialsData.map(({ sumprice }) => sumprice))
  const manhourPrice = sum(budget.manhourData.map(({ fixcharge }) => fixcharge))
  const summed: Record<number, Amount> = { [materials]: materialsPrice, [work]: manhourPrice }
  const costs = budget.maintenanceCostTableData
  for (const line of costs) Object.assign(line, { bizid, price: plain(summed[line.costtype] ?? line.price) })
  budget.totalPrice = plain(sum(costs.map(({ price }) => price)))
  budget.isCount = true
  budget.canSubmit = !faults.length
  return faults
}

/** Returns a message if the budget can't be sent yet. */
export function budgetFault({ isCount, canSubmit }: Budget) {
  if (!isCount) return '请点击一键计算后再提交！'
  if (!canSubmit) return '请填写正确再提交！'
}

const withNumbers = <Line extends object>(lines: Line[], ...figures: (keyof Line)[]): Line[] =>
  lines.map((line) => ({ ...line, ...Object.fromEntries(figures.map((name) => [name, Number(line[name])])) }))

/** The lines as the server expects them, with numbers instead of strings. */
export const sentLines = (budget: BudgetLines): BudgetLines => ({
  maintenanceCostTableData: withNumbers(budget.maintenanceCostTableData, 'price'),
  materialsData: withNumbers(budget.materialsData, 'amount', 'price', 'sumprice'),
  manhourData: withNumbers(budget.manhourData, 'totalhour', 'unitprice', 'fixcharge'),
})

const lists = { materialsData: '材料费明细', manhourData: '工时费明细' } as const
const said = (...parts: string[]) => parts.filter(Boolean).join(' ')

/** Describes the budget for a comparison. Leaves out the sums of material and work, which are computed. */
function textsOf(budget: BudgetLines) {
  const { maintenanceCostTableData: costs, materialsData, manhourData } = sentLines(budget)
  const used = materialsData.map((line) =>
    said(
      line.materialname,
      line.materialspecifications,
      `${line.price}元×${line.amount}${line.materialunit ?? ''}`,
      line.remark,
    ),
  )
  const done = manhourData.map((line) =>
    said(line.fixpro, `${line.unitprice}元×${line.totalhour}工时`, line.fixremark),
  )
  return new Map([
    ...costs.map(
      (line) => [line.costname, said(isSummed(line) ? '' : `${line.price}元`, line.remark)] as const,
    ),
    [lists.materialsData, used.join('、')],
    [lists.manhourData, done.join('、')],
  ])
}

/** Compares the visible content. Ignores ids that the server has added to the lines. */
export const isSameBudget = (one: BudgetLines, other: BudgetLines) =>
  JSON.stringify([...textsOf(one)]) === JSON.stringify([...textsOf(other)])
