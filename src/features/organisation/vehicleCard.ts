import { type Code, get, mapBody } from '@/outside/backend'
import { dataGiven } from '@/outside/success'

/** The master data of a vehicle. Members that end in "Str" or "str" are the labels of codes. */
export interface VehicleCard {
  carId: Code
  carNo: string
  /** Body colour. */
  carOpatype?: string
  /** The organisation to which the vehicle belongs. `GROUPID` and `GROUPNAME` have the same values. */
  orgId?: Code
  orgName?: string
  GROUPID?: Code
  GROUPNAME?: string
  unitId?: Code
  unitName?: string
  areaCode?: string
  platecolor?: Code
  platecolorStr?: string
  /** Vehicle type. */
  tCarModelId?: Code
  tcarModelIdStr?: string
  /** Purpose of use (使用性质). */
  carUseidStr?: string
  powertypestr?: string
  /** Vehicle mark (车辆标识). */
  tireTlimitStr?: string
  gaintypeStr?: string
  /** 1 means yes. `isexceed`: equipped above the standard; `isstaffing`: counted in the establishment. */
  isexceed?: Code
  isstaffing?: Code
  /** Identification code, frame number, engine number. */
  carHardwareid?: string
  vin?: string
  engineid?: string
  /** Brand. */
  comsolidversion?: string
  /** Engine displacement. */
  carowner?: string
  /** Approved seats. */
  loadnumber?: Code
  initalldate?: string
  /** Purchase price and book value in units of 10,000 yuan. */
  flowerlimit?: Code
  bookprice?: Code
  /** Kilometres. */
  driverMiles?: Code
  /** Depreciation method, a key of `depreciation`, and period in years. */
  depretype?: Code
  deprelimit?: Code
  /** SIM card number, serial number and model of the terminal. */
  keyId?: string
  termid?: string
  equipmentType?: string
  etcNumber?: string
  oilcardno?: string
  passNo?: string
  /** Expiry dates of the insurance and of the annual inspection. */
  insnumberEdate?: string
  buyDate?: string
  /** The driver assigned to the vehicle, if any. */
  driverId?: Code
  driverName?: string
  driverPhone?: string
  /** Paths of pictures: vehicle body, vehicle licence, special equipment. */
  carPic?: string
  dlicensePic?: string
  carownerAdr?: string
}

/** Labels of the depreciation methods, by `depretype`. */
export const depreciation: Record<Code, string> = {
  0: '年限平均法',
  1: '工作量法',
  2: '双倍余额递减法',
  3: '数总和法',
  4: '其他',
}

export const readVehicleCard = (carId: Code) =>
  mapBody(
    get<{ data: VehicleCard }>('/api/getCarDetail', { query: { carId }, success: dataGiven }),
    ({ data }) => data,
  )

/** Returns `undefined` if the request fails. */
export async function fetchVehicleCard(carId: Code) {
  const reply = await readVehicleCard(carId)
  return reply.ok ? reply.body : undefined
}

/** Adds 00:00:00 to a date without a time, because the server expects both. An empty string stays empty. */
export const withTime = (date = '') => (date && date.length <= 10 ? `${date} 00:00:00` : date)
