import { isDepartment, isWithin, organisation, orgTypes, unitOf } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { includes } from '../../core/queries.ts'
import { defineTable, nextKey, type WithTables } from '../../core/records.ts'
import { byUnit, withAccess } from '../../core/rights.ts'

/** A vehicle with its terminal. Codes are dictionary values; `card` adds their labels. */
export interface Vehicle {
  carId: string
  carNo: string
  /** Body colour. */
  carOpatype: string
  /** The fleet or leasing company that holds the vehicle. */
  orgId: string
  areaCode: string
  platecolor: string
  tCarModelId: string
  carUseid: string
  powertype: string
  tireTlimitStr: string
  gaintypeStr: string
  isexceed: '0' | '1'
  /** "1" if the unit may keep the vehicle although it is beyond the establishment. */
  overOrgApproval: '0' | '1'
  carHardwareid: string
  vin: string
  engineid: string
  /** Brand. */
  comsolidversion: string
  /** Engine displacement; "0" for an electric vehicle. */
  carowner: string
  loadnumber: number
  initalldate: string
  /** Purchase price and book value in units of 10,000 yuan. */
  flowerlimit: number
  bookprice: number
  /** Kilometres before the first recorded trip. `odometer` returns the present mileage. */
  driverMiles: number
  depretype: string
  deprelimit: number
  /** Communication card, serial number and model of the terminal; empty without one. */
  keyId: string
  termid: string
  equipmentType: string
  etcNumber: string
  oilcardno: string
  /** Number of its traffic pass, once it has one. */
  passNo?: string
  /** Expiry dates of the compulsory insurance (交强险) and the inspection. Entering their costs updates them. */
  insnumberEdate: string
  buyDate: string
  /** Expiry date of the commercial insurance (商业险), if the vehicle has one. */
  commercialUntil?: string
  /** The vehicle's own driver; empty when it has none. */
  driverId: string
  carPic: string
  dlicensePic: string
  carownerAdr: string
}

export interface Driver {
  driverId: string
  name: string
  phonNum: string
  /** The fleet or leasing company that employs the driver. */
  orgId: string
  employmentnatureStr: string
  type: '0' | '1'
  idCard: string
  /** 0 is a man. */
  sex: '0' | '1'
  age: number
  allocateFlag: '0' | '1'
  driverLicenseNo: string
  drivingtypeStr: string
  fristissueDate: string
  certificationChangeDate: string
  driverLicensePic: string
}

export const vehicles = withAccess(defineTable<Vehicle>('vehicles', 'carId'), '车辆', byUnit)
export const drivers = withAccess(defineTable<Driver>('drivers', 'driverId'), '司机', byUnit)

/** Vehicles of an organisation and all below it. Omits leased cars, unless `top` is their leasing company. */
export const vehiclesWithin = (platform: WithTables, top: string) =>
  vehicles(platform).rows.filter(
    ({ orgId }) =>
      orgId === top ||
      (isWithin(platform, orgId, top) && organisation(platform, orgId).orgType !== orgTypes.leasing),
  )

/** Returns the organisation whose vehicles serve `orgId`: a department's unit, else `orgId` itself. */
export function holderFor(platform: WithTables, orgId = '') {
  return isDepartment(platform, orgId) ? unitOf(platform, orgId).orgId : orgId
}

/** Vehicles that were disposed of. Fleet lists omit them, but trips and costs still refer to them. */
export const formerVehicles = defineTable<Vehicle & { leftOn: string }>('formerVehicles', 'carId')

/** Finds the vehicle of an older record, even if it was disposed of. */
export const vehicleOnRecord = (platform: WithTables, carId: unknown) =>
  vehicles(platform).find(carId) ?? formerVehicles(platform).get(carId)

/** For endpoints whose request names one vehicle, which may have been disposed of. */
export const vehiclesOnRecord = withAccess(
  (platform: WithTables) => ({
    key: 'carId' as const,
    get: (carId: unknown) => vehicleOnRecord(platform, carId),
    rows: vehicles(platform).rows,
  }),
  '车辆',
  byUnit,
)

export const whyEnded = { disposed: '车辆已处置，申请终止', moved: '车辆已调整至其他单位，申请终止' }

