import { gzipSync } from 'node:zlib'
import express, { type Express, type Request, type Response } from 'express'
import { fieldReader, plain } from './fields.ts'
import type { Query } from './queries.ts'
import type { Records } from './records.ts'
import { PartRefused, Refusal } from './refusal.ts'
import type { Right } from './rights.ts'
import type { User } from './users.ts'

export type Fields = Record<string, unknown>

type ListsOf<Body> = {
  [Name in keyof Body]-?: NonNullable<Body[Name]> extends readonly unknown[] ? Name : never
}[keyof Body]

/** Makes all arrays of a body optional, because clients may omit them. */
export type Received<Body> = Body extends readonly unknown[]
  ? Body
  : Omit<Body, ListsOf<Body>> & Partial<Pick<Body, ListsOf<Body>>>

/** A parsed request. */
export interface OpenCall<Body = Fields> {
  query: Query
  params: Record<string, string>
  headers: Record<string, string | undefined>
  /** The parsed JSON body, or the text fields of a form. */
  body: Received<Body>
  file?: Upload
}

export interface Upload {
  name: string
  type: string
  bytes: Uint8Array
}

export interface Call<Body = Fields> extends OpenCall<Body> {
  user: User
}

/** A binary response, such as an image. */
export class Bytes {
  constructor(
    readonly type: string,
    readonly bytes: Uint8Array,
    readonly headers: Record<string, string> = {},
  ) {}
}

/** Wraps the result of a request (`yes`) or the reason for refusing it (`no`) in the response body. */
interface Envelope {
  yes(result: unknown): unknown
  no(reason: string): unknown
}

/** For clients that check the `code` in the body: a refusal has HTTP status 200 and its reason in `msg`. */
export const withCode0: Envelope = {
  yes: (data) => ({ code: '0', msg: '', data }),
  no: (msg) => ({ code: '1', msg }),
}
/** Like `withCode0`, for clients that expect the code "200". */
export const withCode200: Envelope = { ...withCode0, yes: (data) => ({ code: '200', msg: '', data }) }

const formEnvelope: Envelope = {
  yes: (result) => ({ resultCode: 100, ...(result as object) }),
  no: (errorMsg) => ({ resultCode: 1, errorMsg }),
}
const pelService: Envelope = {
  // Arrays are returned without an envelope.
  yes: (result) => (Array.isArray(result) ? result : { result: 0, message: '', ...(result as object) }),
  no: (message) => ({ result: 1, message }),
}

type Verb = 'get' | 'post' | 'put' | 'delete' | 'all'
/**
 * `right` checks the user and loads the `subject` for the handler. Without an envelope, the result is the
 * whole response body, and a refusal has an HTTP error status.
 */
type Register = <Body = Fields, Subject = unknown>(
  path: string,
  right: Right<Subject>,
  handler: (call: Call<Body>, subject: Subject) => unknown,
  envelope?: Envelope,
) => void
type RegisterOpen = <Body = Fields>(
  path: string,
  handler: (call: OpenCall<Body>) => unknown,
  envelope?: Envelope,
) => void

type Handler = (call: Call, subject?: unknown) => unknown

/** A registered endpoint. Without `right`, it needs no login. */
export interface Served {
  verb: Verb
  path: string
  right?: Right
}

/**
 * Registers endpoints. The changes of a request are saved before the response is sent, and undone if the
 * handler throws. A path can be registered only once, because Express would ignore the second handler.
 */
