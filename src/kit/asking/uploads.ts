import { getCurrentScope, type InjectionKey, onScopeDispose, type Ref } from 'vue'
import { type Reply, type StoredFile } from '@/outside/backend'
import { toast } from '../showing/messages'

/** A stored file as a record names it, and as an uploader reports it. */
export interface AttachmentReference {
  annexurl: string
  annexname: string
}
export interface UploadResult {
  imageURL: string
  imageName: string
}

const onTheirWay = new Set<Promise<Reply<StoredFile>>>()

/** No form is sent while one of its files is still on its way. */
export const isUploading = () => onTheirWay.size > 0

/** How often the form around an uploader was reset. */
export const formResets: InjectionKey<Ref<number>> = Symbol()

/** Takes a file to where its business keeps files; `uploadFile` unless an uploader is told otherwise. */
export type Upload = (file: File, progress: (percent: number) => void) => Promise<Reply<StoredFile>>
/** Fetches the picture at a stored path, or only tells its address where it is open to all; by default `storedImage`. */
export type Download = (path: string) => Promise<Reply<Blob | string>>

/** Sends files for a component; a file whose component is gone holds nobody up, and has no reply to tell. */
export function useUpload(send: Upload) {
  const own: Promise<Reply<StoredFile>>[] = []
  const scope = getCurrentScope()!
  onScopeDispose(() => own.forEach((upload) => onTheirWay.delete(upload)))
  return async (...given: Parameters<Upload>) => {
    const upload = send(...given)
    own.push(upload)
    onTheirWay.add(upload)
    const reply = await upload
    onTheirWay.delete(upload)
    return scope.active ? reply : undefined
  }
}

/** The province sets how large a file may be, for each business another size. */
export const megabyte = 1024 * 1024

export const refuseSize = (limit: number) => toast(`文件大小不能超过 ${limit / megabyte}M`)

/** A camera may hand over an empty file, and HEIC is shown by few phones. */
export function isUsable({ name, type, size }: File) {
  const isHeic = /hei[cf]/i.test(type) || /\.hei[cf]$/i.test(name)
  if (!size) toast.failed('文件是空的，请重新选择')
  else if (isHeic) toast.failed('不支持 HEIC 图片，请改用 JPG 或 PNG 格式')
  return size > 0 && !isHeic
}

/**
 * What a record calls a picture may be any file, which its name alone does not always tell. Nothing, if no file came from
 * the address.
 */
export async function isPicture(address: string) {
  const image = new Image()
  image.src = address
  const opens = await image.decode().then(
    () => true,
    () => false,
  )
  if (opens || address.startsWith('blob:')) return opens
  const file = await fetch(address).catch(() => undefined)
  return file?.ok ? false : undefined
}

/** Such a file is shown by its name; every other stored file should be a picture. */
export const isPdf = (name: string) => /(^|\.)pdf$/i.test(name)
