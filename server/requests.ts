import { display, reasonText, requestStatuses } from './dictionaries.ts'
import type { Fields } from './endpoints.ts'
import { above, isWithin } from './organisation.ts'
import { filter, type Filters, includes, oneOf, type Query, same, since, until } from './queries.ts'
import { defineTable, type Holder } from './records.ts'
import { Refusal } from './refusal.ts'
import { type User, view } from './users.ts'
import { takesPart } from './workflow.ts'

/** What the forms of an applicant fill in; each has some of these. */
const formFields = [
  'username',
  'usermobile',
  'contactsname',
  'contactsmobile',
  'usernum',
  'usereason',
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
] as const
type Form = Partial<Record<(typeof formFields)[number], string>>

/** Status `isapproval` of a request; 3 and 8 are never reached here. */
export const status = {
  filed: '0',
  approved: '1',
  returned: '2',
  waitsForCars: '4',
  dispatched: '5',
  back: '6',
  cancelled: '7',
  rated: '9',
} as const

/** Kind `carUseModel` of a request. The last two are served by others and left out of most lists. */
export const kind = { normal: '1', lease: '3', other: '4', provider: '6', ownCar: '7' } as const
const guarantees = `${kind.provider},${kind.ownCar}`

/** A trip request. */
export interface UseRequest extends Form {
  bizid: string
  processInstanceId: string
  isapproval: string
  carUseModel: string
  /** "1" for a request entered after the trip. */
  ispatchorder: '0' | '1'
  orgId: string
  orgName: string
  parentOrgId: string
  parentOrgName: string
  /** The applicant. */
  userid: string
  createdon: string
  approvalTime?: string
  fleetid?: string
  fleetname?: string
  assignTeamDate?: string
  useConfirmTime?: string
  endUseConfirmTime?: string
  isscore?: '1'
}

/** One car with its driver, sent for a request. Prepared records wait for both. */
export interface Dispatch {
  carSendId: string
  bizid: string
  carid: string
  carno: string
  carModel: string
  driverId: string
  driverName: string
  startusetime?: string
  endusetime?: string
  returndate?: string
  totalmileage?: number
  etccharge?: number
  parkingcharge?: number
  oilcharge?: number
  othercharge?: number
  hotelcharge?: number
  mealcharge?: number
  /** 1 to 5 stars. */
  driverscore?: number
}

export const requests = defineTable<UseRequest>('requests', 'bizid')
export const dispatches = defineTable<Dispatch>('dispatches', 'carSendId')

export const dispatchesOf = (platform: Holder, bizid: string) => dispatches(platform).by('bizid', bizid)

/** The dispatch on which a car is out now. */
export const tripOfCar = (platform: Holder, carId: string) => trip(platform, 'carid', carId)
export const tripOfDriver = (platform: Holder, driverId: string) => trip(platform, 'driverId', driverId)

function trip(platform: Holder, field: 'carid' | 'driverId', value: string) {
  const open = dispatches(platform)
    .by(field, value)
    .filter(({ returndate }) => !returndate)
  return open.find(({ bizid }) => requests(platform).get(bizid).isapproval === status.dispatched)
}

/** The applicant's part of a body; reasons become texts, and the trip must end after it began. */
export function formOf(body: Fields): Form {
  const given = formFields.filter((field) => body[field] !== undefined && body[field] !== null)
  const form: Form = Object.fromEntries(given.map((field) => [field, String(body[field])]))
  if (form.usereason) form.usereason = reasonText(form.usereason)
  const { preusetime, prereturntime } = form
  if (preusetime && prereturntime && prereturntime <= preusetime) {
    throw new Refusal('回场时间不能小于出发时间！')
  }
  return form
}

/** A request by vehicle types reads "type,count;type,count"; other lists of cars name none. */
export function requestedTypes({ carmodel = '' }: Form) {
  const items = carmodel.split(';').filter(Boolean)
  const types = items.map((item) => item.split(',')).filter(({ length }) => length === 2)
  return types.map(([type, count]) => ({ type, count: Number(count) }))
}

