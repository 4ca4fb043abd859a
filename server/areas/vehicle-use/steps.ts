import * as approvals from '../../core/approvals.ts'
import type { Fields } from '../../core/endpoints.ts'
import { organisation, orgTypes, unitOf } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { oneOf, same } from '../../core/queries.ts'
import { nextKey } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import {
  type SentCar,
  sentCars,
  sentCarsOf,
  formOf,
  kind,
  requestedTypes,
  trips,
  status,
  type Trip,
  visibleTrip,
} from './trips.ts'
import { normalUse, otherUse } from './processes.ts'
import { permit, type User } from '../../core/users.ts'
import { drivers, vehicles } from '../fleet/vehicles.ts'
import { openTask, stop } from '../../core/workflow.ts'

/** Everything that happens to a trip, in this order. Each step refuses what its status doesn't allow. */

export function file(platform: Platform, user: User, body: Fields, carUseModel: string): Trip {
  const form = formOf({ username: user.username, ...body })
  if (!form.preusetime || !form.prereturntime) throw new Refusal('请填写出发时间和回场时间')
  if (requestedTypes(form).some(({ count }) => !(count >= 1 && count <= 50))) {
    throw new Refusal('车辆台数不正确')
  }
  const org = organisation(platform, String(body.orgId || user.orgId))
  const unit = unitOf(platform, org.orgId)
  const bizid = nextKey(platform, `YC${platform.time().slice(0, 10).replaceAll('-', '')}`)
  return approvals.file(platform, user, carUseModel === kind.normal ? normalUse : otherUse, {
    ...form,
    bizid,
    carUseModel,
    ispatchorder: '0',
    orgId: org.orgId,
    orgName: org.orgName,
    parentOrgId: unit.orgId,
    parentOrgName: unit.orgName,
    userid: user.userId,
    createdon: platform.time(),
  })
}

/** After a completed task. Where no fleet has to be chosen, the client asks for the status beyond that step. */
export function decide(platform: Platform, user: User, body: Fields) {
  const changes = { approvalTime: platform.time() }
  const trip = approvals.recordDecision(platform, user, trips(platform).get(body.bizid), changes, body.taskId)
  const skipsFleet = trip.isapproval === status.approved && same(body.isapproval, status.waitsForCars)
  return skipsFleet ? moveTo(platform, trip.bizid, status.waitsForCars) : trip
}

/** Sends a returned trip on, whatever the applicant left empty: the approver sees it. */
export const fileAgain = (platform: Platform, user: User, body: Fields) =>
  approvals.fileAgain(platform, user, trips(platform).get(body.bizid), formOf(body))

export function assignFleet(platform: Platform, user: User, body: Fields) {
  permit(user, '车队分派')
  const { bizid } = tripAt(platform, user, body.bizid, status.approved, status.waitsForCars)
  const fleet = organisation(platform, String(body.fleetid))
  if (fleet.orgType !== orgTypes.fleet) throw new Refusal('只可选择车队')
  const assigned = { fleetid: fleet.orgId, fleetname: fleet.orgName, assignTeamDate: platform.time() }
  return moveTo(platform, bizid, status.waitsForCars, assigned)
}

/** Gives the trip to the outside provider or to the unit's own car. */
export function handOver(platform: Platform, user: User, body: Fields) {
  const kinds = `${kind.provider},${kind.ownCar}`
  if (!oneOf(body.carUseModel, kinds)) throw new Refusal('请选择保障方式')
  const open = [status.filed, status.approved, status.waitsForCars]
  const trip = tripAt(platform, user, body.bizid, ...open)
  const isHandler = openTask(platform, trip.processInstanceId)?.handlers.includes(user.userId)
  if (!isHandler) permit(user, '车辆分派')
  return trips(platform).change(trip.bizid, { carUseModel: String(body.carUseModel) })
}

interface Assignment {
  /** A prepared record, or a vehicle type when the dispatcher adds cars freely. */
  first: string
  carid: string
  driverId: string
}

/** Sends cars and drivers; a second dispatch replaces the first, but for the cars that are back already. */
export function dispatch(platform: Platform, user: User, bizid: unknown, assignments: Assignment[]) {
  permit(user, '车辆分派', '租赁用车分派')
  const trip = tripAt(platform, user, bizid, status.waitsForCars, status.dispatched)
  if (!assignments.length) throw new Refusal('请至少分派一辆车')
  const former = sentCarsOf(platform, trip.bizid)
  const isPrepared = former.some(({ carSendId }) => assignments.some(({ first }) => first === carSendId))
  const cars = assignments.map(({ first, carid, driverId }) => ({
    first,
    car: vehicles(platform).get(carid),
    driver: drivers(platform).get(driverId),
  }))
  const sent = cars.map(({ first, car, driver }) => {
    const record = former.find(({ carSendId }) => carSendId === first)
    const isSame = record?.carid === car.carId && record.driverId === driver.driverId
    if (record && (record.returndate || isSame)) return record.carSendId
    return sentCars(platform).add({
      carSendId: record?.carSendId ?? nextKey(platform, 'PC', 7),
      bizid: trip.bizid,
      carid: car.carId,
      carno: car.carNo,
      carModel: record?.carModel || car.tCarModelId,
      driverId: driver.driverId,
      driverName: driver.name,
      startusetime: [trip.preusetime || platform.time(), platform.time()].sort()[0],
    }).carSendId
  })
  for (const { carSendId, carid, returndate } of former) {
    const isReplaced = carid || !isPrepared
    if (!sent.includes(carSendId) && !returndate && isReplaced) sentCars(platform).remove(carSendId)
  }
  return moveTo(platform, trip.bizid, status.dispatched)
}

