import { post } from '@/outside/backend'

/** Sends a request to an interface that only `HelloWorld` uses. The response is ignored. */
export const callFormerInterface = () =>
  post(
    '/android/getDataForAndroid.action',
    { params: {} },
    { query: { interCode: 'CA00002', zy: '1', id: '0123456789abcdef0123456789abcdef' } },
  )
