import type { Code } from '@/outside/backend'
import { routes, withQuery } from '@/shell/navigation'

/** The query of the unit picker. With `groupType` 2, the chosen unit fills the field for the superior unit. */
interface UnitChoice {
  groupType?: 2
  /** 2 shows the whole tree instead of the user's area. */
  keyType?: 2
}

/** Lists pass the record itself, and its `ID` in the query. Outside links contain the record in `data`. */
interface HandedPass {
  ID?: Code
  data?: string
}

export const pelRoutes = routes(
  {
    indexPEL: () => import('./screens/indexPEL.vue'),
    totleIconPEL: () => import('./screens/totleIconPEL.vue'),
    pushPage: () => import('./screens/pushPage.vue'),

    groupTreeChooseList: withQuery<UnitChoice>({
      load: () => import('./screens/groupTreeChooseList.vue'),
      answers: ['info-GroupId', 'info-GroupName', 'info-topGroupId', 'info-topGroupName'],
    }),
    carTreeChooseList: withQuery<{
      type?: 1
      index?: number
      isSelectedGroup?: string
      selectedGroupName?: string
    }>({
      load: () => import('./screens/carTreeChooseList.vue'),
      answers: ['info-carId', 'info-carNo', 'info-index'],
    }),

    pelCarNoList: () => import('./screens/pelCarNoList.vue'),
    pelCarNoDetail: () => import('./screens/pelCarNoDetail.vue'),
    pelPurchaseList: () => import('./screens/pelPurchaseList.vue'),
    pelPurchaseDetail: () => import('./screens/pelPurchaseDetail.vue'),
    pelDispositionList: () => import('./screens/pelDispositionList.vue'),
    pelDispositionDetail: () => import('./screens/pelDispositionDetail.vue'),

    pelPassportApply: () => import('./screens/pelPassportApply.vue'),
    pelPassportNoChoose: withQuery<{ selectedList?: string }>({
      load: () => import('./screens/pelPassportNoChoose.vue'),
      answers: ['selectedNo'],
    }),
    pelPassportApprovalList: () => import('./screens/pelPassportApprovalList.vue'),
    pelPassportApprovalDetail: withQuery<HandedPass>(() => import('./screens/pelPassportApprovalDetail.vue')),
    pelPassportBatchApproval: withQuery<{ IDS?: string; checkList?: string }>(
      () => import('./screens/pelPassportBatchApproval.vue'),
    ),
    pelPassportQueryList: () => import('./screens/pelPassportQueryList.vue'),
    pelPassportQueryDetail: withQuery<HandedPass>(() => import('./screens/pelPassportQueryDetail.vue')),
    pelPassportFlow: withQuery<{ ID: Code }>(() => import('./screens/pelPassportFlow.vue')),
  },
  { home: 'indexPEL' },
)
