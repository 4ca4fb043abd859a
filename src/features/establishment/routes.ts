/*
 * Builds the route table for a unit's vehicle requests: adjustments of use, unit or quota, and
 * purchases beyond the standard. Small factories bind an optional `kind` to one shared screen
 * each, so the routes for a single kind and the general ones load the same component and differ in
 * that prop. Screens for existing records take their keys from the query instead. Screen modules
 * are imported dynamically, when their loader runs.
 */
import type { RowKeys } from '@/features/applications/business'
import type { Code } from '@/outside/backend'
import { routes, withProps, withQuery } from '@/shell/navigation'
import { adjustType } from './records'

/**
 * These codes are non-empty strings, so even `use` ('0') is truthy and can't be confused with a
 * missing kind.
 */
const { use, unit, quota } = adjustType
/**
 * Without an argument, the screen gets `kind: undefined`, as in `pelOrganizationApply`.
 * `apply(quota)` passes '2'.
 */
const apply = (kind?: string) => withProps(() => import('./screens/pelOrganizationApply.vue'), { kind })
const approvals = (kind?: string) =>
  withProps(() => import('./screens/pelOrganizationApprovalList.vue'), { kind })
const queries = (kind?: string) => withProps(() => import('./screens/pelOrganizationQueryList.vue'), { kind })
/**
 * Shared by the adjustment and the purchase routes, so a change to its query or screen affects
 * both.
 */
const flow = withQuery<{ processInstanceId?: string }>(() => import('./screens/pelOrganizationFlow.vue'))

/** Query for an existing purchase request. Empty for a new one. */
interface PurchaseKeys {
  id?: Code
  taskId?: string
  processInstanceId?: string
}

/**
 * `pelOrganizationApply` spreads the result of `apply()` to add `keepAlive`. The application
 * routes for a single kind use that result unchanged, so this table sets no such flag for them.
 */
export const establishmentRoutes = routes({
  pelOrganizationApply: { ...apply(), keepAlive: true },
  /** `openScreen` passes `taken` to this picker: the plates that the form already contains. */
  pelOrganizationCarList: {
    load: () => import('./screens/pelOrganizationCarList.vue'),
    answers: ['selectcarid', 'info-carNo'],
  },
  pelOrganizationApprovalList: approvals(),
  pelOrganizationApprovalDetail: withQuery<RowKeys>(
    () => import('./screens/pelOrganizationApprovalDetail.vue'),
  ),
  pelOrganizationFlow: flow,
  pelOrganizationQueryList: queries(),
  pelOrganizationQueryDetail: withQuery<RowKeys>(() => import('./screens/pelOrganizationQueryDetail.vue')),
  pelOrganizationQueryEdit: withQuery<RowKeys>(() => import('./screens/pelOrganizationQueryEdit.vue')),
  /** The next two screens can be opened only by URL, which contains the records as JSON. */
  pelOrganizationBatchApproval: withQuery<{ checkList?: string }>({
    load: () => import('./screens/pelOrganizationBatchApproval.vue'),
    home: 'indexPEL',
  }),
  pelOrganizationConsult: withQuery<{ data?: string }>({
    load: () => import('./screens/pelOrganizationConsult.vue'),
    home: 'indexPEL',
  }),

  pelOverproofAdd: withQuery<PurchaseKeys>(() => import('./screens/pelOverproofAdd.vue')),
  // The purchase lists need neither a kind nor query keys, so a bare loader is enough.
  pelOverproofApprovalList: () => import('./screens/pelOverproofApprovalList.vue'),
  pelOverproofQueryList: () => import('./screens/pelOverproofQueryList.vue'),
  pelOverproofDetail: withQuery<PurchaseKeys>(() => import('./screens/pelOverproofDetail.vue')),
  pelOverproofFlow: flow,
  pelOverproofBatchApproval: withQuery<{ checkList?: string }>({
    load: () => import('./screens/pelOverproofBatchApproval.vue'),
    home: 'indexPEL',
  }),
  pelOverproofConsult: withQuery<{ data?: string }>({
    load: () => import('./screens/pelOverproofConsult.vue'),
    home: 'indexPEL',
  }),

  carEstablishAdjustUseTypeApply: apply(use),
  carEstablishAdjustUseTypeApproval: approvals(use),
  carEstablishAdjustUseTypeQuery: queries(use),
  carEstablishAdjustCarApply: apply(unit),
  carEstablishAdjustCarApproval: approvals(unit),
  carEstablishAdjustCarQuery: queries(unit),
  carEstablishAdjustCarStatusApply: apply(quota),
  carEstablishAdjustCarStatusApproval: approvals(quota),
  carEstablishAdjustCarStatusQuery: queries(quota),
  carEstablishAdjustBaseApply: apply(),
  carEstablishAdjustBaseApproval: approvals(),
  carEstablishAdjustBaseQuery: queries(),
})
