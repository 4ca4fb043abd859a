import { Refusal } from './refusal.ts'

/** The rows of all tables, by table name. Rows are immutable, so several platforms can share them. */
export type Stored = Record<string, readonly object[]>

export interface WithTables {
  records: Records
}

/** The name of each table's key field, by table name. */
const keyFields = new Map<string, string>()

/** Defines a table. The returned function gives access to it on a platform: `table(platform)`. */
export function defineTable<Row extends object>(name: string, key: keyof Row & string) {
  keyFields.set(name, key)
  return ({ records }: WithTables) => records.table<Row>(name, key)
}

const series = defineTable<{ name: string; last: number }>('series', 'name')

/** The new state of a row. Without `row`, it was removed. */
export type Change = [table: string, key: string, row?: object]

/** Stores changes permanently. */
export interface Journal {
  /** Returns once the changes are on the disk, or throws. */
  keep(changes: Change[]): void
}

/** Applies changes to the tables. `left` contains changes of tables that the code no longer defines. */
export function applyChanges(stored: Stored, changes: Change[]) {
  const records = new Records(stored)
  const left: Change[] = []
  for (const change of changes) {
    const [name, key, row] = change
    const keyField = keyFields.get(name)
    const table = keyField && records.table<Record<string, unknown>>(name, keyField)
    if (!table) left.push(change)
    else if (row) table.add({ ...row })
    else if (table.find(key)) table.remove(key)
  }
  return { tables: records.snapshot(), left }
}

/** The tables of one platform. Each is created on its first use. */
export class Records {
  #tables = new Map<string, Table<object>>()
  #open: { change: Change; undo: () => void }[] = []
  #afterwards: (() => void)[] = []

  constructor(
    private stored: Stored = {},
    private journal?: Journal,
  ) {}

  table<Row extends object>(name: string, key: keyof Row & string) {
    let table = this.#tables.get(name) as Table<Row> | undefined
    if (!table) {
      const rows = new Map((this.stored[name] as Row[] | undefined)?.map((row) => [String(row[key]), row]))
      table = new Table<Row>(name, key, rows, (change, undo) => this.#open.push({ change, undo }))
      this.#tables.set(name, table as unknown as Table<object>)
    }
    return table
  }

  /** Undoes all changes if `work` throws. `work` must be synchronous, so that no other request intervenes. */
  whole<Result>(work: () => Result): Result {
    const before = this.#open.length
    const waiting = this.#afterwards.length
    try {
      return work()
    } catch (error) {
      for (const { undo } of this.#open.splice(before).reverse()) undo()
      this.#afterwards.length = waiting
      throw error
    }
  }

  /** Like `whole`, but also writes the changes to the journal. If writing fails, they are undone. */
  settle<Result>(work: () => Result): Result {
    const before = this.#open.length
    const result = this.whole(() => {
      const result = work()
      // Work that changes nothing skips the journal, so reading succeeds even on a full disk.
      if (this.#open.length === before) return result
      this.journal?.keep(this.#open.map(({ change }) => change))
      this.#open = []
      return result
    })
    for (const step of this.#afterwards.splice(0)) step()
    return result
  }

  /** Runs a step that can't be undone, such as sending a message, once the current `settle` has succeeded. */
  afterwards(step: () => void) {
    this.#afterwards.push(step)
  }

  snapshot(): Stored {
    const used = [...this.#tables].map(([name, table]) => [name, table.rows])
    return { ...this.stored, ...Object.fromEntries(used) }
  }
}

export class Table<Row extends object> {
  #rows: Map<string, Readonly<Row>>
  #indexes = new Map<keyof Row, Map<string, Set<string>>>()
  /** The position of each row, recorded from the first removal on. Undoing a removal restores the order. */
  #places?: Map<string, number>
  #nextPlace = 0

  constructor(
    readonly name: string,
    readonly key: keyof Row & string,
    rows: Map<string, Readonly<Row>>,
    private changed: (change: Change, undo: () => void) => void,
  ) {
    this.#rows = rows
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

  /** Returns the row with this key, or throws a `Refusal`. */
  get(key: unknown): Readonly<Row> {
    const row = this.find(key)
    if (!row) throw new Refusal('记录不存在', 404)
    return row
  }

  /** Returns the rows with this value in the field, using an index. */
  by(field: keyof Row, value: unknown): Readonly<Row>[] {
    let index = this.#indexes.get(field)
    if (!index) {
      index = new Map()
      this.#indexes.set(field, index)
      for (const [key, row] of this.#rows) enter(index, row[field], key)
    }
    return [...(index.get(String(value)) ?? [])].map((key) => this.#rows.get(key)!)
  }

  /** Adds the row, or replaces the row with the same key. */
  add(row: Row): Readonly<Row> {
    this.#replace(String(row[this.key]), Object.freeze(row))
    return row
  }

  /** Merges the changes into the row; its key stays. */
  change(key: unknown, changes: Partial<Row>): Readonly<Row> {
    const row = this.get(key)
    return this.add({ ...row, ...changes, [this.key]: row[this.key] })
  }

  remove(key: unknown) {
    this.get(key)
    this.#replace(String(key))
  }

  #replace(key: string, row?: Readonly<Row>) {
    const former = this.#rows.get(key)
    if (!row) this.#places ??= new Map([...this.#rows.keys()].map((key) => [key, this.#nextPlace++]))
    const place = this.#places?.get(key)
    this.#put(key, row)
    this.changed([this.name, key, row], () => {
      this.#put(key, former)
      if (!row) this.#putBack(key, place!)
      // New indexes are built on the next use, with the rows in their restored order.
      this.#indexes.clear()
    })
  }

  #put(key: string, row?: Readonly<Row>) {
    const former = this.#rows.get(key)
    for (const [field, index] of this.#indexes) {
      if (former && (!row || former[field] !== row[field])) index.get(String(former[field]))?.delete(key)
      if (row) enter(index, row[field], key)
    }
    if (row && !former) this.#places?.set(key, this.#nextPlace++)
    if (row) this.#rows.set(key, row)
    else this.#rows.delete(key)
  }

  #putBack(key: string, place: number) {
    const places = this.#places!.set(key, place)
    this.#rows = new Map([...this.#rows].sort(([one], [other]) => places.get(one)! - places.get(other)!))
  }
}

function enter(index: Map<string, Set<string>>, value: unknown, key: string) {
  const keys = index.get(String(value))
  if (keys) keys.add(key)
  else index.set(String(value), new Set([key]))
}

/** Returns the prefix with the next number of its series, such as "T0001". */
export function nextKey(platform: WithTables, prefix: string, digits = 4) {
  const last = (series(platform).find(prefix)?.last ?? 0) + 1
  series(platform).add({ name: prefix, last })
  return prefix + String(last).padStart(digits, '0')
}

/** Returns a key such as "YC202601050003", the third one of that day. */
export const nextKeyOfDay = (platform: WithTables & { time: () => string }, prefix: string) =>
  nextKey(platform, prefix + platform.time().slice(0, 10).replaceAll('-', ''))
