import { routes, told } from '@/shell/navigation'

export const fencesRoutes = routes({
  carFenceIndex: () => import('./screens/carFenceIndex.vue'),
  /** Both editors are handed `Edited`; `eId` keeps the writes of two fences apart. */
  editElectronic: told<{ eId?: string | number }>(() => import('./screens/editElectronic.vue')),
  editAreaFence: told<{ eId?: string | number }>(() => import('./screens/editAreaFence.vue')),
  carFenceList: () => import('./screens/carFenceList.vue'),
  carFenceSelect: told<{ fenceId: string | number }>(() => import('./screens/carFenceSelect.vue')),
})
