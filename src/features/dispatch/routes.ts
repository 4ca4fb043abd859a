/*
 * Maps the route names of the dispatch screens to functions that import them on demand, so a
 * screen is fetched when it is needed rather than with this table. `withQuery` ties a route to the
 * type of its query, and `withProps` lets one component serve two routes, with `isLease: true` on
 * the lease one. Pickers also list in `answers` the keys of the results they hand back.
 */
import type { TripKeys } from '@/features/vehicle-use/trip'
import { routes, withProps, withQuery } from '@/shell/navigation'
import { rowKeys } from './rowKeys'

/** The query of pickers for assignment rows: the fleet or leasing company, and the period of the trip. */
export interface RowOffer {
  fleetid?: string
  assign?: string
  beginTime?: string
  endTime?: string
}

/**
 * Query values are text, which is why `isreturn` is '0' or '1' and not a number or boolean.
 */
interface SentCarKeys {
  /** The `bizid` of the trip. */
  id: string
  carSendId: string
  isreturn: '0' | '1'
}

export const dispatchRoutes = routes({
  deptAssignmentList: () => import('./screens/deptAssignmentList.vue'),
  deptAssignmentDetail: withQuery<TripKeys>(() => import('./screens/deptAssignmentDetail.vue')),
  assignmentList: () => import('./screens/assignmentList.vue'),
  rentassignmentList: withProps(() => import('./screens/assignmentList.vue'), { isLease: true }),
  assignmentCar: withQuery<TripKeys>(() => import('./screens/assignmentCar.vue')),
  rentassignmentCar: withQuery<TripKeys>(
    withProps(() => import('./screens/assignmentCar.vue'), { isLease: true }),
  ),
  carSelect: withQuery<RowOffer>({
    // Both pickers for rows declare all keys of `rowKeys`, those of the car and those of the
    // driver, so a key added there reaches both routes.
    load: () => import('./screens/carSelect.vue'),
    answers: Object.keys(rowKeys),
  }),
  driverSelect: withQuery<RowOffer & { fromWhere?: string }>({
    load: () => import('./screens/driverSelect.vue'),
    answers: Object.keys(rowKeys),
  }),
  /** `openScreen` can pass `taken` to this picker: the names of drivers who can't be chosen. */
  driverChooseList: {
    // Its keys start with `carApply-`, so they don't collide with the `info-` keys of the row
    // pickers.
    load: () => import('./screens/driverChooseList.vue'),
    answers: ['carApply-driverName', 'carApply-driverId', 'carApply-driverPhone'],
  },
  backList: () => import('./screens/backList.vue'),
  rentbackList: () => import('./screens/backList.vue'),
  backDetail: withQuery<SentCarKeys>(() => import('./screens/backDetail.vue')),
  rentbackDetail: withQuery<SentCarKeys>(
    withProps(() => import('./screens/backDetail.vue'), { isLease: true }),
  ),
  repairList: () => import('./screens/repairList.vue'),
  rentrepairList: withProps(() => import('./screens/repairList.vue'), { isLease: true }),
  scoreList: () => import('./screens/scoreList.vue'),
  scoreDetail: withQuery<{ id: string }>(() => import('./screens/scoreDetail.vue')),
})
