import type { Period } from '@/kit/period'
import { routes, told } from '@/shell/navigation'
import type { CostType, Unit } from './costs/costTotals'
import type { DriverOutingsQuery, OutingsQuery } from './usage/api'

/** A period or a calendar year, with a plate or a unit. */
type ReportQuery = Partial<Period & Unit & { carNo: string }>

export const reports = routes({
  departmentUseCarAnalysis: told<Partial<Period & { orgName: string }>>(
    () => import('./screens/departmentUseCarAnalysis.vue'),
  ),
  caruseCostList: () => import('./screens/caruseCostList.vue'),
  departmentUseCarIn: told<OutingsQuery>(() => import('./screens/departmentUseCarIn.vue')),
  departmentUseCarOutAnalysis: () => import('./screens/departmentUseCarOutAnalysis.vue'),
  departmentUseCarOut: told<DriverOutingsQuery>(() => import('./screens/departmentUseCarOut.vue')),
  departmentUseCarOutStatement: () => import('./screens/departmentUseCarOutStatement.vue'),
  departmentUseCarTrend: () => import('./screens/departmentUseCarTrend.vue'),

  dataAnalysis: () => import('./screens/dataAnalysis.vue'),
  dataAnalysisdetail: () => import('./screens/dataAnalysisdetail.vue'),
  carCostTree: told<{ type: CostType; year: number; cost?: string }>(
    () => import('./screens/carCostTree.vue'),
  ),
  unitCostList: () => import('./screens/unitCostList.vue'),
  carCostList: told<ReportQuery>(() => import('./screens/carCostList.vue')),
})
