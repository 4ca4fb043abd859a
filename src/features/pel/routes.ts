import { routes, told } from '@/shell/navigation'

/** 2: the unit above the one that is searched for. */
interface UnitChoice {
  groupType?: 2
  /** 2: the whole tree, not only the user's area. */
  keyType?: 2
}

export const pel = routes(
  {
    indexPEL: () => import('./screens/indexPEL.vue'),
    totleIconPEL: () => import('./screens/totleIconPEL.vue'),
    pushPage: () => import('./screens/pushPage.vue'),

    groupTreeChooseList: told<UnitChoice>({
      load: () => import('./screens/groupTreeChooseList.vue'),
      answers: ['info-GroupId', 'info-GroupName', 'info-topGroupId', 'info-topGroupName'],
    }),
    carTreeChooseList: told<{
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
  },
  { home: 'indexPEL' },
)
