import type { Code } from '@/outside/backend'
import { routes, told } from '@/shell/navigation'

interface OpenedPass {
  id: Code
  usertype: Code
}

export const olderAssets = routes({
  passportapply: () => import('./screens/passportapply.vue'),
  passportqueryList: () => import('./screens/passportqueryList.vue'),
  passportquerydetail: told<OpenedPass>(() => import('./screens/passportquerydetail.vue'), 'id'),
  passportFlow: told<{ BizID?: Code }>(() => import('./screens/passportFlow.vue'), 'BizID'),
  passportcheckList: () => import('./screens/passportcheckList.vue'),
  checkdetail: told<OpenedPass>(() => import('./screens/checkdetail.vue'), 'id'),
  /** Is handed the plates that are `taken`. */
  carInfoList: { load: () => import('./screens/carInfoList.vue'), answers: ['info-vehicle'] },

  carPlateHandleList: () => import('./screens/carPlateHandleList.vue'),
  /** Is handed the row as `data`. */
  carPlateHandleDetail: told<{ id: Code }>(() => import('./screens/carPlateHandleDetail.vue'), 'id'),
  /** Rows travel as records or, typed by hand, as JSON. */
  carPlateQueryDetail: told<{ data?: string; userId?: Code; userType?: Code; isSuperAdmin?: boolean }>(
    () => import('./screens/carPlateQueryDetail.vue'),
    'data',
    'userId',
  ),
  /** Is handed the ids of the vehicles that are `taken`. */
  carPlateChoose: { load: () => import('./screens/carPlateChoose.vue'), answers: ['selectedPlate'] },
  carPlateBatchApproval: told<{ checkList?: string; userType?: Code }>(
    () => import('./screens/carPlateBatchApproval.vue'),
  ),
  carPlateApprovalFlow: told<{ id?: Code }>(() => import('./screens/carPlateApprovalFlow.vue'), 'id'),
})
