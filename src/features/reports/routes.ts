/*
 * Defines the routes of the report screens. Each screen is imported by a function, so its code is
 * loaded only when that function is called. Several routes can share a screen: `rated` and
 * `scored` bind fixed props that tell the routes apart, while `withQuery` declares the query that
 * a screen accepts. The imports from the report folders are types only and therefore add no code
 * here.
 */
import type { Period } from '@/kit/asking/period'
import { routes, withProps, withQuery } from '@/shell/navigation'
import type { CostType, CostUnit } from './costs/costTotals'
import type { DriverOutingsQuery, OutingsQuery } from './usage/api'

/** Initial filter of a report: a period or a calendar year, and a vehicle or a unit. */
type ReportQuery = Partial<Period & CostUnit & { carNo: string }>

/** Route to the ratings of companies or drivers. `party` is the label of their name. */
const rated = (whose: { analysisType: string; title: string; party: string }) =>
  withProps(() => import('./screens/serviceQualityRent.vue'), whose)

/** Route to an older report about the ratings of companies. */
const scored = (report: string, party: string) =>
  withProps(() => import('./screens/repaircompanyscoreList.vue'), { report, party })

/**
 * The type argument of `withQuery` exists only at compile time, so it doesn't check or convert a
 * value at run time. `Partial` marks queries whose fields may all be left out; `carCostTree`, by
 * contrast, requires `type` and `year`. Its `type` must be a key of `costTypes`, such as "能耗".
 */
export const reportsRoutes = routes({
  departmentUseCarAnalysis: withQuery<Partial<Period & { orgName: string }>>(
    () => import('./screens/departmentUseCarAnalysis.vue'),
  ),
  caruseCostList: () => import('./screens/caruseCostList.vue'),
  departmentUseCarIn: withQuery<OutingsQuery>(() => import('./screens/departmentUseCarIn.vue')),
  departmentUseCarOutAnalysis: () => import('./screens/departmentUseCarOutAnalysis.vue'),
  departmentUseCarOut: withQuery<DriverOutingsQuery>(() => import('./screens/departmentUseCarOut.vue')),
  // This entry and the next three consist of a loader alone, so no query type or fixed props are
  // declared for them.
  departmentUseCarOutStatement: () => import('./screens/departmentUseCarOutStatement.vue'),
  departmentUseCarTrend: () => import('./screens/departmentUseCarTrend.vue'),
  carLongOil: () => import('./screens/carLongOil.vue'),
  carTrajectory: () => import('./screens/carTrajectory.vue'),
  carTrajectorySelectCar: {
    // The loader moves into `load` here because the entry also has to hold `answers`.
    load: () => import('./screens/carTrajectorySelectCar.vue'),
    answers: ['info-carId', 'info-carNo'],
  },

  serviceQualityRent: rated({ analysisType: '0', title: '租赁服务', party: '租赁公司' }),
  serviceQualityInsurance: rated({ analysisType: '1', title: '保险服务', party: '保险公司' }),
  serviceQualityMaintain: rated({ analysisType: '2', title: '维修服务', party: '维修公司' }),
  serviceQualityCar: rated({ analysisType: '3', title: '用车质量', party: '司机姓名' }),
  repaircompanyscoreList: scored('GetRepairScoreStatics', '维修公司'),
  InsurancecompanyscoreList: scored('GetInsuranceScoreStatics', '保险公司'),
  borrowcompanyscoreList: scored('GetLeaseScoreStatics', '租赁公司'),

  // Unlike the rating routes above, which share two screens between seven entries, the entries
  // from here on each have a screen of their own.
  dataAnalysis: () => import('./screens/dataAnalysis.vue'),
  dataAnalysisdetail: () => import('./screens/dataAnalysisdetail.vue'),
  ensuranceTree: withQuery<
    Partial<Record<'carUseIds' | 'starttime' | 'endtime', string>> & { type?: number }
  >(() => import('./screens/ensuranceTree.vue')),
  ensuranceList: () => import('./screens/ensuranceList.vue'),
  carCostTree: withQuery<{ type: CostType; year: number; cost?: string }>(
    () => import('./screens/carCostTree.vue'),
  ),
  // This list declares no query, whereas `carCostList` below can be opened with a period, a unit
  // or a vehicle already set.
  unitCostList: () => import('./screens/unitCostList.vue'),
  carCostList: withQuery<ReportQuery>(() => import('./screens/carCostList.vue')),
})
