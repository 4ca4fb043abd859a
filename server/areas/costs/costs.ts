import { type Amount, cents } from '../../../src/kit/money.ts'
import type { functionTable } from '../../../src/shell/functionTable.ts'
import { codeTable } from '../../core/codeTable.ts'
import { fullName, isDepartment, isWithin, organisations } from '../../core/organisation.ts'
import { defineTable, nextKey, type WithTables } from '../../core/records.ts'
import { byUnit, withAccess, withPermission } from '../../core/rights.ts'
import { maySeeFleet, type User } from '../../core/users.ts'
import { holdersOf, plateMatcher, type Vehicle, vehicleAt, vehicles } from '../fleet/vehicles.ts'
import { isLease, type SentCar, sentCars, trips } from '../vehicle-use/trips.ts'

/** The kinds of cost, each with its menu function. */
export const costKinds = {
  oil: '能耗费用',
  etc: 'ETC费用',
  parking: '车辆费用报表',
  insurance: '保险费用',
  maintenance: '维保费用',
  inspection: '年检费用',
  other: '其他费用',
} satisfies Record<string, (typeof functionTable)[number]['functions'][number][1]>
export type CostKind = keyof typeof costKinds

/** The right to read, enter and delete costs. The last two functions show sums that link to cost lists. */
export const costReaders = withPermission(...Object.values(costKinds), '单位费用总览', '部门月度用车趋势')

/** One cost of one vehicle. All kinds share this shape, but have different field names in requests. */
export interface Cost extends Particulars {
  costId: string
  kind: CostKind
  carId: string
  /** The organisation that held the vehicle when the cost arose. */
  orgId: string
  /** The organisation that requested the trip, if the cost belongs to one. */
  tripOrgId?: string
  /** The time of the cost, or the start of the parking, repair or insurance. Reports use this date. */
  time: string
  cents: number
}

export interface Particulars {
  /** The end of the toll drive, parking, repair or insurance, or the expiry date of the inspection. */
  until?: string
  /** Type of energy (`energyTypes`), insurance (1 交强险, 2 商业险, 3 其他) or maintenance (1 维修, 2 保养). */
  type?: string
  /** Number of the fuel card, the ETC card or the policy. */
  number?: string
  /** The name of the insurer or the repair shop. */
  company?: string
  /** A place, or the route of a toll. */
  place?: string
  /** Litres or kilowatt hours. */
  quantity?: string
  billNumber?: string
  driverName?: string
  driverPhone?: string
  /** A reason, a fault, a note. */
  remark?: string
  /** Id of the user who entered the cost. */
  createby?: string
  /** The business that created the cost, and its record. Cost lists can't delete such a cost. */
  origin?: [business: string, id: string]
}

/** The stored costs. Sums read `allCosts`, which adds the fees entered at a car's return. */
export const enteredCosts = withAccess(defineTable<Cost>('costs', 'costId'), '费用', byUnit)

export type CostEntry = Particulars &
  Pick<Cost, 'kind' | 'carId' | 'time'> & {
    amount: Amount
    costId?: string
    /** The unit that ordered the service. It pays even if the vehicle has moved to another unit. */
    payer?: string
  }

/** Books an amount in yuan on a vehicle. Entering the same `costId` again replaces that cost. */
export function enterCost(platform: WithTables, { amount, costId, payer, ...entry }: CostEntry) {
  const vehicle = vehicleAt(platform, entry.carId, entry.time)
  const ofPayer = payer && holdersOf(platform, vehicle).find((holder) => isWithin(platform, holder, payer))
  const orgId = ofPayer || vehicle.orgId
  costId ??= nextKey(platform, 'FY', 8)
  removeCost(platform, costId)
  const cost = { costId, ...entry, orgId, cents: cents(amount) }
  followTerm(platform, cost, () => enteredCosts(platform).add(cost))
  return cost
}

export function removeCost(platform: WithTables, costId: string) {
  const cost = enteredCosts(platform).find(costId)
  if (!cost) return
  followTerm(platform, cost, () => enteredCosts(platform).remove(costId))
}

const coverTerms: Record<string, Term | undefined> = codeTable({ 1: 'insnumberEdate', 2: 'commercialUntil' })
type Term = 'buyDate' | 'insnumberEdate' | 'commercialUntil'

/** Returns the vehicle's expiry date field that a cost extends. Insurance of the type "其他" extends none. */
export const termOf = ({ kind, type }: Pick<Cost, 'kind' | 'type'>): Term | undefined =>
  kind === 'inspection' ? 'buyDate' : kind === 'insurance' ? coverTerms[type ?? ''] : undefined

export const endOf = ({ until }: Particulars) => dayOf(until)

/** The expiry dates that vehicles had before a cost changed them. */
const firstTerms = defineTable<{ carId: string } & Partial<Record<Term, string>>>('firstTerms', 'carId')

/** Calls `change`, which adds or removes the cost, then updates the vehicle's expiry date. */
function followTerm(platform: WithTables, cost: Cost, change: () => unknown) {
  const term = termOf(cost)
  const vehicle = vehicles(platform).find(cost.carId)
  if (!term || !vehicle) return void change()
  const { carId } = vehicle
  const ends = () =>
    enteredCosts(platform)
      .by('carId', carId)
      .filter((other) => termOf(other) === term)
      .map(endOf)
  const held = dayOf(vehicle[term])
  if (held && !ends().includes(held))
    firstTerms(platform).add({ ...firstTerms(platform).find(carId), carId, [term]: held })
  change()
  const first = firstTerms(platform).find(carId)?.[term] ?? ''
  const last = [first, ...ends()].sort().at(-1)
  const none = term === 'commercialUntil' ? undefined : dayOf(cost.time)
  vehicles(platform).change(carId, { [term]: last || none })
}

