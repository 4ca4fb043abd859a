/*
 * Checks that the cost reports agree with each other and with the cost lists they summarise. The
 * first test follows one vehicle through a transfer and asks three endpoints for the same totals.
 * The second adds up the listed costs per kind, unit and period, and compares them with the
 * yearly, monthly, unit and vehicle reports. Sums are kept in whole cents there, so equality can
 * be exact.
 */
import { expect, test } from 'vitest'
import type { CostOverview } from '../../../src/features/costs/overview.ts'
import type {
  CostNode,
  MonthlyCosts,
  UnitCosts,
  VehicleCosts,
  YearlyCosts,
} from '../../../src/features/reports/costs/costTotals.ts'
import { organisation } from '../../core/organisation.ts'
import { servePlatform } from '../../testing.ts'
import { transferVehicle } from '../assets/outcomes.ts'
import { enterCost } from '../costs/costs.ts'
import { vehicles } from '../fleet/vehicles.ts'

test("after a transfer, a vehicle's costs count for the unit that had the vehicle when they were entered", async () => {
  const { as, platform } = await servePlatform()
  const { get, post } = as('郑军')
  const [from, to] = ['赵磊', '钱勇'].map((name) => organisation(platform, as(name).user.orgId))
  const [{ carId, carNo }] = vehicles(platform).by('orgId', from.orgId)
  const pay = (time: string, amount: number) => enterCost(platform, { kind: 'etc', carId, time, amount })
  // The times sit on the edges of the period: the last second of January and, below, its first
  // second both count, while the first second of February doesn't. The 3 must therefore appear in
  // no total.
  pay('2027-01-31 23:59:59', 100)
  transferVehicle(platform, carId, to)
  // Dated before the first payment but entered after the transfer, so it counts for the new unit.
  // Going by the date of the cost would give it to the old one.
  pay('2027-01-01 00:00:00', 20)
  pay('2027-02-01 00:00:00', 3)

  const [startTime, endTime] = ['2027-01-01', '2027-01-31']
  // No unit means all costs, 100 + 20. The last row asks for the parent of the new unit, which
  // must include the costs of the units below it.
  for (const [orgId, total] of [
    ['', '120.00'],
    [from.orgId, '100.00'],
    [to.parentId, '20.00'],
  ]) {
    const asked = { carNo, orgId, startTime, endTime, pageNum: 1, pageSize: 10 }
    const [row]: VehicleCosts[] = (await post('/api/carAnalysis/carAllCost', asked)).data
    const { dataList }: { dataList: CostOverview[] } = await post('/ExpenseReports/QueryCarCostList.aspx', {
      'model.CarNo': carNo,
      'model.GroupID': orgId,
      'model.StartTime': startTime,
      'model.EndTime': endTime,
      'model.PageIndex': '0',
      'model.PageSize': '10',
    })
    const query = `carNo=${carNo}&orgId=${orgId}&starttime=${startTime}&endtime=${endTime}&pageNum=0&pageSize=10`
    const { data } = await get(`/api/getCarETCCostList?${query}`)
    // The amounts arrive as text, so they are converted before adding, and `toFixed` brings the
    // sum into the format of the reports.
    const listed = data.reduce((sum: number, { amount }: { amount: string }) => sum + Number(amount), 0)
    expect([row.totalAmount, dataList[0].TotalCost, listed.toFixed(2)]).toEqual([total, total, total])
  }
})

/** The request for each cost list: path, parameter names, and the response field with the amount. */
const lists = {
  insuranceAmount: ['POST carAnalysis/insurance/query', 'unitId', 'startTime', 'endTime', 'insuranceAmount'],
  yearAmount: ['talAnnualInspection/getDataList', 'departmentId', 'startTime', 'endTime', 'inspectionPrice'],
  oilAmount: ['getCarEnergyCost', 'departmentId', 'starttime', 'endtime', 'oilPrice'],
  maintenanceAmount: ['getCarMaintenanceCostList', 'departmentId', 'starttime', 'endtime', 'price'],
  etcAmount: ['getCarETCCostList', 'orgId', 'starttime', 'endtime', 'amount'],
  otherAmount: ['getTalOthercostInfoList', 'orgId', 'startTime', 'endTime', 'price'],
} as const
type Kind = keyof typeof lists
const kinds = Object.keys(lists) as Kind[]

