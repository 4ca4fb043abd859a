import { wholeDays } from '@/kit/asking/period'
import { asPage } from '@/kit/reading/pagedList'
import { get } from '@/outside/backend'
import { code0 } from '@/outside/success'

/** The first and the last day of a report, "YYYY-MM-DD". */
export type ReportSpan = { startTime: string; endTime: string }

/** The leases of one department from one company. Amounts in yuan. */
export interface DepartmentUse {
  orgName: string
  parentOrgName: string
  companyName: string
  count: number
  totalMileage: number
  totalCharge: number
  serviceCharge: number
  otherCost: number
}

export const findDepartmentUse = (
  { unitName: parentOrgName, ...filter }: ReportSpan & Record<'orgId' | 'orgName' | 'unitName', string>,
  page: number,
  pageSize: number,
) =>
  asPage(
    get<{ data?: { deptUseInfoList?: DepartmentUse[]; totalSize?: number } }>('/api/getDeptUseInfo', {
      query: { ...filter, parentOrgName, dimension: '1', pageNum: page + 1, pageSize },
      success: code0,
    }),
    ({ data }) => [data?.deptUseInfoList, data?.totalSize],
  )

export interface UseReport {
  useCarTotal: number
  totalMileage: number
  /** Yuan. */
  totalCharge: number
  /** `carModelId` is the position in `reportedCarTypes`, starting at 1. */
  userCarCount?: { carModelId: number | string; useCount: number; mileage: number; charge: number }[]
  /** Satisfaction by company, from -100 to 100. */
  rentScoreCount?: { orgName: string; driverScore: number }[]
}

export const readUseReport = (span: ReportSpan) =>
  get<{ data?: UseReport }>('/api/getUseReportInfo', { query: span, success: code0 })

/** Amounts in units of 10,000 yuan. */
export interface Rentals {
  useCarTotal: number
  totalCharge: number
  userCarCount?: { carModelName: string; carModelId: string; useCount: number | string; charge: number }[]
}

export const readRentals = ({ startTime, endTime }: ReportSpan) =>
  get<{ data?: Rentals }>('/api/getIndexLeaseInfo', { query: wholeDays(startTime, endTime), success: code0 })

/** An organisation with the sums of itself and all organisations below it. Amounts in units of 10,000 yuan. */
export interface RentalNode {
  orgId: string
  orgName: string
  leaseCount?: number
  leaseCharge?: number
  childOrgList?: RentalNode[]
}

/** Returns the root of the tree in an array, or `undefined` if the tree is empty. */
export async function fetchRentalTree({ startTime, endTime }: ReportSpan, carModelIds: string) {
  const reply = await get<{ data?: RentalNode[] }>('/api/getAppLeaseCount', {
    query: { ...wholeDays(startTime, endTime), carModelIds },
  })
  if (!reply.ok) return reply
  return reply.body.data?.length ? reply.body.data.slice(0, 1) : undefined
}
