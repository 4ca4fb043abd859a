import { routes, told } from '@/shell/navigation'

/** Purchases beyond the standard as the older interface shows them. No menu leads here. */
export const overstandardReportsRoutes = routes({
  /** Without a number it files a new one; "2" lets its applicant change it. */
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
