import { routes } from '@/shell/navigation'

export const vehicleUse = routes({
  approvalList: () => import('./screens/approvalList.vue'),
  approvalDetail: () => import('./screens/approvalDetail.vue'),
})
