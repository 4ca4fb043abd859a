/*
 * Maps the names of the cost screens to functions that load them. Because `import()` runs only
 * when its function is called, a screen's code isn't loaded together with this table. Lists are
 * declared with `CostQuery`, so that a report can open them already filtered.
 */
import { routes, told } from '@/shell/navigation'
import type { CostQuery } from './search'

/**
 * The keys are the names by which screens are addressed: the `screen` texts in the kinds, such as
 * 'oilCostAdd' or 'parkingCostDetail', repeat them. Change both together. The two file screens
 * need the `infoId` of a record; the forms and details declare no query.
 */
export const costs = routes({
  oilCostList: told<CostQuery>(() => import('./screens/oilCostList.vue')),
  oilCostAdd: () => import('./screens/oilCostAdd.vue'),
  oilCostDetail: () => import('./screens/oilCostDetail.vue'),
  etcCostList: told<CostQuery>(() => import('./screens/etcCostList.vue')),
  etcCostAdd: () => import('./screens/etcCostAdd.vue'),
  etcCostDetail: () => import('./screens/etcCostDetail.vue'),
  parkingCostList: told<CostQuery>(() => import('./screens/parkingCostList.vue')),
  parkingCostAdd: () => import('./screens/parkingCostAdd.vue'),
  parkingCostDetail: () => import('./screens/parkingCostDetail.vue'),
  insuranceCostList: told<CostQuery>(() => import('./screens/insuranceCostList.vue')),
  insuranceCostAdd: () => import('./screens/insuranceCostAdd.vue'),
  insuranceCostDetail: () => import('./screens/insuranceCostDetail.vue'),
  maintenanceCostList: told<CostQuery>(() => import('./screens/maintenanceCostList.vue')),
  maintenanceCostAdd: () => import('./screens/maintenanceCostAdd.vue'),
  maintenanceCostDetail: () => import('./screens/maintenanceCostDetail.vue'),
  inspectionCostList: told<CostQuery>(() => import('./screens/inspectionCostList.vue')),
  inspectionCostAdd: () => import('./screens/inspectionCostAdd.vue'),
  inspectionCostDetail: () => import('./screens/inspectionCostDetail.vue'),
  otherCostList: told<CostQuery>(() => import('./screens/otherCostList.vue')),
  otherCostAdd: () => import('./screens/otherCostAdd.vue'),
  otherCostDetail: () => import('./screens/otherCostDetail.vue'),
  inspectionCostFileList: told<{ infoId: string }>(() => import('./screens/inspectionCostFileList.vue')),
  inspectionCostFileUpload: told<{ infoId: string }>(() => import('./screens/inspectionCostFileUpload.vue')),
})
