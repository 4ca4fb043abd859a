import type { TreeRow } from '../../../src/features/organisation/api.ts'
import type * as client from '../../../src/features/organisation/organisation.ts'
import type { BaseCounts } from '../../../src/features/reports/analysis/api.ts'
import { labelOf } from '../../core/dictionaries.ts'
import { withCode0 } from '../../core/endpoints.ts'
import {
  fullName,
  isWithin,
  type Organisation,
  organisation,
  organisations,
  orgTypes,
  unitOf,
  withAncestors,
} from '../../core/organisation.ts'
import type { Area, Platform } from '../../core/platform.ts'
import { filter, type Filters, includes, isSameValue, type Query } from '../../core/queries.ts'
import type { WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { everybody, whoMaySee } from '../../core/rights.ts'
import { hasPermission } from '../../core/roles.ts'
import { hasRole, knowsPeopleOf, maySeeFleet, reachOf, type User } from '../../core/users.ts'
import { drivers, leftWith, type Vehicle, vehicles, vehiclesWithin } from '../fleet/vehicles.ts'
import { carStatuses, positionEntry, whereabouts } from '../monitoring/movement.ts'
import { areaTree } from './areas.ts'
import { outingOfCar } from '../vehicle-use/outings.ts'
import { findTrips } from '../vehicle-use/trips.ts'
import { serveCompanies } from './companies.ts'
import { seedOrganisations } from './seed.ts'
import { serveStaff } from './staff.ts'

type VehicleLeaf = ReturnType<typeof positionEntry> & client.VehicleLeaf

/** An organisation's own share of a tree's count and lists, without the organisations below. */
interface Held {
  count: number
  carInfoVOList?: VehicleLeaf[]
  driverList?: client.DriverLeaf[]
}

interface Branch extends Held {
  orgId: string
  orgName: string
  orgType: string
  topOrgId: string
  topOrgName: string
  childOrgList: Branch[]
}

type TreeQuery = Query & { orgNature?: string | string[] }

export const organisationTrees: Area = { serve, seed: seedOrganisations }

function serve(platform: Platform) {
  platform.fields({ orgNature: 'any' })
  const { get, post } = platform
  serveCompanies(platform)
  serveStaff(platform)

  post<Query>('/api/getKindTree', everybody, ({ body, user }) => {
    if (hasRole(user, '租赁公司用户')) return { data: [customers(platform, user)] }
    const kinds: string[] = [orgTypes.unit, orgTypes.department, orgTypes.fleet]
    const isOffered = ({ orgId, orgType }: Organisation) => ({
      count: Number(kinds.includes(orgType)),
      // Search filters use type 5. Some of them search only by name, so fleets need their full names.
      ...(isSameValue(body.type, 5) && orgType === orgTypes.fleet && { orgName: fullName(platform, orgId) }),
    })
    const own = offeredUnits(platform, user)
    // Users who may transfer vehicles to other units also have to find those units.
    const others =
      isSameValue(body.type, 5) && hasPermission(user.roles, '车辆调剂申请') ? otherUnits(platform, own) : []
    return { data: [...own.map((unit) => branch(platform, unit, isOffered)), ...others] }
  })

  const unitTree = (user: User, query: TreeQuery) => {
    const sees = maySeeFleet(platform, user)
    const isAsked = (org: Organisation) =>
      org.orgType === orgTypes.unit &&
      sees(org.orgId) &&
      isIn(platform, org, query) &&
      (!query.orgLevel || labelOf('unitLevels', org.institutionallevel) === query.orgLevel)
    return branch(platform, top(platform, user), (org) => ({ count: Number(isAsked(org)) }))
  }
  const carTree = (user: User, query: TreeQuery) => {
    const filters: Filters<Vehicle> = {
      carNo: ({ carNo }, text) => includes(carNo, text),
      carStatus: ({ carId }, state) => isSameValue(state, outingOfCar(platform, carId) ? '1' : '0'),
      carType: ({ tCarModelId }, code) => isSameValue(tCarModelId, code),
      carUseNature: ({ carUseid }, code) => isSameValue(carUseid, code),
      powerType: ({ powertype }, code) => isSameValue(powertype, code),
    }
    // A complete plate also finds a vehicle that has left, because a late bill may name it.
    return vehicleTree(platform, user, query, filters, {
      left: leftWith(platform, maySeeFleet(platform, user), query.carNo ?? ''),
    })
  }
  const driverTree = (user: User, query: TreeQuery) => {
    const sees = maySeeFleet(platform, user)
    return branch(platform, top(platform, user), (org) => {
      const isAsked = sees(org.orgId) && isIn(platform, org, query) && !isLeasing(org)
      const own = isAsked ? drivers(platform).by('orgId', org.orgId) : []
      const found = filter(own, query, {
        driverName: ({ name }, text) => includes(name, text),
        orgId: ({ orgId }, place) => isWithin(platform, orgId, place),
      })
      return { count: found.length, driverList: found.map(({ driverId: id, name }) => ({ id, name })) }
    })
  }

  post<TreeQuery>('/api/getAppOrgUnitTree', everybody, ({ body, user }) => ({ data: unitTree(user, body) }))
  post<TreeQuery>('/api/getAppOrgCarTree', everybody, ({ body, user }) => ({ data: carTree(user, body) }))
  post<TreeQuery>('/api/getAppOrgDriverTree', everybody, ({ body, user }) => ({
    data: driverTree(user, body),
  }))

  // The client opens a tree from each count. The total at the top of the tree has to be the same.
  get('/api/basicMsg/query', everybody, ({ query, user }): BaseCounts => {
    const asked = { orgNature: query.institutionalnature?.split(',') } as TreeQuery
    return {
      totalNumOfDept: unitTree(user, asked).count,
      totalNumOfCars: carTree(user, asked).count,
      totalNumOfDrivres: driverTree(user, asked).count,
    }
  })

  platform.get('/api/getAreaTree', everybody, areaTree)

  for (const [path, isLeased] of [
    ['/api/getOrgByCondition', false],
    ['/api/getOrgByCondition4lease', true],
  ] as const) {
    post<TreeQuery>(path, everybody, ({ body, user }) => {
      const filters: Filters<Vehicle> = {
        carNo: ({ carNo }, text) => includes(carNo, text),
        carStatus: (vehicle, state) => isSameValue(whereabouts(platform, vehicle).carStatus, state),
      }
      // Users who enter past leases may choose among the cars of all leasing companies.
      const seesAll = isLeased && hasPermission(user.roles, '租赁用车补单')
      const tree = vehicleTree(
        platform,
        seesAll ? { ...user, roles: ['省级管理员'], dataOrgIds: undefined } : user,
        body,
        filters,
        { isLeased },
      )
      // Only the map's picker sends `orgName`, and only its screen explains the numbers.
      return { data: [body.orgName === undefined ? tree : withNumbers(tree)] }
    })
  }

  platform.postForm(
    'CarTraceReport/GetOrgListWithCarNumOnSql.aspx',
    everybody,
    ({ body: { model = '' }, user }) => {
      const isState = /^\d$/.test(model)
      const tree = vehicleTree(platform, user, { orgName: isState ? '' : model }, {})
      const isAsked = ({ carStatus }: VehicleLeaf) => !isState || isSameValue(carStatus, model)
      return { dataList: rowsOf(tree, '0', isAsked) }
    },
  )

  get('/api/system/vornOrgs/synAll', everybody, () =>
    everythingBelow(platform, organisations(platform).rows[0]),
  )

  get('/api/system/vornOrgs/:id', everybody, ({ params }) => {
    const org = organisation(platform, params.id)
    const realcarnum = vehiclesWithin(platform, org.orgId).length
    const parentName = organisations(platform).find(org.parentId)?.orgName ?? ''
    return { ...org, id: org.orgId, parentName, realcarnum } satisfies client.Unit & {
      id: string
    }
  })

  get(
    '/api/talDrivers/:id',
    whoMaySee(drivers, 'id'),
    ({ params, user }) => {
      const driver = drivers(platform).get(params.id)
      if (!knowsPeopleOf(user, driver.orgId)) throw new Refusal('没有查看该司机的权限', 403)
      return {
        ...driver,
        id: driver.driverId,
        orgName: organisation(platform, driver.orgId).orgName,
        parentOrgName: unitOf(platform, driver.orgId).orgName,
      } satisfies client.Driver & { id: string }
    },
    withCode0,
  )
}

const isLeasing = ({ orgType }: Organisation) => orgType === orgTypes.leasing

/** Returns the lowest unit that contains all organisations whose records the user may see. */
export function top(platform: WithTables, user: User) {
  const [first = user.unitId, ...others] = reachOf(platform, user)
  return withAncestors(platform, unitOf(platform, first).orgId).find(({ orgId }) =>
    others.every((other) => isWithin(platform, other, orgId)),
  )!
}

/** Tests whether the user's trees contain an organisation: the user sees it, or one below it. */
export function isInTrees(platform: WithTables, user: User) {
  const sees = maySeeFleet(platform, user)
  const reach = reachOf(platform, user)
  return ({ orgId }: Organisation) => sees(orgId) || reach.some((place) => isWithin(platform, place, orgId))
}

/** Returns the user's own unit and the other units that they see, without those nested in one of them. */
function offeredUnits(platform: WithTables, user: User) {
  const units = new Set([
    user.unitId,
    ...reachOf(platform, user).map((place) => unitOf(platform, place).orgId),
  ])
  const isBelow = (orgId: string) =>
    [...units].some((other) => other !== orgId && isWithin(platform, orgId, other))
  return [...units].filter((orgId) => !isBelow(orgId)).map((orgId) => organisation(platform, orgId))
}

/** Returns all units outside `tops` as a flat list. */
const otherUnits = (platform: WithTables, tops: Organisation[]) =>
  organisations(platform)
    .by('orgType', orgTypes.unit)
    .filter(
      ({ orgId, parentId }) => parentId !== '0' && !tops.some((top) => isWithin(platform, orgId, top.orgId)),
    )
    .map((unit) => branch(platform, unit, ({ orgId }) => ({ count: Number(orgId === unit.orgId) })))

/** Returns the tree of departments that have ordered from the user's leasing company. */
function customers(platform: Platform, user: User) {
  const served = new Set(findTrips(platform, user, {}).map(({ orgId }) => orgId))
  return branch(platform, organisations(platform).rows[0], ({ orgId }) => ({
    count: Number(served.has(orgId)),
  }))
}

/** Builds the tree below `org`. Branches for which `hold` counts nothing are left out. */
function branch(platform: WithTables, org: Organisation, hold: (org: Organisation) => Held): Branch {
  const { orgId: topOrgId, orgName: topOrgName } = unitOf(platform, org.orgId)
  const childOrgList = organisations(platform)
    .by('parentId', org.orgId)
    .map((child) => branch(platform, child, hold))
    .filter(({ count }) => count)
  const held = hold(org)
  const count = childOrgList.reduce((sum, child) => sum + child.count, held.count)
  const { orgId, orgName, orgType } = org
  return { orgName, ...held, count, orgId, orgType, topOrgId, topOrgName, childOrgList }
}

/** Tests the organisation's nature, and whether its name or that of a unit above contains `orgName`. */
function isIn(platform: WithTables, org: Organisation, { orgName, orgNature }: TreeQuery): boolean {
  const natures = [orgNature ?? []].flat().filter(Boolean)
  if (natures.length && !natures.includes(org.institutionalnature)) return false
  if (!orgName || fullName(platform, org.orgId).includes(orgName)) return true
  const parent = organisations(platform).find(org.parentId)
  return Boolean(parent) && isIn(platform, parent!, { orgName })
}

function vehicleTree(
  platform: Platform,
  user: User,
  query: TreeQuery,
  filters: Filters<Vehicle>,
  { isLeased = false, left }: { isLeased?: boolean; left?: Vehicle } = {},
) {
  const sees = maySeeFleet(platform, user)
  return branch(platform, top(platform, user), (org) => {
    const isAsked = sees(org.orgId) && isIn(platform, org, query) && isLeasing(org) === isLeased
    const found = filter(isAsked ? vehicles(platform).by('orgId', org.orgId) : [], query, filters)
    const carInfoVOList = [
      ...found.map((vehicle) => positionEntry(platform, vehicle)),
      ...(left && isAsked && left.orgId === org.orgId ? [withoutPlace(left)] : []),
    ]
    return { count: carInfoVOList.length, carInfoVOList }
  })
}

const withoutPlace = ({ carId, carNo }: Vehicle) => ({
  carId,
  carNo,
  carStatus: carStatuses.noTerminal,
  longitude: '',
  latitude: '',
})

/** Adds the numbers of all, online and offline vehicles to each name, as in "省财政厅（9/6/2）". */
function withNumbers(tree: Branch): Branch {
  const cars = vehiclesIn(tree)
  const count = (...states: string[]) => cars.filter(({ carStatus }) => states.includes(carStatus)).length
  return {
    ...tree,
    orgName: `${tree.orgName}（${cars.length}/${count('1', '2')}/${count('3')}）`,
    childOrgList: tree.childOrgList.map(withNumbers),
  }
}

const vehiclesIn = ({ carInfoVOList = [], childOrgList }: Branch): VehicleLeaf[] => [
  ...carInfoVOList,
  ...childOrgList.flatMap(vehiclesIn),
]

/** Converts a tree to rows that contain the id of their parent. The top row comes first. */
function rowsOf(
  { orgId, orgName, topOrgId, topOrgName, childOrgList, carInfoVOList = [] }: Branch,
  pId: string,
  isAsked: (vehicle: VehicleLeaf) => boolean,
): TreeRow[] {
  const top = pId === '0' ? { root: true } : { open: true }
  return [
    { id: orgId, pId, name: orgName, ...top },
    ...childOrgList.flatMap((child) => rowsOf(child, orgId, isAsked)),
    ...carInfoVOList.filter(isAsked).map(({ carId, carNo }) => ({
      id: carId,
      pId: orgId,
      name: carNo,
      carid: carId,
      groupid: topOrgId,
      groupname: topOrgName,
      open: true,
    })),
  ]
}

/** Returns the tree of all organisations below `parent`, including companies. */
function everythingBelow(platform: WithTables, parent: Organisation): client.Organisation[] {
  return organisations(platform)
    .by('parentId', parent.orgId)
    .map((org) => ({
      id: org.orgId,
      orgName: org.orgName,
      orgType: org.orgType,
      parentId: parent.orgId,
      parentName: parent.orgName,
      childOrgList: everythingBelow(platform, org),
    }))
}
