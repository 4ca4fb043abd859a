import type { Code } from '@/outside/backend'
import { routes, withProps, withQuery } from '@/shell/navigation'

interface OpenedPass {
  id: Code
  usertype: Code
}

export const olderAssetsRoutes = routes({
  passportapply: () => import('./screens/passportapply.vue'),
  passportqueryList: () => import('./screens/passportqueryList.vue'),
  passportquerydetail: withQuery<OpenedPass>(() => import('./screens/passportquerydetail.vue')),
  passportFlow: withQuery<{ BizID?: Code }>(() => import('./screens/passportFlow.vue')),
  passportcheckList: () => import('./screens/passportcheckList.vue'),
  checkdetail: withQuery<OpenedPass>(() => import('./screens/checkdetail.vue')),
  /** The caller passes the already selected plates as the record `taken`. */
  carInfoList: { load: () => import('./screens/carInfoList.vue'), answers: ['info-vehicle'] },

  carPlateHandleList: () => import('./screens/carPlateHandleList.vue'),
  /** The caller passes the row of the list as the record `data`. */
  carPlateHandleDetail: withQuery<{ id: Code }>(
    withProps(() => import('./screens/carPlateHandleDetail.vue'), { title: '办理上牌' }),
  ),
  /** The caller passes the row of the list as the record `data`, or as JSON in the query. */
  carPlateQueryDetail: withQuery<{ data?: string; userId?: Code; userType?: Code; isSuperAdmin?: boolean }>(
    withProps(() => import('./screens/carPlateQueryDetail.vue'), { title: '车牌管理查询详情' }),
  ),
  /** The caller passes the ids of the already selected vehicles as the record `taken`. */
  carPlateChoose: { load: () => import('./screens/carPlateChoose.vue'), answers: ['selectedPlate'] },
  carPlateBatchApproval: withQuery<{ checkList?: string; userType?: Code }>(
    () => import('./screens/carPlateBatchApproval.vue'),
  ),
  carPlateApprovalFlow: withQuery<{ id?: Code }>(() => import('./screens/carPlateApprovalFlow.vue')),
})
