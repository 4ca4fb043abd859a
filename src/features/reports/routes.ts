import type { Period } from '@/kit/period'
import { routes, told } from '@/shell/navigation'
import type { CostType, Unit } from './costs/costTotals'

/** A period or a calendar year, with a plate or a unit. */
type ReportQuery = Partial<Period & Unit & { carNo: string }>

export const reports = routes({
  dataAnalysis: () => import('./screens/dataAnalysis.vue'),
  dataAnalysisdetail: () => import('./screens/dataAnalysisdetail.vue'),
  carCostTree: told<{ type: CostType; year: number; cost?: string }>(
    () => import('./screens/carCostTree.vue'),
  ),
  unitCostList: () => import('./screens/unitCostList.vue'),
  carCostList: told<ReportQuery>(() => import('./screens/carCostList.vue')),
})
