import { routes } from '@/shell/navigation'

export const dispatch = routes({
  deptAssignmentList: () => import('./screens/deptAssignmentList.vue'),
  assignmentList: () => import('./screens/assignmentList.vue'),
  backList: () => import('./screens/backList.vue'),
  rentbackList: () => import('./screens/backList.vue'),
  scoreList: () => import('./screens/scoreList.vue'),
})
