import type { Code } from '@/outside/backend'

/** A stored file, as records name it. */
export interface Attachment {
  annexurl: string
  annexname: string
}

/** The task at which a vehicle waits; a finished one has its process only. */
export interface TaskReference {
  taskId?: string
  processInstanceId: string
}

/** A vehicle that an application may name. */
export interface SelectableVehicle {
  carId: Code
  carNo: string
  /** Its department or fleet, and its unit. */
  orgName?: string
  unitId?: Code
  unitName?: string
  /** Vehicle type. */
  modelName?: string
  /** Brand. */
  comsolidversion?: string
  vin?: string
  engineid?: string
  assetCardNum?: string
  /** Day of registration. */
  initalldate?: string
  driverMiles?: Code
  /** "0" is no. */
  newEnergyFlag?: Code
  vehicleUse?: string
}

/** The vehicles that a unit may have and has, the latter also by their use. */
export type VehicleCondition = Record<
  | 'carOrgNum'
  | 'carRealNum'
  | 'communicationCar'
  | 'emergencyCar'
  | 'receptionCar'
  | 'carSecurity'
  | 'retirementCar'
  | 'otherCar',
  number
>

// Purchases and disposals are one record: a head, and a line for each vehicle.

export const fromWhere = { purchase: '0', disposal: '1' } as const
/** A purchase replaces a vehicle or adds one. */
export const orderStatus = { replacement: '0', addition: '1' } as const

export interface AssetHead {
  linkman: string
  linkmantel: string
  /** No screen shows these two; a resubmission sends them back as they came. */
  applyremark?: string
  firstlvlcomments?: string
  multifiles?: Attachment[]
}

/** A line as it is written. */
export interface SentAssetLine {
  did?: Code
  fromWhere: string
  orderstatus?: string
  /** The vehicle that goes. */
  carId?: Code
  carUnitId?: Code
  assetCardNumber?: string
  /** "是" or "否". */
  isKeepLicense?: string
  oldCarNature?: string
  /** The vehicle that comes: its brand, the code of its power, the text of its type. */
  carBrand?: string
  powerType?: string
  buyCarType?: string
  /** 0 is yes. */
  isnewenergy?: number
}

export interface AssetApplication {
  baseInfo: Omit<AssetHead, 'multifiles'> & { bizid?: string; orgId: Code }
  attachment: never[]
  multifiles: Attachment[]
  purchaseInfo: SentAssetLine[]
}

/** The files that come after the approval, each with its name. */
export interface AssetPapers {
  replyLetter?: string
  replayLetterName?: string
  disposalPlan?: string
  disposalPlanName?: string
  ladBill?: string
  ladBillName?: string
}

/** A line as it is read and listed, which is not as it was written. */
export interface AssetLine extends AssetPapers, TaskReference {
  did: Code
  /** The number of its application. */
  bizid: string
  orgId: Code
  orgName: string
  applyuser: Code
  createdate?: string
  /** Its stage and its progress. */
  flowstatus: Code
  endsttaus: Code
  /** 1: this user may withdraw it. */
  checkUndo?: Code
  orderstatus?: Code
  carUnitId?: Code
  carUnitName?: string
  /** The vehicle that goes. */
  carId?: Code
  oldcarno?: string
  cartype?: string
  carbrand?: string
  carvin?: string
  engineNumber?: string
  purchaseTime?: string
  carcurmileage?: Code
  assetCardNumber?: string
  /** Its use, as a purchase and as a disposal names it. */
  oldCarNature?: string
  carusing?: string
  /** 0 is no. */
  isKeepLicense?: Code
  /** The vehicle that comes: its brand, the text and the code of its power, its type. */
  carmodel?: string
  powerType?: string
  powerStr?: Code
  buyCarType?: string
  /** Of a purchase "是" or "否", for the vehicle that comes; of a disposal "0" for yes. */
  isnewenergy?: Code
}

// Plates

/** The stored path and the name of each of a vehicle's three pictures; "copy0f" has a zero. */
export type PlatePictures = Partial<
  Record<`${'oriInvoice' | 'copy0fInvoice' | 'dlicensePic'}Url${'' | 'Name'}`, string>
>

export interface PlateVehicle extends PlatePictures {
  oldcarno: string
  oldcarnocolor: string
  carvin: string
  /** The brand's name, not an id. */
  brandid: string
  displacement: string
  /** Text and code of the vehicle type. */
  carmodel?: string
  carmodelid?: Code
  /** Only in a vehicle that has just been picked. */
  carNo?: string
  oldcarid?: Code
}

export interface PlateApplication {
  groupid: Code
  groupname: string
  contactname: string
  contacttel: string
  orviCarnoApplydetailList: PlateVehicle[]
  multifiles: Attachment[]
}

/** One vehicle of an application, with the head of it. */
export interface PlateRow
  extends Omit<PlateApplication, 'orviCarnoApplydetailList'>, Omit<PlateVehicle, 'carmodel'> {
  applyid: string
  applyDetailId: Code
  createtime?: string
  /** Both hold the code of the vehicle type. */
  carModel?: Code
  carmodel?: Code
  /** The texts of its stage and of its progress. */
  approveStatus: string
  operationStatus: string
  checkUndo?: Code
  taskDTO?: TaskReference
  /** Added by the lists. */
  carModelStr?: string
  createtimeShort?: string
}

// Passes

/** A change of passes names no vehicle. */
export const applyType = { new: '0', change: '1' } as const

export interface PassVehicle {
  carid?: Code
  carno: string
  unitName: string
  /** Who uses it, and their post. */
  caruser: string
  cartype?: string
  brand: string
  /** Engine displacement. */
  discharge: string
}

export interface PassApplication {
  /** Only when it is sent again. */
  id?: Code
  applytype: string
  applyuser: string
  applyuserid: Code
  userid: Code
  groupid: Code
  groupname: string
  liaisonman: string
  liaisonphone: string
  carlist: PassVehicle[]
  multifiles: Attachment[]
}

/** One vehicle of an application, with the head of it. */
export interface PassRow extends Partial<PassVehicle> {
  id: Code
  groupname: string
  liaisonman: string
  liaisonphone: string
  applytype: Code
  applytypename: string
  applydate: string
  /** The texts of its stage and of its progress. */
  state: string
  lcstate: string
  multifiles?: Attachment[]
  taskDTO?: TaskReference
}
