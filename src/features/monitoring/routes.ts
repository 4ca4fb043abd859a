import { given, routes, told } from '@/shell/navigation'
import type { DiagnosticsScreen } from './diagnostics'

const diagnostics = (screen: DiagnosticsScreen) =>
  told<{ carId: string }>(given(() => import('./screens/obdCarData.vue'), { screen }))

export const monitoringRoutes = routes({
  carMap: () => import('./screens/carMap.vue'),
  /** With `flag` 1 the vehicles in the state `typeIndex`, with 2 a tap picks a single one. */
  carChooseList: told<{ flag?: 1 | 2; typeIndex?: number }>(() => import('./screens/carChooseList.vue')),
  carTrack: told<{ carId: string }>(() => import('./screens/carTrack.vue')),
  /** Is handed the record `carInfo`, whose `alarmTime` may name the day. */
  carHistory: told<{ carId: string }>(() => import('./screens/carHistory.vue')),
  carOrder: told<{ bizid: string; carNoList?: string | string[] }>(() => import('./screens/carOrder.vue')),
  /** The cars sent for a trip, or the outings of one car. */
  orderPathList: told<{
    bizid?: string
    carId?: string
    carNo?: string
    startDate?: string
    endDate?: string
  }>({
    load: () => import('./screens/orderPathList.vue'),
    answers: ['info-pathData'],
  }),
  tripPathList: told<{ carid: string; carNo: string; starttime: string; endtime: string }>({
    load: () => import('./screens/tripPathList.vue'),
    answers: ['info-pathData'],
  }),
  /** Is handed `carInfo` as JSON text. */
  carSpeedAnalyse: told<{ carId: string }>(() => import('./screens/carSpeedAnalyse.vue')),
  obdCarData: diagnostics('obdCarData'),
  obdCarStatistics: diagnostics('obdCarStatistics'),
})
