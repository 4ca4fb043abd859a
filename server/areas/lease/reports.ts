/*
 * Serves four lease reports that draw on one selection of rentals, so that their totals can agree.
 * Each endpoint hands the user and the query to `findRentals`, which picks the cars and attaches
 * their charges. The result is then grouped by department and company, by reported vehicle type,
 * by model, or along the organisation tree. Sums are kept in cents until a row is built; the two
 * reports behind a permission give yuan, the two open to everybody give units of 10,000 yuan.
 */
import type {
  DepartmentUse,
  RentalNode,
  Rentals,
  UseReport,
} from '../../../src/features/lease/reports/api.ts'
import { codeTable } from '../../core/codeTable.ts'
import { dictionary, labelOf } from '../../core/dictionaries.ts'
import { withCode0 } from '../../core/endpoints.ts'
import { isWithin, organisation, organisations } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { filter, includes, oneOf, page, type Query } from '../../core/queries.ts'
import type { WithTables } from '../../core/records.ts'
import { everybody, withPermission } from '../../core/rights.ts'
import { maySeeOrg, type User } from '../../core/users.ts'
import { findSentCars, isLease, neverCame } from '../vehicle-use/trips.ts'
import { chargesOf } from './bills.ts'

/** The use report has its own codes for vehicle types: the positions in this list, from 1. */
const reportedTypes = [
  '越野车',
  '轿车',
  '商务车',
  '小型面包车',
  '中型客车',
  '中型考斯特',
  '中型面包车',
  '大型客车',
  '大型考斯特',
  '其他',
]

export function serveLeaseReports(platform: Platform) {
  const { get } = platform

  get(
    '/api/getDeptUseInfo',
    withPermission('部门使用情况分析'),
    ({ query, user }) => {
      // Paging comes after grouping, so `totalSize` counts rows of departments and companies, not
      // rentals.
      const rows = byDepartment(findRentals(platform, user, query))
      return { deptUseInfoList: page(rows, query.pageNum, query.pageSize, 1), totalSize: rows.length }
    },
    withCode0,
  )
  get(
    '/api/getUseReportInfo',
    withPermission('统计分析报表'),
    ({ query, user }) => {
      return useReport(findRentals(platform, user, query))
    },
    withCode0,
  )
  get(
    '/api/getIndexLeaseInfo',
    everybody,
    ({ query, user }) => byModel(findRentals(platform, user, query)),
    withCode0,
  )
  get(
    '/api/getAppLeaseCount',
    everybody,
    ({ query, user }) => [tree(platform, user, findRentals(platform, user, query))],
    withCode0,
  )
}

/**
 * Finds the leased cars of a report: those that are back, even if their bill is disputed. Each car counts for
 * the day of its departure.
 */
export function findRentals(platform: Platform, user: User, query: Query) {
  // The reports name their period differently from the list of applications, whose names
  // `findSentCars` is given here.
  const days = { useStartTime: query.startTime, useEndTime: query.endTime }
  const leased = findSentCars(platform, user, days).filter(
    ({ sent, trip }) => sent.returndate && isLease(trip) && !neverCame(platform, sent),
  )
  // The unit selects its whole branch. The model codes may be a list, such as the comma-separated
  // one that `byModel` returns for a row, which is how a tile leads to its tree.
  const found = filter(leased, query, {
    orgId: ({ trip }, top) => isWithin(platform, trip.orgId, top),
    parentOrgName: ({ trip }, text) => includes(trip.parentOrgName, text),
    carModelIds: ({ sent }, codes) => oneOf(sent.carModel, codes),
  })
  // Charges are worked out once here, so the figures of a report all rest on the same amounts.
  return found.map(({ sent, trip }) => ({ sent, trip, charges: chargesOf(sent, trip) }))
}
type Rental = ReturnType<typeof findRentals>[number]

/**
 * A rental without the figure, such as one with no mileage, counts as 0.
 */
const total = (rentals: Rental[], figure: (rental: Rental) => number | undefined) =>
  rentals.reduce((sum, rental) => sum + (figure(rental) ?? 0), 0)

/**
 * 1,234,567 cents become 12,345.67 yuan in the use report, but 1.2346 in `tenThousands`, which
 * first rounds them to 12,346 yuan.
 */
const centsOf = (rentals: Rental[]) => total(rentals, ({ charges }) => charges.total)
/**
 * Rounds the sum to two decimals, which also removes the noise of adding fractions: 0.1 + 0.2
 * gives 0.3.
 */
const kilometres = (rentals: Rental[]) =>
  Math.round(total(rentals, ({ sent }) => sent.totalmileage) * 100) / 100
/** In units of 10,000 yuan, rounded to whole yuan. */
const tenThousands = (rentals: Rental[]) => Math.round(centsOf(rentals) / 100) / 10_000

/**
 * Groups follow the first appearance of their key and are never empty, so callers may read
 * `own[0]`. Keys must be strings or numbers, because objects would be compared by identity and
 * each form its own group.
 */
function grouped(rentals: Rental[], keyOf: (rental: Rental) => unknown) {
  const keys = [...new Set(rentals.map(keyOf))]
  return keys.map((key) => rentals.filter((rental) => keyOf(rental) === key))
}

