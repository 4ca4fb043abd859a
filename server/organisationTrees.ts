/*
 * Answers a request with one nested organisation tree that starts at the root or at the user's own
 * unit and grows by recursion over `parentId`.
 */
import type { Platform } from './platform.ts'
import { type Organisation, organisation, organisations, orgTypes, unitOf } from './organisation.ts'
import type { Holder } from './records.ts'
import { type User, view } from './users.ts'

/** The organisations as trees, with the vehicles or drivers that they hold. */
export function organisationTrees(platform: Platform) {
  const { post } = platform

  post('/api/getKindTree', ({ user }) => ({ data: [branch(platform, top(platform, user))] }))
}

/** The trees of most users begin at their own unit. */
function top(platform: Holder, user: User) {
  // The first stored organisation counts as the root of all, so its position in the table matters.
  const [root] = organisations(platform).rows
  return view(platform, user)(root.orgId) ? root : organisation(platform, user.unitId)
}

/**
 * A child of another type is dropped with everything below it; the top organisation itself is not
 * tested.
 */
const own: string[] = [orgTypes.unit, orgTypes.department, orgTypes.fleet]

function branch(platform: Holder, org: Organisation): object {
  const { orgId: topOrgId, orgName: topOrgName } = unitOf(platform, org.orgId)
  const below = organisations(platform).by('parentId', org.orgId)
  return {
    orgId: org.orgId,
    orgName: org.orgName,
    orgType: org.orgType,
    topOrgId,
    topOrgName,
    childOrgList: below
      .filter(({ orgType }) => own.includes(orgType))
      .map((child) => branch(platform, child)),
  }
}
