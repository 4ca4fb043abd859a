import { expect, test } from 'vitest'
import { grouped } from './groups'

test('groups of map markers never overlap, even if merging has moved their centres', () => {
  // The first pass makes two groups less than 50 apart, so a second pass has to merge them.
  const items = [0, 40, 45, 51, 52, 53].map((x) => ({ x, y: 0 }))
  expect(grouped(items, 50)).toMatchObject([{ members: { length: 6 } }])
  const far = [0, 40, 140, 150].map((x) => ({ x, y: 0 }))
  expect(grouped(far, 50).map(({ x }) => x)).toEqual([20, 145])
})
