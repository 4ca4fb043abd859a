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
  /** Expects the record `taken`, the plates that are already selected. */
  carInfoList: { load: () => import('./screens/carInfoList.vue'), answers: ['info-vehicle'] },

  carPlateHandleList: () => import('./screens/carPlateHandleList.vue'),
  /** Expects the row as the record `data`. */
  carPlateHandleDetail: told<{ id: Code }>(
    given(() => import('./screens/carPlateHandleDetail.vue'), { title: '办理上牌' }),
  ),
  /** Expects the row as the record `data`, or as JSON in the query. */
  carPlateQueryDetail: told<{ data?: string; userId?: Code; userType?: Code; isSuperAdmin?: boolean }>(
    given(() => import('./screens/carPlateQueryDetail.vue'), { title: '车牌管理查询详情' }),
  ),
  /** Expects the record `taken`, the ids of the vehicles that are already selected. */
  carPlateChoose: { load: () => import('./screens/carPlateChoose.vue'), answers: ['selectedPlate'] },
  carPlateBatchApproval: told<{ checkList?: string; userType?: Code }>(
    () => import('./screens/carPlateBatchApproval.vue'),
  ),
  carPlateApprovalFlow: told<{ id?: Code }>(() => import('./screens/carPlateApprovalFlow.vue')),
})
