import { coded, coded200 } from '../../core/endpoints.ts'
import type { Area, Platform } from '../../core/platform.ts'
import { page } from '../../core/queries.ts'
import * as steps from '../vehicle-use/steps.ts'
import { bill, confirm } from './bills.ts'
import { companyRecords, findCompanies, offers } from './companies.ts'
import { reports } from './reports.ts'
import { keepLeasing, seedLeases } from './seed.ts'

/** Leased cars: the companies and their bills. A lease itself is a trip, and takes the steps of one. */
export const lease: Area = { serve, seed: seedLeases, goOn: keepLeasing }

function serve(platform: Platform) {
  const { get, post, put } = platform
  reports(platform)
  companyRecords(platform)

  get('/api/getTalLeasingsbyName', ({ query }) => findCompanies(platform, query.companyName))
  get('/api/getLeasingCarInfo', ({ query }) => {
    const found = offers(platform, query)
    return { data: page(found, query.page, query.size, 1), totalSize: found.length }
  })

  put('/api/normalToLease', ({ body, user }) => steps.lease(platform, user, body))
  post(
    '/api/cancelOrder',
    ({ query, user }) => steps.cancel(platform, user, query.bizid, query.comments || undefined),
    coded200,
  )

  get('/api/getConfirmOrderBySendId', ({ query, user }) => bill(platform, user, query.carSendId), coded)
  post('/api/confirmOrder', ({ body, user }) => confirm(platform, user, body))
}
