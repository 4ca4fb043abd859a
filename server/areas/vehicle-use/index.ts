/*
 * Connects the web endpoints of the trip workflow to the functions that carry it out, and supplies
 * the counts of waiting work. A request first passes its right, then its handler picks the step
 * from `steps` or `pastTrips` and passes on the user and the form. A trip moves from filing
 * through approval, fleet and cars to boarding, return and rating, and its `isapproval` status
 * selects the lists in which it waits. The lists combine trips, sent cars and tasks into rows for
 * the client, and filter before they page so that totals cover all matches.
 */
import type { SentCarRow } from '../../../src/features/dispatch/api.ts'
import type { ApprovalRow } from '../../../src/features/vehicle-use/api.ts'
import type { Trip } from '../../../src/features/vehicle-use/trip.ts'
import { tasksOf } from '../../core/approvals.ts'
import { labelOf } from '../../core/dictionaries.ts'
import { withCode0, withCode200 } from '../../core/endpoints.ts'
import type { Area, Platform } from '../../core/platform.ts'
import { filter, isSameValue, oneOf, page, paged, type Query } from '../../core/queries.ts'
import { Refusal } from '../../core/refusal.ts'
import { everybody, whoMayChange, whoMaySee, withPermission } from '../../core/rights.ts'
import type { User } from '../../core/users.ts'
import { plateWithCurrent, vehicles } from '../fleet/vehicles.ts'
import { sendBill } from '../lease/bills.ts'
import { isDisputed } from '../lease/confirmations.ts'
import { contacts } from './contacts.ts'
import { keepTravelling } from './goingOn.ts'
import { serveOrderEdit } from './orderEdit.ts'
import { enterCars, enterTrip } from './pastTrips.ts'
import { normalUse, otherUse } from './processes.ts'
import { seedTrips } from './seed.ts'
import * as steps from './steps.ts'
import {
  findSentCars,
  findTrips,
  hasSetOut,
  isLease,
  listed,
  mayEnterReturn,
  namedCars,
  neverCame,
  type SentCar,
  sentCars,
  sentCarsOf,
  tripFilters,
  tripKind,
  trips,
  tripStatus,
  tripsToRate,
  visibleTrip,
} from './trips.ts'

/** Trips: filing, approval, fleet, cars, return and evaluation. */
export const vehicleUse: Area = {
  serve,
  seed: seedTrips,
  // `round` collects the clock and the round, which `keepTravelling` expects in this order.
  // Waiting is dealt with first, so the simulation starts from the trips as that step leaves them.
  goOn(platform, ...round) {
    steps.stopWaiting(platform)
    keepTravelling(platform, ...round)
  },
}

const applicants = withPermission('用车申请', '紧急用车申请', '其他用车申请', '租赁用车申请')

