import { routes, told } from '@/shell/navigation'

/** Lists pass the tapped row to these screens as the record `item`, outside the query. */
export const insuranceRoutes = routes({
  Insuranceapply: told<{ taskId?: string; id?: string; processInstanceId?: string }>(
    () => import('./screens/Insuranceapply.vue'),
  ),
  InsurancecheckList: () => import('./screens/InsurancecheckList.vue'),
  Insurancecheckdetail: told<{ id: string; taskId?: string }>(
    () => import('./screens/Insurancecheckdetail.vue'),
  ),
  InsurancequeryList: () => import('./screens/InsurancequeryList.vue'),
  Insurancequerydetail: told<{ id: string }>(() => import('./screens/Insurancequerydetail.vue')),
  InsurancescoreList: () => import('./screens/InsurancescoreList.vue'),
  Insurancescoredetail: told<{ id: string }>(() => import('./screens/Insurancescoredetail.vue')),
  InsurancedateList: () => import('./screens/InsurancedateList.vue'),
})
