import type { RowTask } from '@/features/applications/records'
import type { AttachmentReference } from '@/kit/asking/uploads'
import type { Code } from '@/outside/backend'

/** A unit asks for another use of vehicles, for another unit to have them, or to have more or fewer. */
export const adjustType = { use: '0', unit: '1', quota: '2' } as const
/** As the menu calls them, in front of 申请, 审批 and 查询. */
export const adjustmentKinds: Record<string, string> = {
  [adjustType.use]: '使用性质调整',
  [adjustType.unit]: '车辆调剂',
  [adjustType.quota]: '车辆编制调整',
}
/** As the form calls them where it lets one choose, and so do its approvers. */
export const wishes: Record<string, string> = {
  [adjustType.use]: '使用性质调整',
  [adjustType.unit]: '单位间数量调整',
  [adjustType.quota]: '新增车辆编制',
}

export interface AdjustedCar {
  carNo: string
  /** The organisation that holds it. */
  carOrgId: Code
  carOrgName: string
  carFrameNo: string
  carType: string
  useNature: string
  /** The text of its future use. */
  toUseNature: string
  toOrgId: Code
  toOrgName: string
}

export interface AdjustmentRequest {
  applyOrgId: Code
  applyOrgName: string
  contactPerson: string
  contactPhone: string
  adjustType: string
  /** The vehicles that the unit has, may have, and wants to be allowed. */
  carTotalSize: Code
  nowestablishmentCount: Code
  establishmentCount: Code
  /** No screen asks for these. */
  applyReason: string
  applyUrl: string
  productionUrl: string
  /** A change of quota sends a single row with nothing but this id. */
  carTable: (AdjustedCar | { establishCarId: '999999' })[]
  multifiles: AttachmentReference[]
}

export type EnteredAdjustment = Omit<AdjustmentRequest, 'applyReason' | 'applyUrl' | 'productionUrl'>

/** A request as it is listed; it is decided as a whole. */
export interface AdjustmentRow extends Omit<AdjustmentRequest, 'carTable'> {
  establishCarId: Code
  /** The number of the request. */
  establishmentId: string
  carTable?: AdjustedCar[]
  applyTime: string
  approveStatus: string
  /** Where it waits, as a text. */
  flowStatus?: string
  /** "1": this user may withdraw it. */
  checkUndo?: Code
  /** The account that has filed it. */
  createUser: string
  taskDTO?: RowTask
  /** The answer to the request. */
  replyLetter?: string
  replayLetterName?: string
}

/** A vehicle that a request may name. */
export interface AdjustableCar {
  carId: Code
  carNo: string
  orgName: string
  modelName: string
}

/** A decision on a request, or what a leader thought of it, as the pel service tells it. */
export interface AdjustmentOpinion {
  APPROVALMANNAME: string
  OPINION?: string
  /** "0" agreed, "1" rejected, "3" read. */
  RESULT: string
  /** Of the dictionary `pelAdjustmentLevels`, or "11": the confirmation. */
  APPROVALLEVEL: string
  APPROVALDATE: Code
}
