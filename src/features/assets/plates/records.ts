import type { RowTask } from '@/features/applications/records'
import type { AttachmentReference } from '@/kit/asking/uploads'
import type { Code } from '@/outside/backend'

/** Stored path and name of each of a vehicle's three pictures. `copy0f` is spelled with a zero. */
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
  /** Label of the vehicle type. `carmodelid` is its code. */
  carmodel?: string
  carmodelid?: Code
  /** Only if the user has just picked the vehicle. */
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

/** One vehicle, together with the head of its application. */
export interface PlateRow
  extends Omit<PlateApplication, 'orviCarnoApplydetailList'>, Omit<PlateVehicle, 'carmodel'> {
  applyid: string
  applyDetailId: Code
  createtime?: string
  /** Code of the vehicle type, which the server sends under both names. */
  carModel?: Code
  carmodel?: Code
  /** Labels of the stage (`approveStatus`) and of the progress (`operationStatus`). */
  approveStatus: string
  operationStatus: string
  /** The vehicle's new plate. */
  newcarno?: string
  applyuserid?: Code
  checkUndo?: Code
  taskDTO?: RowTask
  /** Added by `usePlates`. */
  carModelStr?: string
  createtimeShort?: string
}
