import { appendFileSync, mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { defineTable, type Journal, Records } from './records.ts'
import { tableFile } from './tableFile.ts'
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
  const start = (seeded = (time: Date) => province(time)) => {
    const { tables, journal, replaced } = tableFile(file, seeded, new Date())
    return { records: new Records(tables, journal), replaced }
  }
  return { path, file, start }
}

test('what was settled survives a kill and a torn last line', () => {
  const { file, start } = folder()
  const first = start()
  first.records.settle(() => {
    trips(first).add({ id: 'T2', start: '2026-03-04 08:00:00' })
    trips(first).change('T1', { start: '2026-03-04 09:00:00' })
  })
  trips(first).remove('T2')
  appendFileSync(file, '[["trips","T3",{"id"')

  const second = start()
  expect(second.replaced).toBe('')
  expect(trips(second).rows.map(({ start }) => start)).toEqual(['2026-03-04 09:00:00', '2026-03-04 08:00:00'])
  second.records.settle(() => trips(second).remove('T2'))
  expect(trips(start()).size).toBe(1)
})

test('tables that grew from another seed are kept under their date', () => {
  const { path, start } = folder()
  start()
  const { replaced, records } = start((time) => province(time, [{ id: 'T2', start: '' }]))
  expect(trips({ records }).size).toBe(2)
  expect(readdirSync(path).map((name) => join(path, name))).toContain(replaced)
  expect(replaced).toMatch(/json\.\d{4}(-\d\d){5}$/)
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
