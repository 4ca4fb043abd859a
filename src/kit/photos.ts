import { partOf, uploadTo } from '@/outside/backend'
import { settings } from '@/outside/settings'
import { msg1 } from '@/outside/success'
import type { Download, Upload } from './uploads'

/** Where the form-post interface keeps pictures: for `SingleUploader` and `StoredImage`. */
export const uploadPhoto: Upload = (file, progress) =>
  partOf(
    uploadTo<{ path: string }>('/LogoUpLoad/UploadLogo', file, { part: 'fulFile', success: msg1, progress }),
    ({ path }) => ({ data: { fileUrl: `../files/Photo/${path}`, fileName: file.name } }),
  )

export const photoAt: Download = async (path) => ({
  ok: true,
  body: settings.images + path.replace(/^\.\.\//, ''),
})
