import { behind } from '@/outside/address'
import { partOf, uploadTo } from '@/outside/backend'
import { fetchSettings, settings } from '@/outside/settings'
import { msg1 } from '@/outside/success'
import type { Download, Upload } from '../asking/uploads'

/** The older interface tells a new picture's name; its records hold it with the folder. */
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

/** Where pictures are open to all, by their path as a record holds it. */
export const openAt =
  (place: 'images' | 'pelFiles'): Download =>
  async (path) =>
    window.settings || (await fetchSettings())
      ? { ok: true, body: behind(settings[place], path) }
      : { ok: false, refused: false }

export const pictureAt = openAt('images')

/** Where most of its businesses keep pictures: for `SingleUploader` and `StoredImage`. */
export const uploadPhoto = uploadPhotoTo('../files/Photo/')
export const photoAt: Download = (path) => pictureAt(path.replace(/^\.\.\//, ''))
