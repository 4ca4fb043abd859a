import { onScopeDispose, ref } from 'vue'
import { type StoredFile, type Reply, uploadFile } from '@/platform/backend'
import { toast } from './messages'

const onTheirWay = ref(0)

/** No form is sent while one of its files is still on its way. */
export const isUploading = () => onTheirWay.value > 0

type Send = (file: File, progress: (percent: number) => void) => Promise<Reply<StoredFile>>

/** Sends files for a component; a file whose component is gone holds nobody up. */
export function useUpload(send: Send = uploadFile) {
  let own = 0
  onScopeDispose(() => {
    onTheirWay.value -= own
    own = NaN
  })
  return async (file: File, progress: (percent: number) => void) => {
    own++
    onTheirWay.value++
    const reply = await send(file, progress)
    if (!Number.isNaN(own)) {
      own--
      onTheirWay.value--
    }
    return reply
  }
}

export const megabyte = 1024 * 1024

export const refuseSize = (limit: number) => toast(`文件大小不能超过 ${limit / megabyte}M`)
