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

/** Whoever sends a body may leave out any list. */
export type Received<Body> = Body extends readonly unknown[]
  ? Body
  : Omit<Body, ListsOf<Body>> & Partial<Pick<Body, ListsOf<Body>>>

/** A request, read. */
export interface OpenCall<Body = Fields> {
  query: Query
  params: Record<string, string>
  headers: Record<string, string | undefined>
  /** The JSON body, or the named texts of a form. */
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

/** Answered as bytes. */
export class Bytes {
  constructor(
    readonly type: string,
    readonly bytes: Uint8Array,
    readonly headers: Record<string, string> = {},
  ) {}
}

/** How a reply says yes and no, and how it carries the result or the reason. */
interface Envelope {
  yes(result: unknown): unknown
  no(reason: string): unknown
}

/** For calls whose reply is judged by its `code`: a refusal is an ordinary reply, and its reason is shown. */
export const coded: Envelope = {
  yes: (data) => ({ code: '0', msg: '', data }),
  no: (msg) => ({ code: '1', msg }),
}
/** The same for calls that expect "200". */
export const coded200: Envelope = { ...coded, yes: (data) => ({ code: '200', msg: '', data }) }

const formPost: Envelope = {
  yes: (result) => ({ resultCode: 100, ...(result as object) }),
  no: (errorMsg) => ({ resultCode: 1, errorMsg }),
}
const pelService: Envelope = {
  // A list comes bare.
  yes: (result) => (Array.isArray(result) ? result : { result: 0, message: '', ...(result as object) }),
  no: (message) => ({ result: 1, message }),
}

type Verb = 'get' | 'post' | 'put' | 'delete' | 'all'
/**
 * The right says who may ask, and hands over what it has looked up. Without an envelope the result is the whole reply,
 * and a refusal comes with an error status.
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

/** An address, and who may ask there; without a right it needs no login. */
export interface Served {
  verb: Verb
  path: string
  right?: Right
}

/**
 * What a request changes is settled before it is answered, and taken back when it is refused or fails.
 * No address is served twice: only the first would answer.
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
        const call = { ...sent, body: envelope === formPost ? texts(body) : body, user }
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
    /** Tells what fields of requests are, where they are no plain text, number or switch. */
    fields,
    get: register('get'),
    post: register('post'),
    put: register('put'),
    delete: register('delete'),
    /** Calls that need no login. */
    open: { get: registerOpen('get'), post: registerOpen('post') },
    /** A page of the older interface, such as "CarPass/GetCarPassApplyList.aspx". */
    page: <Subject>(
      path: string,
      right: Right<Subject>,
      handler: (call: Call<Query>, subject: Subject) => unknown,
    ) => register('all')<Query, Subject>(`/${path}`, right, handler, formPost),
    /** An operation of the pel service, such as "passCheck/queryPassCheckList". */
    pel: <Body = Fields, Subject = unknown>(
      operation: string,
      right: Right<Subject>,
      handler: (call: Call<Body>, subject: Subject) => unknown,
    ) => register('all')<Body, Subject>(`/pel/api/${operation}`, right, handler, pelService),
  }
}

/** Forms know nothing else. */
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

/** The client's largest files have 10 MB. */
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

/** A tree of vehicles shrinks to a seventh; what fits one packet is not worth it. */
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
