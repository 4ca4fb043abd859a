import type { Code } from '@/outside/backend'
import { given, routes, told } from '@/shell/navigation'

interface OpenedPass {
  id: Code
  usertype: Code
}

export const olderAssetsRoutes = routes({
  passportapply: () => import('./screens/passportapply.vue'),
  passportqueryList: () => import('./screens/passportqueryList.vue'),
  passportquerydetail: told<OpenedPass>(() => import('./screens/passportquerydetail.vue')),
  passportFlow: told<{ BizID?: Code }>(() => import('./screens/passportFlow.vue')),
  passportcheckList: () => import('./screens/passportcheckList.vue'),
  checkdetail: told<OpenedPass>(() => import('./screens/checkdetail.vue')),
  /** The caller passes the already selected plates as the record `taken`. */
  carInfoList: { load: () => import('./screens/carInfoList.vue'), answers: ['info-vehicle'] },

  carPlateHandleList: () => import('./screens/carPlateHandleList.vue'),
  /** The caller passes the row of the list as the record `data`. */
  carPlateHandleDetail: told<{ id: Code }>(
    given(() => import('./screens/carPlateHandleDetail.vue'), { title: '办理上牌' }),
  ),
  /** The caller passes the row of the list as the record `data`, or as JSON in the query. */
  carPlateQueryDetail: told<{ data?: string; userId?: Code; userType?: Code; isSuperAdmin?: boolean }>(
    given(() => import('./screens/carPlateQueryDetail.vue'), { title: '车牌管理查询详情' }),
  ),
  /** The caller passes the ids of the already selected vehicles as the record `taken`. */
  carPlateChoose: { load: () => import('./screens/carPlateChoose.vue'), answers: ['selectedPlate'] },
  carPlateBatchApproval: told<{ checkList?: string; userType?: Code }>(
    () => import('./screens/carPlateBatchApproval.vue'),
  ),
  carPlateApprovalFlow: told<{ id?: Code }>(() => import('./screens/carPlateApprovalFlow.vue')),
})
