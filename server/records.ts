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

  find(key: unknown): Readonly<Row> | undefined {
    return this.#rows.get(String(key))
  }

  get size() {
    return this.#rows.size
  }

  /** The row of this key, or a refusal. */
  get(key: unknown): Readonly<Row> {
    const row = this.find(key)
    if (!row) throw new Refusal('记录不存在', 404)
    return row
  }

  add(row: Row): Readonly<Row> {
    this.#rows.set(String(row[this.key]), Object.freeze(row))
    this.changed()
    return row
  }

  /** Merges the changes into the row; its key stays. */
  change(key: unknown, changes: Partial<Row>): Readonly<Row> {
    const row = this.get(key)
    return this.add({ ...row, ...changes, [this.key]: row[this.key] })
  }

  remove(key: unknown) {
    this.#rows.delete(String(key))
    this.changed()
  }
}

/** A key such as "YC202601050003": the third of that day. */
export function nextKey(platform: Holder, prefix: string, digits = 4) {
  const last = (series(platform).find(prefix)?.last ?? 0) + 1
  series(platform).add({ name: prefix, last })
  return prefix + String(last).padStart(digits, '0')
}
