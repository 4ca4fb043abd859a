import type { RowTask } from '@/features/applications/records'
import type { AttachmentReference } from '@/kit/asking/uploads'
import type { Code } from '@/outside/backend'

// A purchase or a disposal has a head with the common data, and a line for each vehicle.

export const fromWhere = { purchase: '0', disposal: '1' } as const
/** A purchase replaces a vehicle or adds one. */
export const orderStatus = { replacement: '0', addition: '1' } as const

export interface AssetHead {
  linkman: string
  linkmantel: string
  /** No screen shows `applyremark` and `firstlvlcomments`, but a resubmission has to send them back. */
  applyremark?: string
  firstlvlcomments?: string
  multifiles?: AttachmentReference[]
}

/** A line in a request. */
export interface SentAssetLine {
  did?: Code
  fromWhere: string
  orderstatus?: string
  /** The vehicle that is replaced or disposed of. */
  carId?: Code
  carUnitId?: Code
  assetCardNumber?: string
  /** "是" or "否". */
  isKeepLicense?: string
  oldCarNature?: string
  /** The new vehicle. `powerType` is a code, `buyCarType` a label. */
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

/** Paths and names of the files that users upload at the confirmation (`stage`) and in the steps after it. */
export interface AssetPapers {
  replyLetter?: string
  replayLetterName?: string
  disposalPlan?: string
  disposalPlanName?: string
  ladBill?: string
  ladBillName?: string
}

/** A line in a response. Several fields have other names or formats than in `SentAssetLine`. */
export interface AssetLine extends AssetPapers, RowTask {
  did: Code
  /** Application number. */
  bizid: string
  orgId: Code
  orgName: string
  applyuser: Code
  createdate?: string
  /** `flowstatus` is a code of `stage`, `endsttaus` a code of `progress`. */
  flowstatus: Code
  endsttaus: Code
  /** 1 if the user may withdraw the line. */
  checkUndo?: Code
  orderstatus?: Code
  carUnitId?: Code
  carUnitName?: string
  /** The vehicle that is replaced or disposed of. */
  carId?: Code
  oldcarno?: string
  cartype?: string
  carbrand?: string
  carvin?: string
  engineNumber?: string
  purchaseTime?: string
  carcurmileage?: Code
  assetCardNumber?: string
  /** Vehicle use: `oldCarNature` in a purchase, `carusing` in a disposal. */
  oldCarNature?: string
  carusing?: string
  carprice?: Code
  /** 0 is no. */
  isKeepLicense?: Code
  /** New vehicle: `carmodel` is the brand, `powerStr` the code of the energy type, `powerType` its label. */
  carmodel?: string
  powerType?: string
  powerStr?: Code
  buyCarType?: string
  /** Purchase: "是" or "否", about the new vehicle. Disposal: "0" for yes, about the old vehicle. */
  isnewenergy?: Code
}
