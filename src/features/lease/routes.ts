import { routes, told } from '@/shell/navigation'

export const lease = routes({
  queryList: told<{ bizid?: string; orgId?: string; orgName?: string }>(
    () => import('./screens/queryList.vue'),
  ),
})
