import { Refusal } from './refusal.ts'

type Read = (value: unknown) => unknown
type Member = [name: string, value: unknown]

/** Upper limits. The largest numbers in requests are times in milliseconds. */
const most = { length: 5000, number: 1e13 }

/** Accepts a string, number or boolean within the limits. */
export function plain(value: unknown) {
  const isSound =
    typeof value === 'string'
      ? value.length <= most.length
      : typeof value !== 'object' && Math.abs(Number(value)) <= most.number
  return isSound ? value : fault()
}

/** Validators for the kinds of fields. The endpoints check for missing and empty values themselves. */
const kinds = {
  plain,
  text: (value: unknown) => String(plain(value)),
  time: (value: unknown) => (isOnCalendar(String(value)) ? value : fault()),
  /** Yuan, kilometres or litres, as a number or a numeric string. */
  amount: (value: unknown) => (Number(plain(value)) >= 0 && Number(value) < 1e10 ? value : fault()),
  count: (value: unknown) => (/^\d{1,5}$/.test(String(value)) ? value : fault()),
  /** For a field that has different types in different requests. */
  any: (value: unknown, read: Read) => read(value),
  record: (value: unknown, read: Read) => (isRecord(value) ? read(value) : fault()),
  records: (value: unknown, read: Read) =>
    Array.isArray(value) && value.every(isRecord) ? read(value) : fault(),
  list: (value: unknown, read: Read) => (Array.isArray(value) ? read(value) : fault()),
  /** An object in some requests, an array in others. */
  parts: (value: unknown, read: Read) => (typeof value === 'object' ? read(value) : fault()),
  /** An array or object, encoded as a JSON string. */
  json: (value: unknown, read: Read) => JSON.stringify(kinds.parts(JSON.parse(String(value)), read)),
  jsonList: (value: unknown, read: Read) => JSON.stringify(kinds.list(JSON.parse(String(value)), read)),
}
const lists: (keyof typeof kinds)[] = ['records', 'list', 'parts']

export type FieldKinds = Record<string, keyof typeof kinds>

const malformed = '请求数据格式不正确'
const fault = (): never => {
  throw new Refusal(malformed)
}

const isRecord = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

function isOnCalendar(text: string) {
  const form = /^(\d{4})[-/](\d\d?)[-/](\d\d?)(?:[ T](\d\d?):(\d\d)(?::(\d\d))?(?:\.\d+)?Z?)?$/
  const [, year, month, day, ...clock] = (form.exec(text) ?? []).map(Number)
  const days = new Date(Date.UTC(year, month, 0)).getUTCDate()
  const isDay = month >= 1 && month <= 12 && day >= 1 && day <= days
  return isDay && !clock.some((part, index) => part > (index ? 59 : 23))
}

/**
 * Validates request bodies by field name. A field is a string, number or boolean, unless an area declares another
 * kind with `fields`. The kind of a name is the same in all requests.
 */
export function fieldReader() {
  const kindByName = new Map<string, keyof typeof kinds>()

  const read: Read = (value) => {
    if (Array.isArray(value))
      return value.map((item) => (typeof item === 'object' ? read(item) : plain(item)))
    if (!isRecord(value)) return plain(value)
    return Object.fromEntries(Object.entries(value).map(readField))
  }
  const readField = ([name, value]: Member): Member => {
    const isNumbered = /^\d+$/.test(name)
    const kind = kindByName.get(name) ?? (isNumbered ? 'record' : 'plain')
    // Forms send null or "" for a missing value. In a batch, whose keys are numbers, each record is required.
    if ((value === null || value === '') && !isNumbered)
      return [name, lists.includes(kind) ? [] : (value ?? undefined)]
    try {
      // Prevents prototype pollution (`__proto__`).
      if (name in Object.prototype) fault()
      return [plain(name) as string, kinds[kind](value, read)]
    } catch (error) {
      const isNamed = error instanceof Refusal && error.message !== malformed
      throw isNamed ? error : new Refusal(`${malformed}：${name}`)
    }
  }

  return {
    read,
    fields(kindsOf: FieldKinds) {
      for (const [name, kind] of Object.entries(kindsOf)) {
        if ((kindByName.get(name) ?? kind) !== kind) throw new Error(`${name} is declared with two types`)
        kindByName.set(name, kind)
      }
    },
  }
}
