import { expect, test } from 'vitest'
import type { ProvisionNode } from '../../../src/features/reports/analysis/api.ts'
import { servePlatform } from '../../testing.ts'

test('behind a figure of provision stand its orders, and those of all time once its days are emptied', async () => {
  const { get } = (await servePlatform()).as('赵磊')
  const days = 'startTime=2026-02-01 00:00:00&endTime=2026-03-04 00:00:00'
  const [unit]: ProvisionNode[] = await get(`/api/ensureMsgGather/queryForMobile?querytype=4&${days}`)
  const listed = async ({ id }: ProvisionNode, span: string): Promise<number> =>
    (await get(`/api/ensureMsgDetail/query?parentOrgId=${id}&${span}`)).recordsTotal
  for (const node of [unit, ...unit.children!]) expect(await listed(node, days)).toBe(Number(node.appendMsg))
  expect(await listed(unit, 'startTime=&endTime=')).toBeGreaterThan(Number(unit.appendMsg))
})

test('a month that still runs is compared with as many days of the year before', async () => {
  const { get } = (await servePlatform()).as('郑军')
  const before = async (last: string): Promise<number> =>
    (await get(`/api/ensureMsg/query?starttime=2026-03-01 00:00:00&endtime=${last}`)).summaryOfCount
      .summaryOfCountLastYear
  expect(await before('2026-03-31 23:59:59')).toBe(await before('2026-03-04 10:00:00'))
})
