/*
 * Answers requests about the vehicles of one organisation: a paged list to choose from, the
 * vehicle counts of that organisation, and the same counts for its direct child units. Each
 * handler first passes the requested id through the local `unit`, which returns the organisation
 * or refuses. The list then flattens vehicles through the fleet's `card`, while both count
 * requests share `condition`.
 */
import type { SelectableVehicle, VehicleCondition } from '../../../src/features/applications/records.ts'
import { withCode0 } from '../../core/endpoints.ts'
import { type Organisation, organisation, organisations, orgTypes } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { paged } from '../../core/queries.ts'
import type { WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { staff } from '../../core/rights.ts'
import { maySeeOrg, type User } from '../../core/users.ts'
import { card, findVehicles } from '../fleet/index.ts'
import { type Vehicle, vehiclesWithin } from '../fleet/vehicles.ts'
import { isNewEnergy } from './outcomes.ts'

/** The vehicles that a unit can choose in its applications, and the unit's vehicle counts. */
export function serveUnitVehicles(platform: Platform) {
  const { get } = platform
  const unit = (user: User, orgId: string) => {
    const org = organisation(platform, orgId)
    // The user's own unit passes without asking `maySeeOrg`; any other id has to pass it.
    if (orgId !== user.unitId && !maySeeOrg(platform, user)(orgId))
      throw new Refusal('没有查看该单位的权限', 403)
    return org
  }

  get('/api/getCarChooseList4qe', staff, ({ query, user }) => {
    // `||` also replaces an empty `orgId`, so a request without a unit lists the vehicles of the
    // user's own unit.
    const { orgId } = unit(user, query.orgId || user.unitId)
    const { data, recordsTotal } = paged(findVehicles(platform, user, { orgId, carNo: query.carNo }), query)
    return { data: data.map((vehicle) => selectable(platform, vehicle)), recordsTotal }
  })

  get(
    '/api/getDepartVehicleCondition/:id',
    staff,
    ({ params, user }) => condition(platform, unit(user, params.id)),
    withCode0,
  )
  // Access is checked on the parent only. Child organisations of another type than `unit` are left
  // out, and deeper levels get no row of their own.
  get(
    '/api/getChildDepartVehicCondition/:id',
    staff,
    ({ params, user }) =>
      organisations(platform)
        .by('parentId', unit(user, params.id).orgId)
        .filter(({ orgType }) => orgType === orgTypes.unit)
        .map((child) => ({ orgId: child.orgId, orgName: child.orgName, ...condition(platform, child) })),
    withCode0,
  )
}

export function selectable(platform: WithTables, vehicle: Vehicle): SelectableVehicle {
  const { carId, carNo, comsolidversion, vin, engineid, initalldate, driverMiles, ...texts } = card(
    platform,
    vehicle,
  )
  // The asset card number joins "ZC", the first four characters of `initalldate` and the id padded
  // to six characters: "2019-05-20" and id "42" give "ZC2019000042". Longer ids aren't cut.
  return {
    carId,
    carNo,
    comsolidversion,
    vin,
    engineid,
    initalldate,
    driverMiles,
    orgName: texts.orgName,
    unitId: texts.unitId,
    unitName: texts.unitName,
    modelName: texts.tcarModelIdStr,
    vehicleUse: texts.carUseidStr,
    assetCardNum: `ZC${initalldate.slice(0, 4)}${carId.padStart(6, '0')}`,
    newEnergyFlag: isNewEnergy(vehicle.powertype) ? '1' : '0',
  }
}

function condition(platform: WithTables, unit: Organisation): VehicleCondition {
  const own = vehiclesWithin(platform, unit.orgId)
  // Codes are compared as strings. A vehicle whose `carUseid` is in none of the lists below still
  // counts in `carRealNum`, so the groups needn't add up to it.
  const usedFor = (...codes: string[]) => own.filter(({ carUseid }) => codes.includes(carUseid)).length
  return {
    carOrgNum: unit.unitcarnum,
    carRealNum: own.length,
    communicationCar: usedFor('1'),
    emergencyCar: usedFor('2'),
    receptionCar: usedFor('8'),
    carSecurity: usedFor('3'),
    retirementCar: usedFor('5'),
    otherCar: usedFor('4', '6', '7', '9', '12'),
  }
}