function serve(platform: Platform) {
  // Declares how fields with these names are to be read, for the whole platform and not per
  // endpoint. Names are listed in each spelling that requests use, such as `preusetime` and
  // `PreUseTime`.
  platform.fields({
    preusetime: 'time',
    prereturntime: 'time',
    PreUseTime: 'time',
    PreReturnTime: 'time',
    usernum: 'count',
    details: 'records',
    carNoList: 'any',
    totalmileage: 'amount',
    servicecharge: 'amount',
  })
  const { count, get, post, put } = platform

  // Returns a function of the user, because a count depends on which trips that user can see.
  const tripsAt = (isapproval: string) => (user: User) => findTrips(platform, user, { isapproval })
  count('assignFleet', tripsAt(tripStatus.approved), '车队分派')
  count('carSend', tripsAt(tripStatus.awaitsCars), '车辆分派', '租赁用车分派')
  // A car that was sent but hasn't set out can't come back yet, so it isn't counted as awaiting
  // its return.
  const out = (user: User) =>
    findSentCars(platform, user, { isReturn: '0' }).filter(({ sent }) => hasSetOut(platform, sent))
  count('carBack', out, '车辆回场', '租赁用车回场')
  count('visitScore', (user) => tripsToRate(platform, user), '回访评价')

  // Only the lease kind is taken over from the form. A missing or different `carUseModel` files a
  // normal trip, so the other kind can't be requested here.
  post(
    '/api/createTalOrviCarApplys',
    applicants,
    ({ body, user }) =>
      steps.submitTrip(
        platform,
        user,
        body,
        isSameValue(body.carUseModel, tripKind.lease) ? tripKind.lease : tripKind.normal,
      ),
    withCode0,
  )
  // Files a normal trip whatever `carUseModel` says.
  post(
    '/api/urgentApply',
    applicants,
    ({ body, user }) => steps.submitTrip(platform, user, body, tripKind.normal),
    withCode0,
  )
  post('/api/startOtherUserApply', applicants, ({ body, user }) =>
    steps.submitTrip(platform, user, body, tripKind.other),
  )

  get('/api/useCarApplyList', everybody, ({ query, user }) =>
    paged(findApprovals(platform, user, query), query),
  )
  get('/api/nomalUseCarApplyList', everybody, ({ query, user }) => {
    const { data, recordsTotal } = paged(findTrips(platform, user, query), query)
    // `listed` runs after paging, so its work is done only for the trips on the page, while
    // `recordsTotal` still covers all that were found.
    return { data: data.map((trip) => listed(platform, trip)), recordsTotal }
  })
  get('/api/talOrviCarApplys/:bizid', whoMaySee(trips, 'bizid'), (_, trip): Trip => {
    // Takes the first sent car that has a `carid`. Before any car is sent, `car` is undefined and
    // so is `keyId`, while a missing passenger becomes an empty string.
    const car = sentCarsOf(platform, trip.bizid).find(({ carid }) => carid)
    const keyId = car && vehicles(platform).find(car.carid)?.keyId
    return { ...trip, passengerId: trip.passengerId ?? '', keyId }
  })
  get(
    '/api/getCarApplyByInstanceId/:process/:statuses',
    everybody,
    ({ params, user }) => {
      const [found] = trips(platform).by('processInstanceId', params.process)
      // The process id leads to a trip but proves no right to it, so visibility is checked here
      // instead of by the endpoint's right, which admits everybody.
      const trip = visibleTrip(platform, user, found?.bizid)
      // Somebody may have handled the trip since the link to it was shown. The address names the
      // statuses for which the link is meant, and with any other the request is refused.
      if (!oneOf(trip.isapproval, params.statuses)) throw new Refusal('该申请已处理')
      return trip
    },
    withCode0,
  )

  put('/api/talOrviOtherCarApplys', whoMaySee(trips, 'bizid'), ({ body, user }) =>
    steps.decide(platform, user, body),
  )
  // One address serves three steps, and the order of the checks decides between them.
  // `checkActive` marks a decision on a task and wins over the status; the filed status means that
  // the applicant sends the trip again; everything else assigns a fleet.
  put('/api/talOrviCarApplys', whoMaySee(trips, 'bizid'), ({ body, user }) => {
    if (body.checkActive) return steps.decide(platform, user, body)
    if (isSameValue(body.isapproval, tripStatus.filed)) return steps.resubmitTrip(platform, user, body)
    return steps.assignFleet(platform, user, body)
  })

  post(
    '/api/systemCar2other',
    whoMaySee(trips, 'bizid'),
    ({ body, user }) => steps.handOver(platform, user, body),
    withCode0,
  )
  // The trip and the comments are read from the query, not from the body.
  post(
    '/api/returnApply',
    whoMaySee(trips, 'bizid', ...steps.cancelling),
    ({ query, user }) => steps.cancel(platform, user, query.bizid, query.comments),
    withCode200,
  )
  // One address confirms both ends of the ride: with `startTime` the passenger boards, without it
  // the trip ends.
  get('/api/confirmUseTime', whoMaySee(trips, 'bizid'), ({ query, user }) =>
    query.startTime ? steps.board(platform, user, query.bizId) : steps.endTrip(platform, user, query.bizId),
  )

  // Returns a copy, so the plate shown can follow the vehicle while the stored `carno` stays as it
  // is.
  const withCurrentPlate = (sent: SentCar) => ({
    ...sent,
    carno: plateWithCurrent(platform, sent.carid, sent.carno),
  })
  // Recalled cars come last, since passengers look for the car that serves them.
  get('/api/talOrviCarSendsListByBizId', whoMaySee(trips, 'bizid'), (_, { bizid }) => ({
    data: sentCarsOf(platform, bizid)
      .map(withCurrentPlate)
      .sort((one, other) => Number(Boolean(one.recalledon)) - Number(Boolean(other.recalledon))),
  }))
  get('/api/nomalUseCarSendList', everybody, ({ query, user }) => {
    const found = findSentCars(platform, user, query)
    // Pages before building rows, so plates and return states are worked out only for the cars
    // shown.
    const data = page(found, query.pageNum, query.pageSize).map(({ sent, trip }): SentCarRow => ({
      ...withCurrentPlate(sent),
      // The client offers to enter a return only if `returndate` is empty.
      returndate: mayEnterReturn(platform, user, sent, trip) ? undefined : sent.returndate,
      carModelName: labelOf('vehicleTypes', sent.carModel),
      returnName: returnState(platform, sent),
      userName: trip.username,
      contactsName: trip.contactsname,
      contactsMobile: trip.contactsmobile,
      parentOrgName: trip.parentOrgName,
      orgName: trip.orgName,
      expectreturntime: trip.prereturntime,
    }))
    return { data, recordsTotal: found.length }
  })
  post(
    '/api/assignCar',
    whoMaySee(trips, 'bizid', '车辆分派', '租赁用车分派'),
    ({ body, user }) => {
      // `carmodel` may be absent or not a string, so it is turned into text before `namedCars`
      // reads the cars from it.
      const assignments = namedCars({ carmodel: String(body.carmodel ?? '') })
      return steps.dispatch(platform, user, body.bizid, assignments, body)
    },
    withCode0,
  )
  post(
    '/api/returnCar',
    whoMaySee(sentCars, 'carSendId', '车辆回场', '租赁用车回场'),
    ({ body, user }) => {
      const trip = steps.bringBack(platform, user, body)
      // The bill comes after the return, which yields the trip and whose records must be in place.
      // It covers this one car, and only leases are billed.
      if (isLease(trip)) sendBill(platform, trip, body.carSendId)
      return trip
    },
    withCode0,
  )
  post(
    '/api/carScore',
    withPermission('回访评价'),
    ({ query, user }) => {
      const items = (query.score ?? '').split(';').filter(Boolean)
      // 'a,5;b,4;' becomes the pairs a with 5 and b with 4. The empty piece after the last
      // semicolon was dropped above.
      const stars = items.map((item) => item.split(','))
      return steps.rate(
        platform,
        user,
        stars.map(([carSendId, given]) => [carSendId, Number(given)]),
      )
    },
    withCode0,
  )

  serveOrderEdit(platform)

  // Entering a past trip takes two requests: this one creates the trip, and `patchSend` adds its
  // cars, with the trip's id in the query.
  post('/api/patchApply', withPermission('批量补单', '租赁用车补单'), ({ body, user }) =>
    enterTrip(platform, user, body),
  )
  post('/api/patchSend', whoMayChange(trips, 'bizid', '批量补单', '租赁用车补单'), ({ query, body, user }) =>
    enterCars(platform, user, query.bizid, body),
  )

  get('/api/getUserContactlist', everybody, ({ user }) => ({
    data: contacts(platform).by('userId', user.userId),
  }))
}

function returnState(platform: Platform, sent: SentCar) {
  // This comes before the look at `returndate`, so a car that never came isn't shown as returned
  // even if it has a date. Without a date, having set out decides; with one, only a disputed bill
  // keeps the car from counting as simply returned.
  if (neverCame(platform, sent)) return '未出车'
  if (!sent.returndate) return hasSetOut(platform, sent) ? '未回场' : '未出车'
  return isDisputed(platform, sent) ? '账单待更正' : '已回场'
}

/** Returns the trips of the user's open tasks, or of the completed ones if `vehicleType` is 2. */
function findApprovals(platform: Platform, user: User, query: Query): ApprovalRow[] {
  // Any value but '2', including a missing one, selects the open tasks.
  const which = query.vehicleType === '2' ? 'done' : 'open'
  const rows = tasksOf(platform, user, [normalUse, otherUse], which).map(({ record, task }) => ({
    ...listed(platform, record),
    taskId: task.taskId,
    nodeName: task.node,
  }))
  // Filters the rows and not the trips, which keeps the task id and node with each match. The
  // caller does the paging and needs the full list for its total.
  return filter<(typeof rows)[number]>(rows, query, tripFilters(platform))
}
