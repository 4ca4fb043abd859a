import { routes, told } from '@/shell/navigation'

export const applicationsRoutes = routes({
  /** Is handed the plates that are `taken`. */
  carPurchaseSelectList: {
    load: () => import('./screens/carPurchaseSelectList.vue'),
    answers: ['info-vehicle'],
  },
  carPurchaseProcessList: told<{ processInstanceId?: string; type?: 1 | 2 }>(
    () => import('./screens/carPurchaseProcessList.vue'),
  ),
})
