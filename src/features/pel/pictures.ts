import type { Download, Upload } from '@/kit/asking/uploads'
import { openAt } from '@/kit/showing/photos'
import { partOf, pel, type StoredFile } from '@/outside/backend'

/** Where the pel service keeps pictures: for `SingleUploader` and `StoredImage`. */
export const uploadPicture: Upload = (file, progress) =>
  partOf(
    pel.uploadTo<{ data: Pick<StoredFile['data'], 'fileUrl'> }>('util/uploadFile', file, {
      query: { addressUrl: 'SpecialMissionUrl' },
      progress,
    }),
    ({ data }) => ({ data: { ...data, fileName: file.name } }),
  )

export const pelPictureAt: Download = (path) => openAt('pelFiles')(path.replace(/%2F/gi, '/'))
