import type { CarRow, DriverRow } from '../../../src/features/dispatch/api.ts'
import type { VehicleState } from '../../../src/features/home/api.ts'
import type { VehicleCard } from '../../../src/features/organisation/vehicleCard.ts'
import type { VehicleWithTerminal } from '../../../src/features/reports/vehicles/api.ts'
import type { VehicleBeyondEstablishment } from '../../../src/features/supervision/exceeding.ts'
import { labelOf } from '../../core/dictionaries.ts'
import { withCode0 } from '../../core/endpoints.ts'
import { isWithin, organisation, organisations, orgTypes, unitOf } from '../../core/organisation.ts'
import type { Area, Platform } from '../../core/platform.ts'
import { filter, includes, isSameValue, notAfter, notBefore, page, type Query } from '../../core/queries.ts'
import type { WithTables } from '../../core/records.ts'
import { everybody, whoMaySee, withAccess } from '../../core/rights.ts'
import { hasPermission } from '../../core/roles.ts'
import { hasRole, knowsPeopleOf, maySeeFleet, type User } from '../../core/users.ts'
import { timeOf, whereabouts } from '../monitoring/movement.ts'
import { addressOf } from '../monitoring/province/places.ts'
import { overdueOuting, type Period, takenFor } from '../vehicle-use/outings.ts'
import { countsAsOuting, isLease, sentCars, trips } from '../vehicle-use/trips.ts'
import { seedVehicles } from './seed.ts'
import {
  asKnownTo,
  coveredUntil,
  type Driver,
  drivers,
  holderFor,
  isBeyondEstablishment,
  type Vehicle,
  vehicleAt,
  vehicles,
  vehiclesOnRecord,
  whyBlocked,
} from './vehicles.ts'

/** Vehicles and drivers, with their units, current use and mileage. */
export const fleet: Area = { serve, seed: seedVehicles }

/** Units see the cards of their present and former vehicles and of all leasing companies' cars. */
export const cards = withAccess(vehiclesOnRecord, '车辆', (platform, user) => {
  const sees = vehicles.sees(platform, user)
  const isOffered = !hasRole(user, '租赁公司用户')
  return (vehicle) =>
    Boolean(asKnownTo(platform, sees, vehicle)) ||
    (isOffered && organisation(platform, vehicle.orgId).orgType === orgTypes.leasing)
})

export const cardFor = (platform: WithTables, user: User, vehicle: Vehicle) =>
  card(platform, asKnownTo(platform, vehicles.sees(platform, user), vehicle) ?? vehicle)

function serve(platform: Platform) {
  platform.fields({
    carNo: 'text',
    startTime: 'text',
    endTime: 'text',
    startDateStr: 'text',
    endDateStr: 'text',
  })
  const { get } = platform

  get(
    '/api/getCarDetail',
    whoMaySee(cards, 'carId'),
    ({ user }, vehicle): VehicleCard => ({
      ...cardFor(platform, user, vehicle),
      insnumberEdate: coveredUntil(vehicle, platform.time()),
    }),
    withCode0,
  )

  get(
    '/api/getCarList',
    everybody,
    ({ query, user }) => {
      const asked = { ...query, orgId: holderFor(platform, query.orgId) }
      const find = query.isStaffing ? reportedVehicles : findVehicles
      const isForTrip = query.assign || query.startTime
      const offered = find(platform, user, asked).filter((car) => !isForTrip || !whyBlocked(platform, car))
      const found = freeFirst(offered, query, (vehicle) => Boolean(useOf(platform, vehicle, query).sent))
      const rows = page(found, query.pageNum, query.pageSize, 1)
      return {
        carList: rows.map((vehicle) => vehicleRow(platform, user, vehicle, query)),
        totalSize: found.length,
      }
    },
    withCode0,
  )

  get(
    '/api/getDriversList',
    everybody,
    ({ query, user }) => {
      const rows = [...findDrivers(platform, user, query), ...leasedDrivers(platform, user, query)]
      const found = freeFirst(rows, query, (driver) => Boolean(useOf(platform, driver, query).sent))
      const driverList = page(found, query.pageNum, query.pageSize, 1).map((driver): DriverRow => ({
        driverId: driver.driverId,
        name: driver.name,
        phonNum: driver.phonNum,
        driverStatus: useOf(platform, driver, query).state,
      }))
      return { driverList, totalSize: found.length }
    },
    withCode0,
  )

  get(
    '/api/getDriverCarList',
    everybody,
    ({ query, user }) => {
      const own = drivers(platform)
        .by('name', query.driverName)
        .filter(({ orgId }) => knowsPeopleOf(user, orgId))
      const cars = own.flatMap(({ driverId }) => vehicles(platform).by('driverId', driverId))
      return { driverCarList: cars.map(({ carId, carNo }) => ({ carId, carNo, status: 1 })) }
    },
    withCode0,
  )
}

