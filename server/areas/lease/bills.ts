import dayjs from 'dayjs'
import type { Bill } from '../../../src/features/lease/api.ts'
import { cents } from '../../../src/kit/money.ts'
import { codeTable } from '../../core/codeTable.ts'
import { labelOf } from '../../core/dictionaries.ts'
import type { Fields } from '../../core/endpoints.ts'
import type { Platform } from '../../core/platform.ts'
import type { WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { withAccess } from '../../core/rights.ts'
import { hasRole, type User, users } from '../../core/users.ts'
import {
  isLease,
  isRated,
  neverCame,
  type SentCar,
  sentCars,
  type Trip,
  trips,
  tripStatus,
} from '../vehicle-use/trips.ts'
import { confirmations, isDisputed } from './confirmations.ts'

/** The contract's price in yuan for a day of a car with its driver, by vehicle type. */
const dayRates: Record<string, number> = codeTable({ 1: 420, 2: 560, 3: 620, 4: 980, 5: 1480 })
const otherRate = 480

/** Rent in yuan: half a day's rate up to five hours, else full days. Free if the car never came (0 km). */
function rent({ carModel, startusetime, endusetime, totalmileage }: SentCar) {
  if (totalmileage === 0) return 0
  const hours = dayjs(endusetime).diff(startusetime, 'hour', true)
  return (dayRates[carModel] ?? otherRate) * (hours <= 5 ? 0.5 : Math.ceil(hours / 24))
}

/** Costs in cents of a leased car that is back. Bills and reports all use this function. */
export function chargesOf(sent: SentCar, { ispatchorder }: Trip) {
  const of = (yuan = 0) => cents(yuan)
  // A trip entered afterwards has its rent in `othercharge`, and its total in `oilcharge`.
  const isPatched = ispatchorder === '1'
  const charges = {
    rent: of(isPatched ? sent.othercharge : rent(sent)),
    tolls: of(sent.etccharge),
    parking: of(sent.parkingcharge),
    meals: of(sent.mealcharge),
    hotel: of(sent.hotelcharge),
    other: isPatched ? 0 : of(sent.othercharge) + of(sent.oilcharge),
  }
  return { ...charges, total: Object.values(charges).reduce((sum, charge) => sum + charge) }
}

/** Sends the link to the bill to the applicant and to the contact, unless the car never came. */
export function sendBill(platform: Platform, { userid, contactsmobile }: Trip, carSendId: unknown) {
  if (neverCame(platform, sentCars(platform).get(carSendId))) return
  const mobiles = [contactsmobile, users(platform).find(userid)?.mobile]
  for (const mobile of new Set(mobiles)) {
    if (mobile) platform.sendMessage(mobile, `请确认租赁账单：#/enterid/${carSendId}`)
  }
}

/** Visible to users who see the trip and to its contact. Only the side that ordered the car may confirm. */
export const bills = withAccess(
  sentCars,
  '账单',
  (platform, user) => {
    const sees = sentCars.sees(platform, user)
    return (sent) => sees(sent) || trips(platform).get(sent.bizid).contactsmobile === user.mobile
  },
  (platform, user) =>
    ({ bizid }) => {
      const { parentOrgId, userid, contactsmobile } = trips(platform).get(bizid)
      const isConcerned =
        user.unitId === parentOrgId || user.userId === userid || user.mobile === contactsmobile
      return isConcerned && !hasRole(user, '租赁公司用户')
    },
)

/** Returns the trip of a leased car. Refuses a car that is not back yet, and so has no bill. */
function billed(platform: WithTables, sent: SentCar) {
  const trip = trips(platform).get(sent.bizid)
  if (!isLease(trip)) throw new Refusal('该派车单不是租赁订单', 404)
  if (!sent.returndate) throw new Refusal('车辆尚未回场，账单还未生成', 409)
  return trip
}

export function bill(platform: WithTables, sent: SentCar): Bill {
  const trip = billed(platform, sent)
  const charges = chargesOf(sent, trip)
  const said = confirmations(platform).find(sent.carSendId)
  // A score of 0 tells the client that the bill is settled: a car that never came costs nothing.
  const none = neverCame(platform, sent) ? 0 : ''
  return {
    bizId: trip.bizid,
    carSendId: sent.carSendId,
    startPlace: trip.startplace,
    toPlace: trip.toplace,
    preUseTime: trip.preusetime,
    preReturnTime: trip.prereturntime,
    orgName: trip.orgName,
    usePerson: trip.username,
    contactPerson: trip.contactsname,
    userNum: trip.usernum,
    carModel: labelOf('vehicleTypes', sent.carModel),
    companyName: trip.companyName,
    remark: trip.applymark,
    outCarTime: sent.startusetime,
    backCourtTime: sent.returndate,
    serviceMile: sent.totalmileage,
    etcCharge: charges.tolls / 100,
    parkingCharge: charges.parking / 100,
    mealCharge: charges.meals / 100,
    hotelCharge: charges.hotel / 100,
    otherCharge: charges.other / 100,
    serviceCharge: charges.rent / 100,
    totalCost: charges.total / 100,
    score: said?.stars ?? none,
    confirmRemark: said?.isCorrected ? '' : (said?.reason ?? ''),
    awaitsCorrection: isDisputed(platform, sent),
  }
}

/**
 * Stores the unit's response to a bill. Stars make it final and also rate the driver. Without stars, a
 * disagreement returns the bill to the company for correction; with stars, it is only a complaint.
 */
export function confirm(platform: Platform, user: User, sent: SentCar, { flag, score, confirmMark }: Fields) {
  const trip = billed(platform, sent)
  const { carSendId } = sent
  if (confirmations(platform).find(carSendId)?.stars) throw new Refusal('该账单已确认', 409)
  if (neverCame(platform, sent)) throw new Refusal('该车辆未出车，无需确认账单', 409)
  const agrees = String(flag) === '0'
  const reason = agrees ? '' : String(confirmMark ?? '').trim()
  if (!agrees && !reason) throw new Refusal('请填写不同意原因')
  const stars = score ? Number(score) : undefined
  if (agrees && !stars) throw new Refusal('请先评价')
  if (stars !== undefined && ![1, 2, 3, 4, 5].includes(stars)) throw new Refusal('评价为一到五颗星')

  if (stars) sentCars(platform).change(carSendId, { driverscore: stars })
  const said = confirmations(platform).add({
    carSendId,
    agrees,
    reason,
    stars,
    userId: user.userId,
    time: platform.time(),
  })
  if (trip.isapproval === tripStatus.back || trip.isapproval === tripStatus.rated) {
    const isSettled = isRated(platform, trip.bizid)
    trips(platform).change(
      trip.bizid,
      isSettled
        ? { isapproval: tripStatus.rated, isscore: '1' }
        : { isapproval: tripStatus.back, isscore: undefined },
    )
  }
  return said
}
