import { appendFileSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { defineTable, type Journal, Records } from './records.ts'
import { digest, tableFile } from './tableFile.ts'
import { written } from './time.ts'

interface Trip {
  id: string
  start: string
}
const trips = defineTable<Trip>('trips', 'id')
const province = (time: Date, extra: Trip[] = []) => ({
  trips: [{ id: 'T1', start: written(time) }, ...extra],
})

function folder() {
  const path = mkdtempSync(join(tmpdir(), 'tables-'))
  onTestFinished(() => rmSync(path, { recursive: true }))
  const file = join(path, 'tables.json')
  const start = ({ version = 1, extra = [] as Trip[] } = {}) => {
    const seeded = (time: Date) => province(time, extra)
    const { tables, journal, replaced } = tableFile(file, version, seeded, new Date())
    return { records: new Records(tables, journal), replaced }
  }
  return { path, file, start }
}

test('what was settled survives a kill and a torn last line', () => {
  const { file, start } = folder()
  const first = start()
  first.records.settle(() => {
    trips(first).add({ id: 'T2', start: '2026-03-04 08:00:00' })
    trips(first).remove('T1')
    trips(first).add({ id: 'T1', start: '2026-03-04 07:00:00' })
    trips(first).change('T1', { start: '2026-03-04 09:00:00' })
  })
  trips(first).remove('T2')
  appendFileSync(file, '[["trips","T3",{"id"')

  const second = start()
  expect(second.replaced).toBe('')
  expect(trips(second).rows.map(({ start }) => start)).toEqual(['2026-03-04 08:00:00', '2026-03-04 09:00:00'])
  second.records.settle(() => trips(second).remove('T2'))
  expect(trips(start()).size).toBe(1)
})

const another = [{ id: 'T3', start: '' }]

test('what was entered survives another seed, but no other version of the tables', () => {
  const { path, start } = folder()
  const first = start()
  first.records.settle(() => trips(first).add({ id: 'T2', start: '' }))
  expect(trips(start({ extra: another })).rows.map(({ id }) => id)).toEqual(['T1', 'T2'])

  const { replaced, records } = start({ version: 2 })
  expect(trips({ records }).size).toBe(1)
  expect(readdirSync(path).map((name) => join(path, name))).toContain(replaced)
  expect(replaced).toMatch(/json\.\d{4}(-\d\d){5}$/)
})

test.each([
  { extra: [], ids: ['T1', 'T2'] },
  { extra: another, ids: ['T1', 'T3'] },
])('a file of changes alone is read while its seed can be made: $ids', ({ extra, ids }) => {
  const { file, start } = folder()
  const time = new Date('2026-03-04T10:00:00')
  const lines = [{ seededAt: time.getTime(), seed: digest(province(time)) }, [['trips', 'T2', { id: 'T2' }]]]
  writeFileSync(file, lines.map((line) => `${JSON.stringify(line)}\n`).join(''))
  expect(Boolean(start({ extra }).replaced)).toBe(extra.length > 0)
  expect(trips(start()).rows.map(({ id }) => id)).toEqual(ids)
})

test('what cannot be kept is taken back', () => {
  const full: Journal = {
    past: [],
    keep() {
      throw new Error('no space left on device')
    },
  }
  const seeded = [
    { id: 'T1', start: 'planned' },
    { id: 'T0', start: 'over' },
  ]
  const records = new Records({ trips: seeded }, full)
  const starting = (start: string) => trips({ records }).by('start', start)
  expect(starting('planned')).toHaveLength(1)
  const comeBack = () => {
    trips({ records }).change('T1', { start: 'left' })
    trips({ records }).change('T1', { start: 'back' })
    trips({ records }).add({ id: 'T2', start: 'back' })
    trips({ records }).remove('T1')
    records.afterwards(() => expect.fail('tells what never was'))
  }
  expect(() => records.settle(comeBack)).toThrow('no space')
  expect(trips({ records }).rows).toEqual(seeded)
  expect(() => records.settle(() => {})).not.toThrow()
  expect([starting('planned').length, starting('back').length]).toEqual([1, 0])
})
