import { expect, test } from 'vitest'
import type { CostOverview } from '../../../src/features/costs/overview.ts'
import type { VehicleCosts } from '../../../src/features/reports/costs/costTotals.ts'
import { organisation, organisations, orgTypes } from '../../core/organisation.ts'
import { servePlatform } from '../../testing.ts'
import { handOver } from '../assets/outcomes.ts'
import { enterCost } from '../costs/costs.ts'
import { vehicles } from '../fleet/vehicles.ts'

test('a vehicle that moved costs each unit what it cost there, in the reports and in the lists', async () => {
  const { as, platform } = await servePlatform()
  const { get, post } = as('郑军')
  const [from, to] = ['赵磊', '钱勇'].map((name) => organisation(platform, as(name).user.orgId))
  const department = organisations(platform)
    .by('parentId', from.parentId)
    .find(({ orgType }) => orgType === orgTypes.department)!
  const [{ carId, carNo }] = vehicles(platform).by('orgId', from.orgId)
  const pay = (time: string, amount: number) => enterCost(platform, { kind: 'etc', carId, time, amount })
  pay('2027-01-31 23:59:59', 100)
  handOver(platform, carId, to)
  pay('2027-01-01 00:00:00', 20)
  pay('2027-02-01 00:00:00', 3)

  const [startTime, endTime] = ['2027-01-01', '2027-01-31']
  for (const [orgId, total] of [
    ['', '120.00'],
    [from.orgId, '100.00'],
    [department.orgId, '100.00'],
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
    const listed = data.reduce((sum: number, { amount }: { amount: string }) => sum + Number(amount), 0)
    expect([row.totalAmount, dataList[0].TotalCost, listed.toFixed(2)]).toEqual([total, total, total])
  }
})
