import { boundsOf, type Period, wholeDays } from '@/kit/asking/period'
import type { Amount } from '@/kit/money'
import { asPage, type Listed } from '@/kit/reading/pagedList'
import { withoutEmpty } from '@/outside/address'
import { get, post } from '@/outside/backend'
import { dataOrCode, dataWithAnyCode } from '@/outside/success'

/** Usage sums of a unit or a vehicle, in hours, kilometres and yuan. */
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

/** One drive of a vehicle. Without an order, it has no `bizid`. */
export interface UnitOuting {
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
    post<Listed<Row>>(
      `/api/${name}`,
      {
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
      },
      { success: dataOrCode },
    ),
  )

export const sumUnits = (
  filter: UsageFilter & Record<'orderType' | 'isReplenishmentOrder' | 'carUseId', string>,
  page: number,
  size: number,
) => {
  const { orderType, isReplenishmentOrder, carUseId } = filter
  const others = { orderType, isReplenishmentOrder, ...withoutEmpty({ carUseId }) }
  return report<Usage>('unitCarSummary', filter, others, page, size)
}

export const sumVehicles = (filter: UsageFilter & { carNo: string }, page: number, size: number) =>
  report<VehicleUsage>('carRunReport', filter, withoutEmpty({ carNo: filter.carNo }), page, size)

/** Query of the screen that lists a unit's outings. */
export interface OutingsQuery {
  DeptId: string
  DepartmentId: string
  BeginTime: string
  EndTime: string
  OrderId: string
  IsPatchOrder: string
  carUseId?: string
  carNo?: string
}

export const listUnitOutings = (asked: Partial<OutingsQuery>, page: number, pageSize: number) =>
  asPage(
    post<Listed<UnitOuting>>(
      '/api/deptCarDetail',
      {
        pageNum: page + 1,
        pageSize,
        startTime: asked.BeginTime,
        endTime: asked.EndTime,
        isExport: 0,
        isReplenishmentOrder: asked.IsPatchOrder,
        orderType: asked.OrderId,
        unitId: asked.DeptId,
        orgType: asked.DepartmentId,
        carUseId: asked.carUseId,
        carNo: asked.carNo,
      },
      { success: dataOrCode },
    ),
  )

/** Usage sums of a driver, in hours, kilometres and yuan. */
export interface DriverUsage {
  driverId: string
  driverName: string
  orgName: string
  count: number
  totalServicehours: number
  totalmileage: number
  totalCharge: number
}

type Days = Record<'startTime' | 'endTime', string>

export function sumDrivers(
  filter: Days & Record<'driverName' | 'orgId', string>,
  page: number,
  size: number,
) {
  const { startTime: useCarStartTime, endTime: useCarEndTime } = wholeDays(filter.startTime, filter.endTime)
  const unoffered = { replenishStatus: '', orderType: '', institutionalNature: '', carNo: '' }
  const asked = { driverName: filter.driverName, useCarStartTime, useCarEndTime, departmentId: filter.orgId }
  return asPage(
    get<Listed<DriverUsage>>('/api/getDriverUseCarStatistics', {
      query: { page, size, ...asked, ...unoffered },
    }),
  )
}

/** Query of the screen that lists a driver's outings. The request renames `driverID` to `driverId`. */
export type DriverOutingsQuery = { driverID: string } & Partial<
  Record<
    | 'starttime'
    | 'endtime'
    | 'replenishStatus'
    | 'orderType'
    | 'departmentId'
    | 'institutionalNature'
    | 'carNo',
    string
  >
>

/** An outing in the list of a driver. The server uses other field names there than in `UnitOuting`. */
export type DriverOuting = Pick<
  UnitOuting,
  | 'bizid'
  | 'carNo'
  | 'username'
  | 'startusetime'
  | 'expectreturntime'
  | 'returndate'
  | 'startplace'
  | 'toplace'
> & {
  useCarOrgName: string
  driver_name: string
  usernum?: string
  servicehours?: number
  totalmileage?: number
}

export const listDriverOutings = (
  { driverID: driverId, ...asked }: Partial<DriverOutingsQuery>,
  pageNum: number,
  pageSize: number,
) =>
  asPage(
    get<Listed<DriverOuting>>('/api/getCarSendDetailsByDriverId', {
      query: { pageNum, pageSize, driverId, ...withoutEmpty(asked) },
    }),
    ({ data, totalSize }) => [
      data?.map((row): UnitOuting => ({
        ...row,
        deptName: row.useCarOrgName,
        driverName: row.driver_name,
        userNum: row.usernum,
        serviceTotalTime: row.servicehours,
        serviceTotalMile: row.totalmileage,
      })),
      totalSize,
    ],
  )

/** A finished trip with the rating of its driver. */
export interface RatedOuting {
  carSendId: string
  bizid: string
  driverName: string
  carno: string
  contactsname: string
  orgName: string
  driverscore?: number
  carModel: string
  startusetime?: string
}

export const listRatedOutings = (
  filter: Days & Record<'driverName' | 'bizid' | 'carSendId' | 'orgId', string>,
  page: number,
  size: number,
) => {
  const asked = {
    'driverName.contains': filter.driverName,
    'bizid.contains': filter.bizid,
    'carSendId.contains': filter.carSendId,
    'createdon.greaterOrEqualThan': filter.startTime,
    'createdon.lessOrEqualThan': filter.endTime,
    'orgId.equals': filter.orgId,
  }
  const query = { 'isreturn.equals': 1, page, size, ...withoutEmpty(asked) }
  return asPage(get<Listed<RatedOuting>>('/api/talOrviCarSendsByStr', { query }))
}

/** `currentYear-1` is January of this year. `lastYear-total` is the total of the same period last year. */
export type MonthlyUsage = Partial<Record<`${'currentYear' | 'lastYear'}-${number | 'total'}`, Amount>>

export const readMonths = ({ orgId, type }: Record<'orgId' | 'type', string>) =>
  get<{ data: MonthlyUsage }>('/api/getOrgCarUseDividedByMonth', {
    query: { orgId, type },
    success: dataWithAnyCode,
  })