/** Who may see a request: applicant, passenger, and where it was filed or which fleet or company serves it. */
export function visible(platform: Holder, user: User) {
  const sees = view(platform, user)
  return ({ userid, username, orgId, fleetid, assignTeam }: UseRequest) =>
    userid === user.userId || username === user.username || [orgId, fleetid, assignTeam].some(sees)
}

/** The request, if the user may see it or has a part in its approval. */
export function visibleRequest(platform: Holder, user: User, bizid: unknown) {
  const request = requests(platform).get(bizid)
  if (!visible(platform, user)(request) && !takesPart(platform, user, request.processInstanceId)) {
    throw new Refusal('没有查看该订单的权限', 403)
  }
  return request
}

const carsOf = (platform: Holder, { bizid }: UseRequest) =>
  dispatchesOf(platform, bizid).filter(({ carno }) => carno)

export const requestFilters = (platform: Holder): Filters<UseRequest> => ({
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
  companyName: ({ companyName }, text) => includes(companyName, text),
  assignTeam: ({ assignTeam }, id) => same(assignTeam, id),
  carNo: (request, text) => carsOf(platform, request).some(({ carno }) => includes(carno, text)),
  driverName: (request, text) =>
    carsOf(platform, request).some(({ driverName }) => includes(driverName, text)),
  useStartTime: ({ preusetime }, bound) => since(preusetime, bound),
  useEndTime: ({ preusetime }, bound) => until(preusetime, bound),
  startTime: ({ createdon }, bound) => since(createdon, bound),
  endTime: ({ createdon }, bound) => until(createdon, bound),
})

/** The requests of the general query, newest first. */
export function findRequests(platform: Holder, user: User, query: Query) {
  const withGuarantees = query.isOtherApplyDisplay === '1' || oneOf(query.carUseModel, guarantees)
  const kinds = (request: UseRequest) => withGuarantees || !oneOf(request.carUseModel, guarantees)
  const isVisible = visible(platform, user)
  const rows = requests(platform).rows.filter((request) => kinds(request) && isVisible(request))
  return filter(rows, query, requestFilters(platform)).reverse()
}

/** A request as lists show it. */
export const listed = (platform: Holder, request: UseRequest) => ({
  ...request,
  isapprovalName: display(requestStatuses, request.isapproval),
  carNoList: carsOf(platform, request).map(({ carno }) => carno),
})

/** The cars on their trips and back from them, each with its request, newest first. */
export function findDispatches(platform: Holder, user: User, query: Query) {
  const isVisible = visible(platform, user)
  const rows = dispatches(platform)
    .rows.filter(({ carid }) => carid)
    .map((dispatch) => ({ dispatch, request: requests(platform).get(dispatch.bizid) }))
    .filter(({ request }) => request.isapproval !== status.cancelled && isVisible(request))
  const found = filter(rows, query, {
    carSendId: ({ dispatch }, text) => includes(dispatch.carSendId, text),
    carno: ({ dispatch }, text) => includes(dispatch.carno, text),
    driverName: ({ dispatch }, text) => includes(dispatch.driverName, text),
    userName: ({ request }, text) => includes(request.username, text),
    isReturn: ({ dispatch }, code) => Boolean(dispatch.returndate) === (code === '1'),
    // Screens name a using department here, others a fleet.
    fleetid: ({ request }, id) => same(request.fleetid, id) || isWithin(platform, request.orgId, id),
    useStartTime: ({ dispatch }, bound) => since(dispatch.startusetime, bound),
    useEndTime: ({ dispatch }, bound) => until(dispatch.startusetime, bound),
    startTime: ({ request }, bound) => since(request.createdon, bound),
    endTime: ({ request }, bound) => until(request.createdon, bound),
  })
  return found.reverse()
}
