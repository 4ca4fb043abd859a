import type { RowTask } from '@/features/applications/records'
import type { AttachmentReference } from '@/kit/asking/uploads'
import type { Code } from '@/outside/backend'

/** Kinds of requests: to change the use of vehicles, to give them to another unit, to change the quota. */
export const adjustType = { use: '0', unit: '1', quota: '2' } as const
/** Names in the menu, which adds 申请, 审批 or 查询. */
export const adjustmentKinds: Record<string, string> = {
  [adjustType.use]: '使用性质调整',
  [adjustType.unit]: '车辆调剂',
  [adjustType.quota]: '车辆编制调整',
}
/** Names in the form's choice of a kind and on the approval screens. */
export const wishes: Record<string, string> = {
  [adjustType.use]: '使用性质调整',
  [adjustType.unit]: '单位间数量调整',
  [adjustType.quota]: '新增车辆编制',
}

export interface AdjustedCar {
  carNo: string
  /** The organisation to which the car belongs. */
  carOrgId: Code
  carOrgName: string
  carFrameNo: string
  carType: string
  useNature: string
  /** Label of the requested use, not its code. */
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
  /** Number of vehicles: present, allowed, requested. */
  carTotalSize: Code
  nowestablishmentCount: Code
  establishmentCount: Code
  /** Sent as empty strings, because no screen has fields for them. */
  applyReason: string
  applyUrl: string
  productionUrl: string
  /** A change of quota sends one placeholder with only this id. */
  carTable: (AdjustedCar | { establishCarId: '999999' })[]
  multifiles: AttachmentReference[]
}

export type EnteredAdjustment = Omit<AdjustmentRequest, 'applyReason' | 'applyUrl' | 'productionUrl'>

/** A request in a list. Its vehicles are decided together. */
export interface AdjustmentRow extends Omit<AdjustmentRequest, 'carTable'> {
  establishCarId: Code
  /** Number of the request, shown to users. */
  establishmentId: string
  carTable?: AdjustedCar[]
  applyTime: string
  approveStatus: string
  /** Label of the current approval step. */
  flowStatus?: string
  /** "1" if the user may withdraw the request. */
  checkUndo?: Code
  /** Username of the applicant. */
  createUser: string
  taskDTO?: RowTask
  /** Path and name of the official reply letter. */
  replyLetter?: string
  replayLetterName?: string
}

/** A vehicle that the user can select for a request. */
export interface AdjustableCar {
  carId: Code
  carNo: string
  orgName: string
  modelName: string
}

/** An approver's decision or a leader's comment on a request, as the pel service returns it. */
export interface AdjustmentOpinion {
  APPROVALMANNAME: string
  OPINION?: string
  /** "0" agreed, "1" rejected, "3" read. */
  RESULT: string
  /** Code of the dictionary `pelAdjustmentLevels`, or "11" for the final confirmation. */
  APPROVALLEVEL: string
  APPROVALDATE: Code
}
