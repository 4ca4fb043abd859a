import { routes, withQuery } from '@/shell/navigation'

export const applicationsRoutes = routes({
  /** `openScreen` passes `taken` to this picker: the plates that the form already contains. */
  carPurchaseSelectList: {
    load: () => import('./screens/carPurchaseSelectList.vue'),
    answers: ['info-vehicle'],
  },
  carPurchaseProcessList: withQuery<{ processInstanceId?: string; type?: 1 | 2 }>(
    () => import('./screens/carPurchaseProcessList.vue'),
  ),
})
