import { post } from '@/outside/backend'

/** The former interface expects this call at the start; nothing comes of it. */
export const callFormerInterface = () =>
  post(
    '/android/getDataForAndroid.action',
    { params: {} },
    { query: { interCode: 'CA00002', zy: '1', id: '0123456789abcdef0123456789abcdef' } },
  )
