/*
 * Starts the storage repeatedly on one temporary file and compares what each start finds with what
 * was written before. A crash is played by leaving the first `Records` as it is and reading the
 * file anew; torn text, a foreign table, another version and a full disk are forced through the
 * file system. The last test does without a file and gives `Records` a journal that fails.
 */
import { appendFileSync, mkdtempSync, readdirSync, readFileSync, rmSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { defineTable, type Journal, Records } from './records.ts'
import { tableFile } from './tableFile.ts'

interface Trip {
  id: string
  start: string
}
const trips = defineTable<Trip>('trips', 'id')

function folder() {
  const path = mkdtempSync(join(tmpdir(), 'tables-'))
  onTestFinished(() => rmSync(path, { recursive: true }))
  const file = join(path, 'tables.json')
  const start = ({ version = 1, extra = [] as Trip[] } = {}) => {
    const seeded = () => ({ trips: [{ id: 'T1', start: '' }, ...extra] })
    const { tables, journal, notice } = tableFile(file, version, seeded)
    return { records: new Records(tables, journal), notice }
  }
  return { path, file, start }
}

test('stored changes survive a crash, even if the last line of the file is incomplete', () => {
  const { file, start } = folder()
  const first = start()
  first.records.settle(() => {
    trips(first).add({ id: 'T2', start: '2026-03-04 08:00:00' })
    trips(first).remove('T1')
    // T1 was removed before, so it gets a new place after T2: the stored line holds T2, the
    // removal of T1 and its state of 09:00.
    trips(first).add({ id: 'T1', start: '2026-03-04 07:00:00' })
    trips(first).change('T1', { start: '2026-03-04 09:00:00' })
  })
  // Outside `settle`, this removal does not reach the file, so T2 is there again after the
  // restart.
  trips(first).remove('T2')
  // No line break ends this text, so `read` cuts it off and reports no fault.
  appendFileSync(file, '[["trips","T3",{"id"')

  const second = start()
  expect(second.notice).toBeUndefined()
  expect(trips(second).rows.map(({ start }) => start)).toEqual(['2026-03-04 08:00:00', '2026-03-04 09:00:00'])
  second.records.settle(() => trips(second).remove('T2'))
  expect(trips(start()).size).toBe(1)
})

test('when the platform starts, it merges stored changes into the tables, except changes to unknown tables', () => {
  const { file, start } = folder()
  const first = start()
  const foreign = '[["flights","F1",{"id":"F1"}]]'
  appendFileSync(file, `${foreign}\n`)
  for (const id of ['T2', 'T3']) first.records.settle(() => trips(first).add({ id, start: '' }))
  for (let starts = 0; starts < 2; starts++) {
    expect(trips(start()).size).toBe(3)
    // The first line has taken in T2 and T3. The foreign change is written out again at each
    // start, and the empty string follows the last line break.
    expect(readFileSync(file, 'utf8').split('\n').slice(1)).toEqual([foreign, ''])
  }
})

test('if the stored tables cannot be used, their file is renamed, and a message gives the reason', () => {
  const { file, path, start } = folder()
  const first = start()
  first.records.settle(() => trips(first).add({ id: 'T2', start: '' }))
  expect(trips(start({ extra: [{ id: 'T3', start: '' }] })).rows.map(({ id }) => id)).toEqual(['T1', 'T2'])

  const { notice, records } = start({ version: 2 })
  expect(trips({ records }).size).toBe(1)
  expect(notice).toMatch(/^原有数据不适用于此版本.*json\.\d{4}(-\d\d){5}$/)
  expect(readdirSync(path).map((name) => join(path, name))).toContain(notice?.split(' ').at(-1))
  // The line break makes this line count as complete, so it is parsed and fails instead of being
  // dropped.
  appendFileSync(file, 'torn\n')
  expect(start({ version: 2 }).notice).toMatch(/^原有数据无法读取（.*JSON/)
})

test('if the disk is full, the stored tables can still be read, and their file is not renamed', () => {
  const { file, path, start } = folder()
  const first = start()
  first.records.settle(() => trips(first).add({ id: 'T2', start: '' }))
  const startOnFullDisk = (version: number) => {
    // Writes to `/dev/full` fail for lack of space. The link is needed anew for each start,
    // because `tableFile` removes the draft after the error.
    symlinkSync('/dev/full', `${file}.new`)
    return start({ version })
  }
  expect(trips(startOnFullDisk(1)).size).toBe(2)
  // Version 2 can't use the stored tables, so there is nothing to fall back on; the error comes
  // before the old file is renamed.
  expect(() => startOnFullDisk(2)).toThrow()
  expect(readdirSync(path)).toEqual(['tables.json'])
  expect(trips(start()).size).toBe(2)
})

test('if the changes of a request cannot be stored, all of them are undone', () => {
  const full: Journal = {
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
    // Fails the test if it runs: work put off until afterwards must be dropped with the changes.
    records.afterwards(() => expect.fail('tells what never was'))
  }
  expect(() => records.settle(comeBack)).toThrow('no space')
  expect(trips({ records }).rows).toEqual(seeded)
  expect([starting('planned').length, starting('back').length]).toEqual([1, 0])

  // The full disk only prevents writing. Reads succeed, even if an earlier change is not stored yet.
  trips({ records }).add({ id: 'T3', start: 'back' })
  expect(records.settle(() => starting('back').length)).toBe(1)
})
