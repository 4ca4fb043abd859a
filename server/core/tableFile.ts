import {
  chmodSync,
  chownSync,
  fdatasyncSync,
  ftruncateSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  truncateSync,
  writeFileSync,
} from 'node:fs'
import { gunzipSync, gzipSync } from 'node:zlib'
import { applyChanges, type Change, type Journal, type Stored } from './records.ts'
import { realFile } from './soleUse.ts'
import { formatTime } from './time.ts'

/**
 * Stores the tables in a file: all of them in the first line, then a line with the changes of each request.
 * On start, the changes are merged into the tables. A file that can't be used is renamed and replaced.
 */
export function tableFile(path: string, version: number, seeded: () => Stored) {
  const file = realFile(path)
  const { mode, uid, gid, mtime, size } = statSync(file)
  const { kept, left = [], fault } = size ? read(file, version) : {}
  const tables = kept ?? seeded()
  const aside = fault && `${file}.${formatTime(mtime).replace(/\D/g, '-')}`
  const draft = `${file}.new`
  try {
    const text = line({ version, tables: packed(tables) }) + (left.length ? line(left) : '')
    writeFileSync(draft, text, { flush: true, mode: 0o600 })
    try {
      chownSync(draft, uid, gid)
    } catch {
      // Ignores the error: only root can change the owner of a file.
    }
    chmodSync(draft, mode)
    if (aside) renameSync(file, aside)
    renameSync(draft, file)
  } catch (error) {
    rmSync(draft, { force: true })
    // If the disk is full, the existing file stays in use.
    if (!kept) throw error
  }

  const output = openSync(file, 'a')
  let length = statSync(file).size
  const journal: Journal = {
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
  const notice = aside && `原有数据${fault}，本地平台重新开始；原有数据保存在 ${aside}`
  return { tables, journal, notice }
}

const line = (value: object) => `${JSON.stringify(value)}\n`

/** Keeps only the last state of each changed row. A row that is removed and added again comes last. */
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

/** Uncompressed, the tables would take eight times the space. */
const packed = (tables: Stored) => gzipSync(JSON.stringify(tables), { level: 1 }).toString('base64')
const unpacked = (text: string): Stored => JSON.parse(gunzipSync(Buffer.from(text, 'base64')).toString())

/** Returns the tables, or why they are unusable. Drops an incomplete last line, which was never confirmed. */
function read(file: string, version: number): { kept?: Stored; left?: Change[]; fault?: string } {
  const bytes = readFileSync(file)
  const end = bytes.lastIndexOf('\n') + 1
  try {
    const [first, ...changes] = bytes
      .toString('utf8', 0, end)
      .split('\n')
      .filter(Boolean)
      .map((text) => JSON.parse(text))
    if (first.version !== version) return { fault: '不适用于此版本' }
    const { tables, left } = applyChanges(unpacked(first.tables), changes.flat())
    truncateSync(file, end)
    return { kept: tables, left }
  } catch (error) {
    return { fault: `无法读取（${(error as Error).message}）` }
  }
}
