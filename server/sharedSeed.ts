/*
 * Returns seeded tables from a file named after the start time in milliseconds, if the digest kept
 * inside matches the present code; otherwise it seeds and replaces the file.
 */
import { createHash, randomUUID } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { deserialize, serialize } from 'node:v8'
import type { Stored } from './core/records.ts'

const root = fileURLToPath(new URL('..', import.meta.url))

/** Caches the sample data on the disk for all test processes, until the code changes. */
export function sharedSeed(time: Date, seed: (time: Date) => Stored): Stored {
  const folder = join(root, 'node_modules/.cache/seeds')
  const file = join(folder, String(time.getTime()))
  const code = digestOfCode()
  const kept = existsSync(file) && (deserialize(readFileSync(file)) as { code: string; tables: Stored })
  if (kept && kept.code === code) return kept.tables

  const tables = seed(time)
  // Renaming a finished draft of its own lets several processes write at once, and a reader
  // doesn't meet a half-written file.
  const draft = `${file}.${randomUUID()}`
  mkdirSync(folder, { recursive: true })
  writeFileSync(draft, serialize({ code, tables }))
  renameSync(draft, file)
  return tables
}

/** Includes the client's code, because the platform imports parts of it. */
function digestOfCode() {
  const digest = createHash('sha256').update(process.version)
  for (const folder of ['server', 'src']) {
    const names = readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' })
    // Sorting makes the digest independent of the directory's order. Tests and declaration files
    // are left out, so editing them keeps the cache.
    for (const name of names.filter((name) => /(?<!\.test|\.d)\.ts$/.test(name)).sort()) {
      digest.update(readFileSync(join(root, folder, name)))
    }
  }
  return digest.digest('hex')
}
