import axios, { type AxiosRequestConfig, type AxiosResponse } from 'axios'
import { address, type Query, storedPath } from './address'
import { settings } from './settings'
import { persistent, temporary } from './storage'
import { bodyPresent, result0, resultCode100, type Success } from './success'

/**
 * How a request ended: a success, a refusal (the server answered, but not with a success), or a failure
 * (no reply, or an error status).
 */
export type Reply<Body> =
  | { ok: true; body: Body }
  | { ok: false; refused: true; body: Body & Reason }
  | { ok: false; refused: false; status?: number; body?: Reason }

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
  headers?: Record<string, string>
  progress?: (percent: number) => void
}

const client = axios.create({ baseURL: settings.backend, withCredentials: true })

client.interceptors.request.use((request) => {
  const token = persistent.read('token')
  if (token) request.headers.set('Authorization', token)
  return request
})

async function send<Body>(request: AxiosRequestConfig, success: Success): Promise<Reply<Body>> {
  let response: AxiosResponse
  try {
    response = await client.request(request)
  } catch (error) {
    if (!axios.isAxiosError(error)) throw error
    return { ok: false, refused: false, status: error.response?.status, body: error.response?.data }
  }
  if (success(response.data, response.status)) return { ok: true, body: response.data }
  return { ok: false, refused: true, body: response.data }
}

const withoutBody =
  (method: string) =>
  <Body>(path: string, { query, success = bodyPresent, headers }: Options = {}) =>
    send<Body>({ method, url: address(path, query), headers }, success)

const withBody =
  (method: string) =>
  <Body>(path: string, data?: unknown, { query, success = bodyPresent, headers }: Options = {}) =>
    send<Body>(
      {
        method,
        url: address(path, query),
        data: data === undefined ? undefined : JSON.stringify(data),
        headers: { 'Content-Type': 'application/json;charset=UTF-8', ...headers },
      },
      success,
    )

/** The main backend: JSON under "/api/". */
export const get = withoutBody('GET')
export const remove = withoutBody('DELETE')
export const post = withBody('POST')
export const put = withBody('PUT')

/** The older interface of the same server: a form of named texts to an area and an action. */
export function postForm<Body>(page: string, fields: Query, success: Success = resultCode100) {
  const data = new URLSearchParams()
  for (const [name, value] of Object.entries(fields)) data.append(name, String(value ?? ''))
  return send<Body>({ method: 'POST', url: `/${page}`, data }, success)
}

/** The pel service, a server of its own. The main login's token replaces the one given here. */
export function postPel<Body>(operation: string, data: unknown) {
  return send<Body>(
    {
      method: 'POST',
      baseURL: settings.pelService,
      url: `api/${operation}`,
      data: JSON.stringify(data),
      headers: { 'Content-Type': 'application/json', Authorization: temporary.read('token') },
    },
    result0,
  )
}

export interface StoredFile {
  data: { fileUrl: string; fileName: string }
}

export function uploadFile(file: File, progress?: (percent: number) => void) {
  const data = new FormData()
  data.append('file', file)
  return send<StoredFile>(
    {
      method: 'POST',
      url: '/api/uploadFile?addressUrl=SpecialMissionUrl',
      data,
      onUploadProgress: ({ loaded, total }) => progress?.(total ? Math.round((loaded / total) * 100) : 0),
    },
    result0,
  )
}

function image(url: string) {
  return send<Blob>({ method: 'POST', url, responseType: 'blob' }, (bytes) => (bytes as Blob).size > 0)
}

export const storedImage = (path: string) => image(`/api/showCommonImage?picUrl=${storedPath(path)}`)
export const parameterImage = (name: string) => image(address('/api/showImage', { paraName: name }))
