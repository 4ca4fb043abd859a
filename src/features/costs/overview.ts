/*
 * Fetches the summed costs and the usage of vehicles for a period and turns a row into labelled
 * lines. The request goes through `slashed` for the dates and `model` for the prefix, and the
 * result has the same shape as in `listOlder`.
 */
import type { Period } from '@/kit/asking/period'
import { asPage } from '@/kit/reading/pagedList'
import type { Lines } from '@/kit/showing/lines'
import { postForm } from '@/outside/backend'
import { model } from './older'
import { slashed } from './search'

/** Costs and usage of a vehicle in a period. */
export interface CostOverview {
  /**
   * The mixed spelling of these names is that of the reply, so renaming a field here would leave
   * it undefined at run time.
   */
  CarNo: string
  TotalCost: string
  GroupName?: string
  /** Kilometres. */
  TotalMillege?: number
  UseCarCount?: number
  insurancecost?: string
  checkcost?: string
  OILCOST?: string
  maintenancecost?: string
  parkingcost?: string
  crosscost?: string
  othercost?: string
}

export const defaultOverviewFilter = { carNo: '', carType: '', orgId: '', orgName: '' }

export function listOverviews(
  filter: typeof defaultOverviewFilter & Period,
  PageIndex: number,
  PageSize: number,
) {
  const [StartTime, EndTime] = slashed(filter)
  // `CarMoel` is the name under which the type is sent; keep the spelling. The unit is searched by
  // its id, and `orgName` is not sent.
  const { carNo: CarNo, carType: CarMoel, orgId: GroupID } = filter
  const asked = { CarNo, StartTime, EndTime, CarMoel, GroupID, GroupType: '', PageIndex, PageSize }
  return asPage(
    postForm<{ dataList: CostOverview[]; pages: number }>(
      'ExpenseReports/QueryCarCostList.aspx',
      model(asked),
    ),
    ({ dataList, pages }) => [dataList, undefined, pages],
  )
}

/**
 * Plate and total cost are not among the lines, so a screen has to show them separately.
 */
export const linesOf = (row: CostOverview): Lines => [
  ['单位名称', row.GroupName],
  ['行驶里程(公里)', row.TotalMillege],
  ['用车次数(次)', row.UseCarCount],
  ['保险费用', row.insurancecost],
  ['年检费用', row.checkcost],
  ['能耗费用', row.OILCOST],
  ['维保费用', row.maintenancecost],
  ['停车费用', row.parkingcost],
  ['ETC费用', row.crosscost],
  ['其它费用', row.othercost],
]