/** Returns why an application for a vehicle has become pointless, once the unit no longer has the vehicle. */
export function whyPointless(platform: WithTables, { carId, orgId }: { carId: string; orgId: string }) {
  const vehicle = vehicles(platform).find(carId)
  if (!vehicle) return whyEnded.disposed
  return isWithin(platform, vehicle.orgId, orgId) ? undefined : whyEnded.moved
}

type Bearing = Pick<Vehicle, 'carNo' | 'platecolor' | 'orgId' | 'areaCode'>

/** The plate and fleet that a vehicle had until a change. */
interface Past {
  id: string
  carId: string
  until: string
  was: Bearing
}

const pasts = defineTable<Past>('vehiclePasts', 'id')

/** Changes the plate or fleet of a vehicle, and stores the former ones. */
export function alter(platform: Platform, carId: string, changes: Partial<Bearing>) {
  const { carNo, platecolor, orgId, areaCode } = vehicles(platform).get(carId)
  const was = { carNo, platecolor, orgId, areaCode }
  pasts(platform).add({ id: nextKey(platform, 'VP'), carId, until: platform.time(), was })
  const vehicle = vehicles(platform).change(carId, changes)
  for (const what of ['carNo', 'orgId'] as const) {
    if (vehicle[what] !== was[what]) for (const follow of followers[what]) follow(platform, vehicle, was)
  }
}

type Follower = (platform: Platform, vehicle: Vehicle, was: Bearing) => void
const followers: Record<'carNo' | 'orgId', Follower[]> = { carNo: [], orgId: [] }

/** Registers a callback for vehicles that get a new plate, to update open applications and trips. */
export const onPlateChange = (follow: Follower) => void followers.carNo.push(follow)

/** Registers a callback for vehicles that change their fleet, to end what the former fleet arranged. */
export const onOrgChange = (follow: Follower) => void followers.orgId.push(follow)

const leaving: ((platform: WithTables, carId: string) => boolean)[] = []

/** Registers a test for vehicles whose disposal or transfer only awaits its confirmation. */
export const whileLeaving = (tells: (platform: WithTables, carId: string) => boolean) =>
  void leaving.push(tells)

/** Returns why a vehicle can't be sent on new trips, if it is about to leave its fleet. */
export const whyBlocked = (platform: WithTables, { carId, carNo }: Pick<Vehicle, 'carId' | 'carNo'>) =>
  leaving.some((tells) => tells(platform, carId)) ? `车辆${carNo}正待确认处置或调剂，不能派车` : undefined

/** Returns the vehicle that has a plate, or the last one that had it. */
export const vehicleOfPlate = (platform: WithTables, carNo = '') =>
  vehicles(platform).by('carNo', carNo)[0] ??
  vehicles(platform).find(pasts(platform).rows.findLast(({ was }) => was.carNo === carNo)?.carId)

/** Returns a vehicle with its plate and fleet at a past time, for the trips and costs of that time. */
export function vehicleAt(platform: WithTables, carId: unknown, time = '9999') {
  const vehicle = vehicleOnRecord(platform, carId)
  const past = pasts(platform)
    .by('carId', vehicle.carId)
    .find(({ until }) => time < until)
  return past ? { ...vehicle, ...past.was } : vehicle
}

/** The fleets that have or had the vehicle, the current one first. */
export const holdersOf = (platform: WithTables, { carId, orgId }: Pick<Vehicle, 'carId' | 'orgId'>) => [
  orgId,
  ...pasts(platform)
    .by('carId', carId)
    .map(({ was }) => was.orgId)
    .reverse(),
]

/** Returns the last vehicle that left these fleets with this plate, unless another vehicle there has the plate now. */
export function leftWith(platform: WithTables, isAsked: (orgId: string) => boolean, carNo: string) {
  if (
    vehicles(platform)
      .by('carNo', carNo)
      .some(({ orgId }) => isAsked(orgId))
  )
    return undefined
  const gone = formerVehicles(platform)
    .by('carNo', carNo)
    .findLast(({ orgId }) => isAsked(orgId))
  const past = pasts(platform).rows.findLast(({ was }) => was.carNo === carNo && isAsked(was.orgId))
  if (!past || (gone && gone.leftOn > past.until)) return gone
  return { ...vehicleOnRecord(platform, past.carId), ...past.was }
}

