import { cents, yuan } from '../../../src/kit/money.ts'
import { fullName } from '../../core/organisation.ts'
import { page } from '../../core/queries.ts'
import type { WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { isTime } from '../../core/time.ts'
import { maySeeOrg, type User } from '../../core/users.ts'
import { card } from '../fleet/index.ts'
import { plateWithCurrent, vehicleAt, vehicleOfPlateAt } from '../fleet/vehicles.ts'
import { type Cost, type CostEntry, type CostKind, enterCost, findCost, removeCost } from './costs.ts'
import { costDocuments, receipts } from './documents.ts'

/** A cost with the values that only its list row shows. */
export interface Shown extends Cost {
  amount: string
  orgName: string
  vehicle: ReturnType<typeof card>
}

interface Paging {
  pageNum?: string | number
  pageSize?: string | number
}

/** Returns one page of a cost list, newest costs first. */
export function costPage<Row>(
  platform: WithTables,
  found: Cost[],
  { pageNum, pageSize, first }: Paging & { first: 0 | 1 },
  row: (cost: Shown) => Row,
) {
  const newest = found.toReversed().sort((a, b) => (a.time < b.time ? 1 : a.time > b.time ? -1 : 0))
  const data = page(newest, String(pageNum), String(pageSize), first).map((cost) => {
    const vehicle = vehicleAt(platform, cost.carId, cost.time)
    const carNo = plateWithCurrent(platform, cost.carId, vehicle.carNo)
    return {
      origin: cost.origin,
      ...row({
        ...cost,
        amount: yuan(cost.cents),
        orgName: fullName(platform, cost.orgId),
        vehicle: card(platform, { ...vehicle, carNo, orgId: cost.orgId }),
      }),
    }
  })
  return { code: '0', msg: '', data, totalSize: found.length }
}

/** Checks and stores a cost that a user entered, and returns its id. */
export function addUserCost(platform: WithTables, user: User, entry: CostEntry) {
  const { amount, time, until } = entry
  const { carId, carNo, orgId } = vehicleOfPlateAt(platform, entry.carId, time)
  mayWrite(platform, user, orgId, carNo)
  if (cents(amount) <= 0 || cents(amount) >= 1e12) throw new Refusal('费用不正确')
  if (!isTime(time) || (until && (!isTime(until) || until < time))) throw new Refusal('时间不正确')
  return enterCost(platform, { ...entry, carId, createby: user.userId }).costId
}

function mayWrite(platform: WithTables, user: User, orgId: string, carNo = '该车辆') {
  if (!maySeeOrg(platform, user)(orgId)) throw new Refusal(`${carNo}不是本单位的车辆`, 403)
}

/** Returns the cost if it has one of these kinds and the user may change it; otherwise refuses. */
export function ownCost(platform: WithTables, user: User, costId: unknown, ...kinds: CostKind[]) {
  const cost = findCost(platform, costId)
  if (!cost || !kinds.includes(cost.kind)) throw new Refusal('记录不存在', 404)
  mayWrite(platform, user, cost.orgId)
  return cost
}

/** A missing cost counts as deleted, because the client may retry after a lost response. */
export function deleteCost(platform: WithTables, user: User, kind: CostKind, key: unknown) {
  if (!findCost(platform, key)) return
  const { costId, origin } = ownCost(platform, user, key, kind)
  if (origin) throw new Refusal(`该费用来自${origin.join(' ')}，不能在此删除`)
  removeCost(platform, costId)
  if (receipts(platform).find(costId)) receipts(platform).remove(costId)
  for (const { id } of costDocuments(platform).by('costId', costId)) costDocuments(platform).remove(id)
}
