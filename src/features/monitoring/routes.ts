import { routes, told } from '@/shell/navigation'

const diagnostics = told<{ carId: string }>(() => import('./screens/obdCarData.vue'))

export const monitoring = routes({
  carMap: () => import('./screens/carMap.vue'),
  /** With `flag` 1 the vehicles in the state `typeIndex`, with 2 a tap picks a single one. */
  carChooseList: told<{ flag?: 1 | 2; typeIndex?: number }>(() => import('./screens/carChooseList.vue')),
  carTrack: told<{ carId: string }>(() => import('./screens/carTrack.vue')),
  obdCarData: diagnostics,
  obdCarStatistics: diagnostics,
})
