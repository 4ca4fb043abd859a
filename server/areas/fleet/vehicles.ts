import { isDepartment, isWithin, organisation, orgTypes, unitOf } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { includes } from '../../core/queries.ts'
import { defineTable, type WithTables, nextKey } from '../../core/records.ts'
import { ofFleet, owned } from '../../core/rights.ts'

/** One vehicle with its terminal. Codes are values of the dictionaries; their texts are made on reading. */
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
  /** Whether it may be held where the establishment has no place for it. */
  overOrgApproval: '0' | '1'
  carHardwareid: string
  vin: string
  engineid: string
  /** Brand. */
  comsolidversion: string
  /** Engine displacement; 0 of an electric one. */
  carowner: string
  loadnumber: number
  initalldate: string
  /** Purchase price and book value in units of 10,000 yuan. */
  flowerlimit: number
  bookprice: number
  /** Kilometres before its first trip on record; `odometer` tells today's. */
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
  /** The days on which its 交强险 and its inspection run out; they follow the costs of those kinds. */
  insnumberEdate: string
  buyDate: string
  /** The same for its 商业险, where it has one. */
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

export const vehicles = owned(defineTable<Vehicle>('vehicles', 'carId'), '车辆', ofFleet)
export const drivers = owned(defineTable<Driver>('drivers', 'driverId'), '司机', ofFleet)

/** What a unit holds with all below it. The companies' cars are not the province's. */
export const vehiclesWithin = (platform: WithTables, top: string) =>
  vehicles(platform).rows.filter(
    ({ orgId }) =>
      orgId === top ||
      (isWithin(platform, orgId, top) && organisation(platform, orgId).orgType !== orgTypes.leasing),
  )

/** Where the vehicles of an organisation are looked for: departments have none, their unit's serve them. */
export function holderFor(platform: WithTables, orgId = '') {
  return isDepartment(platform, orgId) ? unitOf(platform, orgId).orgId : orgId
}

/** Disposed of: they stand in no list of the fleet, but trips and costs still name them. */
export const formerVehicles = defineTable<Vehicle & { leftOn: string }>('formerVehicles', 'carId')

/** The vehicle that a record of the past names, also when it has left the fleet since. */
export const vehicleOnRecord = (platform: WithTables, carId: unknown) =>
  vehicles(platform).find(carId) ?? formerVehicles(platform).get(carId)

/** Of these a request may name one. */
export const vehiclesOnRecord = owned(
  (platform: WithTables) => ({
    key: 'carId' as const,
    get: (carId: unknown) => vehicleOnRecord(platform, carId),
    rows: vehicles(platform).rows,
  }),
  '车辆',
  ofFleet,
)

export const whyEnded = { disposed: '车辆已处置，申请终止', moved: '车辆已调整至其他单位，申请终止' }

/** Why nothing more comes of what a unit was granted for a vehicle, once it has that no more. */
export function whyPointless(platform: WithTables, { carId, orgId }: { carId: string; orgId: string }) {
  const vehicle = vehicles(platform).find(carId)
  if (!vehicle) return whyEnded.disposed
  return isWithin(platform, vehicle.orgId, orgId) ? undefined : whyEnded.moved
}

type Bearing = Pick<Vehicle, 'carNo' | 'platecolor' | 'orgId' | 'areaCode'>

/** What was otherwise with a vehicle until then. */
interface Past {
  id: string
  carId: string
  until: string
  was: Bearing
}

const pasts = defineTable<Past>('vehiclePasts', 'id')

/** A vehicle has another plate, or another fleet, from now on. */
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

/** Whoever waits for a vehicle, or looks up what was asked for it, goes by the plate that it bears now. */
export const whenReplated = (follow: Follower) => void followers.carNo.push(follow)

/** What its fleet has arranged for a vehicle ends when that gives it away. */
export const whenMoved = (follow: Follower) => void followers.orgId.push(follow)

const leaving: ((platform: WithTables, carId: string) => boolean)[] = []

/** A business tells by this which vehicles only wait for the last word before they leave their fleet. */
export const whileLeaving = (tells: (platform: WithTables, carId: string) => boolean) =>
  void leaving.push(tells)

/** Why a vehicle is sent on no new trip, which would hold up its leaving. */
export const whyKept = (platform: WithTables, { carId, carNo }: Pick<Vehicle, 'carId' | 'carNo'>) =>
  leaving.some((tells) => tells(platform, carId)) ? `车辆${carNo}正待确认处置或调剂，不能派车` : undefined

