import { routes } from '@/shell/navigation'

export const supervision = routes({
  carViolationList: () => import('./screens/carViolationList.vue'),
})
