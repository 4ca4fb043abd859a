import type {
  AskedType,
  Demand,
  DispatchedCar,
  Filing,
  ReturnEntry,
} from '../../../src/features/cross-department/records.ts'
import { display } from '../../core/dictionaries.ts'
import { isWithin, organisation, organisations, orgTypes } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { same } from '../../core/queries.ts'
import { type Holder, nextKey, nextKeyOfDay } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import type { User } from '../../core/users.ts'
import { drivers, vehicles } from '../fleet/vehicles.ts'
import { unitCode, unitWithCode } from '../pel/users.ts'
import { isAmount, isTime } from '../vehicle-use/steps.ts'
import {
  blankForm,
  kind,
  outingOfCar,
  outingOfDriver,
  sentCars,
  sentCarsOf,
  status,
  trips,
} from '../vehicle-use/trips.ts'
import {
  carsOf,
  dispatchState,
  dispatchStateOf,
  hasDriven,
  isBack,
  type Request,
  requestIn,
  requests,
  type Share,
  sharesOf,
  views,
} from './requests.ts'

/** The units that have a fleet. */
export const lenders = (platform: Holder) =>
  organisations(platform)
    .by('orgType', orgTypes.fleet)
    .map(({ parentId }) => organisation(platform, parentId))

const mobile = /^1\d{10}$/

