import type { TripKeys } from '@/features/vehicle-use/trip'
import { given, routes, told } from '@/shell/navigation'
import { rowKeys } from './assignment'

/** Whose cars or drivers a picker offers, and for which period. */
export interface RowOffer {
  fleetid?: string
  assign?: string
  beginTime?: string
  endTime?: string
}

interface SentCarKeys {
  /** The trip. */
  id: string
  carSendId: string
  isreturn: '0' | '1'
}

export const dispatchRoutes = routes({
  deptAssignmentList: () => import('./screens/deptAssignmentList.vue'),
  deptAssignmentDetail: told<TripKeys>(() => import('./screens/deptAssignmentDetail.vue')),
  assignmentList: () => import('./screens/assignmentList.vue'),
  rentassignmentList: given(() => import('./screens/assignmentList.vue'), { isLease: true }),
  assignmentCar: told<TripKeys>(() => import('./screens/assignmentCar.vue')),
  rentassignmentCar: told<TripKeys>(given(() => import('./screens/assignmentCar.vue'), { isLease: true })),
  carSelect: told<RowOffer>({
    load: () => import('./screens/carSelect.vue'),
    answers: Object.keys(rowKeys),
  }),
  driverSelect: told<RowOffer & { fromWhere?: string }>({
    load: () => import('./screens/driverSelect.vue'),
    answers: Object.keys(rowKeys),
  }),
  /** May be handed the names that are `taken`. */
  driverChooseList: {
    load: () => import('./screens/driverChooseList.vue'),
    answers: ['carApply-driverName', 'carApply-driverId', 'carApply-driverPhone'],
  },
  backList: () => import('./screens/backList.vue'),
  rentbackList: () => import('./screens/backList.vue'),
  backDetail: told<SentCarKeys>(() => import('./screens/backDetail.vue')),
  rentbackDetail: told<SentCarKeys>(given(() => import('./screens/backDetail.vue'), { isLease: true })),
  repairList: () => import('./screens/repairList.vue'),
  rentrepairList: given(() => import('./screens/repairList.vue'), { isLease: true }),
  scoreList: () => import('./screens/scoreList.vue'),
  scoreDetail: told<{ id: string }>(() => import('./screens/scoreDetail.vue')),
})
