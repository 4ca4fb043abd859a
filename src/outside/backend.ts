import axios, { type AxiosRequestConfig, type InternalAxiosRequestConfig } from 'axios'
import { address, type Query, storedPath } from './address'
import { session } from './session'
import { fetchSettings, settings } from './settings'
import { persistent, temporary } from './storage'
import * as tests from './success'
import { bodyPresent, dataOrCode, result0, resultCode100, type Success } from './success'

/** The servers send ids, codes and amounts as strings or as numbers. */
export type Code = string | number
export const isSame = (a: unknown, b: unknown) => String(a) === String(b)

/**
 * The result of a request: a success, a refusal (a 2xx response that fails its success test) or a failure (an
 * error status or no response).
 */
export type Reply<Body> =
  | { ok: true; body: Body }
  | { ok: false; refused: true; body: Reason }
  | { ok: false; refused: false; status?: number; body?: Reason; isLate?: boolean }

export type Failure = Exclude<Reply<unknown>, { ok: true }>

/** True without a response or with a gateway's 502 or 504: the request may still have been processed. */
export const isUnanswered = (reply: Reply<unknown>) =>
  !reply.ok && !reply.refused && [undefined, 502, 504].includes(reply.status)

/** The server's error message, if the response has one. */
export function reasonOf(reply: Failure) {
  if (!reply.refused && reply.status === 401 && session.isOver()) return session.notice
  const { detail, msg, errorMsg, message, data } = reply.body ?? {}
  const reasons = [detail, (data as Reason | null)?.message, msg, errorMsg, message]
  // Some servers send only an error code as the message.
  return reasons.find((reason) => typeof reason === 'string' && /[^\s\d-]/.test(reason))
}

/** True if the record no longer exists. A 404 without a message means a missing endpoint. */
export const isGone = (reply: Reply<unknown>) =>
  !reply.ok && !reply.refused && reply.status === 404 && Boolean(reasonOf(reply))

/** Maps the body of a successful response. */
export async function mapBody<Body, Part>(
  asked: Promise<Reply<Body>>,
  part: (body: Body) => Part,
): Promise<Reply<Part>> {
  const reply = await asked
  return reply.ok ? { ok: true, body: part(reply.body) } : reply
}

/** Fields in which the servers send an error message. */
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
  /** Keeps members that are `null`, for a record that is later sent back as a whole. */
  keepsNulls?: boolean
  headers?: Record<string, string>
  progress?: (percent: number) => void
}

const client = axios.create({
  withCredentials: true,
  // axios reads the XSRF cookie asynchronously, which delays a request until the next paint. `false` skips
  // that if there is no such cookie; `undefined` sends it to the same origin only.
  withXSRFToken: () => (document.cookie.includes('XSRF-TOKEN=') ? undefined : false),
})

function sign(request: InternalAxiosRequestConfig) {
  const token = persistent.read('token')
  if (token) request.headers.set('Authorization', token)
  return request
}
// With synchronous interceptors only, axios sends a request at once, before the screen has rendered.
client.interceptors.request.use(sign, null, { synchronous: true })

interface Service {
  address: () => string
  /** The `Content-Type` of JSON requests. */
  json: string
  /** Default success tests: `reading` for GET requests, `success` for all others. */
  success: Success
  reading: Success
  /** The token of the service's own login, used if the user has no token of the main backend. */
  token?: () => string
  /** Called after a 401 response. */
  knowsNobody: (token: string) => unknown
}

const main: Service = {
  address: () => settings.backend,
  json: 'application/json;charset=UTF-8',
  success: bodyPresent,
  reading: dataOrCode,
  knowsNobody: session.end,
}

/** Milliseconds without any progress after which a request is aborted. */
const requestTimeout = 60_000

/** Detects an HTML page that a gateway or a Wi-Fi login portal returns instead of the server's response. */
const isWebPage = (body: unknown) => typeof body === 'string' && /^\s*<(!doctype html|html)/i.test(body)

/** Replaces `null` members by `undefined`, so that screens only have to handle one of the two. */
function withoutNulls(value: unknown): unknown {
  if (value === null) return undefined
  if (typeof value === 'object' && !(value instanceof Blob)) {
    const members = value as Record<string, unknown>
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
    timer = setTimeout(() => silence.abort(), requestTimeout)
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

/** Creates the request functions of a service. */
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

  /** Sends a file as multipart form data, in the field `part`. */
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

/** Requests to the main backend, with paths such as "/api/todoTask". */
export const { get, remove, post, put, removeWithBody, uploadTo } = requestsTo(main)

/** Requests to the pel service, relative to its "api/": `pel.post('passCheck/addPassCheck', record)`. */
export const pel = requestsTo({
  address: () => `${settings.pelService}api/`,
  json: 'application/json',
  success: result0,
  reading: result0,
  token: () => temporary.read('token'),
  // Checks the main backend's token, if there is one. A 401 response to this request ends the session.
  knowsNobody: () => persistent.read('token') && get('/api/system/vornCurrentUserDetails'),
})

/** A request as plain data that can be stored and sent after a restart. `success` names a success test. */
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

/** Sends a form to the older interface of the main backend. Some of its pages need `FormData`. */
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

/** Loads a stored picture after the next paint, because a request before it would delay the screen. */
export async function storedImageAt(endpoint: string, path: string) {
  // A timer that is set in an animation frame runs after the frame is painted.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
  return image(`${endpoint}?picUrl=${storedPath(path)}`)
}
export const storedImage = (path: string) => storedImageAt('/api/showCommonImage', path)
export const parameterImage = (name: string) => image(address('/api/showImage', { paraName: name }))
