import { dictionary } from '../../core/dictionaries.ts'
import { isWithin, type Organisation, organisations, orgTypes, unitOf } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import type { WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { dayBefore } from '../../core/samples/days.ts'
import { alter, formerVehicles, type Vehicle, vehicles } from '../fleet/vehicles.ts'
import { outingOfCar } from '../vehicle-use/outings.ts'
import { tripKind, trips } from '../vehicle-use/trips.ts'

/** The vehicle that a purchase application asks for. */
export interface Wanted {
  brand: string
  /** `power` is a dictionary code, `type` a label. */
  power: string
  type: string
}

const greenPlate = '5'
const isElectric = (power: string) => power === '3'
export const isNewEnergy = (power: string) => isElectric(power) || power === '4'

/** Returns the fleet of the unit that `orgId` belongs to. */
export const fleetOf = (platform: WithTables, orgId: string) =>
  organisations(platform)
    .by('parentId', unitOf(platform, orgId).orgId)
    .find(({ orgType }) => orgType === orgTypes.fleet)

/**
 * Adds a bought vehicle to a fleet, with a temporary plate unless it keeps the replaced vehicle's. Data that
 * the application lacks are copied from the most similar vehicle.
 */
export function deliver(
  platform: Platform,
  orgId: string,
  { brand, power, type }: Wanted,
  replaced?: Vehicle,
  keepsPlate = false,
) {
  const code = dictionary('vehicleTypes').find(({ dicDisplay }) => dicDisplay === type)?.dicValue ?? '1'
  const likeness = (other: Vehicle) =>
    4 * Number(isElectric(other.powertype) === isElectric(power)) +
    2 * Number(other.tCarModelId === code) +
    Number(other.comsolidversion === brand)
  const like = vehicles(platform).rows.reduce((best, other) =>
    likeness(other) > likeness(best) ? other : best,
  )
  const number = vehicles(platform).size + formerVehicles(platform).size
  const carId = String(90_000 + number)
  const vin = `LFV${String(number * 7_654_321).padStart(14, '2')}`
  const inAYear = dayBefore(platform.now(), -365)
  return vehicles(platform).add({
    ...like,
    carId,
    ...(replaced && { carUseid: replaced.carUseid }),
    ...(replaced && keepsPlate && isFree(platform, replaced.carNo)
      ? { carNo: replaced.carNo, platecolor: replaced.platecolor }
      : { carNo: `${region(platform, orgId)}${carId.slice(1)}临` }),
    orgId,
    areaCode: organisations(platform).get(orgId).areaCode,
    comsolidversion: brand,
    tCarModelId: code,
    loadnumber: ([like, ...vehicles(platform).rows].find(({ tCarModelId }) => tCarModelId === code) ?? like)
      .loadnumber,
    powertype: power,
    vin,
    carHardwareid: vin,
    engineid: `E${carId}0`,
    gaintypeStr: '购置',
    overOrgApproval: '1',
    initalldate: dayBefore(platform.now(), 0),
    insnumberEdate: inAYear,
    commercialUntil: undefined,
    buyDate: inAYear,
    bookprice: like.flowerlimit,
    driverMiles: 0,
    dlicensePic: '',
    driverId: '',
    keyId: '',
    termid: '',
    equipmentType: '',
    etcNumber: `3601${carId.padStart(12, '0')}`,
    oilcardno: '',
    passNo: undefined,
  })
}

/** Returns the record of the trip that the car is on now, or of a later trip that it was sent for. */
const bookingOf = (platform: Platform, carId: string) =>
  outingOfCar(platform, carId) ?? outingOfCar(platform, carId, { from: platform.time(), to: '9999' })

export const isBooked = (platform: Platform, carId: string) => Boolean(bookingOf(platform, carId))

/** Refuses if the vehicle has an open trip. Names the trip, because some users can't look it up. */
export function checkNotBooked(platform: Platform, { carId, carNo }: Pick<Vehicle, 'carId' | 'carNo'>) {
  const sent = bookingOf(platform, carId)
  if (!sent) return
  const { bizid, carUseModel, preusetime, prereturntime } = trips(platform).get(sent.bizid)
  const name = carUseModel === tripKind.loan ? '跨部门用车' : `订单${bizid}`
  const hours = [preusetime, prereturntime].map((time) => time.slice(0, 16)).join('至')
  throw new Refusal(`${carNo}还有出车任务（${name}，${hours}），请回场后再确认`, 409)
}

/** Returns the vehicle if it still belongs to the unit. */
export function vehicleOfUnit(platform: WithTables, unitId: string, carId: string) {
  const vehicle = vehicles(platform).find(carId)
  return vehicle && isWithin(platform, vehicle.orgId, unitId) ? vehicle : undefined
}

/** Moves a vehicle from `vehicles` to `formerVehicles`; refuses while it has an open trip. */
export function retire(platform: Platform, unitId: string, carId: string) {
  if (!vehicles(platform).find(carId)) return
  const vehicle = vehicleOfUnit(platform, unitId, carId)
  if (!vehicle) throw new Refusal('车辆已不在申请单位名下', 409)
  checkNotBooked(platform, vehicle)
  formerVehicles(platform).add({ ...vehicle, leftOn: platform.time() })
  vehicles(platform).remove(carId)
}

/** Moves a vehicle to another fleet. Its driver, past trips and costs stay with the former one. */
export function transferVehicle(platform: Platform, carId: string, { orgId, areaCode }: Organisation) {
  alter(platform, carId, { orgId, areaCode })
  vehicles(platform).change(carId, { driverId: '' })
}

/** Gives the vehicle a new plate, and returns it. Default: the next free plate of the region. */
export function assignPlate(platform: Platform, carId: string, carNo = freePlate(platform, carId)) {
  alter(platform, carId, { carNo })
  return carNo
}

function freePlate(platform: WithTables, carId: string) {
  const vehicle = vehicles(platform).get(carId)
  const start = region(platform, vehicle.orgId) + (vehicle.platecolor === greenPlate ? 'D' : '')
  let number = 60_001
  while (!isFree(platform, start + number)) number++
  return start + number
}

export function issuePass(platform: Platform, carId: string | undefined, passNo?: string) {
  if (vehicles(platform).find(carId)) vehicles(platform).change(carId, { passNo })
}

/** A vehicle stores one pass number, so a second pass would overwrite the first. */
export function checkHasNoPass({ carNo, passNo }: Pick<Vehicle, 'carNo' | 'passNo'>) {
  if (passNo) throw new Refusal(`${carNo}已有通行证${passNo}，请申请“变更”`, 409)
}

const isFree = (platform: WithTables, carNo: string) => !vehicles(platform).by('carNo', carNo).length

/** The first two characters of the fleet's plates. */
const region = (platform: WithTables, orgId: string) =>
  (vehicles(platform).by('orgId', orgId)[0] ?? vehicles(platform).rows[0]).carNo.slice(0, 2)
