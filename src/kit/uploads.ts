import { onScopeDispose } from 'vue'
import { type Reply, type StoredFile, uploadFile } from '@/outside/backend'
import { toast } from './messages'

const onTheirWay = new Set<Promise<Reply<StoredFile>>>()

/** No form is sent while one of its files is still on its way. */
export const isUploading = () => onTheirWay.size > 0

/** Sends files for a component; a file whose component is gone holds nobody up. */
export function useUpload() {
  const own: Promise<Reply<StoredFile>>[] = []
  onScopeDispose(() => own.forEach((upload) => onTheirWay.delete(upload)))
  return async (file: File, progress: (percent: number) => void) => {
    const upload = uploadFile(file, progress)
    own.push(upload)
    onTheirWay.add(upload)
    const reply = await upload
    onTheirWay.delete(upload)
    return reply
  }
}

export const megabyte = 1024 * 1024

export const refuseSize = (limit: number) => toast(`文件大小不能超过 ${limit / megabyte}M`)

/** Such a file is shown by its name; every other stored file is a picture. */
export const isPdf = (name: string) => name.slice(name.lastIndexOf('.') + 1) === 'pdf'
