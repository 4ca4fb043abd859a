import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import type { Stored } from './records.ts'

interface Kept {
  /** The time for which the tables were seeded, and what the seed was then. */
  seededAt: number
  seed: string
  tables: Stored
}

/**
 * Keeps the tables in a file. They count only while the seed from which they grew is still what the platform
 * would make for that time: beside other tables or keys they would make no sense.
 */
export function tableFile(file: string, seeded: (time: Date) => Stored, now: Date) {
  const former = read(file)
  const fits = former?.seededAt && former.seed === digest(seeded(new Date(former.seededAt)))
  const isOutdated = existsSync(file) && !fits
  if (isOutdated) renameSync(file, `${file}.old`)
  const kept = fits ? former : { seededAt: now.getTime(), seed: digest(seeded(now)), tables: seeded(now) }

  let waiting: NodeJS.Timeout | undefined
  return {
    tables: kept.tables,
    isOutdated,
    /** Writes soon, several changes at once; a crash leaves the file whole. */
    save(tables: () => Stored) {
      waiting ??= setTimeout(() => {
        waiting = undefined
        mkdirSync(dirname(file), { recursive: true })
        writeFileSync(`${file}.new`, JSON.stringify({ ...kept, tables: tables() }))
        renameSync(`${file}.new`, file)
      }, 300)
    },
  }
}

function read(file: string) {
  try {
    return JSON.parse(readFileSync(file, 'utf8')) as Kept
  } catch {
    return undefined
  }
}

/** Passwords are salted anew each time. */
export const digest = (tables: Stored) =>
  createHash('sha256')
    .update(JSON.stringify(tables, (name, value) => (name === 'password' ? '' : value)))
    .digest('hex')
