import { routes, withQuery } from '@/shell/navigation'

/** Older screens for purchases beyond the standard. No menu contains them. */
export const overstandardReportsRoutes = routes({
  /** Without `BizID`, creates a new request. With "2" as `canEdit`, changes an existing one. */
  overproofReportAdd: withQuery<{ BizID?: string; canEdit?: string }>(
    () => import('./screens/overproofReportAdd.vue'),
  ),
  overproofReportList: () => import('./screens/overproofReportList.vue'),
  overproofReportDetail: withQuery<{ BizID?: string }>(() => import('./screens/overproofReportDetail.vue')),
  overproofReportSelectList: () => import('./screens/overproofReportSelectList.vue'),
  overproofReportSelectDetail: withQuery<{ BizID?: string }>(
    () => import('./screens/overproofReportSelectDetail.vue'),
  ),
  overproofReportFlow: withQuery<{ BizID?: string }>(() => import('./screens/overproofReportFlow.vue')),
})
