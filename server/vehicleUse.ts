/*
 * Registers the endpoints for trips and translates their queries and bodies into calls on `life`,
 * where the changes of status and their checks are. Reads of a single request go through
 * `visibleRequest` with the signed-in user, while lists are searched, paged and enriched with
 * names here. `findApprovals` starts from the user's workflow tasks instead and leads from them to
 * the requests. The table of contacts is defined here too and is read by user.
 */
import { coded, coded200 } from './endpoints.ts'
import { display, vehicleTypes } from './dictionaries.ts'
import type { Platform } from './platform.ts'
import { filter, oneOf, page, paged, type Query, same } from './queries.ts'
import { defineTable } from './records.ts'
import { Refusal } from './refusal.ts'
import {
  dispatchesOf,
  findDispatches,
  findRequests,
  kind,
  listed,
  requestFilters,
  requests,
  status,
  visibleRequest,
} from './requests.ts'
import * as life from './useLife.ts'
import { normalUse, otherUse } from './useProcess.ts'
import type { User } from './users.ts'
import { vehicles } from './vehicles.ts'
import { tasksOf } from './workflow.ts'

/** People whom a user often travels with or to. */
export interface Contact {
  contactId: string
  userId: string
  contactName: string
  contactMobile: string
  startPlace: string
  endPlace: string
}
export const contacts = defineTable<Contact>('contacts', 'contactId')

/** Trip requests: filing, approval, fleet, cars, return and evaluation. */
export function vehicleUse(platform: Platform) {
  const { get, post, put } = platform

  // A client can choose a lease here; any other `carUseModel` is filed as normal use. The choice
  // matters beyond the label, because `life.file` starts a different process for a lease.
  post(
    '/api/createTalOrviCarApplys',
    ({ body, user }) =>
      life.file(platform, user, body, same(body.carUseModel, kind.lease) ? kind.lease : kind.normal),
    coded,
  )
  post('/api/urgentApply', ({ body, user }) => life.file(platform, user, body, kind.normal), coded)
  post('/api/startOtherUserApply', ({ body, user }) => life.file(platform, user, body, kind.other))

  get('/api/useCarApplyList', ({ query, user }) => paged(findApprovals(platform, user, query), query))
  get('/api/nomalUseCarApplyList', ({ query, user }) => {
    const { data, recordsTotal } = paged(findRequests(platform, user, query), query)
    return { data: data.map((request) => listed(platform, request)), recordsTotal }
  })
  get('/api/talOrviCarApplys/:bizid', ({ params, user }) => {
    const request = visibleRequest(platform, user, params.bizid)
    // Takes the first record that has a car. Before the dispatch there is none, and `keyId` is
    // undefined.
    const car = dispatchesOf(platform, request.bizid).find(({ carid }) => carid)
    return { ...request, keyId: car && vehicles(platform).find(car.carid)?.keyId }
  })
  get(
    '/api/getCarApplyByInstanceId/:process/:statuses',
    ({ params, user }) => {
      const [found] = requests(platform).by('processInstanceId', params.process)
      const request = visibleRequest(platform, user, found?.bizid)
      // Approvers ask for the filed ones only, yet also open what was returned by the first level or to it.
      const readable = `${params.statuses},${status.returned}`
      if (!oneOf(request.isapproval, readable)) throw new Refusal('该申请已处理')
      return request
    },
    coded,
  )

  put('/api/talOrviOtherCarApplys', ({ body, user }) => life.decide(platform, user, body))
  put('/api/talOrviCarApplys', ({ body, user }) => {
    // One address serves three actions, told apart by the body. The decision has to be tested
    // first, because its body can carry an `isapproval` of its own, which would otherwise lead to
    // filing again.
    if (body.checkActive) return life.decide(platform, user, body)
    if (same(body.isapproval, status.filed)) return life.fileAgain(platform, user, body)
    return life.assignFleet(platform, user, body)
  })

  post('/api/systemCar2other', ({ body, user }) => life.handOver(platform, user, body), coded)
  post(
    '/api/returnApply',
    ({ query, user }) => life.cancel(platform, user, query.bizid, query.comments),
    coded200,
  )
  // Only the presence of `startTime` counts: it selects boarding or the end of the trip. The
  // recorded time is the platform's.
  get('/api/confirmUseTime', ({ query, user }) =>
    query.startTime ? life.board(platform, user, query.bizId) : life.endTrip(platform, user, query.bizId),
  )

  get('/api/talOrviCarSendsListByBizId', ({ query, user }) => ({
    data: dispatchesOf(platform, visibleRequest(platform, user, query.bizid).bizid),
  }))
  get('/api/nomalUseCarSendList', ({ query, user }) => {
    const found = findDispatches(platform, user, query)
    const data = page(found, query.pageNum, query.pageSize).map(({ dispatch, request }) => ({
      ...dispatch,
      carModelName: display(vehicleTypes, dispatch.carModel),
      returnName: dispatch.returndate ? '已回场' : '未回场',
      userName: request.username,
      contactsName: request.contactsname,
      contactsMobile: request.contactsmobile,
      parentOrgName: request.parentOrgName,
      orgName: request.orgName,
      expectreturntime: request.prereturntime,
    }))
    // Counts all dispatches found, not just those on the page, so that the client can work out the
    // number of pages.
    return { data, recordsTotal: found.length }
  })
  post<{ bizid: string; carmodel: string }>(
    '/api/assignCar',
    ({ body, user }) => {
      const items = String(body.carmodel ?? '')
        .split(';')
        .filter(Boolean)
      // Cars are parted by semicolons and their fields by commas; the third field is skipped.
      // `PC1,7,x,9` becomes `first` PC1, `carid` 7 and `driverId` 9. An empty text gives an empty
      // list, which `life.dispatch` refuses.
      const cars = items.map((item) => item.split(','))
      const assignments = cars.map(([first, carid, , driverId]) => ({ first, carid, driverId }))
      return life.dispatch(platform, user, body.bizid, assignments)
    },
    coded,
  )
  post('/api/returnCar', ({ body, user }) => life.bringBack(platform, user, body), coded)
  post(
    '/api/carScore',
    ({ query, user }) => {
      // `A,5;B,3;` becomes five stars for A and three for B; the empty piece after the last
      // semicolon is dropped. A missing count turns into NaN, which `life.rate` refuses.
      const items = (query.score ?? '').split(';').filter(Boolean)
      const stars = items.map((item) => item.split(','))
      return life.rate(
        platform,
        user,
        stars.map(([carSendId, count]) => [carSendId, Number(count)]),
      )
    },
    coded,
  )

  get('/api/getUserContactlist', ({ user }) => ({ data: contacts(platform).by('userId', user.userId) }))
}

/** The requests behind the user's tasks, each with its task: open ones, or with `vehicleType` 2 completed ones. */
export function findApprovals(platform: Platform, user: User, query: Query) {
  const which = query.vehicleType === '2' ? 'done' : 'open'
  const rows = tasksOf(platform, user, [normalUse.name, otherUse.name], which).map(({ task, instance }) => ({
    ...listed(platform, requests(platform).get(instance.business)),
    taskId: task.taskId,
    nodeName: task.node,
  }))
  // A user can have had several tasks for the same request. The first row of each request stays,
  // so the order of `tasksOf` decides which task is shown.
  const latest = rows.filter(({ bizid }, index) => rows.findIndex((row) => row.bizid === bizid) === index)
  // Filters after the duplicates are gone, so a dropped task can't bring its request back into the
  // list.
  return filter(latest, query, requestFilters(platform))
}
