import dayjs from 'dayjs'
import type { VehicleRecord } from '../../../src/features/pel/records.ts'
import { dictionary, labelOf } from '../../core/dictionaries.ts'
import { organisations, unitOf } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import {
  filter,
  type Filters,
  includes,
  isSameValue,
  notAfter,
  notBefore,
  type Query,
} from '../../core/queries.ts'
import type { WithTables } from '../../core/records.ts'
import { staff } from '../../core/rights.ts'
import { maySeeFleet, type User } from '../../core/users.ts'
import { findVehicles } from '../fleet/index.ts'
import { formerVehicles, type Vehicle } from '../fleet/vehicles.ts'
import { pelPage } from './pages.ts'
import { pelUser } from './users.ts'

/** The brands that the client offers by name. "其他" and "Other" search for all others. */
const brands = ['大众', '本田', '别克', '起亚', '荣威', '雪佛兰', '依维柯', '北京现代', '江铃']

/** `leftOn` is set for vehicles that have left the fleet. */
type Listed = Vehicle & { leftOn?: string }

/** Serves three vehicle lists. `getCarNoInfo` has other parameter names than the first two. */
export function serveVehicles(platform: Platform) {
  const { pel } = platform
  const held = (user: User) => findVehicles(platform, user, {})

  pel<Query>('VehicleManagement/queryVehicleManagement', staff, ({ user, body }) =>
    list(platform, user, held(user), body),
  )
  pel<Query>('VehicleManagement/queryDisposalManagement', staff, ({ user, body }) => {
    const sees = maySeeFleet(platform, user)
    const gone = formerVehicles(platform).rows.filter(({ orgId }) => sees(orgId))
    return list(platform, user, gone, body)
  })
  pel<Query>('VehicleManagement/getCarNoInfo', staff, ({ user, body }) => {
    const { pageInfo } = list(platform, user, held(user), {
      ...body,
      groupName: body.deptName,
      vin: body.VIN,
      vehicleType: body.carType,
      carNO: body.carNo,
      powerType: body.POWERTYPE,
      brand: body.BRAND,
      carColor: body.CARCOLOR,
      category: body.syxz,
    })
    // The client shows `IDENTIFICATION` of this list unchanged, so it needs the label.
    const named = pageInfo.list.map((car) => ({ ...car, IDENTIFICATION: marking(car) }))
    return { pageInfo: { ...pageInfo, list: named } }
  })
  pel('getSubAreaList', staff, ({ user }) => {
    const inView = new Set(held(user).map(({ areaCode }) => areaCode))
    return { listData: [...inView].map((CODE) => ({ CODE, NAME: areaName(platform, CODE) })) }
  })
}

function list(platform: WithTables, user: User, vehicles: readonly Listed[], query: Query) {
  const own = pelUser(platform, user).AREACODE
  // The user's own area code stands for all vehicles that they see, so it doesn't filter.
  const area = [query.subArea, query.areaCode].find((code) => code && code !== own)
  const found = filter(vehicles, { ...query, area: area ?? '' }, filters(platform))
  const newest = found.toSorted((one, other) => day(other).localeCompare(day(one)))
  const { list, ...rest } = pelPage(newest, query)
  return { pageInfo: { ...rest, list: list.map((vehicle) => record(platform, vehicle)) } }
}

const filters = (platform: WithTables): Filters<Listed> => ({
  groupName: (vehicle, name) => unitOf(platform, vehicle.orgId).orgName === name,
  superGroup: (vehicle, name) => superior(platform, vehicle) === name,
  area: ({ areaCode }, code) => areaCode === code,
  vin: ({ vin }, text) => includes(vin, text),
  vehicleType: ({ tCarModelId }, code) => isSameValue(tCarModelId, code),
  carNO: ({ carNo }, text) => includes(carNo, text),
  engineNum: ({ engineid }, text) => includes(engineid, text),
  discharge: ({ carowner }, code) => isSameValue(band(parseFloat(carowner), 1.6, 1.8, 2.5), code),
  powerType: ({ powertype }, code) => isSameValue(powertype, code),
  brand: ({ comsolidversion }, name) =>
    ['其他', 'Other'].includes(name)
      ? !brands.some((brand) => includes(comsolidversion, brand))
      : includes(comsolidversion, name),
  carColor: ({ carOpatype }, text) => includes(carOpatype, text),
  category: ({ carUseid }, code) => isSameValue(carUseid, code),
  price: ({ flowerlimit }, code) => isSameValue(band(flowerlimit, 12, 18, 25), code),
  managementType: (vehicle, code) => wayOut(vehicle) === code,
  startDate: (vehicle, bound) => notBefore(day(vehicle), bound),
  endDate: (vehicle, bound) => notAfter(day(vehicle), bound),
})

/** Returns the code of the range that contains the value, or "" for 0 and NaN, as with electric engines. */
const band = (value: number, ...limits: number[]) =>
  value ? 1 + limits.filter((limit) => value > limit).length : ''

/** The date that the lists show: when the vehicle left or, before that, when it was registered. */
const day = ({ leftOn, initalldate }: Listed) => (leftOn ?? initalldate).slice(0, 10)

const [scrapped, sold] = dictionary('pelDisposals').map(({ dicValue }) => String(dicValue))
/** Vehicles that reached their service life (`deprelimit`, in years) were scrapped, younger ones sold. */
function wayOut({ leftOn, initalldate, deprelimit }: Listed) {
  if (!leftOn) return undefined
  return dayjs(leftOn).diff(initalldate, 'year') >= deprelimit ? scrapped : sold
}

const superior = (platform: WithTables, { orgId }: Vehicle) =>
  organisations(platform).find(unitOf(platform, orgId).parentId)?.orgName

/** Returns the name of the city with this area code, or "省本级" for all other codes. */
const areaName = (platform: WithTables, code: string) =>
  organisations(platform)
    .by('areaCode', code)
    .find(({ institutionallevel }) => institutionallevel === '2')?.orgName ?? '省本级'

const codeOf = (name: Parameters<typeof dictionary>[0], text: string) =>
  dictionary(name).find(({ dicDisplay }) => dicDisplay === text)?.dicValue

const marking = ({ IDENTIFICATION }: VehicleRecord) => labelOf('pelMarkings', IDENTIFICATION)

const record = (platform: WithTables, vehicle: Listed): VehicleRecord => ({
  CARNO: vehicle.carNo,
  VIN: vehicle.vin,
  BRAND: vehicle.comsolidversion,
  GROUPNAME: unitOf(platform, vehicle.orgId).orgName,
  SUPERGROUP: superior(platform, vehicle),
  AREANAME: areaName(platform, vehicle.areaCode),
  AREACODE: vehicle.areaCode,
  VEHICLETYPE: vehicle.tCarModelId,
  CARNOCOLOR: vehicle.platecolor,
  ENGINENUM: vehicle.engineid,
  DISCHARGE: vehicle.carowner,
  CARCOLOR: vehicle.carOpatype,
  POWERTYPE: vehicle.powertype,
  CATEGORY: vehicle.carUseid,
  IDENTIFICATION: codeOf('pelMarkings', vehicle.tireTlimitStr),
  PURCHASEPRICE: vehicle.flowerlimit,
  OBTAINDATE: dayjs(vehicle.initalldate).valueOf(),
  OBTAINTYPE: codeOf('pelAcquisitions', vehicle.gaintypeStr),
  MANAGEMENTTYPE: wayOut(vehicle),
  MANAGEMENTDATESTR: vehicle.leftOn && day(vehicle),
})
