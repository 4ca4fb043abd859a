import { routes, told } from '@/shell/navigation'

/** Purchases beyond the standard as the older interface shows them. No menu leads here. */
export const overstandardReports = routes({
  /** Without a number it files a new one; "2" lets its applicant change it. */
  overproofReportAdd: told<{ BizID?: string; canEdit?: string }>(
    () => import('./screens/overproofReportAdd.vue'),
  ),
  overproofReportList: () => import('./screens/overproofReportList.vue'),
  overproofReportDetail: told<{ BizID?: string }>(
    () => import('./screens/overproofReportDetail.vue'),
    'BizID',
  ),
  overproofReportSelectList: () => import('./screens/overproofReportSelectList.vue'),
  overproofReportSelectDetail: told<{ BizID?: string }>(
    () => import('./screens/overproofReportSelectDetail.vue'),
    'BizID',
  ),
  overproofReportFlow: told<{ BizID?: string }>(() => import('./screens/overproofReportFlow.vue'), 'BizID'),
})
