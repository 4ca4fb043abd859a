import { expect, test } from 'vitest'
import { dataPlacesOf } from './dataPlaces'

const rows = (checked: string) =>
  ['1 0', '2 1', '21 2', '22 2', '3 1'].map((row) => {
    const [id, pId] = row.split(' ')
    return { id: Number(id), pId, name: id, checked: checked.split(' ').includes(id), root: id === '1' }
  })

test.each([
  ['21', '21', '21'],
  ['2', '21 22', '2 21 22'],
  ['1 2 21', '21 22', '2 21 22'],
  ['1 2 21 22 3', '21 22 3', '1 2 21 22 3'],
])('a permission for %s ticks %s, and is sent as %s', (stored, ticked, sent) => {
  const places = dataPlacesOf(rows(stored))
  expect(places.held.join(' ')).toBe(ticked)
  expect(places.withAbove(places.held).join(' ')).toBe(sent)
})
