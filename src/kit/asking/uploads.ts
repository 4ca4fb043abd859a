import { getCurrentScope, type InjectionKey, onScopeDispose, type Ref } from 'vue'
import { type Reply, type StoredFile } from '@/outside/backend'
import { toast } from '../showing/messages'

/** A stored file in the format of records. `UploadResult` is the format that uploaders emit. */
export interface AttachmentReference {
  annexurl: string
  annexname: string
}
export interface UploadResult {
  imageURL: string
  imageName: string
}

const onTheirWay = new Set<Promise<Reply<StoredFile>>>()

/** True while a file is uploading. No form can be sent during this time. */
export const isUploading = () => onTheirWay.size > 0

/** Counts the resets of the surrounding form. `SingleUploader` watches this number to reset itself. */
export const formResets: InjectionKey<Ref<number>> = Symbol()

/** Uploads a file. The default is `uploadFile`; some features store their files on other servers. */
export type Upload = (file: File, progress: (percent: number) => void) => Promise<Reply<StoredFile>>
/** Loads the picture with a stored path, or returns its URL if it is public. Default: `storedImage`. */
export type Download = (path: string) => Promise<Reply<Blob | string>>

/** Uploads files for a component. After its removal, uploads return `undefined` and no longer block forms. */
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

/** Unit of the size limits. The province sets a different limit for each business. */
export const megabyte = 1024 * 1024

export const refuseSize = (limit: number) => toast(`文件大小不能超过 ${limit / megabyte}M`)

/** Rejects empty files, which some cameras create, and HEIC pictures, which most phones can't display. */
export function isUsable({ name, type, size }: File) {
  const isHeic = /hei[cf]/i.test(type) || /\.hei[cf]$/i.test(name)
  if (!size) toast.failed('文件是空的，请重新选择')
  else if (isHeic) toast.failed('不支持 HEIC 图片，请改用 JPG 或 PNG 格式')
  return size > 0 && !isHeic
}

/**
 * Loads a URL to test whether it is a picture, because file names don't always show it. Returns `undefined`
 * if the file couldn't be loaded.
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

/** Uploaders show a PDF by its name. They load all other files as pictures. */
export const isPdf = (name: string) => /(^|\.)pdf$/i.test(name)
