/*
 * Maps the names of the home screens, their lists and the news screens to loaders that import each
 * screen on demand. Only the two index screens set `keepAlive` here.
 */
import { routes, withQuery } from '@/shell/navigation'

/**
 * Other code opens screens by these keys: the shortcut for drives without an order uses
 * 'nosupplumentCar', and `openNotice` uses 'informationConsultantDetail'. Rename a key only
 * together with its uses.
 */
export const homeRoutes = routes({
  index: { load: () => import('./screens/index.vue'), keepAlive: true },
  indexQE: { load: () => import('./screens/indexQE.vue'), keepAlive: true },
  homePage: () => import('./screens/homePage.vue'),
  lcHomePage: () => import('./screens/lcHomePage.vue'),
  totleIcon: () => import('./screens/totleIcon.vue'),
  qeTodoFunctionList: () => import('./screens/qeTodoFunctionList.vue'),
  nosupplumentCar: () => import('./screens/nosupplumentCar.vue'),
  qeModuleEdit: () => import('./screens/qeModuleEdit.vue'),
  informationConsultant: withQuery<{ menutype?: 'qe'; type?: number }>(
    () => import('./screens/informationConsultant.vue'),
  ),
  qeInformationConsultantComponent: () => import('./screens/qeInformationConsultantComponent.vue'),
  informationConsultantDetail: withQuery<{ type?: string }>(
    () => import('./screens/informationConsultantDetail.vue'),
  ),
  carNowState: () => import('./screens/carNowState.vue'),
  carDrivingState: () => import('./screens/carDrivingState.vue'),
  sevenDayCarState: () => import('./screens/sevenDayCarState.vue'),
})
