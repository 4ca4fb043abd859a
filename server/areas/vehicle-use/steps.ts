import dayjs from 'dayjs'
import * as approvals from '../../core/approvals.ts'
import { labelOf } from '../../core/dictionaries.ts'
import type { Fields } from '../../core/endpoints.ts'
import { isWithin, organisation, organisations, orgTypes, unitOf } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { isSameValue } from '../../core/queries.ts'
import { nextKey, nextKeyOfDay } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { isTime, latestPastTime } from '../../core/time.ts'
import { checkPermission, maySeeOrg, type User } from '../../core/users.ts'
import { currentTask, endProcess } from '../../core/workflow.ts'
import { drivers, vehicles, whyBlocked } from '../fleet/vehicles.ts'
import { confirmations, isDisputed } from '../lease/confirmations.ts'
import {
  hoursOf,
  isBackUnrecorded,
  isOut,
  lacksReturn,
  openTripsOf,
  sentBetween,
  takenFor,
  wasDriven,
} from './outings.ts'
import { normalUse, otherUse } from './processes.ts'
import {
  blankForm,
  charges,
  formOf,
  guarantees,
  hasSetOut,
  isLease,
  isOwn,
  isRated,
  isSent,
  isServedBy,
  mayGetAnother,
  mayServe,
  mayStillHaveCome,
  namedCars,
  neverCame,
  passengerOf,
  requestedTypes,
  type SentCar,
  sentCars,
  sentCarsOf,
  type Trip,
  tripKind,
  trips,
  tripStatus,
  visibleTrip,
} from './trips.ts'

// The steps of a trip, in their order. Each step refuses a trip whose status does not allow it.

