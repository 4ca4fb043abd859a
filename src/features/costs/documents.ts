import { megabyte, refuseSize } from '@/kit/asking/uploads'
import { toast } from '@/kit/showing/messages'
import { storedImageAt, uploadTo } from '@/outside/backend'

/** Returns false for an unsuitable file, and shows the reason. */
export type FileCheck = (file: File) => boolean

const orSays = (isTaken: boolean, fault: string) => {
  if (!isTaken) toast.failed(fault)
  return isTaken
}

/** Ignores upper and lower case, because phone cameras write ".JPG". */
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

/** Uploads the receipt of a parking fee or of a cost of the kind "其他费用". */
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
