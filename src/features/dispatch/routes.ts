import type { TripKeys } from '@/features/vehicle-use/trip'
import { given, routes, told } from '@/shell/navigation'
import { rowKeys } from './assignment'

/** The query of pickers for assignment rows: the fleet or leasing company, and the period of the trip. */
export interface RowOffer {
  fleetid?: string
  assign?: string
  beginTime?: string
  endTime?: string
}

interface SentCarKeys {
  /** The `bizid` of the trip. */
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
  /** `openScreen` can pass `taken` to this picker: the names of drivers who can't be chosen. */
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