export function endpoints(app: Express, userOf: (token?: string) => User, records: Records) {
  const served: Served[] = []
  const { fields, read: readFields } = fieldReader()
  function serve({ verb, path, right }: Served, handler: Handler, envelope?: Envelope) {
    const isSame = (other: Served) =>
      other.path.toLowerCase() === path.toLowerCase() &&
      (other.verb === verb || [other.verb, verb].includes('all'))
    if (served.some(isSame)) throw new Error(`${path} is served twice`)
    served.push({ verb, path, right })
    const answer = (call: Call) => handler(call, right?.({ records }, call))
    app[verb](path, rawBody, async (request: Request, response: Response) => {
      try {
        const user = right ? userOf(request.get('Authorization')) : (undefined as unknown as User)
        const sent = await read(request)
        const body = readFields(sent.body) as Fields
        const call = { ...sent, body: envelope === formEnvelope ? texts(body) : body, user }
        send(response, await replyOf(() => records.settle(() => answer(call)), envelope))
      } catch (error) {
        refuse(response, error)
      }
    })
  }
  const register =
    (verb: Verb): Register =>
    (path, right, handler, envelope) =>
      serve({ verb, path, right }, handler as Handler, envelope)
  const registerOpen =
    (verb: Verb): RegisterOpen =>
    (path, handler, envelope) =>
      serve({ verb, path }, handler as unknown as Handler, envelope)

  return {
    served,
    /** Declares the request fields that are not a plain string, number or boolean. */
    fields,
    get: register('get'),
    post: register('post'),
    put: register('put'),
    delete: register('delete'),
    /** Registers endpoints that need no login. */
    open: { get: registerOpen('get'), post: registerOpen('post') },
    /** Registers an endpoint for the client's `postForm`, such as "CarPass/GetCarPassApplyList.aspx". */
    postForm: <Subject>(
      path: string,
      right: Right<Subject>,
      handler: (call: Call<Query>, subject: Subject) => unknown,
    ) => register('all')<Query, Subject>(`/${path}`, right, handler, formEnvelope),
    /** An operation of the pel service, such as "passCheck/queryPassCheckList". */
    pel: <Body = Fields, Subject = unknown>(
      operation: string,
      right: Right<Subject>,
      handler: (call: Call<Body>, subject: Subject) => unknown,
    ) => register('all')<Body, Subject>(`/pel/api/${operation}`, right, handler, pelService),
  }
}

/** Form fields are strings. */
const texts = (body: object): Query =>
  Object.fromEntries(Object.entries(body).map(([name, value]) => [name, String(value ?? '')]))

async function replyOf(work: () => unknown, envelope?: Envelope) {
  try {
    const result = await work()
    if (result instanceof PartRefused) throw result
    return envelope ? envelope.yes(result) : result
  } catch (error) {
    if (envelope && error instanceof Refusal) return envelope.no(error.message)
    throw error
  }
}

/** Accepts more than the largest files that the client uploads (10 MB). */
const rawBody = express.raw({ type: () => true, limit: '25mb' })

async function read(request: Request): Promise<OpenCall> {
  const call = {
    query: Object.fromEntries(
      Object.entries(request.query).map(([name, value]) => [name, plain(String(value)) as string]),
    ),
    params: Object.fromEntries(
      Object.entries(request.params).map(([name, value]) => [name, [value].flat().join('/')]),
    ),
    headers: request.headers as Record<string, string>,
  }
  const type = request.get('Content-Type') ?? ''
  const bytes = Buffer.isBuffer(request.body) ? request.body : Buffer.alloc(0)
  if (!bytes.length) return { ...call, body: {} }
  if (/form/.test(type)) return { ...call, ...(await readForm(bytes, type)) }
  return { ...call, body: readJson(bytes) }
}

async function readForm(bytes: Buffer, type: string) {
  const body: Fields = {}
  let file: Upload | undefined
  const form = await new globalThis.Response(new Uint8Array(bytes), { headers: { 'Content-Type': type } })
    .formData()
    .catch(() => {
      throw new Refusal('请求数据格式不正确')
    })
  for (const [name, value] of form) {
    if (typeof value === 'string') body[name] = value
    else file = { name: value.name, type: value.type, bytes: new Uint8Array(await value.arrayBuffer()) }
  }
  return { body, file }
}

function readJson(bytes: Buffer): Fields {
  try {
    return JSON.parse(bytes.toString()) ?? {}
  } catch {
    throw new Refusal('请求数据格式不正确')
  }
}

function send(response: Response, result: unknown) {
  if (result instanceof Bytes) response.type(result.type).set(result.headers).send(Buffer.from(result.bytes))
  else sendJson(response, JSON.stringify(result ?? null))
}

/** Compresses a response unless it fits into a single network packet. */
function sendJson(response: Response, text: string) {
  const isPacked = text.length > 1400 && response.req.acceptsEncodings('gzip')
  if (isPacked) response.set('Content-Encoding', 'gzip')
  response
    .type('json')
    .vary('Accept-Encoding')
    .send(isPacked ? gzipSync(text) : text)
}

export function refuse(response: Response, error: unknown) {
  const { status, message } = error instanceof Refusal ? error : unexpected(error)
  response
    .status(status)
    .json({ code: String(status), type: 'refused', message, msg: message, detail: message })
}

function unexpected(error: unknown) {
  console.error(error)
  return { status: 500, message: '服务器内部错误' }
}
