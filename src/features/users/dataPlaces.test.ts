import { expect, test } from 'vitest'
import { useSendChanges } from '@/kit/sending/sendChanges'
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
  await useSendChanges<string>()(
    async () => ({ ok: true, body: now.held }),
    dataPlacesOf(rows(opened)).held,
    ticked.split(' '),
    async (lowest) => ({ ok: true, body: (ids = now.withAbove(lowest)) }),
  )
  expect(ids.join(' ')).toBe(sent)
})

test('what was sent without an answer can be taken back', async () => {
  const sendChanges = useSendChanges<string>()
  const stored = ['1']
  const read = async () => ({ ok: true, body: stored }) as const
  const send = (isHeard: boolean) => async (ids: string[]) => {
    stored.splice(0, stored.length, ...ids)
    return isHeard ? ({ ok: true, body: 1 } as const) : ({ ok: false, refused: false } as const)
  }
  await sendChanges(read, ['1'], ['1', '2'], send(false))
  stored.push('3')
  await sendChanges(read, ['1'], ['1', '4'], send(true))
  expect(stored).toEqual(['1', '3', '4'])
})
