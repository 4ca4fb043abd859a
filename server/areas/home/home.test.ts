/*
 * Tests the counts and default functions of the home screen for users with different roles. The
 * expected counts are taken from the lists that the same user can open, so they follow the sample
 * data, whereas the default functions are checked by fixed menu ids.
 */
import { expect, test } from 'vitest'
import { servePlatform } from '../../testing.ts'

test.each(['冯涛', '高琳', '许峰', '赵磊'])(
  'the home of %s counts the plate and establishment applications that wait for their decision',
  async (name) => {
    const { get, post } = (await servePlatform()).as(name)
    // Reads the total rather than the rows, which a page of 10 could cut short.
    const waiting = async (path: string, asked: object = {}): Promise<number> =>
      (await post(`/api/${path}/queryApproval`, { ...asked, pageNum: 1, pageSize: 10 })).totalSize
    expect(await get('/api/todoTask')).toMatchObject({
      plateApproval: await waiting('plateManager'),
      useAdjustment: await waiting('establishAdjust', { adjustType: '0' }),
      carAdjustment: await waiting('establishAdjust', { adjustType: '1' }),
      quotaAdjustment: await waiting('establishAdjust', { adjustType: '2' }),
    })
  },
)

test('the home counts vehicles due for inspection within 30 days, but only for users who handle maintenance', async () => {
  const { as } = await servePlatform()
  const { data } = await as('赵磊').post('/api/getCarNoticeDetail', { type: '1', pageNum: 1, pageSize: 100 })
  // Negative values pass too, so overdue inspections count as pressing.
  const pressing = data.filter(({ remainDays }: { remainDays: number }) => remainDays <= 30)
  // Without vehicles beyond the 30 days, the test couldn't tell a correct limit from a count of
  // the whole list.
  expect(data.length).toBeGreaterThan(pressing.length)
  for (const [name, count] of [
    ['赵磊', pressing.length],
    ['李明', 0],
  ] as const)
    expect((await as(name).get('/api/todoTask')).carAnnualInspection).toBe(count)
})

test.each([
  ['冯涛', 2097],
  ['许峰', 2097],
  ['周强', 2011],
  ['王芳', 2009],
])('by default, the home of %s begins with the functions of their role', async (name, menuId) => {
  const first: { id: number }[] = await (await servePlatform()).as(name).get('/api/menuquick/queryMenuQuicks')
  // The function has to be among the first two, in either position.
  expect(first.slice(0, 2).map(({ id }) => id)).toContain(menuId)
})
