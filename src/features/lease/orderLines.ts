/*
 * Turns a leased trip, its returned cars and their bills into labelled lines for display. Nothing
 * is loaded or changed here. Most functions only pair labels with fields and accept partial
 * records, while `outcomeLines` calculates totals and means, and `billLine` derives the state of a
 * bill.
 */
import dayjs from 'dayjs'
import type { SentCar, Trip } from '@/features/vehicle-use/trip'
import { cents, yuan } from '@/kit/money'
import { publicFun } from '@/kit/publicFun'
import { type Line, type Lines, phoneLine } from '@/kit/showing/lines'
import { type Bill, givesBack, isSettled } from './api'

export const requestLines = (trip: Partial<Trip> = {}): Lines => [
  ['目的地点：', trip.toplace],
  ['出发时间：', publicFun.formatTimeShort(trip.preusetime)],
  ['报到地点：', trip.startplace],
  ['回场时间：', publicFun.formatTimeShort(trip.prereturntime)],
  ['联系人姓名：', trip.contactsname],
  phoneLine('联系人手机号：', trip.contactsmobile),
  ['用车人姓名：', trip.username],
  phoneLine('用车人手机号：', trip.usermobile),
  ['使用部门：', trip.orgName],
  ['用车事由：', trip.usereason],
  ['单据号：', trip.bizid],
  ['备注信息：', trip.applymark],
  ['附件：', trip.annexName],
]

/** Shows a dash for an empty value, because a line with an empty value would be left out. */
export const orDash = (label: string, value: unknown): Line =>
  value ? [label, value] : [label, '—', { tone: 'past' }]

const total = (numbers: number[]) => numbers.reduce((sum, number) => sum + number, 0)

/**
 * Leaves out empty, zero and non-numeric scores, so unrated cars don't lower the mean: 5, "4" and
 * null give "4.5 星". Without any score the result is false, which `orDash` shows as a dash.
 */
function meanStars(scores: unknown[]) {
  const given = scores.map(Number).filter(Boolean)
  return given.length > 0 && `${Number((total(given) / given.length).toFixed(1))} 星`
}

/** Sums up the returned cars. The costs appear once the bills of all these cars are loaded. */
export function outcomeLines(back: SentCar[], bills: Bill[]): Lines {
  // Durations are fractions of days, so 36 hours count as 1.5. The longest one is shown, not the
  // sum.
  const days = back
    .filter(({ startusetime }) => startusetime)
    .map(({ startusetime, endusetime, returndate }) =>
      dayjs(endusetime || returndate).diff(startusetime, 'day', true),
    )
  const kilometres = total(back.map(({ totalmileage }) => Number(totalmileage) || 0))
  // Compares only the counts, so `bills` must hold nothing but the bills of these cars. Until then
  // a dash replaces what would be a partial sum.
  const isBilled = bills.length === back.length
  return [
    ['里程：', `${kilometres.toFixed(1)} 公里`],
    orDash('用时(天)：', days.length > 0 && Math.max(...days).toFixed(1)),
    orDash('车辆评价：', meanStars(bills.map(({ score }) => score))),
    orDash('司机评价：', meanStars(back.map(({ driverscore }) => driverscore))),
    orDash('费用：', isBilled && `${yuan(total(bills.map(({ totalCost }) => cents(totalCost ?? 0))))} 元`),
  ]
}

/** Shows who has to act next on the bill of a returned car. */
export function billLine(bill?: Bill): Line {
  if (!bill) return ['账单：', '']
  const { confirmRemark: remark, awaitsCorrection } = bill
  // Comes first because a settled bill may still carry a remark, which then reads as a complaint.
  if (isSettled(bill)) return ['账单：', remark ? `已确认，投诉：${remark}` : '已确认']
  const isSent = givesBack(bill) ? '，链接已发至申请人和联系人手机' : ''
  // `awaitsCorrection` has three states: true waits for the company, false for the unit with a
  // link sent, and undefined for the unit without a link.
  const waits = awaitsCorrection ? `待租赁公司更正：${remark}` : `待用车单位确认${isSent}`
  return ['账单：', waits, { tone: 'waiting' }]
}

export const billedOrderLines = (bill: Partial<Bill>): Lines => [
  ['租赁公司：', bill.companyName],
  ['报到地点：', bill.startPlace],
  ['申请部门：', bill.orgName],
  ['预计出发时间：', bill.preUseTime],
  ['预计回场时间：', bill.preReturnTime],
  ['用车人姓名：', bill.usePerson],
  ['联系人姓名：', bill.contactPerson],
  ['用车人数(人)：', bill.userNum],
  ['车辆类型：', bill.carModel],
  ['单据号：', bill.bizId],
  ['派车单号：', bill.carSendId],
  ['备注信息：', bill.remark],
]

export const billLead = (bill: Partial<Bill>): Lines => [
  ['目的地点：', bill.toPlace],
  ['总计(元)：', bill.totalCost],
]

/**
 * The charges aren't added up here; `billLead` shows the server's own total.
 */
export const chargeLines = (bill: Partial<Bill>): Lines => [
  ['实际出车时间：', bill.outCarTime],
  ['实际回场时间：', bill.backCourtTime],
  ['服务里程(公里)：', bill.serviceMile],
  ['过路（桥）费(元)：', bill.etcCharge],
  ['停车费(元)：', bill.parkingCharge],
  ['伙食费(元)：', bill.mealCharge],
  ['住宿费(元)：', bill.hotelCharge],
  ['其他费用(元)：', bill.otherCharge],
  ['服务费用(元)：', bill.serviceCharge],
]
