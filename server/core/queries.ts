import type { FormPage } from '../../src/kit/reading/pagedList.ts'

export type Query = Record<string, string>

/**
 * Tests for rows, by the name of the query parameter. Missing and empty parameters are ignored.
 * The names in `Known` must have a test, others may.
 */
export type Filters<Row, Known extends string = never> = Record<string, Test<Row>> & Record<Known, Test<Row>>
type Test<Row> = (row: Row, value: string) => boolean

export function filter<Row>(rows: readonly Row[], query: Query, filters: Filters<Row>) {
  const tests = Object.entries(filters)
    .map(([name, keeps]) => ({ keeps, value: String(query[name] ?? '').trim() }))
    .filter(({ value }) => value !== '')
  return rows.filter((row) => tests.every(({ keeps, value }) => keeps(row, value)))
}

/** Clients send the same value as a number or as a string. */
export const isSameValue = (held: unknown, asked: unknown) => String(held ?? '') === String(asked ?? '')
export const includes = (held: unknown, part: string) => String(held ?? '').includes(part)
export const oneOf = (held: unknown, list: string) => list.split(',').includes(String(held ?? ''))

/** Times are strings like "2026-03-04 08:00:00", so comparing the strings compares the times. */
export const notBefore = (time: string | undefined, bound: string) => Boolean(time) && time! >= bound

/** Screens send the last day of a range as its midnight, but mean the whole day. */
export function notAfter(time: string | undefined, bound: string) {
  const isDay = bound.length === 10 || bound.endsWith('00:00:00')
  return Boolean(time) && (isDay ? time!.slice(0, 10) <= bound.slice(0, 10) : time! <= bound)
}

/** Returns one page of the rows. `first` is the number of the first page: 0 in most lists, 1 in others. */
export function page<Row>(rows: readonly Row[], index = '0', size = '10', first = 0) {
  const length = Math.max(1, Number(size) || 10)
  const start = Math.max(0, (Number(index) || first) - first) * length
  return rows.slice(start, start + length)
}

/** The response of most lists: one page of rows and the total number of rows. */
export function paged<Row>(rows: readonly Row[], { page: index, size }: Query) {
  return { data: page(rows, index, size), recordsTotal: rows.length }
}

/** The response of lists on the older interface: one page of rows and the number of pages. */
export const formPage = <Row>(rows: readonly Row[], { PageIndex, PageSize }: Query) =>
  ({
    dataList: page(rows, PageIndex, PageSize),
    pages: Math.ceil(rows.length / (Number(PageSize) || 10)),
  }) satisfies FormPage<Row>

const operators = new Map<string, (held: unknown, value: string) => boolean>([
  ['equals', isSameValue],
  ['contains', includes],
  ['greaterOrEqualThan', (held, bound) => compare(held, bound) >= 0],
  [
    'lessOrEqualThan',
    (held, bound) => (isNumber(bound) ? compare(held, bound) <= 0 : notAfter(String(held ?? ''), bound)),
  ],
])

const isNumber = (text: unknown) => text !== '' && !Number.isNaN(Number(text))

function compare(held: unknown, bound: unknown) {
  if (isNumber(held) && isNumber(bound)) return Number(held) - Number(bound)
  return String(held ?? '').localeCompare(String(bound ?? ''))
}

/** Returns the page for a criteria query (`field.operator=value`, `sort=field,desc`). */
export function criteria<Row extends object>(rows: readonly Row[], query: Query) {
  const filters = Object.keys(query).flatMap((name) => {
    const [field, operator] = name.split('.')
    const test = operators.get(operator)
    return test ? [[name, (row: Row, value: string) => test(row[field as keyof Row], value)] as const] : []
  })
  const found = filter(rows, query, Object.fromEntries(filters))
  return paged(sorted(found, query.sort), query)
}

function sorted<Row extends object>(rows: Row[], order = '') {
  const [field, direction] = order.split(',') as [keyof Row, string]
  if (!field) return rows
  const turn = direction === 'desc' ? -1 : 1
  return rows.toSorted((one, other) => turn * compare(one[field], other[field]))
}
