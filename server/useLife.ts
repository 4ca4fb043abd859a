/*
 * Moves a trip request through its statuses and keeps its dispatch records in step with them. A
 * typical step finds the request with `requestAt`, which refuses a wrong status, then writes its
 * changes and sets the new status through `moveTo`. Approvals happen in the workflow first;
 * `decide` then carries their outcome over to the request. Dispatch records start without a car
 * when a request begins to wait for cars, get car and driver in `dispatch`, times and costs in
 * `bringBack`, and stars in `rate`.
 */
import type { Fields } from './endpoints.ts'
import { organisation, orgTypes, unitOf } from './organisation.ts'
import type { Platform } from './platform.ts'
import { oneOf, same } from './queries.ts'
import { nextKey } from './records.ts'
import { Refusal } from './refusal.ts'
import {
  type Dispatch,
  dispatches,
  dispatchesOf,
  formOf,
  kind,
  requestedTypes,
  requests,
  status,
  type UseRequest,
  visibleRequest,
} from './requests.ts'
import { normalUse, otherUse } from './useProcess.ts'
import { permit, type User } from './users.ts'
import { drivers, vehicles } from './vehicles.ts'
import { checkDecided, lastStep, openTask, start, stop } from './workflow.ts'

/** Everything that happens to a trip request, in this order. Each step refuses what its status doesn't allow. */

