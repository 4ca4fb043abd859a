import axios, { type AxiosRequestConfig, type InternalAxiosRequestConfig } from 'axios'
import { address, type Query, storedPath } from './address'
import { session } from './session'
import { fetchSettings, settings } from './settings'
import { persistent, temporary } from './storage'
import * as tests from './success'
import { bodyPresent, dataOrCode, result0, resultCode100, type Success } from './success'

/** Ids, codes and figures come as texts or as numbers. */
export type Code = string | number
export const isSame = (a: unknown, b: unknown) => String(a) === String(b)

/**
 * How a request ended: a success, a refusal (the server answered, but not with a success), or a failure
 * (no reply, or an error status).
 */
export type Reply<Body> =
  | { ok: true; body: Body }
  | { ok: false; refused: true; body: Body & Reason }
  | { ok: false; refused: false; status?: number; body?: Reason; isLate?: boolean }

export type Failure = Exclude<Reply<unknown>, { ok: true }>

/** No answer came, or only a gateway's: whether the server has acted is not known. */
export const isUnanswered = (reply: Reply<unknown>) =>
  !reply.ok && !reply.refused && [undefined, 502, 504].includes(reply.status)

/** The server's own words for a refusal or an error status, if it has any. */
export function reasonOf(reply: Failure) {
  if (!reply.refused && reply.status === 401 && session.isOver()) return session.notice
  const { detail, msg, errorMsg, message, data } = reply.body ?? {}
  const reasons = [detail, (data as Reason | null)?.message, msg, errorMsg, message]
  // Some servers repeat their code there.
  return reasons.find((reason) => typeof reason === 'string' && /[^\s\d-]/.test(reason))
}

/** There is no such record any more. A gateway that knows no such address has no reason to tell. */
export const isGone = (reply: Reply<unknown>) =>
  !reply.ok && !reply.refused && reply.status === 404 && Boolean(reasonOf(reply))

/** The same reply with only that part of its body which the caller is after. */
export async function partOf<Body, Part>(asked: Promise<Reply<Body>>, part: (body: Body) => Part) {
  const reply = await asked
  return (reply.ok ? { ok: true, body: part(reply.body) } : reply) as Reply<Part>
}

/** Where the servers write why they refuse. */
export interface Reason {
  msg?: string
  message?: string
  errorMsg?: string
  detail?: string
  type?: string
  data?: unknown
}

interface Options {
  query?: Query
  success?: Success
  /** For a record that goes back whole, with the members that are `null`. */
  keepsNulls?: boolean
  headers?: Record<string, string>
  progress?: (percent: number) => void
}

const client = axios.create({
  withCredentials: true,
  // The library's look for this cookie holds a request back until the next paint, so it looks only where there is
  // one. `undefined` sends it to our own origin alone; `true` would send it to any.
  withXSRFToken: () => (document.cookie.includes('XSRF-TOKEN=') ? undefined : false),
})

function sign(request: InternalAxiosRequestConfig) {
  const token = persistent.read('token')
  if (token) request.headers.set('Authorization', token)
  return request
}
// The request travels while its screen is drawn. One interceptor that is not synchronous would undo that.
client.interceptors.request.use(sign, null, { synchronous: true })

interface Service {
  address: () => string
  /** How it wants its JSON announced. */
  json: string
  /** The tests of a reply whose request names none. */
  success: Success
  reading: Success
  /** Its own login, used by whoever has none to the main backend. */
  token?: () => string
  /** It has answered that it does not know the user. */
  knowsNobody: (token: string) => unknown
}

const main: Service = {
  address: () => settings.backend,
  json: 'application/json;charset=UTF-8',
  success: bodyPresent,
  reading: dataOrCode,
  knowsNobody: session.ended,
}

/** After a minute without a sign of life a request ends, and its button is free again. A large file that keeps moving goes on. */
const patience = 60_000

/** A gateway or a hotspot has answered in the server's place. */
const isWebPage = (body: unknown) => typeof body === 'string' && /^\s*<(!doctype html|html)/i.test(body)

/** To a screen `null` is like a missing member, and an empty body like one without any. */
function withoutNulls(value: unknown): unknown {
  if (value === null) return undefined
  if (typeof value === 'object' && !(value instanceof Blob)) {
    const members = value as Record<string, unknown>
    // Places in a list keep their meaning.
    for (const name of Object.keys(members))
      if (members[name] !== null) withoutNulls(members[name])
      else if (!Array.isArray(value)) members[name] = undefined
  }
  return value
}