/** The passenger has got in; the first time counts, and the cars set out with it. */
export function board(platform: Platform, user: User, bizid: unknown) {
  const trip = tripOfPassenger(platform, user, bizid, status.dispatched)
  if (trip.useConfirmTime) return trip
  for (const { carSendId, carid, returndate } of sentCarsOf(platform, trip.bizid)) {
    if (carid && !returndate) sentCars(platform).change(carSendId, { startusetime: platform.time() })
  }
  return trips(platform).change(bizid, { useConfirmTime: platform.time() })
}

export function endTrip(platform: Platform, user: User, bizid: unknown) {
  const { endUseConfirmTime = platform.time() } = tripOfPassenger(platform, user, bizid, status.back)
  return trips(platform).change(bizid, { endUseConfirmTime })
}

function tripOfPassenger(platform: Platform, user: User, bizid: unknown, at: string) {
  const trip = tripAt(platform, user, bizid, at)
  if (trip.username !== user.username) throw new Refusal('只有用车人可以确认', 403)
  return trip
}

const amounts = [
  'totalmileage',
  'etccharge',
  'parkingcharge',
  'oilcharge',
  'othercharge',
  'hotelcharge',
  'mealcharge',
] as const

/** Closes the trip of one car; the trip is back with its last car. */
export function bringBack(platform: Platform, user: User, body: Fields) {
  permit(user, '车辆回场', '租赁用车回场')
  const record = sentCars(platform).get(body.carSendId)
  tripAt(platform, user, record.bizid, status.dispatched)
  if (!record.carid || record.returndate) throw new Refusal('该车辆已回场或未派出', 409)
  const [endusetime, returndate] = [String(body.endusetime), String(body.returndate)]
  const isInOrder = (record.startusetime ?? '') < endusetime && endusetime < returndate
  if (!isTime(endusetime) || !isTime(returndate) || !isInOrder) throw new Refusal('回场时间不正确')
  const costs = Object.fromEntries(amounts.map((field) => [field, Number(body[field] ?? 0)]))
  if (Object.values(costs).some((amount) => !(amount >= 0))) throw new Refusal('里程或费用不正确')
  sentCars(platform).change(record.carSendId, { ...costs, endusetime, returndate })
  const open = sentCarsOf(platform, record.bizid).filter((other) => !other.returndate)
  if (open.some(({ carid }) => carid)) return trips(platform).get(record.bizid)
  // Cars that were requested and never sent have nothing to rate.
  for (const { carSendId } of open) sentCars(platform).remove(carSendId)
  return moveTo(platform, record.bizid, status.back)
}

const isTime = (text: string) => /^\d{4}-\d{2}-\d{2} \d{2}:\d{2}:\d{2}$/.test(text)

/** Stars for cars, by the keys of their sentCars. */
export function rate(platform: Platform, user: User, stars: [carSendId: string, count: number][]) {
  permit(user, '回访评价')
  if (!stars.length) throw new Refusal('请先评价车辆')
  const rated = stars.map(([carSendId, driverscore]) => {
    const { bizid } = sentCars(platform).get(carSendId)
    tripAt(platform, user, bizid, status.back)
    if (![1, 2, 3, 4, 5].includes(driverscore)) throw new Refusal('评价为一到五颗星')
    return { carSendId, driverscore, bizid }
  })
  for (const { carSendId, driverscore } of rated) sentCars(platform).change(carSendId, { driverscore })
  for (const { bizid } of rated) moveTo(platform, bizid, status.rated, { isscore: '1' })
  return true
}

/** Ends a trip before its time; its cars and drivers are free again. */
export function cancel(platform: Platform, user: User, bizid: unknown, comments = '取消') {
  const trip = visibleTrip(platform, user, bizid)
  if (oneOf(trip.isapproval, `${status.back},${status.cancelled},${status.rated}`)) {
    throw new Refusal('该订单已结束，不能取消', 409)
  }
  stop(platform, trip.processInstanceId, user, comments)
  return moveTo(platform, trip.bizid, status.cancelled)
}

function tripAt(platform: Platform, user: User, bizid: unknown, ...statuses: string[]) {
  const trip = visibleTrip(platform, user, bizid)
  if (!statuses.includes(trip.isapproval)) throw new Refusal('订单当前状态不能进行该操作', 409)
  return trip
}

/** A trip that comes to wait for cars gets a record for each that it names by type, or one for any car. */
function moveTo(platform: Platform, bizid: string, isapproval: string, changes: Partial<Trip> = {}) {
  const trip = trips(platform).change(bizid, { ...changes, isapproval })
  if (isapproval !== status.waitsForCars || sentCarsOf(platform, bizid).length) return trip
  const types = requestedTypes(trip)
  for (const { type, count } of types.length ? types : [{ type: '', count: 1 }]) {
    for (let car = 0; car < count; car++) sentCars(platform).add(prepared(platform, bizid, type))
  }
  return trip
}

const prepared = (platform: Platform, bizid: string, carModel: string): SentCar => ({
  carSendId: nextKey(platform, 'PC', 7),
  bizid,
  carid: '',
  carno: '',
  carModel,
  driverId: '',
  driverName: '',
})
