import type { Code } from '@/outside/backend'

export interface PlateRequest {
  GroupName: string
  ContactName: string
  ContactTel: string
  ApplyRemark?: string
  ApplyLetterFile?: string
  /** Screens show and change only the first vehicle. */
  ApplyDetailList: OlderPlateVehicle[]
}

/** Fields that a vehicle gets when its plate is registered. */
export interface Registration {
  NewCarNo: string
  CarPhoto: string
  DrivingLicenseOriginal: string
  HandlerId: Code
  HandlerName: string
  HandlertTel: string
  NewCarNoColorName?: string
  CarIdentificationName?: string
}

export interface OlderPlateVehicle extends Partial<Registration> {
  ApplyDetailId: Code
  CreateTime: string
  GroupId: Code
  GroupName: string
  OldCarId: Code
  OldCarNo: string
  OldCarNoColor: Code
  OldCarNoColorName: string
  CarVin: string
  /** The brand's name, not an id. */
  BrandId: string
  CarModelId: Code
  CarModelName: string
  Displacement: string
  PurchaseInvoiceOriginal?: string
  PurchaseInvoiceCopy?: string
  DrivingLicenseCopy?: string
}

export interface OlderPlateRow {
  applyDetailId: Code
  groupName: string
  carVin: string
  carBrand: string
  carModelName: string
  carDisplacement: string
  oldCarNo: string
  oldCarNoColorName: string
  contactName: string
  contactTel: string
  createTime: string
  /** 1 once the vehicle is registered. */
  isHandled: Code
  isHandledName: string
  flowStatus: Code
  operationStatus: Code
  createUserId: Code
  /** Negative while the applicant can correct the request. */
  viewStatus: Code
}

export interface SelectablePlate {
  carId: Code
  carNo: string
  carNoColor: Code
  carNoColorName: string
  carGroupName: string
  carModelId: Code
  carModelName: string
  carVin: string
  carBrand: string
  carDisplacement: string
}

/** A page of a list. `pageIndex` is the number of pages, despite its name. */
export interface PlatePage<Row> {
  totalCount: number
  pageIndex: number
  dataList: Row[]
}

export interface PlateLogEntry {
  CreateUserName: string
  GroupName: string
  ApprovelRemark: string
  OperationRemark: string
  CreateTime: string
}

export interface Handler {
  UserId: Code
  RealName: string
  UserPhone: string
}
export interface Mark {
  DICTVALUE: Code
  DESCRIPTION: string
}
export interface CarModel {
  MODEL_ID: Code
  MODEL_NAME: string
}
export interface OtherLeader {
  UserID: Code
  RealName: string
}

/** One decision of a batch. */
export interface PlateDecision {
  ApplyDetailId: Code
  FlowStatus: Code
  OperationStatus: Code
  ApplyOpinion: string
  IsAgreed: boolean
  OtherLeaderIdList?: Code[]
}

/** Colours by their code in the older interface. The dictionary `plateColours` has other codes. */
export const plateColours: Record<string, string> = {
  1: '蓝色',
  2: '黄色',
  3: '黑色',
  4: '白色',
  5: '绿色',
  6: '黄绿',
  7: '农黄',
  9: '其他',
}
