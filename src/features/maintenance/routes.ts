import { routes } from '@/shell/navigation'

export const maintenance = routes({
  repairdateList: () => import('./screens/repairdateList.vue'),
})
