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
import type { Change, Journal, Stored } from './records.ts'
import { written } from './time.ts'

/** The time for which the tables were seeded, and what the seed was then. */
interface Origin {
  seededAt: number
  seed: string
}

/**
 * Keeps the tables in a file: the first line names their seed, each other one holds what was changed together.
 * They count only while the platform would still make that seed: beside other tables or keys they would make no sense.
 */
export function tableFile(file: string, seeded: (time: Date) => Stored, now: Date) {
  const { origin, past } = read(file)
  let tables = origin && seeded(new Date(origin.seededAt))
  const fits = tables && digest(tables) === origin?.seed
  const replaced =
    existsSync(file) && !fits ? `${file}.${written(statSync(file).mtime).replace(/\D/g, '-')}` : ''
  if (replaced) renameSync(file, replaced)
  if (!tables || !fits) {
    tables = seeded(now)
    mkdirSync(dirname(file), { recursive: true })
    writeFileSync(file, line({ seededAt: now.getTime(), seed: digest(tables) }))
  }

  const output = openSync(file, 'a')
  let length = statSync(file).size
  const journal: Journal = {
    past: fits ? past : [],
    keep(changes) {
      const bytes = Buffer.from(line(changes))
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

/** A last line without its end was never confirmed, so it goes. */
function read(file: string): { origin?: Origin; past: Change[] } {
  if (!existsSync(file)) return { past: [] }
  const bytes = readFileSync(file)
  const end = bytes.lastIndexOf('\n') + 1
  try {
    const [origin, ...past] = bytes
      .toString('utf8', 0, end)
      .split('\n')
      .filter(Boolean)
      .map((text) => JSON.parse(text))
    if (origin) truncateSync(file, end)
    return { origin, past: past.flat() }
  } catch {
    return { past: [] }
  }
}

/** Passwords are salted anew each time. */
export const digest = (tables: Stored) =>
  createHash('sha256')
    .update(JSON.stringify(tables, (name, value) => (name === 'password' ? '' : value)))
    .digest('hex')
