/*
 * Adds up the daily rows of each vehicle and compares them with its row in `carRunReport` for the
 * same period, first without a group and then for one department.
 */
import { expect, test } from 'vitest'
import type { VehicleUsage } from '../../../src/features/reports/usage/api.ts'
import type { VehicleDay } from '../../../src/features/reports/vehicles/api.ts'
import { organisations, orgTypes } from '../../core/organisation.ts'
import { servePlatform } from '../../testing.ts'

const sum = (amounts: number[]) => amounts.reduce((all, amount) => all + amount, 0)

test('the daily mileage and fuel of a vehicle add up to its totals in the usage report', async () => {
  const { platform, as } = await servePlatform()
  const { user, get, post } = as('赵磊')
  const [startTime, endTime] = ['2026-02-01 00:00:00', '2026-02-28 23:59:59']
  const department = organisations(platform)
    .by('parentId', user.unitId)
    .find(({ orgType }) => orgType === orgTypes.department)!
  // A department takes a different path: only drives made for it count, whoever holds the vehicle.
  for (const groupId of ['', department.orgId]) {
    const asked = { unitId: groupId, startTime, endTime, pageSize: 1000 }
    const { data: cars } = await post('/api/carRunReport', asked)
    const query = new URLSearchParams({ groupId, startDate: startTime, endDate: endTime, pageSize: '1000' })
    const { data } = await get(`/api/getCarReportDayInfo?${query}`)
    const days: VehicleDay[] = data.carReportDayList
    // Guards against an empty list, which would still match vehicles whose totals are 0.
    expect(days.length).toBeGreaterThan(10)
    for (const { carNo, serviceTotalMile, oilrise } of cars as VehicleUsage[]) {
      const own = days.filter((day) => day.carNo === carNo)
      // Sums of values with one decimal are inexact in floating point, hence the tolerance.
      expect(sum(own.map(({ mileage }) => mileage))).toBeCloseTo(serviceTotalMile, 5)
      expect(sum(own.map(({ oilAdd }) => oilAdd))).toBeCloseTo(oilrise, 5)
    }
  }
})
