import { expect, test } from 'vitest'
import type { Outing, Usage, VehicleUsage } from '../../../src/features/reports/usage/api.ts'
import { servePlatform } from '../../testing.ts'

const month = { startTime: '2026-02-01 00:00:00', endTime: '2026-03-04 23:59:59', pageSize: '1000' }
const added = (rows: Usage[], name: keyof Usage) => rows.reduce((sum, row) => sum + Number(row[name]), 0)

test('every figure of a report is the length or the sum of the list behind it', async () => {
  const { as } = await servePlatform()
  for (const name of ['赵磊', '郑军']) {
    const { post } = as(name)
    const sums = async <Row>(path: string, asked: object = {}): Promise<Row[]> =>
      (await post(`/api/${path}`, { ...month, ...asked })).data
    const units = await sums<Usage>('unitCarSummary')
    const cars = await sums<VehicleUsage>('carRunReport')
    for (const unit of units.slice(0, 3)) {
      const outings = await sums<Outing>('deptCarDetail', { unitId: unit.unitId })
      expect(outings).toHaveLength(unit.useCarTotalCount)
      expect(outings.filter(({ bizid }) => !bizid)).toHaveLength(unit.noapplysendcount)
    }
    for (const { unitId, carNo, useCarTotalCount } of cars.slice(0, 3))
      expect(await sums<Outing>('deptCarDetail', { unitId, carNo })).toHaveLength(useCarTotalCount)
    expect(added(units, 'noapplysendcount')).toBe(added(cars, 'noapplysendcount'))
  }
})
