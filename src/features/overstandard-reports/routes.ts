import { routes, told } from '@/shell/navigation'

/** Older screens for purchases beyond the standard. No menu contains them. */
export const overstandardReportsRoutes = routes({
  /** Without `BizID`, creates a new request. With "2" as `canEdit`, changes an existing one. */
  overproofReportAdd: told<{ BizID?: string; canEdit?: string }>(
    () => import('./screens/overproofReportAdd.vue'),
  ),
  overproofReportList: () => import('./screens/overproofReportList.vue'),
  overproofReportDetail: told<{ BizID?: string }>(() => import('./screens/overproofReportDetail.vue')),
  overproofReportSelectList: () => import('./screens/overproofReportSelectList.vue'),
  overproofReportSelectDetail: told<{ BizID?: string }>(
    () => import('./screens/overproofReportSelectDetail.vue'),
  ),
  overproofReportFlow: told<{ BizID?: string }>(() => import('./screens/overproofReportFlow.vue')),
})
