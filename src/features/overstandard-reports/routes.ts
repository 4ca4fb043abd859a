import { given, routes, told } from '@/shell/navigation'

/** Purchases beyond the standard as the older interface shows them. No menu leads here. */
export const overstandardReportsRoutes = routes({
  /** Without a number it files a new one; "2" lets its applicant change it. */
  overproofReportAdd: told<{ BizID?: string; canEdit?: string }>(
    () => import('./screens/overproofReportAdd.vue'),
  ),
  overproofReportList: () => import('./screens/overproofReportList.vue'),
  overproofReportDetail: told<{ BizID?: string }>(
    given(() => import('./screens/overproofReportDetail.vue'), { title: '超标准详情' }),
    'BizID',
  ),
  overproofReportSelectList: () => import('./screens/overproofReportSelectList.vue'),
  overproofReportSelectDetail: told<{ BizID?: string }>(
    given(() => import('./screens/overproofReportSelectDetail.vue'), { title: '超标准购车查询详情' }),
    'BizID',
  ),
  overproofReportFlow: told<{ BizID?: string }>(() => import('./screens/overproofReportFlow.vue'), 'BizID'),
})
