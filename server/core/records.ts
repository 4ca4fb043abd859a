import { Refusal } from './refusal.ts'

/** The rows of every table, by the table's name. Rows never change in place, so platforms can share them. */
export type Stored = Record<string, readonly object[]>

export interface Holder {
  records: Records
}

/** Names a table once; `table(platform)` is then that platform's copy of it. */
export const defineTable =
  <Row extends object>(name: string, key: keyof Row & string) =>
  ({ records }: Holder) =>
    records.table<Row>(name, key)

const series = defineTable<{ name: string; last: number }>('series', 'name')

/** The tables of one platform. A table is made when it is first asked for. */
export class Records {
  #tables = new Map<string, Table<object>>()

  constructor(
    private stored: Stored = {},
    private changed = () => {},
  ) {}

  table<Row extends object>(name: string, key: keyof Row & string) {
    let table = this.#tables.get(name) as Table<Row> | undefined
    if (!table) {
      table = new Table<Row>(name, key, (this.stored[name] ?? []) as readonly Row[], this.changed)
      this.#tables.set(name, table as unknown as Table<object>)
    }
    return table
  }

  snapshot(): Stored {
    const used = [...this.#tables].map(([name, table]) => [name, table.rows])
    return { ...this.stored, ...Object.fromEntries(used) }
  }
}

export class Table<Row extends object> {
  #rows = new Map<string, Readonly<Row>>()
  #indexes = new Map<keyof Row, Map<string, Set<string>>>()

  constructor(
    readonly name: string,
    readonly key: keyof Row & string,
    rows: readonly Row[],
    private changed: () => void,
  ) {
    for (const row of rows) this.#rows.set(String(row[key]), row)
  }

  get rows(): Readonly<Row>[] {
    return [...this.#rows.values()]
  }

  get size() {
    return this.#rows.size
  }

  find(key: unknown): Readonly<Row> | undefined {
    return this.#rows.get(String(key))
  }

  /** The row of this key, or a refusal. */
  get(key: unknown): Readonly<Row> {
    const row = this.find(key)
    if (!row) throw new Refusal('记录不存在', 404)
    return row
  }

  /** The rows whose field holds this value, found through an index. */
  by(field: keyof Row, value: unknown): Readonly<Row>[] {
    let index = this.#indexes.get(field)
    if (!index) {
      index = new Map()
      this.#indexes.set(field, index)
      for (const [key, row] of this.#rows) enter(index, row[field], key)
    }
    return [...(index.get(String(value)) ?? [])].map((key) => this.#rows.get(key)!)
  }

  /** Adds the row; one with the same key gives way. */
  add(row: Row): Readonly<Row> {
    const key = String(row[this.key])
    const former = this.#rows.get(key)
    for (const [field, index] of this.#indexes) {
      if (former && former[field] !== row[field]) index.get(String(former[field]))?.delete(key)
      enter(index, row[field], key)
    }
    this.#rows.set(key, Object.freeze(row))
    this.changed()
    return row
  }

  /** Merges the changes into the row; its key stays. */
  change(key: unknown, changes: Partial<Row>): Readonly<Row> {
    const row = this.get(key)
    return this.add({ ...row, ...changes, [this.key]: row[this.key] })
  }

  remove(key: unknown) {
    const row = this.get(key)
    for (const [field, index] of this.#indexes) index.get(String(row[field]))?.delete(String(key))
    this.#rows.delete(String(key))
    this.changed()
  }
}

function enter(index: Map<string, Set<string>>, value: unknown, key: string) {
  const keys = index.get(String(value))
  if (keys) keys.add(key)
  else index.set(String(value), new Set([key]))
}

/** The next key of a series, counted behind its prefix. */
export function nextKey(platform: Holder, prefix: string, digits = 4) {
  const last = (series(platform).find(prefix)?.last ?? 0) + 1
  series(platform).add({ name: prefix, last })
  return prefix + String(last).padStart(digits, '0')
}

/** A key such as "YC202601050003": the third of that day. */
export const nextKeyOfDay = (platform: Holder & { time: () => string }, prefix: string) =>
  nextKey(platform, prefix + platform.time().slice(0, 10).replaceAll('-', ''))
