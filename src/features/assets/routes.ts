import type { RowKeys } from '@/features/applications/business'
import type { Code } from '@/outside/backend'
import { given, routes, told } from '@/shell/navigation'

/** Opened by its address alone. */
const batch = (title: string) =>
  told<{ checkList?: string }>(given(() => import('./screens/carPurchaseBatchApproval.vue'), { title }))

export const assetsRoutes = routes({
  carPurchaseApply: () => import('./screens/carPurchaseApply.vue'),
  carPurchaseApprovalList: () => import('./screens/carPurchaseApprovalList.vue'),
  carPurchaseApprovalDetail: told<RowKeys>(() => import('./screens/carPurchaseApprovalDetail.vue'), 'id'),
  carPurchaseApprovalEdit: told<RowKeys>(() => import('./screens/carPurchaseApprovalEdit.vue'), 'id'),
  carPurchaseBatchApproval: batch('车辆购置批量审批'),
  carPurchaseQueryList: () => import('./screens/carPurchaseQueryList.vue'),

  carDispositionApply: () => import('./screens/carDispositionApply.vue'),
  carDispositionApprovalList: () => import('./screens/carDispositionApprovalList.vue'),
  carDispositionApprovalDetail: told<RowKeys>(
    () => import('./screens/carDispositionApprovalDetail.vue'),
    'id',
  ),
  carDispositionApprovalEdit: told<RowKeys>(() => import('./screens/carDispositionApprovalEdit.vue'), 'id'),
  carDispositionBatchApproval: batch('车辆处置批量审批'),
  carDispositionQueryList: () => import('./screens/carDispositionQueryList.vue'),

  carPlateApply: () => import('./screens/carPlateApply.vue'),
  carPlateApprovalList: () => import('./screens/carPlateApprovalList.vue'),
  carPlateApprovalDetail: told<RowKeys>(() => import('./screens/carPlateApprovalDetail.vue'), 'id'),
  carPlateApprovalEdit: told<RowKeys>(() => import('./screens/carPlateApprovalEdit.vue'), 'id'),
  carPlateQueryList: () => import('./screens/carPlateQueryList.vue'),

  carPassportApply: () => import('./screens/carPassportApply.vue'),
  carPassportApprovalList: () => import('./screens/carPassportApprovalList.vue'),
  carPassportApprovalDetail: told<RowKeys>(() => import('./screens/carPassportApprovalDetail.vue'), 'id'),
  carPassportApprovalEdit: told<RowKeys>(() => import('./screens/carPassportApprovalEdit.vue'), 'id'),
  carPassportQueryList: () => import('./screens/carPassportQueryList.vue'),

  carPurchaseQueryUploadToDo: told<{ did: Code }>(
    () => import('./screens/carPurchaseQueryUploadToDo.vue'),
    'did',
  ),
  carPurchaseQueryConfirmToDo: told<{ did: Code }>(
    () => import('./screens/carPurchaseQueryConfirmToDo.vue'),
    'did',
  ),
  carPurchaseQueryUploadGetThing: told<{ did: Code }>(
    () => import('./screens/carPurchaseQueryUploadGetThing.vue'),
    'did',
  ),
})
