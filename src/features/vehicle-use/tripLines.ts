import { type Card, type Lines, phoneLine } from '@/kit/showing/lines'
import {
  guaranteeOf,
  hasStatus,
  isMissing,
  requestedTypes,
  requestsByType,
  type SentCar,
  type Trip,
  tripHours,
  withUnit,
} from './trip'

/** Labels of the most common statuses. The server's dictionary contains the others. */
const statusNames: Record<string, string> = {
  0: '未审批',
  2: '已退回',
  4: '待派车',
  5: '已派车',
  6: '已回场',
  7: '已取消',
  9: '已评价',
}
/** Returns the server's label of the status, or else a local one: "部分派车" if some cars aren't sent yet. */
export function statusOf(trip?: Partial<Trip>, cars: SentCar[] = [], nameOf?: (code: string) => string) {
  const isPartlySent = hasStatus(trip, 'dispatched') && cars.some((car) => isMissing(car, trip))
  const code = trip?.isapproval ?? ''
  return trip?.isapprovalName || (isPartlySent ? '部分派车' : (statusNames[code] ?? nameOf?.(code)))
}

/** Returns "" for a car on its trip, and "未回场" (not back yet) for one that was replaced during the trip. */
export function carStateOf(car: Partial<SentCar>, trip?: Trip) {
  if (isMissing(car, trip)) return '待派车'
  if (car.returndate) return '已回场'
  return car.endusetime ? '未回场' : ''
}

/** The first lines of each trip card. */
const itinerary = (trip: Trip): Lines => [
  ['目的地', trip.toplace],
  ['出发时间', trip.preusetime],
  ['预计回场时间', trip.prereturntime],
  ['租赁公司', trip.companyName],
]

/** Creates the card of a trip. The first two lines become its `lead`. */
const cardOf =
  (linesOf: (trip: Trip) => Lines) =>
  (trip: Trip): Card => {
    const lines = linesOf(trip)
    return {
      lead: lines.slice(0, 2),
      status: statusOf(trip),
      lines: lines.slice(2),
      serial: ['单据号', trip.bizid],
    }
  }

/** Card with the passenger and the contact's phone number. */
export const travellerCard = cardOf((trip) => [
  ...itinerary(trip),
  ['用车人', trip.username],
  ['使用部门', trip.orgName],
  ['联系人', trip.contactsname],
  ['联系电话', trip.contactsmobile, { isPhone: true }],
  ['单位名称', trip.parentOrgName],
])

/** Card with the time of the request and the requesting department. */
export const filingCard = cardOf((trip) => [
  ...itinerary(trip),
  ['联系人', trip.contactsname],
  ['使用部门', trip.orgName],
  ['上级部门', trip.parentOrgName],
  ['申请时间', trip.createdon],
])

export const orderCard = cardOf((trip) => [
  ...itinerary(trip),
  ['联系人', trip.contactsname],
  ['使用部门', trip.orgName],
  ['单位名称', trip.parentOrgName],
])

const asked = ['申请车辆：', '申请司机：', '租赁公司：']
/** Lines that a dispatcher needs first: destination, departure and requested car, driver or company. */
export const servingLead = (lines: Lines) =>
  lines.filter(([label], place) => place < 2 || asked.includes(label))

/** Lines by which a dispatcher then chooses the car. */
export const servingLines = (lines: Lines) =>
  lines.filter(([label]) => ['回场时间：', '用车人数（人）：'].includes(label))

const usualWording = {
  from: '出发地址：',
  to: '到达地址：',
  back: '回场时间：',
  hours: (trip: Partial<Trip>) => tripHours(trip),
}
export const olderWording = { from: '出发地：', to: '目的地：' }
export const wholeHours = { hours: (trip: Partial<Trip>) => tripHours(trip, true) }

/** All lines of a trip. `wording` replaces labels and the calculation of the duration. */
export function detailLines(
  trip: Partial<Trip> = {},
  typeName: (code: string) => string,
  wording: Partial<typeof usualWording> = {},
): Lines {
  const { from, to, back, hours } = { ...usualWording, ...wording }
  return [
    [to, trip.toplace],
    ['出发时间：', trip.preusetime],
    ['保障方式：', guaranteeOf(trip)],
    [from, trip.startplace],
    [back, trip.prereturntime],
    // The reason comes early, because approvers look for it first.
    ['用车事由：', trip.usereason],
    // Errands such as an inspection are requested for a particular car.
    ['申请车辆：', trip.carNo],
    ['申请司机：', trip.driverName],
    ['用车时长：', hours(trip)],
    ['用车人：', trip.username],
    phoneLine('用车人手机号：', trip.usermobile),
    ['联系人：', trip.contactsname],
    phoneLine('联系人手机号：', trip.contactsmobile),
    ['用车人数（人）：', trip.usernum],
    ['使用部门：', withUnit(trip.orgName, trip.parentOrgName)],
    ['租赁公司：', trip.companyName],
    // Leases (`assignTeam`) always show this line, because the leasing company has to know the ordered cars.
    ['用车详情：', (requestsByType() || !!trip.assignTeam) && requestedTypes(trip.carmodel, typeName)],
    ['订单号：', trip.bizid],
    ['备注：', trip.applymark],
  ]
}
