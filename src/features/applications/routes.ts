import { routes, told } from '@/shell/navigation'

export const applicationsRoutes = routes({
  /** Expects the record `taken`, the plates that are already selected. */
  carPurchaseSelectList: {
    load: () => import('./screens/carPurchaseSelectList.vue'),
    answers: ['info-vehicle'],
  },
  carPurchaseProcessList: told<{ processInstanceId?: string; type?: 1 | 2 }>(
    () => import('./screens/carPurchaseProcessList.vue'),
  ),
})
