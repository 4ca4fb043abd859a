/*
 * Maps the insurance screens to components that load on demand, and declares the query of those
 * that take one. All ids of `Insuranceapply` are optional; a correction passes all three.
 */
import { routes, withQuery } from '@/shell/navigation'

/** Lists pass the tapped row to these screens as the record `item`, outside the query. */
export const insuranceRoutes = routes({
  Insuranceapply: withQuery<{ taskId?: string; id?: string; processInstanceId?: string }>(
    () => import('./screens/Insuranceapply.vue'),
  ),
  InsurancecheckList: () => import('./screens/InsurancecheckList.vue'),
  Insurancecheckdetail: withQuery<{ id: string; taskId?: string }>(
    () => import('./screens/Insurancecheckdetail.vue'),
  ),
  InsurancequeryList: () => import('./screens/InsurancequeryList.vue'),
  Insurancequerydetail: withQuery<{ id: string }>(() => import('./screens/Insurancequerydetail.vue')),
  InsurancescoreList: () => import('./screens/InsurancescoreList.vue'),
  Insurancescoredetail: withQuery<{ id: string }>(() => import('./screens/Insurancescoredetail.vue')),
  // Unlike the other three lists, this one has no detail route of its own.
  InsurancedateList: () => import('./screens/InsurancedateList.vue'),
})
