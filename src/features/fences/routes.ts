import { routes, told } from '@/shell/navigation'

export const fences = routes({
  carFenceIndex: () => import('./screens/carFenceIndex.vue'),
  /** Both editors are handed `Edited`. */
  editElectronic: () => import('./screens/editElectronic.vue'),
  editAreaFence: () => import('./screens/editAreaFence.vue'),
  carFenceList: () => import('./screens/carFenceList.vue'),
  carFenceSelect: told<{ fenceId: string | number }>(() => import('./screens/carFenceSelect.vue')),
})
