import type { Download, Upload } from '@/kit/asking/uploads'
import { openAt } from '@/kit/showing/photos'
import { mapBody, pel, type StoredFile } from '@/outside/backend'

/** Uploads a picture to the pel service. Pass this function to `SingleUploader` as `upload`. */
export const uploadPicture: Upload = (file, progress) =>
  mapBody(
    pel.uploadTo<{ data: Pick<StoredFile['data'], 'fileUrl'> }>('util/uploadFile', file, {
      query: { addressUrl: 'SpecialMissionUrl' },
      progress,
    }),
    ({ data }) => ({ data: { ...data, fileName: file.name } }),
  )

export const pelPictureAt: Download = (path) => openAt('pelFiles')(path.replace(/%2F/gi, '/'))
