import { partOf, uploadTo } from '@/outside/backend'
import { settings } from '@/outside/settings'
import { msg1 } from '@/outside/success'
import type { Download, Upload } from './uploads'

/** The form-post interface tells a new picture's name; its records hold it with the folder. */
export const uploadPhotoTo =
  (folder: string): Upload =>
  (file, progress) =>
    partOf(
      uploadTo<{ path: string }>('/LogoUpLoad/UploadLogo', file, {
        part: 'fulFile',
        success: msg1,
        progress,
      }),
      ({ path }) => ({ data: { fileUrl: folder + path, fileName: file.name } }),
    )

/** By the path as a record holds it. */
export const pictureAt: Download = async (path) => ({ ok: true, body: settings.images + path })

/** Where most of its businesses keep pictures: for `SingleUploader` and `StoredImage`. */
export const uploadPhoto = uploadPhotoTo('../files/Photo/')
export const photoAt: Download = (path) => pictureAt(path.replace(/^\.\.\//, ''))