export function submitTrip(platform: Platform, user: User, body: Fields, carUseModel: string): Trip {
  const form = checked(platform, { username: user.username, ...body, carUseModel })
  const org = organisation(platform, String(body.orgId || user.orgId))
  const unit = unitOf(platform, org.orgId)
  if (unit.orgId !== user.unitId && !maySeeOrg(platform, user)(org.orgId))
    throw new Refusal(`不能为其他单位申请用车：${org.orgName}`, 403)
  const bizid = nextBizid(platform)
  return approvals.startApproval(platform, user, carUseModel === tripKind.normal ? normalUse : otherUse, {
    ...blankForm,
    ...form,
    passengerId: passengerOf(platform, user, form),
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

export const nextBizid = (platform: Platform) => nextKeyOfDay(platform, 'YC')

/** Checks the form of a trip. A lease names a leasing company, which is stored as the trip's fleet. */
function checked(platform: Platform, body: Fields) {
  const form = formOf(body)
  if (!form.preusetime || !form.prereturntime) throw new Refusal('请填写出发时间和回场时间')
  if (requestedTypes(form).some(({ count }) => !count)) throw new Refusal('车辆台数不正确')
  if (body.carUseModel !== tripKind.lease) return form
  const company = organisations(platform).find(form.assignTeam)
  if (company?.orgType !== orgTypes.leasing) throw new Refusal('请选择租赁公司')
  checkLeased(platform, company.orgId, namedCars(form))
  return { ...form, companyName: company.orgName, fleetid: company.orgId, fleetname: company.orgName }
}

function checkLeased(platform: Platform, company: unknown, assignments: Assignment[]) {
  for (const { carid, driverId } of assignments) {
    const holders = [vehicles(platform).get(carid).orgId, drivers(platform).get(driverId).orgId]
    if (holders.some((orgId) => orgId !== company)) throw new Refusal('车辆和司机须属于所选的租赁公司')
  }
}

/** Records the decision of a completed task. The client sends `awaitsCars` if no fleet has to be assigned. */
export function decide(platform: Platform, user: User, body: Fields) {
  const changes = { approvalTime: platform.time() }
  const trip = approvals.recordDecision(platform, user, trips(platform).get(body.bizid), changes, body.taskId)
  if (trip.isapproval !== tripStatus.approved) return trip
  if (guarantees[trip.carUseModel]) return sendGuarantee(platform, trip)
  if (isLease(trip)) return order(platform, trip)
  const skipsFleet = isSameValue(body.isapproval, tripStatus.awaitsCars)
  return skipsFleet ? moveTo(platform, trip.bizid, tripStatus.awaitsCars) : trip
}

/** Resubmits a returned trip. Refuses missing fields only in leases; in others, the approvers check them. */
export function resubmitTrip(platform: Platform, user: User, body: Fields) {
  const trip = trips(platform).get(body.bizid)
  const passengerId = passengerOf(platform, user, { ...trip, ...formOf(body) })
  if (!isLease(trip)) return approvals.resubmit(platform, user, trip, { ...formOf(body), passengerId })
  const form = checked(platform, { ...trip, ...body, carUseModel: tripKind.lease })
  const useTime = String(dayjs(form.prereturntime).diff(form.preusetime, 'hour'))
  return approvals.resubmit(platform, user, trip, { ...form, passengerId, useTime })
}

export function assignFleet(platform: Platform, user: User, body: Fields) {
  checkPermission(user, '车队分派')
  const trip = tripAt(platform, user, body.bizid, '分派车队', [tripStatus.approved, tripStatus.awaitsCars])
  if (isLease(trip)) throw new Refusal('该订单已改为租赁，不能分派车队', 409)
  const fleet = organisation(platform, String(body.fleetid))
  if (fleet.orgType !== orgTypes.fleet) throw new Refusal('只可选择车队')
  const assigned = { fleetid: fleet.orgId, fleetname: fleet.orgName, assignTeamDate: platform.time() }
  return moveTo(platform, trip.bizid, tripStatus.awaitsCars, assigned)
}

/**
 * Gives a trip to an outside provider or the unit's own car. If the trip isn't approved yet, it is handed
 * over only after the approval.
 */
export function handOver(platform: Platform, user: User, body: Fields) {
  const carUseModel = String(body.carUseModel)
  if (!guarantees[carUseModel]) throw new Refusal('请选择保障方式')
  const former = visibleTrip(platform, user, body.bizid)
  if (former.carUseModel === carUseModel && former.isapproval === tripStatus.dispatched) return former
  tripAt(platform, user, former.bizid, '改变保障方式', [
    tripStatus.filed,
    tripStatus.approved,
    tripStatus.awaitsCars,
  ])
  if (isLease(former) && isServed(platform, former.bizid))
    throw new Refusal('该订单已派出租赁车辆，不能改变保障方式', 409)
  const task = currentTask(platform, former.processInstanceId)
  const isApprover =
    task?.handlers.includes(user.userId) && normalUse.nodes[task.node]?.decides !== 'applicant'
  if (!isApprover) checkPermission(user, '车辆分派')
  dropIdle(platform, former.bizid)
  const noCompany = isLease(former) && { assignTeam: '', companyName: '', fleetid: '', fleetname: '' }
  const trip = trips(platform).change(former.bizid, { carUseModel, ...noCompany })
  return trip.isapproval === tripStatus.filed ? trip : sendGuarantee(platform, trip)
}

/** Turns an approved trip into a lease, if no car has been sent for it. */
export function turnIntoLease(platform: Platform, user: User, body: Fields) {
  const former = tripAt(platform, user, body.bizid, '改为租赁', [tripStatus.approved, tripStatus.awaitsCars])
  if (isServed(platform, former.bizid)) throw new Refusal('该订单已派出车辆，不能改为租赁', 409)
  // Keeps the attachment of the trip, whatever the request contains.
  const { annexUrl, annexName } = former
  const form = checked(platform, { ...former, ...body, annexUrl, annexName, carUseModel: tripKind.lease })
  const trip = {
    ...former,
    ...form,
    passengerId: form.username === former.username ? former.passengerId : passengerOf(platform, user, form),
    carUseModel: tripKind.lease,
  }
  checkFree(platform, trip, namedCars(trip))
  dropIdle(platform, trip.bizid)
  return order(platform, trips(platform).add(trip))
}

/** Sends the cars that a lease names if they are still free; else the leasing company chooses. */
function order(platform: Platform, trip: Trip) {
  const named = namedCars(trip)
  if (!named.length || clash(platform, trip, named))
    return moveTo(platform, trip.bizid, tripStatus.awaitsCars)
  return send(platform, trip, named)
}

/** Adds a record without a vehicle, so that the return of a guarantee is entered like that of a car. */
function sendGuarantee(platform: Platform, trip: Trip) {
  dropPrepared(platform, trip.bizid)
  const carno = guarantees[trip.carUseModel]!
  sentCars(platform).add({
    ...prepared(platform, trip.bizid),
    carno,
    ...departure(platform, trip),
  })
  return moveTo(platform, trip.bizid, tripStatus.dispatched)
}

interface Assignment {
  /** Key of the record to fill or replace, or a vehicle type if the dispatcher adds a further car. */
  first: string
  carid: string
  driverId: string
  /** True if this car replaces another one that is still out. */
  takesOver?: boolean
}

/**
 * Sends all of the cars or none. A row whose `first` is the key of a sent car's record replaces that car,
 * unless it is leased. `seen` holds the status and dispatch time that the dispatcher's screen showed.
 */
export function dispatch(
  platform: Platform,
  user: User,
  bizid: unknown,
  assignments: Assignment[],
  seen: Partial<Record<'isapproval' | 'assignCarDate', unknown>> = {},
) {
  const seenTrip = visibleTrip(platform, user, bizid)
  const trip = mayGetAnother(platform, seenTrip)
    ? seenTrip
    : tripAt(platform, user, bizid, '派车', [tripStatus.awaitsCars, tripStatus.dispatched])
  if (!mayServe(platform, user, trip)) throw servedByOthers(trip)
  if (!assignments.length) throw new Refusal('请至少分派一辆车')
  const currentCars = sentCarsOf(platform, trip.bizid).filter((sent) => !sent.returndate && !sent.recalledon)
  const rows = assignments.map((row) => ({ ...row, record: sentCars(platform).find(row.first) }))
  const added = rows.filter(
    ({ carid, driverId, record }) =>
      !(record ? [record] : currentCars).some((sent) => sent.carid === carid && sent.driverId === driverId),
  )
  if (!added.length) return trip
  const replaced = added.flatMap(({ record }) => (record && isSent(record) ? [record] : []))
  const isOutdated =
    (seen.isapproval && !isSameValue(seen.isapproval, trip.isapproval)) ||
    (replaced.length && seen.assignCarDate && seen.assignCarDate !== trip.assignCarDate) ||
    added.some(({ record }) => record && record.bizid !== trip.bizid)
  if (isOutdated) {
    throw new Refusal('该订单的派车情况已有变化，请核对后重新选择', 409)
  }
  const fixed = replaced.find(({ returndate }) => isLease(trip) || returndate)
  if (fixed) throw new Refusal(`车辆${fixed.carno}${fixed.returndate ? '已回场' : '已派出'}，不能更换`, 409)
  const relieved = replaced.find(({ recalledon }) => recalledon)
  if (relieved) throw new Refusal(`车辆${relieved.carno}已由其他车辆接替，请登记其回场`, 409)
  if (isLease(trip)) checkLeased(platform, trip.assignTeam, added)
  else checkFleet(platform, trip, added)
  const placed = rows.some(({ record }) => record) ? added : asOrdered(platform, trip, added)
  const next = placed.map((row) => ({
    ...row,
    // False if only the driver changes, because the car then keeps its departure time.
    takesOver: Boolean(row.record && isOut(row.record) && row.record.carid !== row.carid),
  }))
  checkFree(platform, trip, next, replaced)
  return send(
    platform,
    trip,
    next.map((row) => ({ ...row, record: row.record && freed(platform, row.record, row.carid) })),
  )
}

/**
 * Returns the record in which a replacement is stored: a new one if the replaced car is on the road, because
 * that car is recalled and keeps its record; otherwise the record of the replaced car.
 */
function freed(platform: Platform, record: SentCar, carid: string) {
  if (record.carid === carid || isBackUnrecorded(record) || !hasSetOut(platform, record)) return record
  recall(platform, record)
  return prepared(platform, record.bizid, record.carModel)
}

const servedByOthers = ({ companyName }: Trip) => new Refusal(`该订单由${companyName}派车并登记回场`, 403)

/** Assigns each freely chosen car to a requested one, of the same type if possible. */
function asOrdered(platform: Platform, { bizid }: Trip, assignments: Assignment[]) {
  const open = sentCarsOf(platform, bizid).filter((record) => !isSent(record))
  return assignments.map((row) => {
    const { tCarModelId: carModel } = vehicles(platform).get(row.carid)
    const fitting = open.findIndex((record) => record.carModel === carModel)
    const [record] = open.splice(Math.max(fitting, 0), 1)
    return { ...row, record: record && { ...record, carModel } }
  })
}

function send(platform: Platform, trip: Trip, assignments: (Assignment & { record?: SentCar })[]) {
  for (const { carid, driverId, takesOver, record = prepared(platform, trip.bizid) } of assignments) {
    const car = vehicles(platform).get(carid)
    sentCars(platform).add({
      ...record,
      carid,
      carno: car.carNo,
      carModel: car.tCarModelId,
      driverId,
      driverName: drivers(platform).get(driverId).name,
      ...(!record.startusetime && departure(platform, trip, takesOver)),
    })
  }
  return moveTo(platform, trip.bizid, tripStatus.dispatched, { assignCarDate: platform.time() })
}

/** Refuses cars of other fleets: the trip may have moved to another fleet since the dispatcher opened it. */
function checkFleet(platform: Platform, { fleetid, fleetname }: Trip, assignments: Assignment[]) {
  for (const { carNo, orgId } of assignments.map(({ carid }) => vehicles(platform).get(carid))) {
    if (fleetid && !isWithin(platform, orgId, fleetid)) {
      throw new Refusal(`车辆${carNo}不属于该订单的车队（${fleetname}）`, 409)
    }
  }
}

function checkFree(platform: Platform, trip: Trip, assignments: Assignment[], replaced?: SentCar[]) {
  const reason = clash(platform, trip, assignments, replaced)
  if (reason) throw new Refusal(reason, 409)
}

/** Returns why a car or driver can't be sent, or nothing if all can. Ignores the records in `replaced`. */
function clash(platform: Platform, trip: Trip, assignments: Assignment[], replaced: SentCar[] = []) {
  const hours = hoursOf(trip)
  for (const [index, { carid, driverId, takesOver = false }] of assignments.entries()) {
    const isTaken = (field: 'carid' | 'driverId', key: string) =>
      takenFor(platform, field, key, hours, isLease(trip) || takesOver, replaced)
    const before = assignments.slice(0, index)
    const vehicle = vehicles(platform).get(carid)
    const { carNo } = vehicle
    const reason = whyBlocked(platform, vehicle)
    if (reason) return reason
    if (before.some((row) => row.carid === carid) || isTaken('carid', carid)) {
      return `车辆${carNo}在该时段已有任务`
    }
    const { name } = drivers(platform).get(driverId)
    if (before.some((row) => row.driverId === driverId) || isTaken('driverId', driverId)) {
      return `司机${name}在该时段已有任务`
    }
  }
}

/** Returns the planned departure or now, whichever is later. A trip that is over keeps its planned times. */
const departure = (platform: Platform, trip: Trip, takesOver = false) =>
  wasDriven(platform, hoursOf(trip), isLease(trip) || takesOver)
    ? { startusetime: trip.preusetime, endusetime: trip.prereturntime }
    : { startusetime: [trip.preusetime, platform.time()].sort()[1] }

/** Records that the passenger got in. Cars that were planned to leave later get this time as departure. */
export function board(platform: Platform, user: User, bizid: unknown) {
  const trip = tripOfPassenger(platform, user, bizid, '确认上车', tripStatus.dispatched)
  if (trip.useConfirmTime) return trip
  for (const { carSendId, startusetime = '' } of sentCarsOf(platform, trip.bizid).filter(lacksReturn)) {
    if (platform.time() < startusetime)
      sentCars(platform).change(carSendId, { startusetime: platform.time() })
  }
  return trips(platform).change(bizid, { useConfirmTime: platform.time() })
}

export function endTrip(platform: Platform, user: User, bizid: unknown) {
  const { endUseConfirmTime = platform.time() } = tripOfPassenger(
    platform,
    user,
    bizid,
    '结束行程',
    tripStatus.back,
  )
  return trips(platform).change(bizid, { endUseConfirmTime })
}

function tripOfPassenger(platform: Platform, user: User, bizid: unknown, step: string, at: string) {
  const trip = tripAt(platform, user, bizid, step, [at])
  if (trip.passengerId !== user.userId) throw new Refusal('只有用车人可以确认', 403)
  return trip
}

/**
 * Records the return of a car, or corrects it while the bill is disputed. The last return ends the trip,
 * unless cars are still to be sent. The return of a recalled car does not change the trip.
 */
export function bringBack(platform: Platform, user: User, body: Fields) {
  const record = sentCars(platform).get(body.carSendId)
  const seenTrip = visibleTrip(platform, user, record.bizid)
  const hasObjection = isDisputed(platform, record)
  const isCorrection = hasObjection || mayStillHaveCome(platform, record, seenTrip)
  if (!lacksReturn(record) && !isCorrection)
    throw new Refusal(record.returndate ? '该车辆已回场' : '该车辆尚未派出', 409)
  const trip =
    isCorrection || record.recalledon
      ? seenTrip
      : tripAt(platform, user, record.bizid, '登记回场', [tripStatus.dispatched])
  if (!isServedBy(platform, user, trip)) throw servedByOthers(trip)
  const back = checkedReturn(platform, trip, record, body, isCorrection)
  sentCars(platform).change(record.carSendId, back)
  if (hasObjection) confirmations(platform).change(record.carSendId, { isCorrected: true })
  else setOutLater(platform, record, back.returndate)
  if (record.recalledon) return trip
  for (const { carSendId, insteadOf } of sentCarsOf(platform, trip.bizid))
    if (insteadOf === record.carSendId) sentCars(platform).remove(carSendId)
  return whenBack(platform, trip, record)
}

/** Checks the entered times, mileage and costs of a return, and returns the values to store. */
function checkedReturn(platform: Platform, trip: Trip, record: SentCar, body: Fields, isCorrection: boolean) {
  const [endusetime, returndate] = [String(body.endusetime), String(body.returndate)]
  // In a trip that was entered afterwards, `endusetime` and `returndate` may be the same.
  const isLater = trip.ispatchorder === '1' ? endusetime <= returndate : endusetime < returndate
  const isInOrder = (record.startusetime ?? '') < endusetime && isLater
  if (!isTime(endusetime) || !isTime(returndate) || !isInOrder) throw new Refusal('回场时间不正确')
  if (returndate > latestPastTime(platform)) throw new Refusal('回场时间不能大于当前时间！')
  const [earlier] = isCorrection ? [] : openTripsOf(platform, record.carid)
  if (earlier && earlier.startusetime! < record.startusetime!)
    throw new Refusal(`请先登记该车辆上一订单${earlier.bizid}的回场`, 409)
  const isWrittenLater = Boolean(record.carid) && isBackUnrecorded(record)
  const other =
    (isCorrection || isWrittenLater) &&
    sentBetween(platform, record.carid, record.startusetime!, returndate).find((sent) => sent !== record)
  if (other) throw new Refusal(`车辆${record.carno}在该时段已有订单${other.bizid}`, 409)
  const costs = Object.fromEntries(
    ['totalmileage', ...charges].map((field) => [field, Number(body[field] ?? 0)]),
  )
  if (Object.values(costs).some((amount) => !isAmount(amount))) throw new Refusal('里程或费用不正确')
  // A car that was assigned late may still have left as planned.
  const isEarlier = trip.preusetime && trip.preusetime < record.startusetime!
  checkDriven(costs.totalmileage, isEarlier ? trip.preusetime : record.startusetime!, returndate)
  const { enteredon = platform.time() } = record
  const back = { ...costs, endusetime, returndate, enteredon }
  const wasWrong =
    isWrittenLater &&
    !costs.totalmileage &&
    sentCarsOf(platform, trip.bizid).some((sent) => sent !== record && isSent(sent) && !sent.recalledon)
  return wasWrong ? { ...back, recalledon: enteredon } : back
}

/** Updates a trip after a return. If no car has served the trip, it waits for another until its end. */
function whenBack(platform: Platform, trip: Trip, { carModel, carSendId: insteadOf }: SentCar) {
  const cars = sentCarsOf(platform, trip.bizid).filter(({ recalledon }) => !recalledon)
  if (cars.some(lacksReturn)) return trip
  const isOver =
    trip.isapproval === tripStatus.cancelled ||
    Boolean(trip.endUseConfirmTime) ||
    platform.time() > trip.prereturntime
  const hasServed = cars.some((sent) => hasCome(platform, sent))
  if (isOver && !hasServed) return moveTo(platform, trip.bizid, tripStatus.cancelled)
  const isComplete = cars.every(isSent)
  if (isComplete && !hasServed)
    sentCars(platform).add({ ...prepared(platform, trip.bizid, carModel), insteadOf })
  if (!isOver && !(isComplete && hasServed)) return moveTo(platform, trip.bizid, tripStatus.awaitsCars)
  dropPrepared(platform, trip.bizid)
  return close(platform, trip.bizid)
}

/** Closes trips that still wait for further cars after their planned end, if one car is already back. */
export function stopWaiting(platform: Platform) {
  for (const trip of trips(platform).by('isapproval', tripStatus.awaitsCars)) {
    const back = sentCarsOf(platform, trip.bizid).find(({ returndate }) => returndate)
    if (back && platform.time() > trip.prereturntime) whenBack(platform, trip, back)
  }
}

const hasCome = (platform: Platform, sent: SentCar) =>
  Boolean(sent.returndate) && !sent.recalledon && !neverCame(platform, sent)

/** Closes a trip that took place: as rated if all of its cars are, else as waiting for a rating. */
const close = (platform: Platform, bizid: string, ended: Partial<Trip> = {}) =>
  isRated(platform, bizid)
    ? moveTo(platform, bizid, tripStatus.rated, { ...ended, isscore: '1' })
    : moveTo(platform, bizid, tripStatus.back, ended)

/** Moves the departure of a car's next trip to its late return, so that no kilometre counts twice. */
function setOutLater(platform: Platform, { carid }: SentCar, returndate: string) {
  for (const { carSendId, startusetime } of openTripsOf(platform, carid))
    if (startusetime! < returndate) sentCars(platform).change(carSendId, { startusetime: returndate })
}

/** Kilometres or yuan. The limit catches typing errors, which would spoil every total. */
export const isAmount = (amount: number) => amount >= 0 && amount < 1e7

/** Refuses more than 150 km per hour: the user has probably entered the odometer's reading. */
export function checkDriven(kilometres: number, from: string, to: string) {
  const hours = Math.max(1, Math.ceil(dayjs(to).diff(from, 'hour', true)))
  if (kilometres > 150 * hours)
    throw new Refusal(`${hours}小时内最多行驶${150 * hours}公里，请填写本次行驶的里程，而不是里程表读数`)
}

export function rate(platform: Platform, user: User, stars: [carSendId: string, count: number][]) {
  if (!stars.length) throw new Refusal('请先评价车辆')
  const rated = stars.map(([carSendId, driverscore]) => {
    const { bizid } = sentCars(platform).get(carSendId)
    if (!isOwn(user)(tripAt(platform, user, bizid, '评价', [tripStatus.back])))
      throw new Refusal('只有申请人或用车人可以评价', 403)
    if (sentCarsOf(platform, bizid).some((sent) => isDisputed(platform, sent)))
      throw new Refusal('账单有异议，待租赁公司更正后再评价', 409)
    if (![1, 2, 3, 4, 5].includes(driverscore)) throw new Refusal('评价为一到五颗星')
    return { carSendId, driverscore, bizid }
  })
  for (const { carSendId, driverscore } of rated) sentCars(platform).change(carSendId, { driverscore })
  for (const { bizid } of rated) moveTo(platform, bizid, tripStatus.rated, { isscore: '1' })
  return true
}

/** Menu entries whose lists offer to cancel a trip. */
export const cancelling = ['用车查询', '车辆分派', '租赁订单查询']

/**
 * Cancels a trip, or closes it for rating if a car has already served it. The unit's cars on the road stay
 * out until their return is entered; leased cars have to come back first, since they are paid for.
 */
export function cancel(platform: Platform, user: User, bizid: unknown, comments = '取消') {
  const open = [
    tripStatus.filed,
    tripStatus.approved,
    tripStatus.returned,
    tripStatus.awaitsCars,
    tripStatus.dispatched,
  ]
  const trip = tripAt(platform, user, bizid, '取消', open)
  const cars = sentCarsOf(platform, trip.bizid)
  const unreturned = cars.filter(lacksReturn)
  const driven = unreturned.filter((record) => hasSetOut(platform, record) && !record.endusetime)
  if (isLease(trip) && driven.length)
    throw new Refusal(`车辆已出车，请待${trip.companyName}登记回场后再取消`, 409)
  const hasServed = cars.some((sent) => hasCome(platform, sent))
  const awaited = cars.find(isBackUnrecorded)
  if (hasServed && awaited) throw new Refusal(`请先登记车辆${awaited.carno}的回场`, 409)
  if (trip.processInstanceId) endProcess(platform, trip.processInstanceId, user, comments)
  for (const record of driven) recall(platform, record)
  if (!hasServed) return moveTo(platform, trip.bizid, tripStatus.cancelled)
  for (const { carSendId, returndate, recalledon } of sentCarsOf(platform, trip.bizid))
    if (!returndate && !recalledon) sentCars(platform).remove(carSendId)
  return close(platform, trip.bizid, { endUseConfirmTime: platform.time() })
}

/** Calls a car of the unit back from the road. A guarantee has no `carid`, and its record stays as it is. */
function recall(platform: Platform, { carSendId, carid }: SentCar) {
  const now = platform.time()
  if (carid) sentCars(platform).change(carSendId, { recalledon: now, endusetime: now })
}

/** Returns the trip if its status allows the step; else refuses and names the status. */
function tripAt(platform: Platform, user: User, bizid: unknown, step: string, statuses: string[]) {
  const trip = visibleTrip(platform, user, bizid)
  if (statuses.includes(trip.isapproval)) return trip
  throw new Refusal(`该订单${labelOf('tripStatuses', trip.isapproval)}，不能${step}`, 409)
}

/** Changes the status of a trip. Once it awaits cars, it gets an empty record for each requested car. */
function moveTo(platform: Platform, bizid: string, isapproval: string, changes: Partial<Trip> = {}) {
  const trip = trips(platform).change(bizid, { ...changes, isapproval })
  if (isapproval !== tripStatus.awaitsCars || sentCarsOf(platform, bizid).length) return trip
  const types = [...requestedTypes(trip), ...namedCars(trip).map(({ first }) => ({ type: first, count: 1 }))]
  for (const { type, count } of types.length ? types : [{ type: '', count: 1 }]) {
    for (let car = 0; car < count; car++) sentCars(platform).add(prepared(platform, bizid, type))
  }
  return trip
}

function dropPrepared(platform: Platform, bizid: string) {
  for (const record of sentCarsOf(platform, bizid))
    if (!isSent(record)) sentCars(platform).remove(record.carSendId)
}

const serves = (platform: Platform, sent: SentCar) => isSent(sent) && !neverCame(platform, sent)
const isServed = (platform: Platform, bizid: string) =>
  sentCarsOf(platform, bizid).some((sent) => serves(platform, sent))

/** Removes unused records and cars that never came, before another provider takes the trip over. */
function dropIdle(platform: Platform, bizid: string) {
  for (const sent of sentCarsOf(platform, bizid))
    if (!serves(platform, sent)) sentCars(platform).remove(sent.carSendId)
}

const prepared = (platform: Platform, bizid: string, carModel = ''): SentCar => ({
  carSendId: nextKey(platform, 'PC', 7),
  bizid,
  carid: '',
  carno: '',
  carModel,
  driverId: '',
  driverName: '',
})