/** All costs, including the fees entered at a car's return. */
export const allCosts = (platform: WithTables, isInSpan: (time: string) => boolean = () => true): Cost[] => [
  ...enteredCosts(platform).rows.filter(({ time }) => isInSpan(time)),
  ...sentCars(platform)
    .rows.filter((sent) => sent.returndate && isInSpan(timeOfFees(sent)))
    .flatMap((sent) => feesAtReturn(platform, sent)),
]

export const findCost = (platform: WithTables, costId: unknown) =>
  enteredCosts(platform).find(costId) ?? allCosts(platform).find((cost) => cost.costId === costId)

const energies: Record<string, string> = codeTable({ 2: '3', 3: '4' })
/** Code of the vehicle's energy (dictionary `energyTypes`): diesel, electricity or, by default, petrol. */
export const energyOf = ({ powertype }: Vehicle) => energies[powertype] ?? '1'

const fees = { oil: 'oilcharge', etc: 'etccharge', parking: 'parkingcharge', other: 'othercharge' } as const

const timeOfFees = ({ startusetime, returndate }: SentCar) => startusetime || returndate!

/** Converts the fees entered at a car's return to costs. Leased cars have a bill instead. */
export function feesAtReturn(platform: WithTables, sent: SentCar): Cost[] {
  const vehicle = sent.carid && vehicleAt(platform, sent.carid, sent.startusetime)
  const trip = trips(platform).get(sent.bizid)
  if (!vehicle || isLease(trip)) return []
  const { bizid, orgId: tripOrgId, startplace, toplace } = trip
  // Keeps fees that round to at least one cent. Calling `cents` for every fee of every trip would be too slow.
  const paid = (Object.keys(fees) as (keyof typeof fees)[]).filter(
    (kind) => Number(sent[fees[kind]]) >= 0.005,
  )
  return paid.map((kind) => ({
    costId: `${sent.carSendId}-${kind}`,
    kind,
    carId: vehicle.carId,
    orgId: vehicle.orgId,
    tripOrgId,
    time: timeOfFees(sent),
    until: sent.endusetime,
    cents: cents(sent[fees[kind]]),
    ...(kind === 'oil' && { type: energyOf(vehicle), number: vehicle.oilcardno }),
    ...(kind === 'etc' && { number: vehicle.etcNumber }),
    place: { oil: undefined, etc: `${startplace}—${toplace}`, parking: toplace, other: toplace }[kind],
    driverName: sent.driverName,
    origin: ['车辆回场', bizid],
  }))
}

/** Missing and empty fields don't filter. */
interface CostSearch {
  kind?: CostKind
  /** Also finds the costs of its sub-organisations; for a department, those of its trips. */
  orgId?: string | number
  orgName?: string
  /** A part of the plate. */
  carNo?: string
  /** The first and the last day, in any format that `dayOf` accepts. */
  from?: string
  to?: string
}

/** Returns the matching costs that the user may see. Lists and sums both call it, so they agree. */
export function findCosts(platform: WithTables, user: User, search: CostSearch = {}) {
  const { kind, carNo, from, to } = search
  const sees = remembered(maySeeFleet(platform, user))
  const isAsked = askedOf(platform, search)
  const hasPlate = remembered(plateMatcher(platform, carNo))
  const [first, last] = [dayOf(from), `${dayOf(to) || '9999'} 24`]
  return allCosts(platform, (time) => time >= first && time <= last).filter(
    (cost) => (!kind || cost.kind === kind) && sees(cost.orgId) && isAsked(cost) && hasPlate(cost.carId),
  )
}

function askedOf(platform: WithTables, { orgId, orgName: name }: CostSearch): (cost: Cost) => boolean {
  const named = organisations(platform).rows.filter(
    (org) => org.orgName === name || fullName(platform, org.orgId) === name,
  )
  if (!orgId && !name) return () => true
  const asked = orgId ? [String(orgId)] : named.map((org) => org.orgId)
  const [ofTrips, ofVehicles] = [true, false].map((isPart) => {
    const tops = asked.filter((top) => isDepartment(platform, top) === isPart)
    return remembered((place) => tops.some((top) => isWithin(platform, place, top)))
  })
  return (cost) => ofVehicles(cost.orgId) || ofTrips(cost.tripOrgId ?? '')
}

export const centsOf = (costs: Pick<Cost, 'cents'>[]) => costs.reduce((all, cost) => all + cost.cents, 0)

/** Converts "2024/2/01" and "2024-02-01 00:00:00" to "2024-02-01". Other strings return "". */
export function dayOf(bound = '') {
  const [, year, month, day] = /^(\d{4})[-/](\d\d?)[-/](\d\d?)/.exec(bound) ?? []
  return year ? [year, month.padStart(2, '0'), day.padStart(2, '0')].join('-') : ''
}

/** Caches the results: thousands of costs share a few keys. */
function remembered(test: (key: string) => boolean) {
  const known = new Map<string, boolean>()
  return (key: string) => known.get(key) ?? known.set(key, test(key)).get(key)!
}