export function file(platform: Platform, user: User, { carTypeList, ...form }: Filing) {
  const { applyManPhone, applyReason, fromPlace, onsiteMan, onsitePhone, startDate, toPlace } = form
  if ([applyReason, fromPlace, onsiteMan, toPlace].some((text) => !text?.trim()))
    throw new Refusal('请填写完整的申请信息')
  if (![applyManPhone, onsitePhone].every((phone) => mobile.test(phone)))
    throw new Refusal('手机号格式不正确！')
  const setsOut = `${startDate}:00`
  if (!isTime(setsOut)) throw new Refusal('请填写出车时间！')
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

function demandOf(platform: Platform, user: User, { carType, carNum, groupList }: AskedType) {
  const shares = groupList.map(({ groupName, carNum }): Share => {
    const unit = unitWithCode(platform, groupName)
    const isLender = unit && unitCode(unit) === groupName && lenders(platform).includes(unit)
    if (!isLender || unit.orgId === user.unitId) throw new Refusal('请选择派车单位！')
    if (!(Number.isInteger(carNum) && carNum > 0)) throw new Refusal('请填写数量！')
    return { id: nextKey(platform, 'KF', 6), unitId: unit.orgId, carNum }
  })
  if (!carType?.trim()) throw new Refusal('请填写车型！')
  if (new Set(shares.map(({ unitId }) => unitId)).size < shares.length)
    throw new Refusal('该单位已选择，请重新选择！')
  const count = shares.reduce((all, { carNum }) => all + carNum, 0)
  if (!count || count !== Number(carNum)) throw new Refusal('已选车辆数和所需车辆数不一致！')
  return { id: nextKey(platform, 'KX', 6), carType, carNum: count, shares }
}

export function end(platform: Platform, request: Request) {
  checkState(platform, request, '终止', dispatchState.waiting)
  requests(platform).change(request.id, { isEnded: true })
}

function checkState(platform: Platform, request: Request, step: string, ...states: number[]) {
  const state = dispatchStateOf(platform, request)
  if (!states.includes(state))
    throw new Refusal(`该申请单${display('pelDispatchStatuses', state)}，不能${step}`, 409)
}

/** The demands as they were read, each with the cars of the user's own share, of which `groupId` is the key. */
export interface Dispatch {
  id: string
  carTypeList: (Demand & { groupId: string; carList: DispatchedCar[] })[]
}

/** Sends all the cars that a unit was asked for, in the place of those that it sent before and the user has seen. */
export function dispatch(platform: Platform, user: User, { id, carTypeList }: Dispatch) {
  const request = requestIn(platform, user, views.dispatch, id)
  checkState(platform, request, '派车', dispatchState.waiting, dispatchState.some)
  const shares = sharesOf(request, user.unitId)
  if (!shares.length) throw new Refusal('该申请单没有向本单位申请车辆', 403)
  if (carsOf(platform, request, user.unitId).some(hasDriven))
    throw new Refusal('已有车辆回场，不能重新派车', 409)
  const isUnseen = ({ id }: Share) => {
    const stored = sentCarsOf(platform, id)
    const cars = carTypeList.flatMap(({ carList }) => carList)
    return !stored.every(({ carSendId }) => cars.some((car) => same(car.id, carSendId)))
  }
  if (shares.some(isUnseen)) throw new Refusal('本单位已派出车辆，请返回后重新打开', 409)
  const sent = shares.map((share) => {
    const cars = carTypeList.find(({ groupId }) => same(groupId, share.id))?.carList ?? []
    if (cars.length !== share.carNum) throw new Refusal('请填写完整的车辆信息!')
    return { share, cars: cars.map((car) => ({ ...car, ...crewOf(platform, user, request, car) })) }
  })
  const all = sent.flatMap(({ cars }) => cars)
  if (
    ['carNo' as const, 'driver' as const].some((of) => new Set(all.map((car) => car[of])).size < all.length)
  )
    throw new Refusal('司机或者车辆信息重复了,请检查后重新确认！')

  for (const { share, cars } of sent) {
    const former = sentCarsOf(platform, share.id)
    for (const { carSendId } of former) sentCars(platform).remove(carSendId)
    // Another car is another record: whoever still sees the former one neither replaces it nor brings it back.
    const keyOf = (car: { id?: unknown; carNo: string }) =>
      former.find(({ carSendId, carno }) => same(carSendId, car.id) && carno === car.carNo)?.carSendId
    trips(platform).add(tripOf(platform, user, request, share))
    for (const { vehicle, driverId, driver, phone, ...car } of cars)
      sentCars(platform).add({
        carSendId: keyOf(car) ?? nextKey(platform, 'PC', 7),
        bizid: share.id,
        carid: vehicle.carId,
        carno: vehicle.carNo,
        carModel: vehicle.tCarModelId,
        driverId,
        driverName: driver,
        driverPhone: phone,
        startusetime: request.startDate,
      })
  }
}

/** Nobody says when the cars come back: each is taken for the day's work, and until its return is written. */
function hoursOf({ startDate }: Request) {
  const [day, evening] = [startDate.slice(0, 10), '18:00:00']
  return { from: startDate, to: `${day} ${startDate.slice(11) < evening ? evening : '23:59:59'}` }
}

/** A car of the unit that is free. Somebody from elsewhere may drive it. */
function crewOf(platform: Platform, user: User, request: Request, { carNo, driver, phone }: DispatchedCar) {
  if (!driver?.trim() || !mobile.test(phone)) throw new Refusal('请填写完整的车辆信息!')
  const isOwn = ({ orgId }: { orgId: string }) => isWithin(platform, orgId, user.unitId)
  const vehicle = vehicles(platform).by('carNo', carNo).find(isOwn)
  if (!vehicle) throw new Refusal(`车辆${carNo}不属于本单位`)
  const driverId = drivers(platform).by('name', driver).find(isOwn)?.driverId ?? ''
  const isTaken = (outing?: { bizid: string }) =>
    outing && !sharesOf(request, user.unitId).some(({ id }) => id === outing.bizid)
  const hours = hoursOf(request)
  if (isTaken(outingOfCar(platform, vehicle.carId, hours)))
    throw new Refusal(`车辆${carNo}在该时段已有任务`, 409)
  if (driverId && isTaken(outingOfDriver(platform, driverId, hours)))
    throw new Refusal(`司机${driver}在该时段已有任务`, 409)
  return { vehicle, driverId }
}

/** By it the map, the costs and the reports know of the cars. */
function tripOf(platform: Platform, user: User, request: Request, { id }: Share) {
  const unit = organisation(platform, request.unitId)
  const fleet = organisation(platform, user.orgId)
  const { from, to } = hoursOf(request)
  return {
    ...blankForm,
    bizid: id,
    // It has no process.
    processInstanceId: '0',
    isapproval: status.dispatched,
    carUseModel: kind.loan,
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
  const sent = sentCars(platform).find(carSendId)
  if (!sent) throw new Refusal('该车辆已更换，请返回后重新打开', 409)
  for (const request of requests(platform).rows) {
    const share = sharesOf(request).find(({ id }) => id === sent.bizid)
    if (share) return { sent, share, request }
  }
  throw new Refusal('记录不存在', 404)
}

const amount = (typed: unknown) => ((typed ?? '') === '' ? undefined : Number(typed))

/** Writes the return of a car, or corrects what was written. */
export function bringBack(platform: Platform, user: User, { id, reportDate, mile, ...fees }: DispatchedCar) {
  const { sent, share } = loanOf(platform, id)
  if (share.unitId !== user.unitId) throw new Refusal('只有派车单位可以登记回场', 403)
  const startusetime = String(reportDate ?? '')
  if (!isTime(startusetime)) throw new Refusal('请选择出发时间')
  const { assignTeamDate = '', preusetime } = trips(platform).get(sent.bizid)
  if (startusetime < [assignTeamDate, preusetime].sort()[0]!) throw new Refusal('出发时间不能早于派车时间')
  const { returndate = platform.time(), enteredon = platform.time() } = sent
  if (startusetime >= returndate) throw new Refusal('出发时间不能晚于回场时间')
  const figures = { totalmileage: amount(mile), ...chargesOf(fees) }
  if (figures.totalmileage === undefined || Object.values(figures).some((one = 0) => !isAmount(one)))
    throw new Refusal('里程或费用不正确')
  const times = { startusetime, endusetime: returndate, returndate, enteredon }
  sentCars(platform).change(sent.carSendId, { ...figures, ...times })
  if (sentCarsOf(platform, share.id).every(isBack))
    trips(platform).change(share.id, { isapproval: status.back })
}

const chargesOf = ({ passPrice, parkingPrice, oilPrice, otherPrice }: ReturnEntry) => ({
  etccharge: amount(passPrice),
  parkingcharge: amount(parkingPrice),
  oilcharge: amount(oilPrice),
  othercharge: amount(otherPrice),
})

export function rate(platform: Platform, user: User, { id, evaluation }: DispatchedCar) {
  const { sent, request } = loanOf(platform, id)
  if (request.unitId !== user.unitId) throw new Refusal('只有申请单位可以评价', 403)
  if (!isBack(sent)) throw new Refusal('该车辆尚未回场，不能评价', 409)
  if (sent.driverscore) throw new Refusal('该车辆已评价', 409)
  if (![1, 2, 3, 4, 5].includes(Number(evaluation))) throw new Refusal('评价为一到五颗星')
  sentCars(platform).change(sent.carSendId, { driverscore: Number(evaluation) })
}