export function file(platform: Platform, user: User, body: Fields, carUseModel: string): UseRequest {
  // The user who files is the default passenger, but a `username` in the body takes precedence.
  // `userid` below stays the one who files, so the two can be different people.
  const form = formOf({ username: user.username, ...body })
  if (!form.preusetime || !form.prereturntime) throw new Refusal('请填写出发时间和回场时间')
  // Written as a negation so that a count that isn't a number is refused too: NaN fails both
  // comparisons.
  if (requestedTypes(form).some(({ count }) => !(count >= 1 && count <= 50))) {
    throw new Refusal('车辆台数不正确')
  }
  const org = organisation(platform, String(body.orgId || user.orgId))
  const unit = unitOf(platform, org.orgId)
  // The key is needed before the process starts, because the process keeps it as `business` and
  // leads back to the request by it. The day 2026-03-04 gives the prefix YC20260304.
  const bizid = nextKey(platform, `YC${platform.time().slice(0, 10).replaceAll('-', '')}`)
  const process = carUseModel === kind.normal ? normalUse : otherUse
  const about = { business: bizid, applicantId: user.userId, orgId: org.orgId }
  return requests(platform).add({
    ...form,
    bizid,
    processInstanceId: start(platform, process, about),
    isapproval: status.filed,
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

/** After a completed task: the status that the client asks for counts only when no approval is left. */
export function decide(platform: Platform, user: User, body: Fields) {
  const request = requests(platform).get(body.bizid)
  const { bizid, processInstanceId } = request
  checkDecided(platform, user, processInstanceId, body.taskId)
  // A late report of an earlier decision changes nothing that has happened since.
  if (!isInApproval(request)) return request
  // The body can choose between these two statuses only; any other value counts as approved.
  const approved = same(body.isapproval, status.waitsForCars) ? status.waitsForCars : status.approved
  const reached = openTask(platform, processInstanceId) ? status.filed : approved
  const { line } = lastStep(platform, processInstanceId)
  // A status on the line that was taken wins over the computed one. Otherwise, with two approvals,
  // the first leaves a task open and the request stays filed, and the second makes it approved.
  return moveTo(platform, bizid, line?.status ?? reached, { approvalTime: platform.time() })
}

/** Sends a returned request on, whatever the applicant left empty: the approver sees it. */
export function fileAgain(platform: Platform, user: User, body: Fields) {
  const request = requests(platform).get(body.bizid)
  if (request.userid !== user.userId) throw new Refusal('只有申请人可以修改', 403)
  // The last step in the workflow must be the applicant's own, so that the form can't change after
  // an approver has decided on it.
  const isUndecided = lastStep(platform, request.processInstanceId).byApplicant
  if (!isInApproval(request) || !isUndecided) throw new Refusal('该申请当前不能修改', 409)
  return moveTo(platform, request.bizid, status.filed, formOf(body))
}

const isInApproval = ({ isapproval }: UseRequest) => oneOf(isapproval, `${status.filed},${status.returned}`)

export function assignFleet(platform: Platform, user: User, body: Fields) {
  permit(user, '车队分派')
  // Waiting for cars is allowed as well, so the fleet can still be changed before the dispatch.
  // The prepared records then stay, as `moveTo` adds them only where there are none.
  const { bizid } = requestAt(platform, user, body.bizid, status.approved, status.waitsForCars)
  const fleet = organisation(platform, String(body.fleetid))
  if (fleet.orgType !== orgTypes.fleet) throw new Refusal('只可选择车队')
  const assigned = { fleetid: fleet.orgId, fleetname: fleet.orgName, assignTeamDate: platform.time() }
  return moveTo(platform, bizid, status.waitsForCars, assigned)
}

/** Gives the request to the outside provider or to the unit's own car. */
export function handOver(platform: Platform, user: User, body: Fields) {
  const kinds = `${kind.provider},${kind.ownCar}`
  if (!oneOf(body.carUseModel, kinds)) throw new Refusal('请选择保障方式')
  const open = [status.filed, status.approved, status.waitsForCars]
  const request = requestAt(platform, user, body.bizid, ...open)
  // Whoever handles the open task may hand over without the permission. With no open task this is
  // undefined, and the permission is required.
  const isHandler = openTask(platform, request.processInstanceId)?.handlers.includes(user.userId)
  if (!isHandler) permit(user, '车辆分派')
  return requests(platform).change(request.bizid, { carUseModel: String(body.carUseModel) })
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
  const request = requestAt(platform, user, bizid, status.waitsForCars, status.dispatched)
  if (!assignments.length) throw new Refusal('请至少分派一辆车')
  const former = dispatchesOf(platform, request.bizid)
  const isPrepared = former.some(({ carSendId }) => assignments.some(({ first }) => first === carSendId))
  // Looks up all cars and drivers before the first record is written, so that a failing lookup
  // leaves the former dispatch as it was.
  const cars = assignments.map(({ first, carid, driverId }) => ({
    first,
    car: vehicles(platform).get(carid),
    driver: drivers(platform).get(driverId),
  }))
  const sent = cars.map(({ first, car, driver }) => {
    const record = former.find(({ carSendId }) => carSendId === first)
    const isSame = record?.carid === car.carId && record.driverId === driver.driverId
    // A car that is back keeps its record with times and costs, and an unchanged pair of car and
    // driver keeps its start time.
    if (record && (record.returndate || isSame)) return record.carSendId
    // A replacement takes over the key and the requested model of the former record. It starts at
    // the planned time or now, whichever is earlier; `board` later sets the real start.
    return dispatches(platform).add({
      carSendId: record?.carSendId ?? nextKey(platform, 'PC', 7),
      bizid: request.bizid,
      carid: car.carId,
      carno: car.carNo,
      carModel: record?.carModel || car.tCarModelId,
      driverId: driver.driverId,
      driverName: driver.name,
      startusetime: [request.preusetime || platform.time(), platform.time()].sort()[0],
    }).carSendId
  })
  for (const { carSendId, carid, returndate } of former) {
    // Former records with a car give way to the new dispatch. Those still without one stay if the
    // assignments name at least one former record: with A and B prepared and a car for A alone, B
    // goes on waiting. If the cars were chosen freely, A and B are both removed.
    const isReplaced = carid || !isPrepared
    if (!sent.includes(carSendId) && !returndate && isReplaced) dispatches(platform).remove(carSendId)
  }
  return moveTo(platform, request.bizid, status.dispatched)
}

/** The passenger has got in; the first time counts, and the cars set out with it. */
export function board(platform: Platform, user: User, bizid: unknown) {
  const request = requestOfPassenger(platform, user, bizid, status.dispatched)
  if (request.useConfirmTime) return request
  for (const { carSendId, carid, returndate } of dispatchesOf(platform, request.bizid)) {
    if (carid && !returndate) dispatches(platform).change(carSendId, { startusetime: platform.time() })
  }
  return requests(platform).change(bizid, { useConfirmTime: platform.time() })
}

export function endTrip(platform: Platform, user: User, bizid: unknown) {
  // The default applies only while no end is recorded, so a repeated confirmation keeps the first
  // time.
  const { endUseConfirmTime = platform.time() } = requestOfPassenger(platform, user, bizid, status.back)
  return requests(platform).change(bizid, { endUseConfirmTime })
}

function requestOfPassenger(platform: Platform, user: User, bizid: unknown, at: string) {
  const request = requestAt(platform, user, bizid, at)
  // Compares with the passenger in `username`, not with `userid`: somebody who filed for another
  // person can't confirm for them.
  if (request.username !== user.username) throw new Refusal('只有用车人可以确认', 403)
  return request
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

/** Closes the trip of one car; the request is back with its last car. */
export function bringBack(platform: Platform, user: User, body: Fields) {
  permit(user, '车辆回场', '租赁用车回场')
  const record = dispatches(platform).get(body.carSendId)
  requestAt(platform, user, record.bizid, status.dispatched)
  if (!record.carid || record.returndate) throw new Refusal('该车辆已回场或未派出', 409)
  const [endusetime, returndate] = [String(body.endusetime), String(body.returndate)]
  // Compares texts, which orders them by time because `isTime` demands a fixed width with leading
  // zeros. Equal times are refused, and a missing start counts as earlier than any time.
  const isInOrder = (record.startusetime ?? '') < endusetime && endusetime < returndate
  if (!isTime(endusetime) || !isTime(returndate) || !isInOrder) throw new Refusal('回场时间不正确')
  // A missing amount counts as 0. Text that isn't a number becomes NaN, which the negated
  // comparison below refuses.
  const costs = Object.fromEntries(amounts.map((field) => [field, Number(body[field] ?? 0)]))
  if (Object.values(costs).some((amount) => !(amount >= 0))) throw new Refusal('里程或费用不正确')
  dispatches(platform).change(record.carSendId, { ...costs, endusetime, returndate })
  // Read after the change above, so the car just returned is no longer among the open ones. While
  // another car is out, the request stays dispatched.
  const open = dispatchesOf(platform, record.bizid).filter((other) => !other.returndate)
  if (open.some(({ carid }) => carid)) return requests(platform).get(record.bizid)
  // Cars that were requested and never sent have nothing to rate.
  for (const { carSendId } of open) dispatches(platform).remove(carSendId)
  return moveTo(platform, record.bizid, status.back)
}

const isTime = (text: string) => /^\d{4}-\d{2}-\d{2} \d{2}:\d{2}:\d{2}$/.test(text)

/** Stars for cars, by the keys of their dispatches. */
export function rate(platform: Platform, user: User, stars: [carSendId: string, count: number][]) {
  permit(user, '回访评价')
  if (!stars.length) throw new Refusal('请先评价车辆')
  // Checks all stars before anything is written, so one bad entry changes nothing. The status must
  // also wait for this: a trip that is already rated would fail the check for its second car.
  const rated = stars.map(([carSendId, driverscore]) => {
    const { bizid } = dispatches(platform).get(carSendId)
    requestAt(platform, user, bizid, status.back)
    if (![1, 2, 3, 4, 5].includes(driverscore)) throw new Refusal('评价为一到五颗星')
    return { carSendId, driverscore, bizid }
  })
  for (const { carSendId, driverscore } of rated) dispatches(platform).change(carSendId, { driverscore })
  for (const { bizid } of rated) moveTo(platform, bizid, status.rated, { isscore: '1' })
  return true
}

/** Ends a request before its time; its cars and drivers are free again. */
export function cancel(platform: Platform, user: User, bizid: unknown, comments = '取消') {
  const request = visibleRequest(platform, user, bizid)
  if (oneOf(request.isapproval, `${status.back},${status.cancelled},${status.rated}`)) {
    throw new Refusal('该订单已结束，不能取消', 409)
  }
  stop(platform, request.processInstanceId, user, comments)
  return moveTo(platform, request.bizid, status.cancelled)
}

function requestAt(platform: Platform, user: User, bizid: unknown, ...statuses: string[]) {
  const request = visibleRequest(platform, user, bizid)
  if (!statuses.includes(request.isapproval)) throw new Refusal('订单当前状态不能进行该操作', 409)
  return request
}

/** A request that comes to wait for cars gets a record for each that it names by type, or one for any car. */
function moveTo(platform: Platform, bizid: string, isapproval: string, changes: Partial<UseRequest> = {}) {
  // `isapproval` comes last so that a value in `changes` can't override it.
  const request = requests(platform).change(bizid, { ...changes, isapproval })
  if (isapproval !== status.waitsForCars || dispatchesOf(platform, bizid).length) return request
  const types = requestedTypes(request)
  // A request for two cars of one type and one of another gets three records.
  for (const { type, count } of types.length ? types : [{ type: '', count: 1 }]) {
    for (let car = 0; car < count; car++) dispatches(platform).add(prepared(platform, bizid, type))
  }
  return request
}

/**
 * The empty `carid` marks a record that still waits for a car; the steps above test it to tell
 * such records from cars on the road.
 */
const prepared = (platform: Platform, bizid: string, carModel: string): Dispatch => ({
  carSendId: nextKey(platform, 'PC', 7),
  bizid,
  carid: '',
  carno: '',
  carModel,
  driverId: '',
  driverName: '',
})
