import type { TripSearch } from '../../../src/features/vehicle-use/api.ts'
import type * as client from '../../../src/features/vehicle-use/trip.ts'
import type { DictionaryName } from '../../../src/outside/dictionaryTypes.ts'
import { codeTable } from '../../core/codeTable.ts'
import { labelOf, settings } from '../../core/dictionaries.ts'
import type { Fields } from '../../core/endpoints.ts'
import { isWithin, withAncestors } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import {
  filter,
  type Filters,
  includes,
  isSameValue,
  notAfter,
  notBefore,
  oneOf,
  type Query,
} from '../../core/queries.ts'
import { defineTable, type WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { requireVisible, withAccess } from '../../core/rights.ts'
import { hasPermission } from '../../core/roles.ts'
import { maySeeOrg, type User, users } from '../../core/users.ts'
import { takesPart } from '../../core/workflow.ts'
import { matchesPlate, onPlateChange, plateWithCurrent } from '../fleet/vehicles.ts'
import { isContested, isDisputed } from '../lease/confirmations.ts'

/** Fields that applicants fill in. Each form has some of them. */
const formFields = [
  'username',
  'usermobile',
  'contactsname',
  'contactsmobile',
  'usernum',
  'usereason',
  'useReasonRemark',
  'preusetime',
  'prereturntime',
  'useTime',
  'startplace',
  'toplace',
  'placetype',
  'applymark',
  'annexUrl',
  'annexName',
  'carmodel',
  'carNo',
  'driverId',
  'driverName',
  'driverPhone',
  'companyName',
  'assignTeam',
] as const satisfies (keyof client.Trip | 'placetype')[]
type Form = Partial<Record<(typeof formFields)[number], string>>

/** Fields that every trip has, empty by default. */
export const blankForm = {
  username: '',
  contactsname: '',
  contactsmobile: '',
  preusetime: '',
  prereturntime: '',
  startplace: '',
  toplace: '',
  usereason: '',
}

/** Values of `isapproval`. This platform never sets the client's values 3 and 8. */
export const tripStatus = {
  filed: '0',
  approved: '1',
  returned: '2',
  awaitsCars: '4',
  dispatched: '5',
  back: '6',
  cancelled: '7',
  rated: '9',
} as const satisfies Partial<typeof client.tripStatus>

/**
 * Values of `carUseModel`. Most lists leave out `provider` and `ownCar`, the guarantees. A `loan` is a car
 * that another unit lends; it has lists of its own.
 */
export const tripKind = {
  normal: '1',
  lease: '3',
  other: '4',
  provider: '6',
  ownCar: '7',
  loan: '8',
} as const

/** Names of the guarantees, which serve a trip instead of a fleet. */
export const guarantees: Record<string, string | undefined> = codeTable({
  [tripKind.provider]: '澄泓保障',
  [tripKind.ownCar]: '自备车保障',
})

/** A trip, from its filing to its rating; "CarApply" on the wire. */
export interface Trip extends Omit<Form, keyof typeof blankForm>, Record<keyof typeof blankForm, string> {
  bizid: string
  processInstanceId: string
  isapproval: string
  carUseModel: string
  /** "1" for a trip that was entered after it took place. */
  ispatchorder: '0' | '1'
  /** Name of the approver as it was typed, for a trip that was entered afterwards. */
  approveId?: string
  orgId: string
  orgName: string
  parentOrgId: string
  parentOrgName: string
  /** The applicant. */
  userid: string
  /** The passenger, if it is a user of the platform. Names can't identify users: they change and repeat. */
  passengerId?: string
  createdon: string
  approvalTime?: string
  fleetid?: string
  fleetname?: string
  assignTeamDate?: string
  /** When cars were last sent. */
  assignCarDate?: string
  useConfirmTime?: string
  endUseConfirmTime?: string
  isscore?: '1'
}

/**
 * A car and its driver, sent for a trip; "CarSend" on the wire. Until the dispatcher sends a car, the record
 * is "prepared" and has neither. The record of a guarantee has no `carid`.
 */
export interface SentCar extends client.SentCar {
  carid: string
  carno: string
  carModel: string
  driverId: string
  driverName: string
  /** Planned or actual departure. Absent while the record is prepared. */
  startusetime?: string
  /** When the trip ended for this car. The return may still be missing. */
  endusetime?: string
  /**
   * When the car was replaced on the road or its trip was cancelled. The car stays out until its return is
   * entered. Also set if a return with 0 km shows that the car was sent by mistake.
   */
  recalledon?: string
  /** When the return was entered. Absent if the whole trip was entered afterwards. */
  enteredon?: string
  driverscore?: number
  /** Typed by the unit that lends the car; absent for other cars. */
  driverPhone?: string
  /** Key of the record that this one replaces, because its car never came. */
  insteadOf?: string
}

export const trips = withAccess(
  defineTable<Trip>('trips', 'bizid'),
  '订单',
  visible,
  (_, { userId }) =>
    ({ userid }) =>
      userid === userId,
)
export const sentCars = withAccess(defineTable<SentCar>('sentCars', 'carSendId'), '派车单', byTrip)

export const sentCarsOf = (platform: WithTables, bizid: string) => sentCars(platform).by('bizid', bizid)

onPlateChange((platform, { carId, carNo: carno }) => {
  for (const { carSendId, returndate } of sentCars(platform).by('carid', carId))
    if (!returndate) sentCars(platform).change(carSendId, { carno })
})

export const isSent = ({ startusetime }: SentCar) => Boolean(startusetime)

/** Cost fields of an assignment, in yuan. */
export const charges = [
  'etccharge',
  'parkingcharge',
  'oilcharge',
  'othercharge',
  'hotelcharge',
  'mealcharge',
] as const

/**
 * True if a return with 0 km means that the car never came: for loans, and for leased or recalled cars
 * without costs. Such a car is left out of figures and ratings.
 */
export function neverCame(platform: WithTables, sent: SentCar) {
  if (!sent.returndate || sent.totalmileage) return false
  const trip = trips(platform).get(sent.bizid)
  const wasThere = trip.ispatchorder === '1' || charges.some((charge) => sent[charge])
  const mayNotHaveCome = isLease(trip) || Boolean(sent.recalledon)
  return trip.carUseModel === tripKind.loan || (mayNotHaveCome && !wasThere)
}

/** True if the trip was cancelled before the car left. */
const isCalledOff = (platform: WithTables, { bizid, returndate, recalledon }: SentCar) =>
  !returndate && !recalledon && trips(platform).get(bizid).isapproval === tripStatus.cancelled

/** True if figures, tracks and alarms include an assignment. */
export const countsAsOuting = (platform: WithTables, sent: SentCar) =>
  !neverCame(platform, sent) && !isCalledOff(platform, sent)

/** Reasons of trips with the kind `other`, by the codes that their form sends. */
const errands: Record<number, string> = { 12: '加油', 13: '维保', 14: '洗车', 16: '其他', 17: '年检' }

/** Returns the label of a reason. Some forms send its code, others the label. */
const reasonText = (reason: string, dictionary: DictionaryName) =>
  errands[Number(reason)] ?? labelOf(dictionary, reason)

/** Picks the applicant's fields from a body, and checks times and car counts. Reasons become labels. */
export function formOf(body: Fields): Form {
  const given = formFields.filter((field) => body[field] !== undefined && body[field] !== null)
  const form: Form = Object.fromEntries(given.map((field) => [field, String(body[field])]))
  if (form.username) form.username = form.username.trim()
  const isLeased = isSameValue(body.carUseModel, tripKind.lease)
  if (form.usereason) form.usereason = reasonText(form.usereason, isLeased ? 'leaseReasons' : 'useReasons')
  const { preusetime, prereturntime } = form
  if (preusetime && prereturntime && (isLeased ? prereturntime < preusetime : prereturntime <= preusetime)) {
    throw new Refusal('回场时间不能小于出发时间！')
  }
  if (requestedTypes(form).some(({ count }) => !(count >= 0 && count <= 50)))
    throw new Refusal('车辆台数不正确')
  return form
}

/**
 * Finds the user whom a typed name means: by mobile number, else the applicant, else somebody of the same
 * department or unit. A namesake in another unit does not match.
 */
export function passengerOf(platform: WithTables, applicant: User, { username = '', usermobile }: Form) {
  const distance = (user: User) =>
    [
      user.mobile === usermobile,
      user.userId === applicant.userId,
      user.orgId === applicant.orgId,
      user.unitId === applicant.unitId,
    ].indexOf(true)
  const named = [...users(platform).by('username', username), ...users(platform).by('name', username)]
  return named
    .filter((user) => !user.hasLeft && distance(user) >= 0)
    .sort((one, other) => distance(one) - distance(other))[0]?.userId
}

/** Reads the vehicle types from "type,count;type,count". Returns none for a list of named cars. */
export function requestedTypes({ carmodel = '' }: Form) {
  const items = carmodel.split(';').filter(Boolean)
  const types = items.map((item) => item.split(',')).filter(({ length }) => length === 2)
  return types.map(([type, count]) => ({ type, count: Number(count) }))
}

/** Reads cars with their drivers from "type or record,carid,plate,driverId,name;…". */
export function namedCars({ carmodel = '' }: Form) {
  const rows = carmodel.split(';').map((item) => item.split(','))
  return rows
    .filter(({ length }) => length > 2)
    .map(([first, carid, , driverId]) => ({ first, carid, driverId }))
}

export const isLease = ({ carUseModel }: Trip) => carUseModel === tripKind.lease

/** False if a leasing company with dispatchers sends the cars, unless the user belongs to that company. */
export function isServedBy(platform: WithTables, user: User, trip: Trip) {
  if (!isLease(trip) || trip.assignTeam === user.unitId) return true
  return !users(platform)
    .by('unitId', trip.assignTeam)
    .some(({ roles }) => hasPermission(roles, '租赁用车分派'))
}

/** True if a leased car never came and the trip awaits another. The unit may then send one as well. */
const isLetDown = (platform: WithTables, { bizid, isapproval }: Trip) =>
  isapproval === tripStatus.awaitsCars &&
  sentCarsOf(platform, bizid).some((sent) => neverCame(platform, sent))

export const mayServe = (platform: WithTables, user: User, trip: Trip) =>
  isServedBy(platform, user, trip) || isLetDown(platform, trip)

/** True while a leased car's return with 0 km can be corrected: no other car was sent in its place yet. */
export const mayStillHaveCome = (platform: WithTables, sent: SentCar, trip: Trip) =>
  isLease(trip) &&
  trip.isapproval !== tripStatus.rated &&
  neverCame(platform, sent) &&
  !sentCarsOf(platform, trip.bizid).some((car) => car.insteadOf === sent.carSendId && isSent(car))

/** True if a lease can still get another car after a return, for example because one broke down. */
export const mayGetAnother = (platform: Platform, trip: Trip) =>
  isLease(trip) &&
  trip.isapproval === tripStatus.back &&
  !trip.endUseConfirmTime &&
  platform.time() < trip.prereturntime

/** True if each car that served the trip is rated and has no contested bill. */
export const isRated = (platform: WithTables, bizid: string) =>
  sentCarsOf(platform, bizid).every(
    (sent) => neverCame(platform, sent) || (sent.driverscore && !isContested(platform, sent)),
  )

const isPartlySent = (platform: WithTables, { bizid, isapproval }: Trip) =>
  isapproval === tripStatus.dispatched && !sentCarsOf(platform, bizid).every(isSent)

/** Status label for lists, which also shows that some of the cars are still to be sent. */
export const stateOf = (platform: WithTables, trip: Trip) =>
  isPartlySent(platform, trip) ? '部分派车' : labelOf('tripStatuses', trip.isapproval)

/**
 * Status filter for the task lists of dispatchers, which also finds trips that lack some of their cars.
 * Searches send `carUseModel` or `isOtherApplyDisplay` as well, and find only trips with exactly this status.
 */
function dispatched(platform: Platform, user: User, query: Query): Filters<Trip> {
  const sendsCars = ['车辆分派', '租赁用车分派'].some((title) => hasPermission(user.roles, title))
  if (query.carUseModel || query.isOtherApplyDisplay || !sendsCars) return {}
  return {
    isapproval(trip, codes) {
      if (codes === tripStatus.awaitsCars)
        return (
          (oneOf(trip.isapproval, codes) || isPartlySent(platform, trip)) && mayServe(platform, user, trip)
        )
      return (
        oneOf(trip.isapproval, codes) || (codes === tripStatus.dispatched && mayGetAnother(platform, trip))
      )
    },
  }
}

/** True for trips that the user requested or rode in, except loans. */
export const isOwn =
  ({ userId }: User) =>
  (trip: Trip) =>
    trip.carUseModel !== tripKind.loan && [trip.userid, trip.passengerId].includes(userId)

/** Tests whether the user sees a trip: as applicant or passenger, or by its department, fleet or company. */
export function visible(platform: WithTables, user: User): (trip: Trip) => boolean {
  const [isOwnTrip, sees] = [isOwn(user), maySeeOrg(platform, user)]
  // A leasing company sees a lease only after its approval, when the lease has records for its cars.
  const isOrdered = (trip: Trip) => !isLease(trip) || sentCarsOf(platform, trip.bizid).length > 0
  return (trip: Trip) =>
    isOwnTrip(trip) ||
    (trip.carUseModel !== tripKind.loan &&
      (sees(trip.orgId) || ([trip.fleetid, trip.assignTeam].some(sees) && isOrdered(trip))))
}

/** Tests whether the user sees an assignment: with its trip, as approver, or as the unit that lends the car. */
function byTrip(platform: WithTables, user: User): (sent: SentCar) => boolean {
  const [isVisible, sees] = [visible(platform, user), maySeeOrg(platform, user)]
  return ({ bizid }) => {
    const trip = trips(platform).get(bizid)
    const isLent = trip.carUseModel === tripKind.loan && sees(trip.fleetid)
    return isVisible(trip) || isLent || takesPart(platform, user, trip.processInstanceId)
  }
}

/** Returns the trip, or refuses if the user neither sees it nor takes part in its approval. */
export const visibleTrip = (platform: WithTables, user: User, bizid: unknown) =>
  requireVisible(platform, user, trips, bizid)

const carsOf = (platform: WithTables, { bizid }: Trip) =>
  sentCarsOf(platform, bizid).filter(({ carno }) => carno)

const hasPlate = (platform: WithTables, { carid, carno }: SentCar, text: string) =>
  matchesPlate(platform)({ carId: carid, carNo: carno }, text)

export const tripFilters = (platform: WithTables): Filters<Trip, keyof TripSearch> => ({
  bizid: ({ bizid }, text) => includes(bizid, text),
  isapproval: ({ isapproval }, codes) => oneOf(isapproval, codes),
  carUseModel: ({ carUseModel }, code) => isSameValue(carUseModel, code),
  ispatchorder: ({ ispatchorder }, code) => isSameValue(ispatchorder, code),
  orgId: ({ orgId }, top) => isWithin(platform, orgId, top),
  orgName: ({ orgId }, text) => withAncestors(platform, orgId).some(({ orgName }) => includes(orgName, text)),
  unitName: ({ parentOrgName }, text) => includes(parentOrgName, text),
  fleetid: ({ fleetid }, id) => isSameValue(fleetid, id),
  userName: ({ username }, text) => includes(username, text),
  contactName: ({ contactsname }, text) => includes(contactsname, text),
  // Some screens send a leasing company here, others a unit.
  companyName: ({ companyName, parentOrgName }, text) =>
    includes(companyName, text) || includes(parentOrgName, text),
  assignTeam: ({ assignTeam }, id) => isSameValue(assignTeam, id),
  carNo: (trip, text) => carsOf(platform, trip).some((sent) => hasPlate(platform, sent, text)),
  driverName: (trip, text) => carsOf(platform, trip).some(({ driverName }) => includes(driverName, text)),
  useStartTime: ({ preusetime }, bound) => notBefore(preusetime, bound),
  useEndTime: ({ preusetime }, bound) => notAfter(preusetime, bound),
  startTime: ({ createdon }, bound) => notBefore(createdon, bound),
  endTime: ({ createdon }, bound) => notAfter(createdon, bound),
})

/**
 * True if a query comes from the list of trips to rate. For a single status, this is certain only while
 * guarantees are enabled, because a search then also sends `isOtherApplyDisplay`.
 */
function asksToRate(platform: Platform, { isapproval = '', carUseModel, isOtherApplyDisplay }: Query) {
  if (carUseModel || isOtherApplyDisplay) return false
  const isSearchMarked = settings(platform).find('是否需要自备用车等其他用车')?.sValue === '1'
  return isapproval === toRate || (isSearchMarked && oneOf(isapproval, toRate))
}
const toRate = `${tripStatus.back},${tripStatus.rated}`

/** The statuses in the query of the list for assigning fleets. The client's status 3 never occurs here. */
const toFleet = `${tripStatus.approved},3,${tripStatus.awaitsCars}`

/** Trips that the user still has to rate. */
export const tripsToRate = (platform: Platform, user: User) =>
  findTrips(platform, user, { isapproval: toRate }).filter(({ isapproval }) => isapproval === tripStatus.back)

/** Finds trips, newest first. With several statuses, those that await a fleet or a rating come first. */
export function findTrips(platform: Platform, user: User, query: Query) {
  const withGuarantees = query.isOtherApplyDisplay === '1' || guarantees[query.carUseModel]
  const kinds = (trip: Trip) =>
    (withGuarantees || !guarantees[trip.carUseModel]) && !(query.isapproval === toFleet && isLease(trip))
  const isVisible = asksToRate(platform, query) ? isOwn(user) : visible(platform, user)
  const rows = trips(platform).rows.filter((trip) => kinds(trip) && isVisible(trip))
  const filters = { ...tripFilters(platform), ...dispatched(platform, user, query) }
  const found = filter(rows, query, filters).sort(byFiling).reverse()
  if (!query.isapproval?.includes(',')) return found
  const waits = ({ isapproval }: Trip) => isapproval === tripStatus.approved || isapproval === tripStatus.back
  return [...found.filter(waits), ...found.filter((trip) => !waits(trip))]
}

const byFiling = ({ createdon: one }: Trip, { createdon: other }: Trip) =>
  Number(one > other) - Number(one < other)

/** Fields of the client's trip that the platform lacks. `listed` fails to compile if there are any. */
type Dropped = Exclude<
  keyof client.Trip,
  keyof Trip | 'isapprovalName' | 'carNoList' | 'keyId' | 'taskId' | 'checkActive'
>

/** A trip as lists show it. `carNoList` leaves out guarantees, which have no plate. */
export const listed = (platform: WithTables, trip: Trip) =>
  ({
    ...trip,
    isapprovalName: stateOf(platform, trip),
    carNoList: carsOf(platform, trip).flatMap(({ carid, carno }) =>
      carid ? plateWithCurrent(platform, carid, carno) : [],
    ),
  }) satisfies client.Trip & Record<Dropped, never>

/** True if a car's return is missing or disputed, and the user's unit or company has to enter it. */
const awaitsReturn = (platform: WithTables, user: User, sent: SentCar, trip: Trip) =>
  (!sent.returndate || isDisputed(platform, sent)) && isServedBy(platform, user, trip)

export const mayEnterReturn = (platform: Platform, user: User, sent: SentCar, trip: Trip) =>
  awaitsReturn(platform, user, sent, trip) ||
  (mayStillHaveCome(platform, sent, trip) && isServedBy(platform, user, trip))

interface SentForTrip {
  sent: SentCar
  trip: Trip
}

export const hasSetOut = (platform: Platform, { startusetime }: SentCar) =>
  Boolean(startusetime && startusetime <= platform.time())

/**
 * Finds assignments with their trips, newest first. With `isReturn` 0, cars on the road come first, by planned
 * return, and those that have yet to leave last.
 */
export function findSentCars(platform: Platform, user: User, query: Query) {
  const isVisible = visible(platform, user)
  const rows = sentCars(platform)
    .rows.filter(isSent)
    .map((sent) => ({ sent, trip: trips(platform).get(sent.bizid) }))
    .filter(({ sent, trip }) => !isCalledOff(platform, sent) && isVisible(trip))
  const found = filter<SentForTrip>(rows, query, {
    // The list of returns shows both numbers, but has only one field for them.
    carSendId: ({ sent }, text) => includes(sent.carSendId, text) || includes(sent.bizid, text),
    carno: ({ sent }, text) => hasPlate(platform, sent, text),
    driverName: ({ sent }, text) => includes(sent.driverName, text),
    userName: ({ trip }, text) => includes(trip.username, text),
    isReturn: ({ sent, trip }, code) =>
      awaitsReturn(platform, user, sent, trip) ? code === '0' : code === '1' && Boolean(sent.returndate),
    // Some screens send the requesting department here, others a fleet.
    fleetid: ({ trip }, id) => isSameValue(trip.fleetid, id) || isWithin(platform, trip.orgId, id),
    useStartTime: ({ sent }, bound) => notBefore(sent.startusetime, bound),
    useEndTime: ({ sent }, bound) => notAfter(sent.startusetime, bound),
    startTime: ({ trip }, bound) => notBefore(trip.createdon, bound),
    endTime: ({ trip }, bound) => notAfter(trip.createdon, bound),
  })
  if (query.isReturn !== '0') return found.sort((one, other) => byFiling(one.trip, other.trip)).reverse()
  const due = ({ sent, trip }: SentForTrip) => (hasSetOut(platform, sent) ? '' : '9') + trip.prereturntime
  return found.sort((one, other) => (due(one) < due(other) ? -1 : 1))
}
