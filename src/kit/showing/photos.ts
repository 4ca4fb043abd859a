import { behind } from '@/outside/address'
import { mapBody, uploadTo } from '@/outside/backend'
import { fetchSettings, settings } from '@/outside/settings'
import { msg1 } from '@/outside/success'
import type { Download, Upload } from '../asking/uploads'

/** Uploads a picture to the older interface. Adds `folder` to the returned file name: records need both. */
export const uploadPhotoTo =
  (folder: string): Upload =>
  (file, progress) =>
    mapBody(
      uploadTo<{ path: string }>('/LogoUpLoad/UploadLogo', file, {
        part: 'fulFile',
        success: msg1,
        progress,
      }),
      ({ path }) => ({ data: { fileUrl: folder + path, fileName: file.name } }),
    )

/** Creates a `Download` that returns the URL of a public picture instead of loading it. */
export const openAt =
  (place: 'images' | 'pelFiles'): Download =>
  async (path) =>
    window.settings || (await fetchSettings())
      ? { ok: true, body: behind(settings[place], path) }
      : { ok: false, refused: false }

export const pictureAt = openAt('images')

/** For most pictures of the older interface. Pass these functions to `SingleUploader` and `StoredImage`. */
export const uploadPhoto = uploadPhotoTo('../files/Photo/')
export const photoAt: Download = (path) => pictureAt(path.replace(/^\.\.\//, ''))