/** Finds leased cars or fleet vehicles. Without `orgId`, omits fleet vehicles outside the user's view. */
export function findVehicles(platform: WithTables, user: User, query: Query) {
  const isOffered = offered(platform, user, query, query.carKind)
  return filter(vehicles(platform).rows.filter(isOffered), query, {
    orgId: ({ orgId }, top) => isWithin(platform, orgId, top),
    leasingCompany: ({ orgId }, company) => isSameValue(orgId, company),
    carNo: ({ carNo }, text) => includes(carNo, text),
    carModelId: ({ tCarModelId }, code) => isSameValue(tCarModelId, code),
    termid: ({ termid }, text) => includes(termid, text),
    keyId: ({ keyId }, text) => includes(keyId, text),
    isStaffing: (vehicle) => isBeyondEstablishment(platform, vehicle),
    institutionalnature: ({ orgId }, code) =>
      isSameValue(organisation(platform, orgId).institutionalnature, code),
    areaCode: ({ areaCode }, code) => isSameValue(areaCode, code),
    cityCode: ({ areaCode }, code) => areaCode.startsWith(code.slice(0, 4)),
    provinceCode: ({ areaCode }, code) => areaCode.startsWith(code.slice(0, 2)),
  })
}

/** For reports, which show only vehicles in the user's view. Pickers use `findVehicles`, which shows more. */
export const reportedVehicles = (platform: WithTables, user: User, { orgId, ...query }: Query) =>
  findVehicles(platform, user, query).filter(isWithinUnit(platform, orgId))
export const reportedDrivers = (platform: WithTables, user: User, { orgId, ...query }: Query) =>
  findDrivers(platform, user, query).filter(isWithinUnit(platform, orgId))

function isWithinUnit(platform: WithTables, orgId?: string) {
  const top = holderFor(platform, orgId)
  return (row: Vehicle | Driver) => !top || isWithin(platform, row.orgId, top)
}

/** Vehicles of the units in view, or for users of a leasing company that company's cars. */
export const vehiclesOf = (platform: WithTables, user: User) =>
  findVehicles(
    platform,
    user,
    hasRole(user, '租赁公司用户') ? { carKind: leased, leasingCompany: user.unitId } : {},
  )

/**
 * Finds the outings of the vehicles in view that began in a period, whichever unit requested them. Includes
 * vehicles that have left the fleet since. Excludes leases.
 */
export function outingsOf(platform: WithTables, user: User, { from, to }: Period) {
  const sees = maySeeFleet(platform, user)
  return sentCars(platform)
    .rows.filter(
      ({ carid, startusetime }) => carid && notBefore(startusetime, from) && notAfter(startusetime, to),
    )
    .filter((sent) => countsAsOuting(platform, sent))
    .map((sent) => ({
      sent,
      trip: trips(platform).get(sent.bizid),
      vehicle: vehicleAt(platform, sent.carid, sent.startusetime),
    }))
    .filter(({ trip }) => !isLease(trip))
    .filter(({ vehicle }) => sees(vehicle.orgId))
}

/** Kilometres before the first recorded trip plus those entered at each return. */
export const odometer = (platform: WithTables, { carId, driverMiles }: Vehicle) =>
  Math.round(
    sentCars(platform)
      .by('carid', carId)
      .reduce((all, { totalmileage = 0 }) => all + totalmileage, driverMiles),
  )

export function findDrivers(platform: WithTables, user: User, query: Query) {
  const isOffered = offered(platform, user, { ...query, orgId: query.fleetid }, query.driverKind)
  const known = drivers(platform).rows.filter(({ orgId }) => knowsPeopleOf(user, orgId))
  return filter(known.filter(isOffered), query, {
    fleetid: ({ orgId }, top) => isWithin(platform, orgId, top),
    leasingCompany: ({ orgId }, company) => isSameValue(orgId, company),
    driverName: ({ name }, text) => includes(name, text),
  })
}

