import type { RowKeys } from '@/features/applications/business'
import type { Code } from '@/outside/backend'
import { given, routes, told } from '@/shell/navigation'
import { adjustType } from './records'

const { use, unit, quota } = adjustType
const apply = (kind?: string) => given(() => import('./screens/pelOrganizationApply.vue'), { kind })
const approvals = (kind?: string) =>
  given(() => import('./screens/pelOrganizationApprovalList.vue'), { kind })
const queries = (kind?: string) => given(() => import('./screens/pelOrganizationQueryList.vue'), { kind })
const flow = told<{ processInstanceId?: string }>(() => import('./screens/pelOrganizationFlow.vue'))

/** Query for an existing purchase request. Empty for a new one. */
interface PurchaseKeys {
  id?: Code
  taskId?: string
  processInstanceId?: string
}

export const establishmentRoutes = routes({
  pelOrganizationApply: { ...apply(), keepAlive: true },
  /** `openScreen` passes `taken` to this picker: the plates that the form already contains. */
  pelOrganizationCarList: {
    load: () => import('./screens/pelOrganizationCarList.vue'),
    answers: ['selectcarid', 'info-carNo'],
  },
  pelOrganizationApprovalList: approvals(),
  pelOrganizationApprovalDetail: told<RowKeys>(() => import('./screens/pelOrganizationApprovalDetail.vue')),
  pelOrganizationFlow: flow,
  pelOrganizationQueryList: queries(),
  pelOrganizationQueryDetail: told<RowKeys>(() => import('./screens/pelOrganizationQueryDetail.vue')),
  pelOrganizationQueryEdit: told<RowKeys>(() => import('./screens/pelOrganizationQueryEdit.vue')),
  /** The next two screens can be opened only by URL, which contains the records as JSON. */
  pelOrganizationBatchApproval: told<{ checkList?: string }>({
    load: () => import('./screens/pelOrganizationBatchApproval.vue'),
    home: 'indexPEL',
  }),
  pelOrganizationConsult: told<{ data?: string }>({
    load: () => import('./screens/pelOrganizationConsult.vue'),
    home: 'indexPEL',
  }),

  pelOverproofAdd: told<PurchaseKeys>(() => import('./screens/pelOverproofAdd.vue')),
  pelOverproofApprovalList: () => import('./screens/pelOverproofApprovalList.vue'),
  pelOverproofQueryList: () => import('./screens/pelOverproofQueryList.vue'),
  pelOverproofDetail: told<PurchaseKeys>(() => import('./screens/pelOverproofDetail.vue')),
  pelOverproofFlow: flow,
  pelOverproofBatchApproval: told<{ checkList?: string }>({
    load: () => import('./screens/pelOverproofBatchApproval.vue'),
    home: 'indexPEL',
  }),
  pelOverproofConsult: told<{ data?: string }>({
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
