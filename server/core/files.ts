import { randomUUID } from 'node:crypto'
import { extname } from 'node:path'
import { carPicture, landscape, paperPicture } from './drawing.ts'
import { Bytes, type Call } from './endpoints.ts'
import type { Platform } from './platform.ts'
import { defineTable } from './records.ts'
import { Refusal } from './refusal.ts'
import { everybody } from './rights.ts'

interface StoredFile {
  /** The path that records contain. The server generates it, so that no request can choose a file name. */
  path: string
  name: string
  type: string
}

const storedFiles = defineTable<StoredFile>('files', 'path')
const types: Record<string, string> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.pdf': 'application/pdf',
}

/** Pictures for the sample records, drawn on the first request. */
const samples = new Map([
  ['/files/sample/paper.png', once(paperPicture)],
  ...[0, 1, 2, 3].map((paint): [string, () => Buffer] => [
    `/files/sample/car${paint}.png`,
    once(() => carPicture(paint)),
  ]),
])
export const samplePaper = '/files/sample/paper.png'
export const sampleCar = (number: number) => `/files/sample/car${number % 4}.png`

const background = once(landscape)

export function files(platform: Platform) {
  platform.fields({ multifiles: 'records' })
  platform.post('/api/uploadFile', everybody, (call) => {
    if (!call.file) return { result: '1', message: '没有收到文件' }
    const { path, name } = store(platform, call)
    return { result: '0', data: { fileUrl: path, fileName: name } }
  })
  platform.post('/api/showCommonImage', everybody, ({ query }) => picture(platform, query.picUrl))
  platform.open.post('/api/showImage', () => new Bytes('image/png', background()))
  /** Needs no token, since browsers load these pictures by URL. Their random names can't be guessed. */
  platform.open.get('/files/*path', ({ params }) => picture(platform, fromPhotos(`/files/${params.path}`)))
  platform.open.get('/Content/files/*path', ({ params }) =>
    picture(platform, fromPhotos(`/files/${params.path}`)),
  )
  platform.post('/LogoUpLoad/UploadLogo', everybody, (call) => {
    if (!call.file) return { msg: '0' }
    return { msg: '1', path: store(platform, call).path.slice('/files/'.length) }
  })
}

/** Records of the older interface contain the same files under another path. */
export const asPhoto = (path: string) => path.replace(/^\/files\//, '../files/Photo/')
export const fromPhotos = (path: string) => path.replace(/^(\.\.)?\/(Content\/)?files\/Photo\//, '/files/')

/** Stores an uploaded file under a random name. Records refer to it by the returned `path`. */
export function store(platform: Platform, { file }: Pick<Call, 'file'>) {
  if (!file) throw new Refusal('没有收到文件')
  const ending = extname(file.name).toLowerCase()
  const stored = randomUUID()
  platform.files.write(stored, file.bytes)
  const type = types[ending] ?? 'application/octet-stream'
  return storedFiles(platform).add({
    path: `/files/${stored}${ending in types ? ending : ''}`,
    name: file.name,
    type,
  })
}

/** Returns the path of a file that a request refers to. Refuses paths that were never uploaded. */
export function requireUploaded(platform: Platform, named: unknown = '') {
  const path = fromPhotos(String(named))
  if (!samples.has(path) && !storedFiles(platform).find(path)) throw new Refusal('请先上传文件')
  return path
}

/** Looks the path up in the table of files, so that a request can't read any other file. */
export function picture(platform: Platform, named = '') {
  const path = fromPhotos(named)
  const sample = samples.get(path)
  if (sample) return new Bytes('image/png', sample())
  const { type } = storedFiles(platform).get(path)
  return new Bytes(type, platform.files.read(path.slice('/files/'.length).replace(/\..*$/, '')))
}

function once<Result>(make: () => Result) {
  let made: Result | undefined
  return () => (made ??= make())
}
