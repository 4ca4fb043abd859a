import type { PastCar, PastCarDetail } from '../../../src/features/dispatch/pastTrip.ts'
import type { Fields } from '../../core/endpoints.ts'
import { organisation, orgTypes, unitOf } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { nextKey } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { isTime } from '../../core/time.ts'
import { maySeeOrg, type User } from '../../core/users.ts'
import { drivers, formerVehicles, type Vehicle, vehicleOfPlate, vehicleOfPlateAt } from '../fleet/vehicles.ts'
import { sendBill } from '../lease/bills.ts'
import { sentBetween } from './outings.ts'
import { checkDriven, isAmount, nextBizid } from './steps.ts'
import {
  blankForm,
  charges,
  formOf,
  isLease,
  passengerOf,
  type SentCar,
  sentCars,
  sentCarsOf,
  type Trip,
  tripKind,
  trips,
  tripStatus,
} from './trips.ts'

// The client enters a past trip in two requests, first the trip and then its cars. It needs no approval.

/**
 * Creates a past trip. Changes the trip of an earlier attempt instead, if the body has its `bizid` or the
 * response to that attempt was lost.
 */
export function enterTrip(platform: Platform, user: User, body: Fields): Trip {
  const former = body.bizid ? unfinished(platform, user, body.bizid) : leftWithoutCars(platform, user, body)
  const org = organisation(platform, String(body.orgId))
  if (!maySeeOrg(platform, user)(org.orgId)) throw new Refusal(`不能为其他单位补单：${org.orgName}`, 403)
  const unit = unitOf(platform, org.orgId)
  const trip = {
    ...blankForm,
    ...formOf(body),
    passengerId: passengerOf(platform, user, formOf(body)),
    bizid: former?.bizid ?? '',
    processInstanceId: '',
    isapproval: former?.isapproval ?? tripStatus.awaitsCars,
    ispatchorder: '1' as const,
    approveId: String(body.approveId ?? ''),
    orgId: org.orgId,
    orgName: org.orgName,
    parentOrgId: unit.orgId,
    parentOrgName: unit.orgName,
    userid: user.userId,
    createdon: former?.createdon ?? platform.time(),
  }
  // The client sends the cars again in a second request. Checks them here already, so that no trip is stored
  // whose cars would then be refused.
  const uses = rowsOf<PastCarDetail>(body.details).map(({ carNo, driverId, backTime, serviceMileAge }) => ({
    driverId,
    vehicle: vehicleOfPlateAt(platform, named(platform, carNo)?.carId, trip.preusetime),
    returndate: backTime,
    serviceMileAge,
  }))
  const served = servedBy(platform, user, trip, uses)
  return trips(platform).add({ ...trip, ...served, bizid: trip.bizid || nextBizid(platform) })
}

/** Finds a vehicle by its plate, even if it was disposed of after the trip. */
const named = (platform: Platform, carNo: string) =>
  vehicleOfPlate(platform, carNo) ?? formerVehicles(platform).by('carNo', carNo).at(-1)

/** Stores the cars as already returned. A repeated request replaces the cars of the earlier one. */
export function enterCars(platform: Platform, user: User, bizid: unknown, body: unknown) {
  const trip = unfinished(platform, user, bizid)
  const rows = rowsOf<PastCar>(body).map((row) => ({
    ...row,
    vehicle: vehicleOfPlateAt(platform, row.carid, trip.preusetime),
  }))
  const served = servedBy(platform, user, trip, rows)
  const cars = rows.map(({ vehicle, driverId, returndate, serviceMileAge, ...row }) => ({
    bizid: trip.bizid,
    carid: vehicle.carId,
    carno: vehicle.carNo,
    carModel: vehicle.tCarModelId,
    driverId,
    driverName: drivers(platform).get(driverId).name,
    startusetime: trip.preusetime,
    endusetime: returndate,
    returndate,
    totalmileage: parseFloat(serviceMileAge),
    ...Object.fromEntries(charges.map((name) => [name, amount(row[name])])),
  }))
  for (const { carSendId } of sentCarsOf(platform, trip.bizid)) sentCars(platform).remove(carSendId)
  const sent = cars.map((car) => sentCars(platform).add({ carSendId: nextKey(platform, 'PC', 7), ...car }))
  const back = trips(platform).change(trip.bizid, { ...served, isapproval: tripStatus.back })
  if (isLease(back)) for (const { carSendId } of sent) sendBill(platform, back, carSendId)
  return back
}

function amount(typed: unknown) {
  const yuan = Number(typed || 0)
  if (!isAmount(yuan)) throw new Refusal('费用不正确')
  return yuan
}

function rowsOf<Row>(given: unknown) {
  if (!Array.isArray(given) || !given.length) throw new Refusal('车辆信息不能为空！')
  return given as Row[]
}

