import { type Query, withoutEmpty } from './address'

/** Decides whether a response is a success. Response codes may be strings or numbers. */
export type Success = (body: unknown, status: number) => boolean

type Fields = Record<string, unknown>

const field = (body: unknown, name: string) => (body as Fields | null)?.[name]
const isOneOf = (value: unknown, codes: number[]) =>
  value !== undefined && value !== null && value !== '' && codes.includes(Number(value))

const has =
  (name: string, ...codes: number[]): Success =>
  (body) =>
    isOneOf(field(body, name), codes)

export const code0 = has('code', 0)
export const code200 = has('code', 200)
export const code0or200 = has('code', 0, 200)
export const code0or100or200 = has('code', 0, 100, 200)
export const result0 = has('result', 0)
export const resultCode100 = has('resultCode', 100)
export const msg1 = has('msg', 1)

export const batchDone: Success = (body, status) =>
  code0or200(body, status) && isOneOf(field(field(body, 'data'), 'fail_count'), [0])

/** Accepts any 2xx response, even an empty one, unless its body has an error code. */
export const anyReply: Success = (body) => !isRefusal(body)

export const status200: Success = (body, status) => status === 200 && !isRefusal(body)

/** For endpoints that return a bare record or list, whose own fields may include `code` or `message`. */
export const recordPresent: Success = (body) => Boolean(body) && !(isRefusal(body) && isMereEnvelope(body!))

export const bodyPresent: Success = (body) => Boolean(body) && !isRefusal(body)

export const dataPresent: Success = (body) => Boolean(field(body, 'data')) && !isRefusal(body)

/** Accepts non-empty `data` whatever the code, except with `data.message`: some servers send errors there. */
export const dataGiven: Success = (body) => {
  const data = field(body, 'data')
  if (typeof data !== 'object' || data === null || field(data, 'message') !== undefined) return false
  return Object.values(data).some((value) => value !== undefined && value !== null)
}

/** Default for `get`: a response with data succeeds whatever its code; without data, the code decides. */
export const dataOrCode: Success = (body, status) => dataGiven(body, status) || bodyPresent(body, status)

const hasRows = (rows: unknown) => Array.isArray(rows) && rows.length > 0

/** Only for reads: a refused write may also return data. Accepts anything but an error code without data. */
export const dataOrNoError: Success = (body, status) =>
  dataGiven(body, status) || hasRows(field(body, 'dataList')) || anyReply(body, status)

/** Only for reads. Requires `data`, which may be an empty list unless the response has an error code. */
export const dataWithAnyCode: Success = (body, status) => dataGiven(body, status) || dataPresent(body, status)

/** Values of `code` and `resultCode` that don't mean an error. */
const harmless = { code: [0, 100, 200], resultCode: [100] }

export const isRefusal = (body: unknown) =>
  Object.entries(harmless).some(([name, codes]) => {
    const code = field(body, name)
    return code !== undefined && code !== null && !isOneOf(code, codes)
  })

const envelopeMembers = [
  ...['code', 'resultCode', 'success', 'msg', 'message', 'errorMsg', 'detail', 'type', 'data'],
  ...['recordsTotal', 'totalSize', 'timestamp'],
]
/** Ignores empty members, which some servers add to an error. */
const isMereEnvelope = (body: object) =>
  Object.keys(withoutEmpty(body as Query)).every((name) => envelopeMembers.includes(name))
