import type { Upload } from '@/kit/asking/uploads'
import type { Query } from '@/outside/address'
import { partOf, postForm, uploadTo } from '@/outside/backend'
import { msg1, type Success } from '@/outside/success'

/** These areas want their texts in parts. */
export const ask = <Body>(page: string, fields: Query = {}, success?: Success) =>
  postForm<Body>(page, fields, success, FormData)

/** What was done with a vehicle so far. */
export const readLog = <Entry>(page: string, fields: Query) =>
  partOf(ask<{ dataList?: Entry[] }>(page, fields), ({ dataList }) => dataList ?? [])

/** Where they keep pictures: for uploaders. Of some pages the records hold the path with its `folder`. */
export const uploadAt =
  (page: string, folder = ''): Upload =>
  (file, progress) =>
    partOf(
      uploadTo<{ path: string }>(`/${page}`, file, { part: 'Filedata', success: msg1, progress }),
      ({ path }) => ({ data: { fileUrl: folder + path, fileName: file.name } }),
    )
