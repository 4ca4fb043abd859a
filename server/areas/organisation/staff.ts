/*
 * Serves two searches for people, one as JSON and one for a form post. Both start from `known`,
 * narrow the result with `filter` and cut out a page, but each has its own field names. The totals
 * count all matches and not just the page.
 */
import type { Colleague, LinkUser } from '../../../src/features/vehicle-use/api.ts'
import { isWithin, organisation } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { filter, includes, page } from '../../core/queries.ts'
import { everybody } from '../../core/rights.ts'
import { knowsPeopleOf, type User, users } from '../../core/users.ts'

/** The people whom a trip can name as passenger or contact. */
export function serveStaff(platform: Platform) {
  // Both searches have to start here, so that people who have left and people whom the user may
  // not know stay out of the rows and the totals.
  const known = (user: User) =>
    users(platform).rows.filter(({ orgId, hasLeft }) => !hasLeft && knowsPeopleOf(user, orgId))

  platform.get('/api/system/findVornUserByParms', everybody, ({ query, user }) => {
    const matches = filter(known(user), query, {
      orgId: ({ orgId }, top) => isWithin(platform, orgId, top),
      username: ({ name }, text) => includes(name, text),
    })
    const isColleague = ({ unitId }: User) => unitId === user.unitId
    // Puts people of the user's own unit first: if only `other` is a colleague, 1 - 0 is positive
    // and `other` moves ahead. The sort is stable, so the order is otherwise kept. It has to
    // happen before paging, or colleagues could end up on a later page.
    const found = matches.toSorted((one, other) => Number(isColleague(other)) - Number(isColleague(one)))
    const data = page(found, query.page, query.size, 1).map(({ userId, name, mobile, orgId }) => ({
      userId,
      name,
      mobile,
      orgId,
      orgName: organisation(platform, orgId).orgName,
    }))
    return { data: data satisfies Colleague[], recordsTotal: found.length }
  })

  platform.postForm('UserManage/QueryLinkUserList.aspx', everybody, ({ body, user }) => {
    const found = filter(known(user), body, {
      'model.GroupId': ({ orgId }, top) => isWithin(platform, orgId, top),
      'model.UserName': ({ name }, text) => includes(name, text),
    })
    const rows = page(found, body['model.PageIndex'], body['model.PageSize'])
    const dataList = rows.map(({ name, mobile }): LinkUser => ({ REALNAME: name, USERPHONE: mobile }))
    return { dataList, totalRecordNum: found.length }
  })
}