test.each(['郑军', '陈静'])('for %s, every cost total equals the sum of the listed costs', async (name) => {
  const { get, post } = (await servePlatform()).as(name)
  // Rounds each amount to cents before adding, because 19.99 * 100 is slightly less than 1999 in
  // floating point and such errors would pile up.
  const added = (rows: object[], field: string) =>
    rows.reduce((sum, row) => sum + Math.round(Number(row[field as never]) * 100), 0)
  const listed = async (kind: Kind, orgId: string, [first, last]: string[]) => {
    // The lists name their parameters differently, so the request is built from the table above. A
    // path starting with "POST " is posted without that prefix, the others are fetched with a
    // query string.
    const [path, unit, from, to, amount] = lists[kind]
    const asked = { [unit]: orgId, [from]: first, [to]: last, pageSize: '99999' }
    const { data } = path.startsWith('POST ')
      ? await post(`/api/${path.slice(5)}`, asked)
      : await get(`/api/${path}?${new URLSearchParams(asked)}`)
    return added(data, amount)
  }
  const report = async <Row>(path: string, [startTime, endTime]: string[], orgId = ''): Promise<Row[]> =>
    (await post(`/api/carAnalysis/${path}`, { startTime, endTime, orgId, pageSize: '9999' })).data
  // The summaries show ten thousands, rounded to whole units of currency first: 123456789 cents
  // become 1234568 and then 123.4568.
  const tenThousands = (cents: number) => Math.round(cents / 100) / 10_000

  const date = 'date=2025-01-01 00:00:00'
  const year = ['2025-01-01', '2025-12-31']
  const ofYear: YearlyCosts = (await get(`/api/costSummaryMsg/query?${date}&dimension=1`)).data
  const [root]: CostNode[] = (await get(`/api/costSummaryMsg/queryByOrg?${date}`)).data
  // The root covers everything that the user sees; three of its children are enough to test the
  // split by unit.
  for (const { orgId, summaryOfCost } of [root, ...root.childOrgList!.slice(0, 3)]) {
    for (const kind of kinds)
      expect(summaryOfCost![kind], kind).toBe(tenThousands(await listed(kind, String(orgId), year)))
    const cars = await report<VehicleCosts>('carAllCost', year, String(orgId))
    expect(summaryOfCost!.summaryOfYearAmount).toBe(tenThousands(added(cars, 'totalAmount')))
  }
  // The summary without a unit must match the root of the tree.
  expect(ofYear).toMatchObject(root.summaryOfCost!)

  const months: MonthlyCosts = (await get(`/api/costSummaryMsg/query?${date}&dimension=2`)).data
  // A whole year, one month and one quarter, so that the period filter is tested at several
  // lengths.
  for (const days of [year, ['2025-02-01', '2025-02-28'], ['2025-04-01', '2025-06-30']]) {
    const units = await report<UnitCosts>('orgCostOverview', days)
    for (const unit of units.slice(0, 2)) {
      const cars = await report<VehicleCosts>('carAllCost', days, String(unit.orgId))
      // The unit's row and the rows of its vehicles come from separate reports and must add up to
      // the same cents.
      expect(added(cars, 'totalAmount')).toBe(added([unit], 'totalAmount'))
      for (const kind of kinds) {
        const cents = added([unit], kind)
        expect([added(cars, kind), await listed(kind, String(unit.orgId), days)], kind).toEqual([
          cents,
          cents,
        ])
      }
    }
    // Just the one-month period can be compared with a single month of the monthly summary.
    if (days[0] !== '2025-02-01') continue
    // Months count from 0 here, so index 1 is February.
    expect(months.oilAmountByMonth.oilAmountMonth[1][2]).toBe(tenThousands(added(units, 'oilAmount')))
    expect(months.etcAmountByMonth.etcAmountMonth[1][2]).toBe(tenThousands(added(units, 'etcAmount')))
  }
})
