/*
 * Checks the provision reports through their HTTP routes on a served test platform: tree figures
 * against the trip list, and the cut-off of the comparison with last year.
 */
import { expect, test } from 'vitest'
import type { ProvisionNode } from '../../../src/features/reports/analysis/api.ts'
import { servePlatform } from '../../testing.ts'

test('the trip count of a unit equals the length of its trip list, which shows all trips if the dates are empty', async () => {
  const { get } = (await servePlatform()).as('赵磊')
  const days = 'startTime=2026-02-01 00:00:00&endTime=2026-03-04 00:00:00'
  const [unit]: ProvisionNode[] = await get(`/api/ensureMsgGather/queryForMobile?querytype=4&${days}`)
  const listed = async ({ id }: ProvisionNode, span: string): Promise<number> =>
    (await get(`/api/ensureMsgDetail/query?parentOrgId=${id}&${span}`)).recordsTotal
  // Checks the root and its direct children. `Number` turns the empty `appendMsg` of a node
  // without trips into 0.
  for (const node of [unit, ...unit.children!]) expect(await listed(node, days)).toBe(Number(node.appendMsg))
  expect(await listed(unit, 'startTime=&endTime=')).toBeGreaterThan(Number(unit.appendMsg))
})

test('the current month is compared with the same days of last year, not with the whole month', async () => {
  const { get } = (await servePlatform()).as('郑军')
  const before = async (last: string): Promise<number> =>
    (await get(`/api/ensureMsg/query?starttime=2026-03-01 00:00:00&endtime=${last}`)).summaryOfCount
      .summaryOfCountLastYear
  // The route cuts `endtime` at the platform's clock, so the end of the month must give the same
  // count for last year as 4 March.
  expect(await before('2026-03-31 23:59:59')).toBe(await before('2026-03-04 10:00:00'))
})
