/*
 * Looks up both lists by `orgType` through `ofType` and renames the stored fields to those that
 * the client's types declare. Insurers are returned whole as an array, whereas repair shops pass
 * through `criteria` together with the request's query.
 */
import type { Insurer, RepairShop } from '../../../src/features/organisation/companies.ts'
import { organisations, orgTypes } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { criteria } from '../../core/queries.ts'
import { everybody } from '../../core/rights.ts'

/** Insurers and repair shops, for the forms that select one. */
export function serveCompanies(platform: Platform) {
  const ofType = (type: string) => organisations(platform).by('orgType', type)

  platform.get('/api/getTalInsurancebyName', everybody, () =>
    ofType(orgTypes.insurer).map((org): Insurer => ({
      id: org.orgId,
      insuranceCompanyName: org.orgName,
      insuranceCompanyAdress: org.gadderess,
      contactsMobile: org.chargetelforcar,
    })),
  )

  // A missing page becomes "0" and page 3 becomes "2". `page` has to stand after the spread, or
  // the client's own number would replace the converted one.
  platform.get('/api/talRepairsByCriteria', everybody, ({ query }) => {
    const shops = ofType(orgTypes.repair).map((org): RepairShop => ({
      id: org.orgId,
      repairName: org.orgName,
      repairAdress: org.gadderess,
      contactsName: org.chargepersonforcar,
      contactsMobile: org.chargetelforcar,
      deleteflag: 1,
    }))
    // This endpoint counts pages from 1, `criteria` from 0.
    return criteria(shops, { ...query, page: String(Number(query.page ?? 1) - 1) })
  })
}
