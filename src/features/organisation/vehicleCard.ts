import { type Code, get, partOf } from '@/outside/backend'
import { dataGiven } from '@/outside/success'

/** The record of one vehicle. Members that end in "Str" or "str" are texts of codes. */
export interface VehicleCard {
  carId: Code
  carNo: string
  /** Body colour. */
  carOpatype?: string
  /** The organisation that holds the vehicle; some forms read it as `GROUPID` and `GROUPNAME`. */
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
  /** Use nature. */
  carUseidStr?: string
  powertypestr?: string
  /** Vehicle mark. */
  tireTlimitStr?: string
  gaintypeStr?: string
  /** 1: equipped above the standard; counted in the establishment. */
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
  /** Depreciation: its method and its years. */
  depretype?: Code
  deprelimit?: Code
  /** Communication card, serial number and model of the terminal. */
  keyId?: string
  termid?: string
  equipmentType?: string
  etcNumber?: string
  oilcardno?: string
  passNo?: string
  /** Days of the insurance and of the annual inspection. */
  insnumberEdate?: string
  buyDate?: string
  /** The vehicle's own driver; absent when it has none. */
  driverId?: Code
  driverName?: string
  driverPhone?: string
  /** Stored pictures: body, driving licence, special equipment. */
  carPic?: string
  dlicensePic?: string
  carownerAdr?: string
}

/** How a vehicle loses its value, by `depretype`. */
export const depreciation: Record<Code, string> = {
  0: '年限平均法',
  1: '工作量法',
  2: '双倍余额递减法',
  3: '数总和法',
  4: '其他',
}

export const readVehicleCard = (carId: Code) =>
  partOf(
    get<{ data: VehicleCard }>('/api/getCarDetail', { query: { carId }, success: dataGiven }),
    ({ data }) => data,
  )

/** Nothing when the card cannot be had: what would have been filled from it keeps its value. */
export async function fetchVehicleCard(carId: Code) {
  const reply = await readVehicleCard(carId)
  return reply.ok ? reply.body : undefined
}

/** A day of the card as forms send it, with a time; an empty one stays empty. */
export const withTime = (date = '') => (date && date.length <= 10 ? `${date} 00:00:00` : date)
