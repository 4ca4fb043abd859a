import type { RowTask } from '@/features/applications/records'
import type { AttachmentReference } from '@/kit/asking/uploads'
import type { Code } from '@/outside/backend'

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
  multifiles: AttachmentReference[]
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
  /** The plate that the vehicle was given. */
  newcarno?: string
  applyuserid?: Code
  checkUndo?: Code
  taskDTO?: RowTask
  /** Added by the lists. */
  carModelStr?: string
  createtimeShort?: string
}
