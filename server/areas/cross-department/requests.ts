import type * as client from '../../../src/features/cross-department/records.ts'
import { organisation } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { filter, includes, isSameValue, notAfter, notBefore, type Query } from '../../core/queries.ts'
import { defineTable, type WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { withAccess } from '../../core/rights.ts'
import { hasPermission } from '../../core/roles.ts'
import type { User } from '../../core/users.ts'
import { instant } from '../monitoring/movement.ts'
import { type SentCar, sentCarsOf } from '../vehicle-use/trips.ts'

/** The number of cars of one type that one unit lends. The trip of these cars has the same id. */
export interface Share {
  id: string
  unitId: string
  carNum: number
}

/** A unit's request for cars of other units. */
export interface Request {
  id: string
  userId: string
  unitId: string
  applyMan: string
  applyPhone: string
  onsiteMan: string
  onsitePhone: string
  startDate: string
  fromPlace: string
  toPlace: string
  applyReason: string
  applyDate: string
  isEnded?: true
  demands: { id: string; carType: string; carNum: number; shares: Share[] }[]
}

/** Menu entries whose holders may request cars from other units. */
export const arranging = ['车队分派', '车辆分派']

/** Visible to the requesting unit, which may change the request, and to dispatchers of the lending units. */
export const requests = withAccess(
  defineTable<Request>('crossRequests', 'id'),
  '申请单',
  (_, user) => {
    const mayLend = ['车辆分派', '车辆回场'].some((title) => hasPermission(user.roles, title))
    return (request) => request.unitId === user.unitId || (mayLend && lends(request, user))
  },
  (_, { unitId }) =>
    (request) =>
      request.unitId === unitId,
)

export const sharesOf = ({ demands }: Request, unitId?: string) =>
  demands.flatMap(({ shares }) => shares).filter((share) => !unitId || share.unitId === unitId)

export const carsOf = (platform: WithTables, request: Request, unitId?: string) =>
  sharesOf(request, unitId).flatMap(({ id }) => sentCarsOf(platform, id))

export const isBack = ({ returndate }: SentCar) => Boolean(returndate)
export const hasDriven = (car: SentCar) => isBack(car) && Boolean(car.totalmileage)
/** False for a car returned with 0 km: it never left, can be replaced and is not rated. */
const serves = (car: SentCar) => !isBack(car) || hasDriven(car)
const isRated = ({ driverscore }: SentCar) => Boolean(driverscore)

export const servingCarsOf = (platform: WithTables, { id }: Share) => sentCarsOf(platform, id).filter(serves)
/** Returns the cars of a share without those that never left and have been replaced. */
const countingCarsOf = (platform: WithTables, share: Share) => {
  const sent = sentCarsOf(platform, share.id)
  const idle = sent.filter((car) => !serves(car))
  return [...sent.filter(serves), ...idle.slice(sent.length - share.carNum)]
}
export const lacksCar = (platform: WithTables, share: Share) =>
  servingCarsOf(platform, share).length < share.carNum

/** Returns 0 if no car is done, 1 if all are, 2 if some are. */
function progress(cars: SentCar[], isDone: (car: SentCar) => boolean) {
  const done = cars.filter(isDone).length
  return !done ? 0 : done === cars.length ? 1 : 2
}

export const dispatchState = { waiting: 0, some: 1, all: 2, ended: 3 } as const
/**
 * For a lender, the state covers only its own cars. After an early end, it is `some` while one of them is out
 * and another never left, so that the lender can still replace that car.
 */
export function dispatchStateOf(platform: WithTables, { unitId }: User, request: Request) {
  const isAsking = request.unitId === unitId
  const shares = sharesOf(request, isAsking ? undefined : unitId)
  if (request.isEnded && isAsking) return dispatchState.ended
  if (shares.length && !shares.some((share) => lacksCar(platform, share))) return dispatchState.all
  const cars = shares.flatMap((share) => servingCarsOf(platform, share))
  if (request.isEnded && cars.every(isBack)) return dispatchState.ended
  return cars.length ? dispatchState.some : dispatchState.waiting
}

/** One of the client's lists: which requests a user sees in it, and in which state. */
interface View {
  concerns: (platform: WithTables, user: User, request: Request) => boolean
  state: (platform: WithTables, user: User, request: Request) => number
  /** Shows only the shares of the user's unit. */
  isOwn?: true
  /** Includes cars that never left. */
  showsAll?: true
  ofCar?: (car: SentCar) => Pick<client.DispatchedCar, 'state' | 'evaluationState'>
}

function lends(request: Request, { unitId }: User) {
  return sharesOf(request, unitId).length > 0
}

const dispatch: View = {
  concerns: (_, user, request) =>
    request.unitId === user.unitId || (lends(request, user) && hasPermission(user.roles, '车辆分派')),
  state: dispatchStateOf,
}

export const views = {
  dispatch,
  entry: { ...dispatch, isOwn: true },
  /** The list of returns. Its state depends only on the cars that the user's unit lends. */
  return: {
    concerns: (platform, user, request) =>
      hasPermission(user.roles, '车辆回场') && carsOf(platform, request, user.unitId).length > 0,
    state: (platform, { unitId }, request) =>
      progress(
        sharesOf(request, unitId).flatMap((share) => countingCarsOf(platform, share)),
        isBack,
      ),
    isOwn: true,
    showsAll: true,
    ofCar: (car) => ({ state: Number(isBack(car)) }),
  },
  rating: {
    concerns: (platform, { unitId }, request) =>
      request.unitId === unitId && carsOf(platform, request).some(hasDriven),
    state: (platform, _, request) => progress(carsOf(platform, request).filter(serves), isRated),
    ofCar(car) {
      const rated = Number(isRated(car))
      return isBack(car) ? { state: rated, evaluationState: rated } : { state: 3, evaluationState: null }
    },
  },
} satisfies Record<string, View>

/** Returns the request, or refuses if the view does not show it to the user. */
export function requestIn(platform: Platform, user: User, view: View, id: unknown) {
  const request = requests(platform).get(id)
  if (!view.concerns(platform, user, request)) throw new Refusal('没有查看该申请单的权限', 403)
  return request
}

const particulars = (platform: WithTables, request: Request) => ({
  groupName: organisation(platform, request.unitId).orgName,
  applyMan: request.applyMan,
  onsiteMan: request.onsiteMan,
  onsitePhone: request.onsitePhone,
  fromPlace: request.fromPlace,
  toPlace: request.toPlace,
  startDate: instant(request.startDate),
  applyDate: instant(request.applyDate),
})

/** Returns the requests of a view, newest first. */
export function listIn(platform: Platform, user: User, view: View, query: Query) {
  const shown = requests(platform)
    .rows.filter((request) => view.concerns(platform, user, request))
    .reverse()
  return filter(shown, query, {
    id: ({ id }, text) => includes(id, text),
    state: (request, code) => isSameValue(view.state(platform, user, request), code),
    applyStartDate: ({ applyDate }, bound) => notBefore(applyDate, bound),
    applyEndDate: ({ applyDate }, bound) => notAfter(applyDate, bound),
    goStartDate: ({ startDate }, bound) => notBefore(startDate, bound),
    goEndDate: ({ startDate }, bound) => notAfter(startDate, bound),
  }).map((request): client.RequestRow => ({
    id: request.id,
    ...particulars(platform, request),
    applyManPhone: request.applyPhone,
    state: view.state(platform, user, request),
    isApply: request.unitId === user.unitId ? '1' : '0',
  }))
}

export function detailIn(platform: Platform, user: User, view: View, id: unknown): client.CrossRequest {
  const request = requestIn(platform, user, view, id)
  const isShown = ({ unitId }: Share) => !view.isOwn || unitId === user.unitId
  return {
    ...particulars(platform, request),
    applyPhone: request.applyPhone,
    applyReason: request.applyReason,
    state: dispatchStateOf(platform, user, request),
    typeList: request.demands
      .filter(({ shares }) => shares.some(isShown))
      .map(({ shares, ...demand }) => ({
        ...demand,
        applyId: request.id,
        groupList: shares.filter(isShown).map((share) => shareIn(platform, view, share)),
      })),
  }
}

function shareIn(platform: Platform, { ofCar, showsAll }: View, share: Share): client.Share {
  const { id, unitId, carNum } = share
  const groupName = organisation(platform, unitId).orgName
  const cars = showsAll ? sentCarsOf(platform, id) : servingCarsOf(platform, share)
  return {
    id,
    groupName,
    carNum,
    state: progress(cars, (car) => ofCar?.(car).state === 1),
    carList: cars.map((car) => ({
      id: car.carSendId,
      applyGroupId: id,
      groupName,
      carNo: car.carno,
      driver: car.driverName,
      phone: car.driverPhone ?? '',
      reportDate: car.startusetime,
      mile: car.totalmileage,
      passPrice: car.etccharge,
      parkingPrice: car.parkingcharge,
      oilPrice: car.oilcharge,
      otherPrice: car.othercharge,
      evaluation: car.driverscore,
      ...ofCar?.(car),
    })),
  }
}
