import { routes } from '@/shell/navigation'

export const dispatch = routes({
  deptAssignmentList: () => import('./screens/deptAssignmentList.vue'),
  deptAssignmentDetail: () => import('./screens/deptAssignmentDetail.vue'),
  assignmentList: () => import('./screens/assignmentList.vue'),
  assignmentCar: () => import('./screens/assignmentCar.vue'),
  rentassignmentCar: () => import('./screens/assignmentCar.vue'),
  carSelect: { load: () => import('./screens/carSelect.vue'), answers: ['info-carDriverInfoList'] },
  driverSelect: {
    load: () => import('./screens/driverSelect.vue'),
    answers: ['info-carDriverInfoList', 'info-addForm'],
  },
  driverChooseList: {
    load: () => import('./screens/driverChooseList.vue'),
    answers: ['info-carList', 'carApply-driverName', 'carApply-driverId', 'carApply-driverPhone'],
  },
  backList: () => import('./screens/backList.vue'),
  rentbackList: () => import('./screens/backList.vue'),
  backDetail: () => import('./screens/backDetail.vue'),
  rentbackDetail: () => import('./screens/backDetail.vue'),
  scoreList: () => import('./screens/scoreList.vue'),
  scoreDetail: () => import('./screens/scoreDetail.vue'),
})
