import type { Upload } from '@/kit/asking/uploads'
import type { Query } from '@/outside/address'
import { mapBody, postForm, uploadTo } from '@/outside/backend'
import { msg1, type Success } from '@/outside/success'

/** These pages need multipart form data. */
export const ask = <Body>(page: string, fields: Query = {}, success?: Success) =>
  postForm<Body>(page, fields, success, FormData)

/** Returns the steps of a vehicle's application so far. */
export const readLog = <Entry>(page: string, fields: Query) =>
  mapBody(ask<{ dataList?: Entry[] }>(page, fields), ({ dataList }) => dataList ?? [])

/** Creates an `upload` function. Some records need a `folder` before the path from the response. */
export const uploadAt =
  (page: string, folder = ''): Upload =>
  (file, progress) =>
    mapBody(
      uploadTo<{ path: string }>(`/${page}`, file, { part: 'Filedata', success: msg1, progress }),
      ({ path }) => ({ data: { fileUrl: folder + path, fileName: file.name } }),
    )