/** Returns the user's own past trip. Refuses one that was rated or cancelled. */
function unfinished(platform: Platform, user: User, bizid: unknown) {
  const trip = trips(platform).get(bizid)
  if (trip.ispatchorder !== '1' || trip.userid !== user.userId) throw new Refusal('只能修改自己的补单', 403)
  const isOpen = trip.isapproval === tripStatus.awaitsCars || trip.isapproval === tripStatus.back
  if (!isOpen || sentCarsOf(platform, trip.bizid).some(({ driverscore }) => driverscore)) {
    throw new Refusal('该订单已处理，不能再补单', 409)
  }
  return trip
}

const marks = ['orgId', 'username', 'preusetime', 'toplace'] as const

/**
 * Finds the trip of an earlier attempt whose response was lost. One of the `marks` may differ, because the
 * user may have corrected the form since.
 */
const leftWithoutCars = (platform: Platform, { userId }: User, body: Fields) =>
  trips(platform)
    .by('userid', userId)
    .filter(({ ispatchorder, isapproval }) => ispatchorder === '1' && isapproval === tripStatus.awaitsCars)
    .find((trip) => marks.filter((name) => (trip[name] ?? '') !== (body[name] ?? '')).length < 2)

interface Use
  extends Pick<PastCar, 'driverId' | 'returndate' | 'serviceMileAge'>, Partial<Pick<PastCar, 'oilcharge'>> {
  vehicle: Vehicle
}

/**
 * Derives the kind and fleet of a trip from its cars. It is a lease if a car belongs to a leasing company or
 * if a total of lease fees (`oilcharge`) was entered.
 */
function servedBy(platform: Platform, user: User, trip: Pick<Trip, 'bizid' | 'preusetime'>, uses: Use[]) {
  const holders = uses.map(({ vehicle }) => organisation(platform, vehicle.orgId))
  const company = holders.find(({ orgType }) => orgType === orgTypes.leasing)
  if (company && holders.some(({ orgId }) => orgId !== company.orgId)) {
    throw new Refusal('租赁的车辆须属于同一家租赁公司')
  }
  const foreign = uses.find(({ vehicle }) => !maySeeOrg(platform, user)(vehicle.orgId))
  if (!company && foreign) throw new Refusal(`${foreign.vehicle.carNo}不是本单位的车辆`, 403)
  const stranger = uses
    .map(({ driverId }) => drivers(platform).get(driverId))
    .find(({ orgId }) => orgId !== company?.orgId && !maySeeOrg(platform, user)(orgId))
  if (stranger) throw new Refusal(`驾驶员${stranger.name}须属于本单位或车辆的租赁公司`, 403)
  if (new Set(uses.map(({ vehicle }) => vehicle.carId)).size < uses.length) throw new Refusal('车辆不能重复')
  if (new Set(uses.map(({ driverId }) => driverId)).size < uses.length) throw new Refusal('驾驶员不能重复')
  for (const use of uses) check(platform, trip, use)

  const [{ orgId, orgName }] = holders
  const isRented = company || uses.some(({ oilcharge = '' }) => oilcharge !== '')
  return {
    prereturntime: uses.reduce((last, { returndate }) => (returndate > last ? returndate : last), ''),
    fleetid: orgId,
    fleetname: orgName,
    ...(isRented
      ? { carUseModel: tripKind.lease, assignTeam: orgId, companyName: orgName }
      : { carUseModel: tripKind.normal }),
  }
}

function check(platform: Platform, trip: Pick<Trip, 'bizid' | 'preusetime'>, use: Use) {
  const { preusetime: from } = trip
  const { vehicle, returndate: to } = use
  if (!isTime(from) || !isTime(to) || to < from) throw new Refusal('回场时间不正确')
  if (to > platform.time()) throw new Refusal('回场时间不能大于当前时间！')
  if (!(parseFloat(use.serviceMileAge) > 0)) throw new Refusal('服务里程必须大于0！')
  // `parseFloat` reads "1,200" as 1.
  if (!/^\d{1,5}(\.\d+)? ?(km|公里)?$/i.test(use.serviceMileAge)) throw new Refusal('服务里程不正确')
  checkDriven(parseFloat(use.serviceMileAge), from, to)
  const isOther = ({ bizid }: SentCar) => bizid !== trip.bizid
  const other = sentBetween(platform, vehicle.carId, from, to).find(isOther)
  if (other) throw new Refusal(`车辆${vehicle.carNo}在该时段已有订单${other.bizid}`, 409)
  const driven = sentBetween(platform, use.driverId, from, to, 'driverId').find(isOther)
  const { name } = drivers(platform).get(use.driverId)
  if (driven) throw new Refusal(`驾驶员${name}在该时段已有订单${driven.bizid}`, 409)
}