async function send<Body>(
  request: AxiosRequestConfig,
  success: Success,
  service = main,
  keepsNulls = false,
): Promise<Reply<Body>> {
  if (!window.settings && !(await fetchSettings())) return { ok: false, refused: false }
  const token = persistent.read('token')
  const silence = new AbortController()
  let timer: ReturnType<typeof setTimeout> | undefined
  const wait = () => {
    clearTimeout(timer)
    timer = setTimeout(() => silence.abort(), patience)
  }
  const { onUploadProgress } = request
  session.uses(token)
  wait()
  try {
    const { data, status } = await client.request({
      baseURL: service.address(),
      ...request,
      headers: { Authorization: service.token?.(), ...request.headers },
      signal: silence.signal,
      onDownloadProgress: wait,
      onUploadProgress: onUploadProgress && ((event) => (wait(), onUploadProgress(event))),
    })
    if (isWebPage(data)) return { ok: false, refused: false }
    const body = ((keepsNulls ? data : withoutNulls(data)) ?? '') as Body & Reason
    return success(body, status) ? { ok: true, body } : { ok: false, refused: true, body }
  } catch (error) {
    if (!axios.isAxiosError(error)) throw error
    if (error.response?.status === 401) service.knowsNobody(token)
    const body = error.response?.data
    return { ok: false, refused: false, status: error.response?.status, body, isLate: silence.signal.aborted }
  } finally {
    clearTimeout(timer)
  }
}

/** The requests that every service understands. */
function requestsTo(service: Service) {
  const withoutBody =
    (method: string) =>
    <Body>(path: string, { query, success, headers, keepsNulls }: Options = {}) => {
      const test = success ?? (method === 'GET' ? service.reading : service.success)
      return send<Body>({ method, url: address(path, query), headers }, test, service, keepsNulls)
    }

  const withBody =
    (method: string) =>
    <Body>(
      path: string,
      data?: unknown,
      { query, success = service.success, headers, keepsNulls }: Options = {},
    ) =>
      send<Body>(
        {
          method,
          url: address(path, query),
          data: data === undefined ? undefined : JSON.stringify(data),
          headers: { 'Content-Type': service.json, ...headers },
        },
        success,
        service,
        keepsNulls,
      )

  /** Sends a file as the part `part` of a form. */
  function uploadTo<Body = StoredFile>(
    path: string,
    file: File,
    { query, success = result0, progress, part = 'file' }: Options & { part?: string } = {},
  ) {
    const data = new FormData()
    data.append(part, file)
    return send<Body>(
      {
        method: 'POST',
        url: address(path, query),
        data,
        onUploadProgress: ({ loaded, total }) => progress?.(total ? Math.round((loaded / total) * 100) : 0),
      },
      success,
      service,
    )
  }

  return {
    get: withoutBody('GET'),
    remove: withoutBody('DELETE'),
    post: withBody('POST'),
    put: withBody('PUT'),
    removeWithBody: withBody('DELETE'),
    uploadTo,
  }
}

/** The main backend: JSON under "/api/". */
export const { get, remove, post, put, removeWithBody, uploadTo } = requestsTo(main)

/** The pel service: `pel.post('passCheck/addPassCheck', record)`. */
export const pel = requestsTo({
  address: () => `${settings.pelService}api/`,
  json: 'application/json',
  success: result0,
  reading: result0,
  token: () => temporary.read('token'),
  // A login to the main backend is its own, which alone knows whether it still holds.
  knowsNobody: () => persistent.read('token') && get('/api/system/vornCurrentUserDetails'),
})

/** A request as plain data: it can be stored, and sent after a restart. So its success test goes by name. */
export interface Prepared {
  method: 'GET' | 'POST' | 'PUT'
  path: string
  data: unknown
  success: keyof typeof tests
}

export const prepare = (
  method: Prepared['method'],
  path: string,
  data?: unknown,
  success: Prepared['success'] = 'bodyPresent',
): Prepared => ({ method, path, data, success })

export function sendPrepared({ method, path, data, success: test }: Prepared) {
  const success = tests[test]
  return method === 'GET' ? get(path, { success }) : { POST: post, PUT: put }[method](path, data, { success })
}

/** The older interface of the same server: a form of named texts to an area and an action; some want it in parts. */
export function postForm<Body>(
  page: string,
  fields: Query,
  success: Success = resultCode100,
  Form: typeof URLSearchParams | typeof FormData = URLSearchParams,
) {
  const data = new Form()
  for (const [name, value] of Object.entries(fields)) data.append(name, String(value ?? ''))
  return send<Body>({ method: 'POST', url: `/${page}`, data }, success)
}

export interface StoredFile {
  data: { fileUrl: string; fileName: string }
}

export const uploadFile = (file: File, progress?: (percent: number) => void) =>
  uploadTo('/api/uploadFile?addressUrl=SpecialMissionUrl', file, { progress })

function image(url: string) {
  return send<Blob>({ method: 'POST', url, responseType: 'blob' }, (bytes) => (bytes as Blob).size > 0)
}

export const storedImageAt = (endpoint: string, path: string) =>
  image(`${endpoint}?picUrl=${storedPath(path)}`)
export const storedImage = (path: string) => storedImageAt('/api/showCommonImage', path)
export const parameterImage = (name: string) => image(address('/api/showImage', { paraName: name }))