/** Returns what the user may know of a vehicle: a former unit sees only its plate and fleet of that time. */
export function asKnownTo(platform: WithTables, sees: (vehicle: Vehicle) => boolean, vehicle: Vehicle) {
  if (sees(vehicle)) return vehicle
  return pasts(platform)
    .by('carId', vehicle.carId)
    .map(({ was }) => ({ ...vehicle, ...was, driverId: '' }))
    .findLast(sees)
}

const formerMark = '（原车）'

/** Returns the vehicle's plate. Marks a former vehicle if its replacement has taken over the plate. */
export function nameOf(platform: WithTables, carId: string) {
  const { carNo } = vehicleOnRecord(platform, carId)
  const isTakenOver = !vehicles(platform).find(carId) && vehicles(platform).by('carNo', carNo).length > 0
  return isTakenOver ? carNo + formerMark : carNo
}

/** Returns a test for a search by plate. An exact match finds one vehicle, else parts of plates match. */
export function plateMatcher(platform: WithTables, text = ''): (carId: string) => boolean {
  const plate = text.trim()
  const former = plate.endsWith(formerMark)
  const ofPlate = (former ? formerVehicles(platform) : vehicles(platform)).by(
    'carNo',
    plate.replace(formerMark, ''),
  )
  if (ofPlate.length) return (carId) => ofPlate.some((vehicle) => vehicle.carId === carId)
  return (carId) =>
    !plate ||
    vehicleOnRecord(platform, carId).carNo.includes(plate) ||
    pasts(platform)
      .by('carId', carId)
      .some(({ was }) => was.carNo.includes(plate))
}

/** Tests whether a record matches a plate: the one that it was stored with, or the vehicle's current one. */
export const matchesPlate =
  (platform: WithTables) =>
  ({ carId, carNo }: { carId?: string; carNo: string }, text: string) =>
    includes(carNo, text) || Boolean(carId && plateMatcher(platform, text)(carId))

/** Returns a record's plate, followed by the vehicle's current one if they differ. */
export function plateWithCurrent(platform: WithTables, carId: string, carNo: string) {
  const now = vehicles(platform).find(carId)?.carNo ?? carNo
  return now === carNo ? carNo : `${carNo}（现${now}）`
}

/**
 * Finds the vehicle that had this plate at an earlier time. Users who enter something late know the plate of
 * that day, which a replacement may have taken over since.
 */
export function vehicleOfPlateAt(platform: WithTables, carId: unknown, time: string) {
  const { carNo, initalldate } = vehicleOnRecord(platform, carId)
  const then = vehicleAt(platform, carId, time)
  const bore = time >= initalldate && then.carNo === carNo
  if (bore) return then
  const former = formerVehicles(platform)
    .by('carNo', carNo)
    .toSorted((one, other) => one.initalldate.localeCompare(other.initalldate))
  return former.findLast((vehicle) => vehicle.initalldate <= time) ?? former[0] ?? then
}

/** The vehicle's unit approves and pays an application, even if another organisation files it. */
export const applyingUnit = (platform: WithTables, { orgId }: Vehicle) => unitOf(platform, orgId)

/** Returns when the insurance has to be renewed. The optional 商业险 counts only until it has expired. */
export const coveredUntil = ({ insnumberEdate, commercialUntil }: Vehicle, now: string) =>
  commercialUntil && commercialUntil >= now.slice(0, 10) && commercialUntil < insnumberEdate
    ? commercialUntil
    : insnumberEdate

/** The vehicles that were registered first fill the establishment; later ones are beyond it. */
export function isBeyondEstablishment(platform: WithTables, { orgId, carId, initalldate }: Vehicle) {
  const rank = (vehicle: Pick<Vehicle, 'carId' | 'initalldate'>) => vehicle.initalldate + vehicle.carId
  const earlier = vehicles(platform)
    .by('orgId', orgId)
    .filter((other) => rank(other) < rank({ carId, initalldate }))
  return earlier.length >= unitOf(platform, orgId).unitcarnum
}

/** Estimates the litres from displacement and seats. Returns 0 for an electric vehicle. */
export const litresPer100km = ({ carowner, loadnumber }: Vehicle) =>
  parseFloat(carowner) ? 4.2 + parseFloat(carowner) * 2 + loadnumber * 0.15 : 0

export const yuanPerLitre = 7.8
