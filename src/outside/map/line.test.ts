/*
 * Checks `cutLine` on the equator, where pixels are easy to work out.
 */
import { expect, test } from 'vitest'
import { cutLine } from './line'

test('a line is split between the map tiles that it crosses, and its arrows stay evenly spaced', () => {
  // At zoom 2 a square spans 90 degrees; the equator lies between the rows 1 and 2.
  const pathsIn = cutLine(
    [-90, -89.9, -45, 45].map((longitude) => [longitude, 0]),
    2,
  )
  const tips = (column: number) =>
    [...pathsIn(column, 2).arrows.matchAll(/L(\S+) 0L/g)].map(([, x]) => Number(x))

  // -89.9 is missing: it lies only 0.3 pixels after -90.
  expect(pathsIn(1, 2).line).toBe('M0 0L128 0L384 0')
  expect(pathsIn(2, 2).line).toBe('M-128 0L128 0')
  expect([pathsIn(3, 2).line, pathsIn(1, 0).line]).toEqual(['', ''])
  expect(tips(1)).toEqual([28, 84, 140, 196, 252])
  // The arrow at 252 appears again as 252 - 256 = -4, within the rim.
  expect(tips(2)).toEqual([-4, 52, 108])
})