/** A query without a fleet comes from the form for past trips, which also offers drivers of leased cars. */
const leasedDrivers = (
  platform: WithTables,
  user: User,
  { fleetid, assign, startTime, driverKind, ...query }: Query,
) =>
  fleetid || assign || startTime || driverKind || !hasPermission(user.roles, '租赁用车补单')
    ? []
    : findDrivers(platform, user, { ...query, driverKind: leased })

/**
 * Returns whether a car or driver is out in the period of a query, or now if the query has none. With
 * `assign`, also returns the outing of a car or driver that is overdue.
 */
function useOf(platform: Platform, row: Vehicle | Driver, { startTime: from, endTime: to, assign }: Query) {
  const [field, key] =
    'carId' in row ? (['carid', row.carId] as const) : (['driverId', row.driverId] as const)
  const isLeased = organisation(platform, row.orgId).orgType === orgTypes.leasing
  const sent = takenFor(platform, field, key, from && to ? { from, to } : undefined, isLeased)
  if (sent) return { state: '出车中', sent }
  const late = assign ? overdueOuting(platform, field, key) : undefined
  return { state: late ? '未回场' : '空闲中', sent: late }
}

/** Sorts free cars and drivers first, if the query comes from a form that assigns them. */
const freeFirst = <Row>(rows: Row[], { assign, startTime }: Query, isOut: (row: Row) => boolean) =>
  assign || startTime ? [...rows.filter((row) => !isOut(row)), ...rows.filter(isOut)] : rows

const leased = '2'

function offered(platform: WithTables, user: User, { orgId }: Query, ownership = '') {
  // For a lease, the client sends the leasing company as the fleet.
  const wantsLeased =
    ownership === leased || organisations(platform).find(orgId)?.orgType === orgTypes.leasing
  const sees = orgId || wantsLeased ? () => true : maySeeFleet(platform, user)
  return (row: Vehicle | Driver) => {
    const isLeased = organisation(platform, row.orgId).orgType === orgTypes.leasing
    return isLeased === wantsLeased && sees(row.orgId)
  }
}

/** Pickers show the vehicles of all units, but position and trip only to users who may see them. */
function vehicleRow(
  platform: Platform,
  user: User,
  vehicle: Vehicle,
  query: Query,
): CarRow & VehicleState & VehicleWithTerminal & VehicleBeyondEstablishment {
  const { state, sent } = useOf(platform, vehicle, query)
  const last = vehicles.sees(platform, user)(vehicle) ? whereabouts(platform, vehicle).last : undefined
  const trip = sent && sentCars.sees(platform, user)(sent) ? trips(platform).get(sent.bizid) : undefined
  const unit = unitOf(platform, vehicle.orgId)
  return {
    carId: vehicle.carId,
    carNo: vehicle.carNo,
    unitName: unit.orgName,
    platecolor: labelOf('plateColours', vehicle.platecolor),
    overOrgApproval: vehicle.overOrgApproval,
    carModelId: labelOf('vehicleTypes', vehicle.tCarModelId),
    carStatus: state,
    Toplace: trip?.toplace ?? '',
    UserName: trip?.username ?? '',
    orgName: unit.orgName,
    vin: vehicle.vin,
    comsolidversion: vehicle.comsolidversion,
    carOpatype: vehicle.carOpatype,
    initalldate: vehicle.initalldate,
    position: last ? addressOf(last.point) : '',
    lastSpeed: last?.speed ?? null,
    lastTime: last ? timeOf(last) : '',
  }
}

/** Builds a vehicle card: the record with the labels of its codes, its unit and its driver. */
export function card(platform: WithTables, vehicle: Vehicle) {
  const org = organisation(platform, vehicle.orgId)
  const unit = unitOf(platform, vehicle.orgId)
  const driver = drivers(platform).find(vehicle.driverId)
  return {
    ...vehicle,
    driverMiles: odometer(platform, vehicle),
    orgName: org.orgName,
    GROUPID: org.orgId,
    GROUPNAME: org.orgName,
    unitId: unit.orgId,
    unitName: unit.orgName,
    isstaffing: isBeyondEstablishment(platform, vehicle) ? '0' : '1',
    platecolorStr: labelOf('plateColours', vehicle.platecolor),
    tcarModelIdStr: labelOf('vehicleTypes', vehicle.tCarModelId),
    carUseidStr: labelOf('useNatures', vehicle.carUseid),
    powertypestr: labelOf('powerTypes', vehicle.powertype),
    driverName: driver?.name ?? '',
    driverPhone: driver?.phonNum ?? '',
  }
}
