import type * as client from '../../../src/features/vehicle-use/trip.ts'
import type { DictionaryName } from '../../../src/outside/dictionaryTypes.ts'
import { codeTable } from '../../core/codeTable.ts'
import { display, settings } from '../../core/dictionaries.ts'
import type { Fields } from '../../core/endpoints.ts'
import { above, isWithin } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { filter, type Filters, includes, oneOf, type Query, same, since, until } from '../../core/queries.ts'
import { defineTable, type WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { owned, seenRecord } from '../../core/rights.ts'
import { holds } from '../../core/roles.ts'
import { type User, users, view } from '../../core/users.ts'
import { takesPart } from '../../core/workflow.ts'
import { bears, plateThen, whenReplated } from '../fleet/vehicles.ts'
import { isContested, isDisputed } from '../lease/confirmations.ts'

/** What the forms of an applicant fill in; each has some of these. */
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

/** What every trip says, if only by an empty text. */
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

/** Status `isapproval` of a trip; 3 and 8 are never reached here. */
export const status = {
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
 * Kind `carUseModel` of a trip. Those of the provider and with the own car are served by others and left out of
 * most lists. A loan is a car that one unit lends another: it has lists of its own.
 */
export const kind = { normal: '1', lease: '3', other: '4', provider: '6', ownCar: '7', loan: '8' } as const

/** Who serves a trip in place of a fleet, by its kind. */
export const guarantees: Record<string, string | undefined> = codeTable({
  [kind.provider]: '澄泓保障',
  [kind.ownCar]: '自备车保障',
})

/** A trip, from its filing to its rating; "CarApply" on the wire. */
export interface Trip extends Omit<Form, keyof typeof blankForm>, Record<keyof typeof blankForm, string> {
  bizid: string
  processInstanceId: string
  isapproval: string
  carUseModel: string
  /** "1" for a trip that was entered after it took place. */
  ispatchorder: '0' | '1'
  /** Who approved such a trip, as it was typed; it has no process. */
  approveId?: string
  orgId: string
  orgName: string
  parentOrgId: string
  parentOrgName: string
  /** The applicant. */
  userid: string
  /** The passenger, where it is one of the staff: names are changed, and shared. */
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
 * One car with its driver, sent for a trip; "CarSend" on the wire. A prepared record waits for both.
 * That of a guarantee has no `carid`: the car is none of ours.
 */
export interface SentCar extends client.SentCar {
  carid: string
  carno: string
  carModel: string
  driverId: string
  driverName: string
  /** When it sets out: the planned time, until the passenger gets in. Absent while the record is prepared. */
  startusetime?: string
  /** When its trip needed it no more. Its return may still be awaited. */
  endusetime?: string
  /**
   * When another took its place on the way, or its trip was cancelled: it is out until its return is entered. Or when
   * that return told that it was the wrong one of two that were written down later.
   */
  recalledon?: string
  /** When its return was entered; absent where the trip itself was entered afterwards. */
  enteredon?: string
  driverscore?: number
  /** As it was typed for a car that is lent. */
  driverPhone?: string
  /** The record of the car that never came, in whose place it is waited for. */
  insteadOf?: string
}

export const trips = owned(
  defineTable<Trip>('trips', 'bizid'),
  '订单',
  visible,
  (_, { userId }) =>
    ({ userid }) =>
      userid === userId,
)
/** They go with their trips. */
export const sentCars = owned(defineTable<SentCar>('sentCars', 'carSendId'), '派车单', ofTrip)

export const sentCarsOf = (platform: WithTables, bizid: string) => sentCars(platform).by('bizid', bizid)

whenReplated((platform, { carId, carNo: carno }) => {
  for (const { carSendId, returndate } of sentCars(platform).by('carid', carId))
    if (!returndate) sentCars(platform).change(carSendId, { carno })
})

export const isSent = ({ startusetime }: SentCar) => Boolean(startusetime)

/** What a car may cost on its way. */
export const charges = [
  'etccharge',
  'parkingcharge',
  'oilcharge',
  'othercharge',
  'hotelcharge',
  'mealcharge',
] as const

/**
 * Who sends cars to others, or has recalled an own one, tells by a return without a kilometre that it never came. It
 * counts nowhere, and nobody rates it. A leased or recalled one that has cost something was there.
 */
export function neverCame(platform: WithTables, sent: SentCar) {
  if (!sent.returndate || sent.totalmileage) return false
  const trip = trips(platform).get(sent.bizid)
  const wasThere = trip.ispatchorder === '1' || charges.some((charge) => sent[charge])
  const isTold = isLease(trip) || Boolean(sent.recalledon)
  return trip.carUseModel === kind.loan || (isTold && !wasThere)
}

/** Whether its trip was cancelled before it left. */
const isCalledOff = (platform: WithTables, { bizid, returndate, recalledon }: SentCar) =>
  !returndate && !recalledon && trips(platform).get(bizid).isapproval === status.cancelled

/** Whether a sent car is told of by figures, tracks and alarms. */
export const counts = (platform: WithTables, sent: SentCar) =>
  !neverCame(platform, sent) && !isCalledOff(platform, sent)

/** The errands of the other kind of trip, which its form offers itself. */
const errands: Record<number, string> = { 12: '加油', 13: '维保', 14: '洗车', 16: '其他', 17: '年检' }

/** Some forms send the reason's code and some its text; records hold the text, which approvers read. */
const reasonText = (reason: string, dictionary: DictionaryName) =>
  errands[Number(reason)] ?? display(dictionary, reason)

/** The applicant's part of a body; reasons become texts, and the trip must end after it began. */
export function formOf(body: Fields): Form {
  const given = formFields.filter((field) => body[field] !== undefined && body[field] !== null)
  const form: Form = Object.fromEntries(given.map((field) => [field, String(body[field])]))
  if (form.username) form.username = form.username.trim()
  const isLeased = same(body.carUseModel, kind.lease)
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
 * Whom a typed name means: of several, the one with that mobile number, then the applicant, then the nearest. Nobody
 * far away is taken for a guest of the same name.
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

/** A request by vehicle types reads "type,count;type,count"; other lists of cars name none. */
export function requestedTypes({ carmodel = '' }: Form) {
  const items = carmodel.split(';').filter(Boolean)
  const types = items.map((item) => item.split(',')).filter(({ length }) => length === 2)
  return types.map(([type, count]) => ({ type, count: Number(count) }))
}

/** Rows of cars with their drivers read "type or record,carid,plate,driverId,name;…". */
export function namedCars({ carmodel = '' }: Form) {
  const rows = carmodel.split(';').map((item) => item.split(','))
  return rows
    .filter(({ length }) => length > 2)
    .map(([first, carid, , driverId]) => ({ first, carid, driverId }))
}

export const isLease = ({ carUseModel }: Trip) => carUseModel === kind.lease

/** A lease is sent and taken back by its company, where that has people who do so; else by the unit itself. */
export function isServedBy(platform: WithTables, user: User, trip: Trip) {
  if (!isLease(trip) || trip.assignTeam === user.unitId) return true
  return !users(platform)
    .by('unitId', trip.assignTeam)
    .some(({ roles }) => holds(roles, '租赁用车分派'))
}

/** The company's car never came: the unit too can see to it that somebody serves the trip. */
const isLetDown = (platform: WithTables, { bizid, isapproval }: Trip) =>
  isapproval === status.awaitsCars && sentCarsOf(platform, bizid).some((sent) => neverCame(platform, sent))

export const mayServe = (platform: WithTables, user: User, trip: Trip) =>
  isServedBy(platform, user, trip) || isLetDown(platform, trip)

/** Somebody may have entered no kilometre by mistake, which nothing has been built upon yet. */
export const mayStillHaveCome = (platform: WithTables, sent: SentCar, trip: Trip) =>
  isLease(trip) &&
  trip.isapproval !== status.rated &&
  neverCame(platform, sent) &&
  !sentCarsOf(platform, trip.bizid).some((car) => car.insteadOf === sent.carSendId && isSent(car))

/** A car may break down: until the planned end, or that of the trip, another can take its place. */
export const mayGetAnother = (platform: Platform, trip: Trip) =>
  isLease(trip) &&
  trip.isapproval === status.back &&
  !trip.endUseConfirmTime &&
  platform.time() < trip.prereturntime

/** Each car of a lease is rated with its bill, which may come before the order ends. */
export const isRated = (platform: WithTables, bizid: string) =>
  sentCarsOf(platform, bizid).every(
    (sent) => neverCame(platform, sent) || (sent.driverscore && !isContested(platform, sent)),
  )

const isPartlySent = (platform: WithTables, { bizid, isapproval }: Trip) =>
  isapproval === status.dispatched && !sentCarsOf(platform, bizid).every(isSent)

/** What lists call the state of a trip: one that lacks a car still has to be served. */
export const stateOf = (platform: WithTables, trip: Trip) =>
  isPartlySent(platform, trip) ? '部分派车' : display('tripStatuses', trip.isapproval)

/**
 * The orders that somebody has to send cars for are asked for by their status alone; a search of orders names a
 * kind, or wants the guarantees too. An order waits as long as one of its cars was not sent.
 */
function dispatched(platform: Platform, user: User, query: Query): Filters<Trip> {
  const sendsCars = ['车辆分派', '租赁用车分派'].some((title) => holds(user.roles, title))
  if (query.carUseModel || query.isOtherApplyDisplay || !sendsCars) return {}
  return {
    isapproval(trip, codes) {
      if (codes === status.awaitsCars)
        return (
          (oneOf(trip.isapproval, codes) || isPartlySent(platform, trip)) && mayServe(platform, user, trip)
        )
      return oneOf(trip.isapproval, codes) || (codes === status.dispatched && mayGetAnother(platform, trip))
    },
  }
}

/** Who ordered a trip or rode in it. */
export const isOwn =
  ({ userId }: User) =>
  (trip: Trip) =>
    trip.carUseModel !== kind.loan && [trip.userid, trip.passengerId].includes(userId)

/** Who may see a trip: applicant, passenger, and where it was filed or which fleet or company serves it. */
export function visible(platform: WithTables, user: User): (trip: Trip) => boolean {
  const [isOwnTrip, sees] = [isOwn(user), view(platform, user)]
  // A company learns of a lease when it is approved, and so has records for its cars.
  const isOrdered = (trip: Trip) => !isLease(trip) || sentCarsOf(platform, trip.bizid).length > 0
  return (trip: Trip) =>
    isOwnTrip(trip) ||
    (trip.carUseModel !== kind.loan &&
      (sees(trip.orgId) || ([trip.fleetid, trip.assignTeam].some(sees) && isOrdered(trip))))
}

/** A part in its approval opens a trip with its cars. A loan is in no list of trips, but its lender knows the cars. */
function ofTrip(platform: WithTables, user: User): (sent: SentCar) => boolean {
  const [isVisible, sees] = [visible(platform, user), view(platform, user)]
  return ({ bizid }) => {
    const trip = trips(platform).get(bizid)
    const isLent = trip.carUseModel === kind.loan && sees(trip.fleetid)
    return isVisible(trip) || isLent || takesPart(platform, user, trip.processInstanceId)
  }
}

/** The trip, if the user may see it or has a part in its approval. */
export const visibleTrip = (platform: WithTables, user: User, bizid: unknown) =>
  seenRecord(platform, user, trips, bizid)

const carsOf = (platform: WithTables, { bizid }: Trip) =>
  sentCarsOf(platform, bizid).filter(({ carno }) => carno)

const bearsPlate = (platform: WithTables, { carid, carno }: SentCar, text: string) =>
  bears(platform)({ carId: carid, carNo: carno }, text)

export const tripFilters = (platform: WithTables): Filters<Trip> => ({
  bizid: ({ bizid }, text) => includes(bizid, text),
  isapproval: ({ isapproval }, codes) => oneOf(isapproval, codes),
  carUseModel: ({ carUseModel }, code) => same(carUseModel, code),
  ispatchorder: ({ ispatchorder }, code) => same(ispatchorder, code),
  orgId: ({ orgId }, top) => isWithin(platform, orgId, top),
  orgName: ({ orgId }, text) => above(platform, orgId).some(({ orgName }) => includes(orgName, text)),
  unitName: ({ parentOrgName }, text) => includes(parentOrgName, text),
  fleetid: ({ fleetid }, id) => same(fleetid, id),
  userName: ({ username }, text) => includes(username, text),
  contactName: ({ contactsname }, text) => includes(contactsname, text),
  // Screens name a leasing company here, others a unit.
  companyName: ({ companyName, parentOrgName }, text) =>
    includes(companyName, text) || includes(parentOrgName, text),
  assignTeam: ({ assignTeam }, id) => same(assignTeam, id),
  carNo: (trip, text) => carsOf(platform, trip).some((sent) => bearsPlate(platform, sent, text)),
  driverName: (trip, text) => carsOf(platform, trip).some(({ driverName }) => includes(driverName, text)),
  useStartTime: ({ preusetime }, bound) => since(preusetime, bound),
  useEndTime: ({ preusetime }, bound) => until(preusetime, bound),
  startTime: ({ createdon }, bound) => since(createdon, bound),
  endTime: ({ createdon }, bound) => until(createdon, bound),
})

/**
 * The orders to be rated are asked for in the same way: each by who ordered it or rode in it. A single status may also
 * be that of a search, which says so only while the guarantees are offered.
 */
function asksToRate(platform: Platform, { isapproval = '', carUseModel, isOtherApplyDisplay }: Query) {
  if (carUseModel || isOtherApplyDisplay) return false
  const isSearchMarked = settings(platform).find('是否需要自备用车等其他用车')?.sValue === '1'
  return isapproval === toRate || (isSearchMarked && oneOf(isapproval, toRate))
}
const toRate = `${status.back},${status.rated}`

/** The orders that wait for the stars of the user. */
export const tripsToRate = (platform: Platform, user: User) =>
  findTrips(platform, user, { isapproval: toRate }).filter(({ isapproval }) => isapproval === status.back)

/** The trips of the general query, newest first; among several statuses those that the homes count lead. */
export function findTrips(platform: Platform, user: User, query: Query) {
  const withGuarantees = query.isOtherApplyDisplay === '1' || guarantees[query.carUseModel]
  const kinds = (trip: Trip) => withGuarantees || !guarantees[trip.carUseModel]
  const isVisible = asksToRate(platform, query) ? isOwn(user) : visible(platform, user)
  const rows = trips(platform).rows.filter((trip) => kinds(trip) && isVisible(trip))
  const filters = { ...tripFilters(platform), ...dispatched(platform, user, query) }
  const found = filter(rows, query, filters).sort(byFiling).reverse()
  if (!query.isapproval?.includes(',')) return found
  const waits = ({ isapproval }: Trip) => isapproval === status.approved || isapproval === status.back
  return [...found.filter(waits), ...found.filter((trip) => !waits(trip))]
}

const byFiling = ({ createdon: one }: Trip, { createdon: other }: Trip) =>
  Number(one > other) - Number(one < other)

/** Fields that the client's trip has and no table keeps. There must be none, or `listed` fails its type. */
type Dropped = Exclude<
  keyof client.Trip,
  keyof Trip | 'isapprovalName' | 'carNoList' | 'keyId' | 'taskId' | 'checkActive'
>

/** A trip as lists show it. The car of a guarantee has no plate, and no track. */
export const listed = (platform: WithTables, trip: Trip) =>
  ({
    ...trip,
    isapprovalName: stateOf(platform, trip),
    carNoList: carsOf(platform, trip).flatMap(({ carid, carno }) =>
      carid ? plateThen(platform, carid, carno) : [],
    ),
  }) satisfies client.Trip & Record<Dropped, never>

/** Whether the user's side has to enter the return of a car, or to correct it. */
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
 * The cars that were sent, each with its trip, newest first. Those whose return is awaited stand in the order in which
 * they are due, and behind them those that have yet to set out.
 */
export function findSentCars(platform: Platform, user: User, query: Query) {
  const isVisible = visible(platform, user)
  const rows = sentCars(platform)
    .rows.filter(isSent)
    .map((sent) => ({ sent, trip: trips(platform).get(sent.bizid) }))
    .filter(({ sent, trip }) => !isCalledOff(platform, sent) && isVisible(trip))
  const found = filter<SentForTrip>(rows, query, {
    carSendId: ({ sent }, text) => includes(sent.carSendId, text),
    carno: ({ sent }, text) => bearsPlate(platform, sent, text),
    driverName: ({ sent }, text) => includes(sent.driverName, text),
    userName: ({ trip }, text) => includes(trip.username, text),
    isReturn: ({ sent, trip }, code) =>
      awaitsReturn(platform, user, sent, trip) ? code === '0' : code === '1' && Boolean(sent.returndate),
    // Screens name a using department here, others a fleet.
    fleetid: ({ trip }, id) => same(trip.fleetid, id) || isWithin(platform, trip.orgId, id),
    useStartTime: ({ sent }, bound) => since(sent.startusetime, bound),
    useEndTime: ({ sent }, bound) => until(sent.startusetime, bound),
    startTime: ({ trip }, bound) => since(trip.createdon, bound),
    endTime: ({ trip }, bound) => until(trip.createdon, bound),
  })
  if (query.isReturn !== '0') return found.sort((one, other) => byFiling(one.trip, other.trip)).reverse()
  const due = ({ sent, trip }: SentForTrip) => (hasSetOut(platform, sent) ? '' : '9') + trip.prereturntime
  return found.sort((one, other) => (due(one) < due(other) ? -1 : 1))
}
