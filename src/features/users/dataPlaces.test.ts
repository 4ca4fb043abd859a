import { expect, test } from 'vitest'
import { sendChanges } from '@/kit/sending/sendChanges'
import { dataPlacesOf } from './dataPlaces'

const rows = (checked: string) =>
  ['1 0', '2 1', '21 2', '22 2', '3 1'].map((row) => {
    const [id, pId] = row.split(' ')
    return { id: Number(id), pId, name: id, checked: checked.split(' ').includes(id), root: id === '1' }
  })

test.each([
  ['nobody else', '21', '21', '21 22', '2 21 22'],
  ['one withdraws what was ticked', '21', '', '21 22', '22'],
  ['one ticks what was missing', '21', '21 3', '21 22', '1 2 21 22 3'],
  ['one withdraws a whole unit', '2 21 22', '', '21 22 3', '3'],
  ['one names only the unit', '', '2', '3', '1 2 21 22 3'],
])('two people change a permission, %s: %s, then %s', async (_, opened, stored, ticked, sent) => {
  const now = dataPlacesOf(rows(stored))
  let ids: string[] = []
  await sendChanges(
    async () => ({ ok: true, body: now.held }),
    dataPlacesOf(rows(opened)).held,
    ticked.split(' '),
    async (lowest) => ({ ok: true, body: (ids = now.withAbove(lowest)) }),
  )
  expect(ids.join(' ')).toBe(sent)
})
