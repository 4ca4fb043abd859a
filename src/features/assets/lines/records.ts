import type { RowTask } from '@/features/applications/records'
import type { AttachmentReference } from '@/kit/asking/uploads'
import type { Code } from '@/outside/backend'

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
  multifiles?: AttachmentReference[]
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
  multifiles: AttachmentReference[]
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
export interface AssetLine extends AssetPapers, RowTask {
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
  carprice?: Code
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
