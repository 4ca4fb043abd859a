import { createHash } from 'node:crypto'
import {
  existsSync,
  fdatasyncSync,
  ftruncateSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  statSync,
  truncateSync,
  writeFileSync,
} from 'node:fs'
import { dirname } from 'node:path'
import { gunzipSync, gzipSync } from 'node:zlib'
import type { Change, Journal, Stored } from './records.ts'
import { written } from './time.ts'

/** The first line of a file that holds changes alone: the time for which its tables were seeded, and what the seed was. */
interface Origin {
  seededAt: number
  seed: string
}

/**
 * Keeps the tables in a file: the first line holds all of them, each other one what was changed together since. Tables
 * of another version are put aside, since this code would not understand them.
 */
export function tableFile(file: string, version: number, seeded: (time: Date) => Stored, now: Date) {
  const found = read(file, version)
  const kept = found && (found.tables ?? seedOf(found.origin, seeded))
  const tables = kept ?? seeded(now)
  const past = kept ? found.past : []
  const replaced =
    existsSync(file) && !kept ? `${file}.${written(statSync(file).mtime).replace(/\D/g, '-')}` : ''
  if (replaced) renameSync(file, replaced)
  if (!found?.tables) {
    mkdirSync(dirname(file), { recursive: true })
    const draft = `${file}.new`
    writeFileSync(draft, line({ version, tables: packed(tables) }) + (past.length ? line(past) : ''), {
      flush: true,
    })
    renameSync(draft, file)
  }

  const output = openSync(file, 'a')
  let length = statSync(file).size
  const journal: Journal = {
    past,
    keep(changes) {
      const bytes = Buffer.from(line(lastStates(changes)))
      try {
        writeFileSync(output, bytes)
        fdatasyncSync(output)
      } catch (error) {
        ftruncateSync(output, length)
        throw error
      }
      length += bytes.length
    },
  }
  return { tables, journal, replaced }
}

const line = (value: object) => `${JSON.stringify(value)}\n`

/** A business writes a row several times before it is done. Whatever is added after its removal comes last. */
function lastStates(changes: Change[]) {
  const states: Change[] = []
  const places = new Map<string, number>()
  for (const change of changes) {
    const [table, key, row] = change
    const name = `${table} ${key}`
    const place = (row && places.get(name)) ?? states.length
    states[place] = change
    if (row) places.set(name, place)
    else places.delete(name)
  }
  return states
}

/** As plain text they would take eight times the place. */
const packed = (tables: Stored) => gzipSync(JSON.stringify(tables), { level: 1 }).toString('base64')
const unpacked = (text: string): Stored => JSON.parse(gunzipSync(Buffer.from(text, 'base64')).toString())

/** Nothing where the file can't be read. A last line without its end was never confirmed, so it goes. */
function read(file: string, version: number) {
  if (!existsSync(file)) return
  const bytes = readFileSync(file)
  const end = bytes.lastIndexOf('\n') + 1
  try {
    const [first, ...changes] = bytes
      .toString('utf8', 0, end)
      .split('\n')
      .filter(Boolean)
      .map((text) => JSON.parse(text))
    const tables = first.version === version ? unpacked(first.tables) : undefined
    truncateSync(file, end)
    return { tables, origin: first as Origin, past: changes.flat() as Change[] }
  } catch {
    return
  }
}

/** The tables from which a file of changes alone has grown, as long as they can still be made. */
function seedOf({ seededAt, seed }: Origin, seeded: (time: Date) => Stored) {
  const tables = seed ? seeded(new Date(seededAt)) : undefined
  return tables && digest(tables) === seed ? tables : undefined
}

/** Passwords are salted anew each time. */
export const digest = (tables: Stored) =>
  createHash('sha256')
    .update(JSON.stringify(tables, (name, value) => (name === 'password' ? '' : value)))
    .digest('hex')
