import { megabyte, refuseSize } from '@/kit/asking/uploads'
import { toast } from '@/kit/showing/messages'
import { storedImageAt, uploadTo } from '@/outside/backend'

/** Each check says why it does not take a file. */
export type FileCheck = (file: File) => boolean

const orSays = (isTaken: boolean, fault: string) => {
  if (!isTaken) toast.failed(fault)
  return isTaken
}

/** In any letter case: a phone's camera writes ".JPG". */
export const endsIn = (file: File, endings: string[], fault: string) =>
  orSays(
    endings.some((ending) => file.name.toLowerCase().endsWith(`.${ending}`)),
    fault,
  )

export const isPictureFile: FileCheck = ({ type }) =>
  orSays(['image/jpeg', 'image/png'].includes(type), '只可上传图片')

export const isSmall: FileCheck = ({ size }) => {
  if (size > 5 * megabyte) refuseSize(5 * megabyte)
  return size <= 5 * megabyte
}

/** The picture of a parking fee or of another cost. */
export const uploadReceipt = (id: string, file: File, progress?: (percent: number) => void) =>
  uploadTo('/api/talOthercostInfo/uploadFile', file, {
    query: { id, addressUrl: 'SpecialMissionUrl' },
    progress,
  })

export async function fetchReceipt(annexUrl: string) {
  const reply = await storedImageAt('/api/talOthercostInfo/showImage', annexUrl)
  if (!reply.ok && !reply.refused) toast.failed('数据接口异常！')
  return reply
}
