import { routes, told } from '@/shell/navigation'

export const fencesRoutes = routes({
  carFenceIndex: () => import('./screens/carFenceIndex.vue'),
  /** Both editors get the records `Edited`. `eId` lets the kit distinguish writes to different fences. */
  editElectronic: told<{ eId?: string | number }>(() => import('./screens/editElectronic.vue')),
  editAreaFence: told<{ eId?: string | number }>(() => import('./screens/editAreaFence.vue')),
  carFenceList: () => import('./screens/carFenceList.vue'),
  carFenceSelect: told<{ fenceId: string | number }>(() => import('./screens/carFenceSelect.vue')),
})
