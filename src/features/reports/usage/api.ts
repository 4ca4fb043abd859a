import { asPage, type Listed } from '@/kit/pagedList'
import { boundsOf, type Period } from '@/kit/period'
import { post } from '@/outside/backend'

/** How much somebody or something was used; hours, kilometres and yuan. */
export interface Usage {
  unitId: string
  unitName: string
  useCarTotalCount: number
  useCarCount: number
  noapplysendcount: number
  userNum: number
  serviceTotalTime: number
  serviceTotalMile: number
  serviceTotalAmount: number
}

export interface VehicleUsage extends Usage {
  carId: string
  carNo: string
  /** Litres. */
  oilrise: number
}

/** One use of a vehicle; a drive without an order has no `bizid`. */
export interface Outing {
  deptName: string
  bizid: string
  carNo: string
  driverName: string
  username: string
  startusetime: string
  expectreturntime: string
  returndate?: string
  startplace: string
  toplace: string
  userNum?: string
  serviceTotalTime?: number
  serviceTotalMile?: number
}

type UsageFilter = Period & Record<'orgId' | 'orgName', string>

const report = <Row>(name: string, filter: UsageFilter, others: object, pageNum: number, pageSize: number) =>
  asPage(
    post<Listed<Row>>(`/api/${name}`, {
      pageNum,
      pageSize,
      ...boundsOf(filter),
      isExport: 0,
      isReplenishmentOrder: '',
      orderType: '',
      unitId: filter.orgId,
      unitName: filter.orgName,
      orgType: '',
      ...others,
    }),
  )

export const sumUnits = (
  filter: UsageFilter & Record<'orderType' | 'isReplenishmentOrder', string>,
  page: number,
  size: number,
) => {
  const { orderType, isReplenishmentOrder } = filter
  return report<Usage>('unitCarSummary', filter, { orderType, isReplenishmentOrder }, page, size)
}

export const sumVehicles = (filter: UsageFilter, page: number, size: number) =>
  report<VehicleUsage>('carRunReport', filter, {}, page, size)

/** Whose outings are listed, as a report tells the list. */
export interface OutingsQuery {
  DeptId: string
  DepartmentId: string
  BeginTime: string
  EndTime: string
  OrderId: string
  IsPatchOrder: string
  carNo?: string
}

export const listOutings = (asked: Partial<OutingsQuery>, page: number, pageSize: number) =>
  asPage(
    post<Listed<Outing>>('/api/deptCarDetail', {
      pageNum: page + 1,
      pageSize,
      startTime: asked.BeginTime,
      endTime: asked.EndTime,
      isExport: 0,
      isReplenishmentOrder: asked.IsPatchOrder,
      orderType: asked.OrderId,
      unitId: asked.DeptId,
      orgType: asked.DepartmentId,
      carNo: asked.carNo,
    }),
  )
