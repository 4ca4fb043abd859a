/** What a reply must hold to count as a success; each endpoint names its test. Codes compare loosely. */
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

/** Any reply with a status of the 200 family, unless it is an envelope that carries a refusal. */
export const anyReply: Success = (body) => !isRefusal(body)

export const status200: Success = (body, status) => status === 200 && !isRefusal(body)

/** A record or list without an envelope: its own fields may be called `code` or `message`. */
export const recordPresent: Success = (body) => Boolean(body) && !(isRefusal(body) && isMereEnvelope(body!))

export const bodyPresent: Success = (body) => Boolean(body) && !isRefusal(body)

export const dataPresent: Success = (body) => Boolean(field(body, 'data')) && !isRefusal(body)

/** Whatever code stands beside it; but a refusal may have its reason there, or an empty list or record. */
export const dataGiven: Success = (body) => {
  const data = field(body, 'data')
  if (typeof data !== 'object' || data === null || field(data, 'message') !== undefined) return false
  return Object.values(data).some((value) => value !== undefined && value !== null)
}

/** For a reading that nobody measures by its code: data are data, and only without any does the code decide. */
export const dataOrCode: Success = (body, status) => dataGiven(body, status) || bodyPresent(body, status)

/** The codes of each kind of envelope that refuse nothing. */
const harmless = { code: [0, 100, 200], resultCode: [100] }

export const isRefusal = (body: unknown) =>
  Object.entries(harmless).some(([name, codes]) => {
    const code = field(body, name)
    return code !== undefined && code !== null && !isOneOf(code, codes)
  })

const envelopeMembers = ['code', 'resultCode', 'msg', 'message', 'errorMsg', 'detail', 'type', 'data']
const isMereEnvelope = (body: object) => Object.keys(body).every((name) => envelopeMembers.includes(name))
