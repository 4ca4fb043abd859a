/*
 * Carries out the steps of a loan: filing, dispatch, early end, return and rating. A request holds
 * demands by car type, and each demand holds one share per lending unit. The id of a share is also
 * the id of its trip and the `bizid` of its sent cars, which is how `loanOf` gets from a car back
 * to its request. No state is stored apart from `isEnded`: `dispatchStateOf` derives it from the
 * sent cars, so changing a car record can reopen or close a request. Times are texts of one format
 * and are compared and sorted as such.
 */
import type {
  AskedType,
  Demand,
  DispatchedCar,
  Filing,
  LentCarReturn,
} from '../../../src/features/cross-department/records.ts'
import { labelOf } from '../../core/dictionaries.ts'
import type { Received } from '../../core/endpoints.ts'
import { isWithin, organisation, organisations, orgTypes } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { isSameValue } from '../../core/queries.ts'
import { nextKey, nextKeyOfDay, type WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { isTime } from '../../core/time.ts'
import type { User } from '../../core/users.ts'
import { drivers, vehicles, whyBlocked } from '../fleet/vehicles.ts'
import { unitCode, unitWithCode } from '../pel/users.ts'
import { outingOfCar, outingOfDriver, outUntil, sentBetween } from '../vehicle-use/outings.ts'
import { checkDriven, isAmount } from '../vehicle-use/steps.ts'
import {
  blankForm,
  type SentCar,
  sentCars,
  sentCarsOf,
  tripKind,
  trips,
  tripStatus,
} from '../vehicle-use/trips.ts'
import {
  dispatchState,
  dispatchStateOf,
  hasDriven,
  isBack,
  lacksCar,
  type Request,
  requestIn,
  requests,
  servingCarsOf,
  type Share,
  sharesOf,
  views,
} from './requests.ts'

/** The units that have a fleet. */
export const lenders = (platform: WithTables) =>
  organisations(platform)
    .by('orgType', orgTypes.fleet)
    .map(({ parentId }) => organisation(platform, parentId))

/**
 * Eleven digits starting with 1. A missing number is tested as the text 'undefined' and fails.
 */
const mobile = /^1\d{10}$/

export function fileRequest(platform: Platform, user: User, { carTypeList = [], ...form }: Received<Filing>) {
  const { applyManPhone, applyReason, fromPlace, onsiteMan, onsitePhone, startDate, toPlace } = form
  if ([applyReason, fromPlace, onsiteMan, toPlace].some((text) => !text?.trim()))
    throw new Refusal('请填写完整的申请信息')
  if (![applyManPhone, onsitePhone].every((phone) => mobile.test(phone)))
    throw new Refusal('手机号格式不正确！')
  // The form gives the time to the minute. The seconds make it comparable with the other stored
  // times.
  const setsOut = `${startDate}:00`
  if (!isTime(setsOut)) throw new Refusal('请填写出车时间！')
  // The demands are built before `add` is called, so a refused demand leaves no request behind.
  return requests(platform).add({
    id: nextKeyOfDay(platform, 'KB'),
    userId: user.userId,
    unitId: user.unitId,
    applyMan: user.name,
    applyPhone: applyManPhone,
    applyReason,
    fromPlace,
    onsiteMan,
    onsitePhone,
    startDate: setsOut,
    toPlace,
    applyDate: platform.time(),
    demands: carTypeList.map((type) => demandOf(platform, user, type)),
  })
}

/**
 * Checks one car type with its lenders and gives ids to the demand and its shares. `groupName`
 * contains a unit code, not a name.
 */
function demandOf(platform: Platform, user: User, { carType, carNum, groupList = [] }: Received<AskedType>) {
  const shares = groupList.map(({ groupName, carNum }): Share => {
    const unit = unitWithCode(platform, groupName)
    const isLender = unit && unitCode(unit) === groupName && lenders(platform).includes(unit)
    if (!isLender || unit.orgId === user.unitId) throw new Refusal('请选择派车单位！')
    // `Number.isInteger` does not convert, so the text '3' is refused here, while the total
    // `carNum` below may be text.
    if (!(Number.isInteger(carNum) && carNum > 0)) throw new Refusal('请填写数量！')
    if (carNum > 99) throw new Refusal('请输入小于等于两位的正整数！')
    return { id: nextKey(platform, 'KF', 6), unitId: unit.orgId, carNum }
  })
  if (!carType?.trim()) throw new Refusal('请填写车型！')
  // A unit may appear once per car type: units A, A and B give a set of 2 for 3 shares and are
  // refused. The same unit may still lend cars of another type.
  if (new Set(shares.map(({ unitId }) => unitId)).size < shares.length)
    throw new Refusal('该单位已选择，请重新选择！')
  // Shares of 3 and 2 cars need a total of 5. A demand without shares counts 0 and is refused even
  // if the total is 0 too.
  const count = shares.reduce((all, { carNum }) => all + carNum, 0)
  if (!count || count !== Number(carNum)) throw new Refusal('已选车辆数和所需车辆数不一致！')
  return { id: nextKey(platform, 'KX', 6), carType, carNum: count, shares }
}

/** Ends a request early. Cars that were already sent still have to be returned and rated. */
export function end(platform: Platform, user: User, request: Request) {
  // For the requesting unit, the state covers all shares, so a request can't be ended once every
  // lender has sent its cars.
  checkOpen(platform, user, request, '终止')
  requests(platform).change(request.id, { isEnded: true })
}

/**
 * Lets `waiting` and `some` pass. The result depends on the user: a lender whose own shares are
 * full is stopped while the requesting unit may still end the request.
 */
function checkOpen(platform: Platform, user: User, request: Request, step: string) {
  const state = dispatchStateOf(platform, user, request)
  if (state === dispatchState.all || state === dispatchState.ended)
    throw new Refusal(`该申请单${labelOf('pelDispatchStatuses', state)}，不能${step}`, 409)
}

/** Request body. `carList` contains the cars that the user's unit sends, `groupId` is the id of its share. */
export interface Dispatch {
  id: string
  carTypeList: (Demand & { groupId: string; carList: DispatchedCar[] })[]
}

/**
 * Sends all the cars that a unit was asked to lend, or replaces cars that are not back yet. Refuses if a
 * colleague has sent cars since the user opened the screen.
 */
export function lendCars(platform: Platform, user: User, { id, carTypeList = [] }: Received<Dispatch>) {
  const request = requestIn(platform, user, views.dispatch, id)
  const shares = sharesOf(request, user.unitId)
  // The requesting unit passes the view too, but has no share in its own request and stops here.
  if (!shares.length) throw new Refusal('该申请单没有向本单位申请车辆', 403)
  checkOpen(platform, user, request, '派车')
  // Every share of the unit must be filled in one go. A share missing from the body gets an empty
  // list and fails the count, as `carNum` is at least 1.
  const entered = shares.map((share) => {
    const { carList = [] } = carTypeList.find(({ groupId }) => isSameValue(groupId, share.id)) ?? {}
    const former = servingCarsOf(platform, share)
    // Each car that still serves must come back with its id. If one is missing, the screen was
    // opened before that car was sent. With 3 cars asked and one returned with 0 km, two entries
    // carry ids and the third is the replacement.
    if (!former.every(({ carSendId }) => carList.some((car) => isSameValue(car.id, carSendId))))
      throw new Refusal('本单位已派出车辆，请返回后重新打开', 409)
    if (carList.length !== share.carNum) throw new Refusal('请填写完整的车辆信息!')
    const cars = carList.map((car) => ({
      ...car,
      former: former.find(({ carSendId }) => isSameValue(car.id, carSendId)),
    }))
    return { share, cars }
  })
  // Checks across all shares of the unit, since one car or driver can't serve two car types at
  // once. Drivers are compared by name.
  const all = entered.flatMap(({ cars }) => cars)
  if (
    ['carNo' as const, 'driver' as const].some((of) => new Set(all.map((car) => car[of])).size < all.length)
  )
    throw new Refusal('司机或者车辆信息重复了,请检查后重新确认！')

  // Unchanged entries are left alone, so a car that has driven and is back may stay in the list.
  const isNew = ({ former, carNo, driver, phone }: (typeof all)[number]) =>
    !former || former.carno !== carNo || former.driverName !== driver || former.driverPhone !== phone
  // `crewOf` checks every changed car before the loop below writes the first one.
  const changes = entered.flatMap(({ share, cars }) =>
    cars.filter(isNew).map((car) => ({ ...car, ...crewOf(platform, user, request, car), share })),
  )
  for (const { share, former, vehicle, driverId, driver, phone } of changes) {
    if (former && isBack(former)) throw new Refusal(`车辆${former.carno}已回场，不能更换`, 409)
    // Another car gets a new record, so that outdated screens can't replace or return it by mistake.
    const isSameCar = former?.carid === vehicle.carId
    // If only the driver or phone changes, the car keeps its `carSendId`.
    if (former && !isSameCar) sentCars(platform).remove(former.carSendId)
    // The trip already exists when a car is replaced. It may be marked as back, if all its cars
    // had returned, and must then count as dispatched again.
    if (trips(platform).find(share.id))
      trips(platform).change(share.id, { isapproval: tripStatus.dispatched })
    else trips(platform).add(tripOf(platform, user, request, share))
    // `startusetime` is the later of the planned departure and now: planned 08:00 and sent at
    // 09:30 gives 09:30.
    sentCars(platform).add({
      carSendId: former && isSameCar ? former.carSendId : nextKey(platform, 'PC', 7),
      bizid: share.id,
      carid: vehicle.carId,
      carno: vehicle.carNo,
      carModel: vehicle.tCarModelId,
      driverId,
      driverName: driver,
      driverPhone: phone,
      startusetime: [request.startDate, platform.time()].sort()[1],
    })
  }
}

/** A request has no end time: its cars are busy until 18:00, or until midnight if they leave later. */
function hoursOf({ startDate }: Request) {
  // A departure at 14:00 keeps the car until 18:00, one at 19:30 until 23:59:59. Exactly 18:00:00
  // also gets the later end, so the period is not empty.
  const [day, evening] = [startDate.slice(0, 10), '18:00:00']
  return { from: startDate, to: `${day} ${startDate.slice(11) < evening ? evening : '23:59:59'}` }
}

/** Finds a free car of the unit and its driver. `driverId` is empty for a driver from outside the unit. */
function crewOf(platform: Platform, user: User, request: Request, { carNo, driver, phone }: DispatchedCar) {
  if (!driver?.trim() || !mobile.test(phone)) throw new Refusal('请填写完整的车辆信息!')
  // Accepts cars and drivers of any organisation within the user's unit, not just those directly
  // in it.
  const isOwn = ({ orgId }: { orgId: string }) => isWithin(platform, orgId, user.unitId)
  const vehicle = vehicles(platform).by('carNo', carNo).find(isOwn)
  if (!vehicle) throw new Refusal(`车辆${carNo}不属于本单位`)
  const reason = whyBlocked(platform, vehicle)
  if (reason) throw new Refusal(reason, 409)
  // A name not found in the unit is accepted as an outside driver. There is no id to look up, so
  // the check for other outings is skipped.
  const driverId = drivers(platform).by('name', driver).find(isOwn)?.driverId ?? ''
  // Outings for the unit's own shares of this request don't count. Otherwise a car could not get a
  // new driver, because its present outing would block it.
  const isTaken = (outing?: { bizid: string }) =>
    outing && !sharesOf(request, user.unitId).some(({ id }) => id === outing.bizid)
  const hours = hoursOf(request)
  if (isTaken(outingOfCar(platform, vehicle.carId, hours)))
    throw new Refusal(`车辆${carNo}在该时段已有任务`, 409)
  if (driverId && isTaken(outingOfDriver(platform, driverId, hours)))
    throw new Refusal(`司机${driver}在该时段已有任务`, 409)
  return { vehicle, driverId }
}

/** Builds the trip by which the map, the costs and the reports find the lent cars. */
function tripOf(platform: Platform, user: User, request: Request, { id }: Share) {
  // The trip belongs to the requesting unit, while its fleet is the organisation of the user who
  // sends the cars.
  const unit = organisation(platform, request.unitId)
  const fleet = organisation(platform, user.orgId)
  const { from, to } = hoursOf(request)
  return {
    ...blankForm,
    bizid: id,
    // Loans have no approval process.
    processInstanceId: '0',
    isapproval: tripStatus.dispatched,
    carUseModel: tripKind.loan,
    ispatchorder: '0' as const,
    orgId: unit.orgId,
    orgName: unit.orgName,
    parentOrgId: unit.orgId,
    parentOrgName: unit.orgName,
    fleetid: fleet.orgId,
    fleetname: fleet.orgName,
    userid: request.userId,
    username: request.applyMan,
    passengerId: request.userId,
    contactsname: request.onsiteMan,
    contactsmobile: request.onsitePhone,
    createdon: request.applyDate,
    assignTeamDate: platform.time(),
    preusetime: from,
    prereturntime: to,
    startplace: request.fromPlace,
    toplace: request.toPlace,
    usereason: request.applyReason,
  }
}

/** A lent car with the request for which it was sent. */
function loanOf(platform: Platform, carSendId: unknown) {
  // `lendCars` removes the record of a replaced car, so an outdated id finds nothing.
  const sent = sentCars(platform).find(carSendId)
  if (!sent) throw new Refusal('该车辆已更换，请返回后重新打开', 409)
  // A car sent for an ordinary trip has a `bizid` that matches no share, and ends in the refusal
  // below.
  for (const request of requests(platform).rows) {
    const share = sharesOf(request).find(({ id }) => id === sent.bizid)
    if (share) return { sent, share, request }
  }
  throw new Refusal('记录不存在', 404)
}

/**
 * Keeps "not entered" apart from 0, which as a mileage means that the car never left. Text that is
 * no number becomes NaN and is left to `isAmount`.
 */
const amount = (typed: unknown) => ((typed ?? '') === '' ? undefined : Number(typed))

/** Records the return of a lent car, or corrects an earlier entry. */
export function returnLentCar(
  platform: Platform,
  user: User,
  { id, reportDate, mile, ...fees }: DispatchedCar,
) {
  const { sent, share } = loanOf(platform, id)
  if (share.unitId !== user.unitId) throw new Refusal('只有派车单位可以登记回场', 403)
  const startusetime = String(reportDate ?? '')
  if (!isTime(startusetime)) throw new Refusal('请选择出发时间')
  // The earliest departure allowed is the earlier of dispatch and planned time. Dispatched at
  // 07:45:30 for 08:00, the car may have left at 07:45.
  const { assignTeamDate = '', preusetime } = trips(platform).get(sent.bizid)
  // Users choose the departure to the minute, so the comparison ignores seconds.
  if (startusetime < [assignTeamDate, preusetime].sort()[0].slice(0, 16))
    throw new Refusal('出发时间不能早于派车时间')
  // A correction keeps the return time and entry time of the first entry. Only a first return
  // takes the current time.
  const { returndate = platform.time(), enteredon = platform.time() } = sent
  if (startusetime > returndate) throw new Refusal('出发时间不能晚于回场时间')
  const figures = { totalmileage: amount(mile), ...chargesOf(fees) }
  // The mileage is required, the charges are optional and count as 0 in this check.
  if (figures.totalmileage === undefined || Object.values(figures).some((one = 0) => !isAmount(one)))
    throw new Refusal('里程或费用不正确')
  checkDriven(figures.totalmileage, startusetime, returndate)
  // A car with 0 km did not leave, so its departure can't collide with another trip.
  if (figures.totalmileage) checkDeparture(platform, sent, startusetime, returndate)
  // Changing 0 km to a real mileage makes the car count again. If a share of 1 has already
  // received a replacement, that would give it 2 serving cars.
  if (figures.totalmileage && isBack(sent) && !hasDriven(sent) && !lacksCar(platform, share))
    throw new Refusal('该车辆已由其他车辆接替，里程只能为0', 409)
  const times = { startusetime, endusetime: returndate, returndate, enteredon }
  sentCars(platform).change(sent.carSendId, { ...figures, ...times })
  // The trip is back only when every car record of the share is, including those with 0 km. After
  // the first of two returns it stays dispatched.
  if (sentCarsOf(platform, share.id).every(isBack))
    trips(platform).change(share.id, { isapproval: tripStatus.back })
}

/** Refuses a departure at which the car was still out for another trip. */
function checkDeparture(platform: Platform, sent: SentCar, departure: string, returndate: string) {
  // Skips other loans: they last until their return is entered, which may be much later.
  const trip = sentBetween(platform, sent.carid, departure, departure).find(
    ({ bizid }) => trips(platform).get(bizid).carUseModel !== tripKind.loan,
  )
  // Without a known end of that other trip, it can't be told whether the car was free, so its
  // return has to be entered first.
  if (trip && !outUntil(trip)) throw new Refusal(`请先登记该车辆上一订单${trip.bizid}的回场`, 409)
  // The recorded departure can lie after the return, if a car comes back before the planned time.
  // The earlier of the two is used.
  const [known] = [sent.startusetime!.slice(0, 16), returndate].sort()
  // Only a departure moved forward claims new time. If 08:00 was recorded and 07:00 is entered,
  // the hour between must be free of other outings, loans included. A later departure claims
  // nothing new.
  if (trip || (departure < known && sentBetween(platform, sent.carid, departure, known).length))
    throw new Refusal(`车辆${sent.carno}在该时段已有任务`, 409)
}

const chargesOf = ({ passPrice, parkingPrice, oilPrice, otherPrice }: LentCarReturn) => ({
  etccharge: amount(passPrice),
  parkingcharge: amount(parkingPrice),
  oilcharge: amount(oilPrice),
  othercharge: amount(otherPrice),
})

/**
 * Records the stars once, by the requesting unit, for a car that has driven and is back. The order
 * of the checks gives the most fitting refusal: a car still out is reported as such before its
 * missing mileage is.
 */
export function rateLentCar(platform: Platform, user: User, { id, evaluation }: DispatchedCar) {
  const { sent, request } = loanOf(platform, id)
  if (request.unitId !== user.unitId) throw new Refusal('只有申请单位可以评价', 403)
  if (!isBack(sent)) throw new Refusal('该车辆尚未回场，不能评价', 409)
  if (!hasDriven(sent)) throw new Refusal('该车辆未出车，无需评价', 409)
  // Scores run from 1 to 5, so a stored score is never 0 and its presence alone shows that the car
  // is rated.
  if (sent.driverscore) throw new Refusal('该车辆已评价', 409)
  // Accepts '5' as well as 5. A missing rating becomes NaN and is refused.
  if (![1, 2, 3, 4, 5].includes(Number(evaluation))) throw new Refusal('评价为一到五颗星')
  sentCars(platform).change(sent.carSendId, { driverscore: Number(evaluation) })
}
