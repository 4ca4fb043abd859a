/*
 * Connects the requests about leases to the functions that answer them and exports the area with
 * its seeding and its continuation. The rights check in front of each handler decides who gets
 * through, and for bills it also hands over the sent car.
 */
import { withCode0, withCode200 } from '../../core/endpoints.ts'
import type { Area, Platform } from '../../core/platform.ts'
import { page } from '../../core/queries.ts'
import { everybody, whoMayChange, whoMaySee } from '../../core/rights.ts'
import * as steps from '../vehicle-use/steps.ts'
import { trips } from '../vehicle-use/trips.ts'
import { bill, bills, confirm } from './bills.ts'
import { findCompanies, offers, serveCompanyRecords } from './companies.ts'
import { serveLeaseReports } from './reports.ts'
import { keepLeasing, seedLeases } from './seed.ts'

/** Leasing companies and their bills. A lease itself is a trip, with the steps of `vehicle-use`. */
export const lease: Area = { serve, seed: seedLeases, goOn: keepLeasing }

function serve(platform: Platform) {
  const { get, post, put } = platform
  serveLeaseReports(platform)
  serveCompanyRecords(platform)

  get('/api/getTalLeasingsbyName', everybody, ({ query }) => findCompanies(platform, query.companyName))
  get('/api/getLeasingCarInfo', everybody, ({ query }) => {
    const found = offers(platform, query)
    // `totalSize` counts all the companies found, not just those on the page, so the client can
    // work out the number of pages.
    return { data: page(found, query.page, query.size, 1), totalSize: found.length }
  })

  put('/api/normalToLease', whoMaySee(trips, 'bizid', '车辆分派'), ({ body, user }) =>
    steps.turnIntoLease(platform, user, body),
  )
  post(
    '/api/cancelOrder',
    whoMaySee(trips, 'bizid', ...steps.cancelling),
    ({ query, user }) => steps.cancel(platform, user, query.bizid, query.comments || undefined),
    withCode200,
  )

  get(
    '/api/getConfirmOrderBySendId',
    whoMaySee(bills, 'carSendId'),
    (_, sent) => bill(platform, sent),
    withCode0,
  )
  // Confirming needs the right to change the bill, which is narrower than the right to see it: a
  // leasing company's user can read a bill but not confirm it.
  post('/api/confirmOrder', whoMayChange(bills, 'carSendId'), ({ body, user }, sent) =>
    confirm(platform, user, sent, body),
  )
}
