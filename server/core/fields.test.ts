/*
 * Checks one shared reader against bodies it must accept, some of them converted on the way, and
 * bodies it must refuse.
 */
import { expect, test } from 'vitest'
import { fieldReader } from './fields.ts'

const { fields, read } = fieldReader()
fields({
  cars: 'records',
  ids: 'list',
  start: 'time',
  fee: 'amount',
  count: 'count',
  rows: 'jsonList',
  data: 'parts',
  carNo: 'text',
})

test.each([
  { sent: { name: '李明', code: 3, isAgreed: true }, taken: { name: '李明', code: 3, isAgreed: true } },
  { sent: { name: null, cars: null, ids: '', start: '' }, taken: { cars: [], ids: [], start: '' } },
  { sent: [{ start: '2028-02-29 23:59:59' }, { start: '2026-03-04T02:00:00.000Z' }] },
  { sent: { cars: [{ fee: '12.50', count: 2 }], rows: '[{"fee":1}]', ids: ['a', 1] } },
  { sent: { carNo: 7 }, taken: { carNo: '7' } },
  { sent: { remark: 'constructor', ids: ['toString'] } },
  { sent: { data: { id: 1 } } },
])('a valid request body is accepted: %j', ({ sent, taken = sent }) => {
  // `toEqual` ignores undefined properties, so `name: null`, which is read as undefined, matches a
  // `taken` without `name`.
  expect(read(sent)).toEqual(taken)
})

// `JSON.parse` makes `__proto__` an own property, which an object literal would not. The key `0`
// is numbered, so its null is refused instead of being read as a missing value.
test.each([
  { name: {} },
  { name: ['a'] },
  { constructor: 'a' },
  { name: 'x'.repeat(10_000) },
  { code: 1e15 },
  { cars: [null] },
  { cars: ['a'] },
  { cars: {} },
  { cars: [{ start: '2026-02-29' }] },
  { start: '2026-13-45 99:99' },
  { start: 'abc' },
  { fee: '99999999999999999999' },
  { fee: -5 },
  { count: 1.5 },
  { rows: '[{' },
  { rows: '[{"fee":"abc"}]' },
  { rows: 'true' },
  { data: 'a' },
  { 0: null },
  JSON.parse('{ "__proto__": "a" }'),
  [null],
])('a request body with invalid data is refused (case %#)', (sent) => {
  // `toThrow` matches part of the message, because the reader appends the field name, as in
  // "：fee".
  expect(() => read(sent)).toThrow('请求数据格式不正确')
})