/** Returns a row for each department and company, the highest costs first. */
const byDepartment = (rentals: Rental[]) =>
  grouped(rentals, ({ trip }) => `${trip.orgId} ${trip.assignTeam}`)
    .map((own): DepartmentUse => {
      // The group shares its ids, so the names are taken from its first trip.
      const { orgName, parentOrgName, companyName = '' } = own[0].trip
      // The other costs are what remains after the rent, so both parts add up to the total: 50,000
      // cents with a rent of 42,000 give 500, 420 and 80 yuan.
      const rent = total(own, ({ charges }) => charges.rent)
      return {
        orgName,
        parentOrgName,
        companyName,
        count: own.length,
        totalMileage: kilometres(own),
        totalCharge: centsOf(own) / 100,
        serviceCharge: rent / 100,
        otherCost: (centsOf(own) - rent) / 100,
      }
    })
    .sort((one, other) => other.totalCharge - one.totalCharge)

/**
 * "轿车" is second in the list and gets 2. A label that is not in the list gives -1 + 1 = 0, which
 * falls through to 10, the place of "其他".
 */
const placeInReport = ({ sent }: Rental) =>
  reportedTypes.indexOf(labelOf('vehicleTypes', sent.carModel)) + 1 || reportedTypes.length

function useReport(rentals: Rental[]): UseReport {
  // Unrated rentals would pull the average down as zero stars. A company without any rating gets
  // no entry. Ratings of 4 and 5 average 4.5 and give (4.5 - 3) * 50 = 75.
  const rated = rentals.filter(({ sent }) => sent.driverscore)
  return {
    useCarTotal: rentals.length,
    totalMileage: kilometres(rentals),
    totalCharge: centsOf(rentals) / 100,
    userCarCount: grouped(rentals, placeInReport).map((own) => ({
      carModelId: placeInReport(own[0]),
      useCount: own.length,
      mileage: kilometres(own),
      charge: centsOf(own) / 100,
    })),
    // One star is -100, three are 0, five are 100.
    rentScoreCount: grouped(rated, ({ trip }) => trip.assignTeam).map((own) => ({
      orgName: own[0].trip.companyName ?? '',
      driverScore: (total(own, ({ sent }) => sent.driverscore) / own.length - 3) * 50,
    })),
  }
}

/** Model names in the statistics, by vehicle type. All other types are "其他". */
const models: Record<string, string> = codeTable({ 1: '轿车', 3: '商务', 4: '中型客车', 5: '大型客车' })
const modelOf = (type: string) => models[type] ?? '其他'

function byModel(rentals: Rental[]): Rentals {
  const types = dictionary('vehicleTypes').map(({ dicValue }) => dicValue)
  const row = (carModelName: string) => {
    // Counts the row's own model only, so each rental falls into exactly one row and the rows add
    // up to the total.
    const own = rentals.filter(({ sent }) => modelOf(sent.carModel) === carModelName)
    // The client's tile "其他" includes business cars, so the tree behind the tile has to include them too.
    const behind = carModelName === '其他' ? ['商务', '其他'] : [carModelName]
    // If the dictionary had the codes 1 to 6, "其他" would get "2,3,6": 2 and 6 have no model name,
    // and 3 is the business car. These codes therefore cover more rentals than the row's
    // `useCount`.
    const carModelId = types.filter((type) => behind.includes(modelOf(type))).join()
    return { carModelName, carModelId, useCount: own.length, charge: tenThousands(own) }
  }
  // With rentals, every model gets a row, even at zero; without any, the list is empty.
  return {
    useCarTotal: rentals.length,
    totalCharge: tenThousands(rentals),
    userCarCount: rentals.length ? [...Object.values(models), '其他'].map(row) : [],
  }
}

/** Starts at the user's unit, or at the province for users who see more. Omits branches without leases. */
function tree(platform: WithTables, user: User, rentals: Rental[]) {
  const within = (orgId: string) => rentals.filter(({ trip }) => isWithin(platform, trip.orgId, orgId))
  // Counts and charges cover the whole branch, not just the unit's own leases. Each node rounds
  // its own sum, so the charges of child units may differ slightly from their parent's. The
  // starting node is kept even when it has no leases.
  const node = (orgId: string): RentalNode => ({
    orgId,
    orgName: organisation(platform, orgId).orgName,
    leaseCount: within(orgId).length,
    leaseCharge: tenThousands(within(orgId)),
    childOrgList: organisations(platform)
      .by('parentId', orgId)
      .filter((child) => within(child.orgId).length)
      .map((child) => node(child.orgId)),
  })
  // Relies on the province being the first row of the organisations.
  const [root] = organisations(platform).rows
  // Starting at the user's unit would hide rentals outside it. If 5 of 7 rentals lie within the
  // unit, the tree starts at the root, even for a user who may not see the root itself.
  const seesBeyond = maySeeOrg(platform, user)(root.orgId) || within(user.unitId).length < rentals.length
  return node(seesBeyond ? root.orgId : user.unitId)
}
