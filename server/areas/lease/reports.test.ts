/*
 * Signs in as several users in turn and checks the lease reports against the bills that the same
 * user can open one by one. The bills are gathered first, from the applications through their sent
 * cars, and their number and cost become the expected totals. The index, the trees behind its
 * tiles and the two reports that need a permission then have to add up to them.
 */
import { expect, test } from 'vitest'
import { rentalTiles } from '../../../src/features/lease/reports/reports.ts'
import type { RentalNode } from '../../../src/features/lease/reports/api.ts'
import { hasPermission } from '../../core/roles.ts'
import { servePlatform } from '../../testing.ts'

type Row = Record<string, number>
/**
 * A column that is missing from a row turns the sum into NaN, so the checks below fail instead of
 * passing over it.
 */
const total = (rows: Row[], name: string) => rows.reduce((sum, row) => sum + row[name], 0)

test.each(['郑军', '吴敏', '何婷', '李明'])(
  'all lease reports that %s can open show the same total as the bills',
  async (name) => {
    const { get, user } = (await servePlatform()).as(name)
    const [first, last] = ['2025-11-01', '2026-03-02']
    const days = `startTime=${first}&endTime=${last}`
    const times = `startTime=${first} 00:00:00&endTime=${last} 23:59:59`

    const orders = await get(
      `/api/nomalUseCarApplyList?carUseModel=3&useStartTime=${first}&useEndTime=${last}&size=999`,
    )
    const bills: Row[] = []
    for (const { bizid } of orders.data) {
      for (const { carSendId } of (await get(`/api/talOrviCarSendsListByBizId?bizid=${bizid}`)).data) {
        const { code, data } = await get(`/api/getConfirmOrderBySendId?carSendId=${carSendId}`)
        // Cars without a bill to show get another code. They are left out here, as the reports
        // leave out cars that are not back.
        if (code === '0') bills.push(data)
      }
    }
    // Without bills the comparisons below would hold trivially, as 0 equals 0.
    expect(bills.length).toBeGreaterThan(3)
    const yuan = total(bills, 'totalCost')
    // Counts must match exactly. Rounding shifts a row by at most half a yuan, so five rounded
    // rows differ by 2.5 yuan at most, within the limit of 5.
    const isSum = (rows: Row[], count: string, charge: string, unit = 1) => {
      expect(total(rows, count)).toBe(bills.length)
      // Amounts in units of 10,000 yuan are rounded to whole yuan.
      expect(Math.abs(total(rows, charge) * unit - yuan)).toBeLessThan(unit > 1 ? rows.length : 0.001)
    }

    const { data: rentals } = await get(`/api/getIndexLeaseInfo?${times}`)
    isSum([rentals], 'useCarTotal', 'totalCharge', 10_000)
    isSum(rentals.userCarCount, 'useCount', 'charge', 10_000)

    // Leaves add up to the total only while no lease belongs to a unit that has child units with
    // leases of their own.
    const leaves = (node: RentalNode): RentalNode[] =>
      node.childOrgList?.length ? node.childOrgList.flatMap(leaves) : [node]
    const roots = []
    for (const { count, carModelIds } of rentalTiles(rentals.userCarCount)) {
      const [root] = (await get(`/api/getAppLeaseCount?${times}&carModelIds=${carModelIds}`)).data
      expect(root.leaseCount).toBe(count)
      roots.push(root)
    }
    isSum(roots, 'leaseCount', 'leaseCharge', 10_000)
    isSum(roots.flatMap(leaves) as unknown as Row[], 'leaseCount', 'leaseCharge', 10_000)

    const { data: report } = await get(`/api/getUseReportInfo?${days}`)
    expect(Boolean(report)).toBe(hasPermission(user.roles, '统计分析报表'))
    if (report) {
      isSum([report], 'useCarTotal', 'totalCharge')
      isSum(report.userCarCount, 'useCount', 'charge')
      expect(report.totalMileage).toBeCloseTo(total(bills, 'serviceMile'))
    }

    const { data: departments } = await get(`/api/getDeptUseInfo?${days}&pageSize=999`)
    expect(Boolean(departments)).toBe(hasPermission(user.roles, '部门使用情况分析'))
    if (departments) {
      isSum(departments.deptUseInfoList, 'count', 'totalCharge')
      expect(total(departments.deptUseInfoList, 'serviceCharge')).toBeCloseTo(total(bills, 'serviceCharge'))
    }
  },
)
