import { routes, withProps, withQuery } from '@/shell/navigation'
import type { DiagnosticsScreen } from './diagnostics'

const diagnostics = (screen: DiagnosticsScreen) =>
  withQuery<{ carId: string }>(withProps(() => import('./screens/obdCarData.vue'), { screen }))

export const monitoringRoutes = routes({
  carMap: () => import('./screens/carMap.vue'),
  /** `flag` 1 lists only vehicles in the state `typeIndex`. `flag` 2 lets the user pick a single vehicle. */
  carChooseList: withQuery<{ flag?: 1 | 2; typeIndex?: number }>(() => import('./screens/carChooseList.vue')),
  carTrack: withQuery<{ carId: string }>(() => import('./screens/carTrack.vue')),
  /** Shows the track of one day: `carInfo.alarmTime`, or today. The caller passes the record `carInfo`. */
  carHistory: withQuery<{ carId: string }>(() => import('./screens/carHistory.vue')),
  carOrder: withQuery<{ bizid: string; carNoList?: string | string[] }>(
    () => import('./screens/carOrder.vue'),
  ),
  /** Lists the cars of the trip `bizid`, or the outings of the car `carId`. */
  orderPathList: withQuery<{
    bizid?: string
    carId?: string
    carNo?: string
    startDate?: string
    endDate?: string
  }>({
    load: () => import('./screens/orderPathList.vue'),
    answers: ['info-pathData'],
  }),
  tripPathList: withQuery<{ carid: string; carNo: string; starttime: string; endtime: string }>({
    load: () => import('./screens/tripPathList.vue'),
    answers: ['info-pathData'],
  }),
  /** Besides the query, the caller passes the record `carInfo`, as a JSON string. */
  carSpeedAnalyse: withQuery<{ carId: string }>(() => import('./screens/carSpeedAnalyse.vue')),
  obdCarData: diagnostics('obdCarData'),
  obdCarStatistics: diagnostics('obdCarStatistics'),
})
