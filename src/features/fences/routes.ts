import { routes, withQuery } from '@/shell/navigation'

export const fencesRoutes = routes({
  carFenceIndex: () => import('./screens/carFenceIndex.vue'),
  /** Both editors get the records `Edited`. `eId` lets the kit distinguish writes to different fences. */
  editElectronic: withQuery<{ eId?: string | number }>(() => import('./screens/editElectronic.vue')),
  editAreaFence: withQuery<{ eId?: string | number }>(() => import('./screens/editAreaFence.vue')),
  carFenceList: () => import('./screens/carFenceList.vue'),
  carFenceSelect: withQuery<{ fenceId: string | number }>(() => import('./screens/carFenceSelect.vue')),
})