/** The vehicle that bears a plate, or was the last to bear it. */
export const vehicleOfPlate = (platform: WithTables, carNo = '') =>
  vehicles(platform).by('carNo', carNo)[0] ??
  vehicles(platform).find(pasts(platform).rows.findLast(({ was }) => was.carNo === carNo)?.carId)

/** The vehicle as it was then: what it did and cost stays with the fleet and the plate of that time. */
export function vehicleAt(platform: WithTables, carId: unknown, time = '9999') {
  const vehicle = vehicleOnRecord(platform, carId)
  const past = pasts(platform)
    .by('carId', vehicle.carId)
    .find(({ until }) => time < until)
  return past ? { ...vehicle, ...past.was } : vehicle
}

/** The fleets that had the vehicle, today's first. */
export const holdersOf = (platform: WithTables, { carId, orgId }: Pick<Vehicle, 'carId' | 'orgId'>) => [
  orgId,
  ...pasts(platform)
    .by('carId', carId)
    .map(({ was }) => was.orgId)
    .reverse(),
]

/** The last vehicle to bear this very plate in one of these fleets, where none of them has such a one any more. */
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

/** Who has given a vehicle away knows it as it was then, and nothing of where it is now. */
export function asKnownTo(platform: WithTables, sees: (vehicle: Vehicle) => boolean, vehicle: Vehicle) {
  if (sees(vehicle)) return vehicle
  return pasts(platform)
    .by('carId', vehicle.carId)
    .map(({ was }) => ({ ...vehicle, ...was, driverId: '' }))
    .findLast(sees)
}

const formerMark = '（原车）'

/** A replacement may have taken over the plate; then the former vehicle is told from it. */
export function nameOf(platform: WithTables, carId: string) {
  const { carNo } = vehicleOnRecord(platform, carId)
  const isTakenOver = !vehicles(platform).find(carId) && vehicles(platform).by('carNo', carNo).length > 0
  return isTakenOver ? carNo + formerMark : carNo
}

/** Which vehicles a search names: the one of this very plate, else all that bear or bore it in part. */
export function searchFor(platform: WithTables, text = ''): (carId: string) => boolean {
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

/** Records keep the plate of their day, and are found by today's too. */
export const bears =
  (platform: WithTables) =>
  ({ carId, carNo }: { carId?: string; carNo: string }, text: string) =>
    includes(carNo, text) || Boolean(carId && searchFor(platform, text)(carId))

/** The plate of an earlier day, with the one by which people know the vehicle now. */
export function plateThen(platform: WithTables, carId: string, carNo: string) {
  const now = vehicles(platform).find(carId)?.carNo ?? carNo
  return now === carNo ? carNo : `${carNo}（现${now}）`
}

/**
 * Who enters something of an earlier day has the plate of that day before them. A replacement that bears it by now did
 * not then.
 */
export function bearerOn(platform: WithTables, carId: unknown, time: string) {
  const { carNo, initalldate } = vehicleOnRecord(platform, carId)
  const then = vehicleAt(platform, carId, time)
  const bore = time >= initalldate && then.carNo === carNo
  if (bore) return then
  const former = formerVehicles(platform)
    .by('carNo', carNo)
    .toSorted((one, other) => one.initalldate.localeCompare(other.initalldate))
  return former.findLast((vehicle) => vehicle.initalldate <= time) ?? former[0] ?? then
}

/** Whoever files it, an application is approved and paid by its vehicle's unit. */
export const applyingUnit = (platform: WithTables, { orgId }: Vehicle) => unitOf(platform, orgId)

/** When somebody has to see to its cover: the earlier end counts, but nobody has to renew a 商业险. */
export const coveredUntil = ({ insnumberEdate, commercialUntil }: Vehicle, now: string) =>
  commercialUntil && commercialUntil >= now.slice(0, 10) && commercialUntil < insnumberEdate
    ? commercialUntil
    : insnumberEdate

/** The places of an establishment belong to the vehicles that were registered first. */
export function isBeyondEstablishment(platform: WithTables, { orgId, carId, initalldate }: Vehicle) {
  const rank = (vehicle: Pick<Vehicle, 'carId' | 'initalldate'>) => vehicle.initalldate + vehicle.carId
  const earlier = vehicles(platform)
    .by('orgId', orgId)
    .filter((other) => rank(other) < rank({ carId, initalldate }))
  return earlier.length >= unitOf(platform, orgId).unitcarnum
}

/** What a vehicle burns on 100 km, going by its engine and its seats. */
export const litresPer100km = ({ carowner, loadnumber }: Vehicle) =>
  parseFloat(carowner) ? 4.2 + parseFloat(carowner) * 2 + loadnumber * 0.15 : 0

export const yuanPerLitre = 7.8
