/*
 * Registers the screens for purchases, dispositions, plates and passports under the names by which
 * the app navigates. Components are given as functions around `import()`, so a screen's code is
 * requested only when its function is called. `withQuery` states which query a screen expects:
 * `RowKeys` for details and edits, `did` for the three steps that follow an approved purchase, and
 * an optional `checkList` for batch approvals.
 */
import type { RowKeys } from '@/features/applications/business'
import type { Code } from '@/outside/backend'
import { routes, withProps, withQuery } from '@/shell/navigation'

/** Creates the route of a batch approval, which can be opened only by URL. */
const batch = (title: string) =>
  withQuery<{ checkList?: string }>(
    withProps(() => import('./screens/carPurchaseBatchApproval.vue'), { title }),
  )

/**
 * The keys are the route names that other code uses as plain strings. For example, the `screens`
 * of a purchase name `carPurchaseApprovalDetail` and `carPurchaseApprovalEdit`, so a key has to be
 * renamed in both places.
 */
export const assetsRoutes = routes({
  // A bare import declares no query, so the screen has to work without one.
  carPurchaseApply: () => import('./screens/carPurchaseApply.vue'),
  carPurchaseApprovalList: () => import('./screens/carPurchaseApprovalList.vue'),
  carPurchaseApprovalDetail: withQuery<RowKeys>(() => import('./screens/carPurchaseApprovalDetail.vue')),
  carPurchaseApprovalEdit: withQuery<RowKeys>(() => import('./screens/carPurchaseApprovalEdit.vue')),
  carPurchaseBatchApproval: batch('车辆购置批量审批'),
  carPurchaseQueryList: () => import('./screens/carPurchaseQueryList.vue'),

  // Dispositions mirror the purchase routes up to the query list, but have no follow-up screens
  // here.
  carDispositionApply: () => import('./screens/carDispositionApply.vue'),
  carDispositionApprovalList: () => import('./screens/carDispositionApprovalList.vue'),
  carDispositionApprovalDetail: withQuery<RowKeys>(
    () => import('./screens/carDispositionApprovalDetail.vue'),
  ),
  carDispositionApprovalEdit: withQuery<RowKeys>(() => import('./screens/carDispositionApprovalEdit.vue')),
  carDispositionBatchApproval: batch('车辆处置批量审批'),
  carDispositionQueryList: () => import('./screens/carDispositionQueryList.vue'),

  // Plates, like the passports below, have no batch approval.
  carPlateApply: () => import('./screens/carPlateApply.vue'),
  carPlateApprovalList: () => import('./screens/carPlateApprovalList.vue'),
  carPlateApprovalDetail: withQuery<RowKeys>(() => import('./screens/carPlateApprovalDetail.vue')),
  carPlateApprovalEdit: withQuery<RowKeys>(() => import('./screens/carPlateApprovalEdit.vue')),
  carPlateQueryList: () => import('./screens/carPlateQueryList.vue'),

  carPassportApply: () => import('./screens/carPassportApply.vue'),
  carPassportApprovalList: () => import('./screens/carPassportApprovalList.vue'),
  carPassportApprovalDetail: withQuery<RowKeys>(() => import('./screens/carPassportApprovalDetail.vue')),
  carPassportApprovalEdit: withQuery<RowKeys>(() => import('./screens/carPassportApprovalEdit.vue')),
  carPassportQueryList: () => import('./screens/carPassportQueryList.vue'),

  carPurchaseQueryUploadToDo: withQuery<{ did: Code }>(
    () => import('./screens/carPurchaseQueryUploadToDo.vue'),
  ),
  carPurchaseQueryConfirmToDo: withQuery<{ did: Code }>(
    () => import('./screens/carPurchaseQueryConfirmToDo.vue'),
  ),
  carPurchaseQueryUploadGetThing: withQuery<{ did: Code }>(
    () => import('./screens/carPurchaseQueryUploadGetThing.vue'),
  ),
})
