import type { Code } from '@/outside/backend'

/** Responses use the field names of requests, but with a lower-case first letter. */
export type Read<Sent> = { [Name in keyof Sent & string as Uncapitalize<Name>]: Sent[Name] }

/** The server expects the fields in this order. */
export interface OlderPassHead {
  AdministrativeJob: string
  AdministrativePerson: string
  AdministrativePostcode: string
  AdministrativeTel: string
  ApplyFormFile: string
  ApplyLetterFile: string
  ApplyRemark: string
  CarPassDetailList: OlderPassVehicle[]
  ChargeFax: string
  ChargeJob: string
  ChargePerson: string
  ChargeTel: string
  ContactName: string
  ContactTel: string
  GroupId: string
  GroupName: string
  LeaderName: string
}

export interface OlderPassVehicle {
  CarOwner: string
  CarNo: string
  CarId: Code
  /** Name and position of the person who uses the vehicle. */
  CarUserAndJob: string
  /** The brand's name, not an id. */
  BrandId: string
  CarModelId: Code
  Displacement: string
  /** Only for display, not sent. */
  CarModelName?: string
}

/** Labels of the stages. The index is the number of levels that have approved the vehicle. */
export const passStages = ['待处理人员审批', '待副处审批', '待处长审批', '待确认', '已确认']

/** One vehicle of an application, which is approved independently of the others. */
export interface OlderPassRow extends Omit<Read<OlderPassVehicle>, 'brandId'> {
  applyDetailId: Code
  groupId: Code
  carBrand: string
  /** Index in `passStages`. */
  flowStatus: Code
  /** 0 while the vehicle waits for the next level. */
  operationStatus: Code
  statusRemark?: string
  createTime?: string
}

type Level = 'minister' | 'deputyDirector' | 'director'

export interface OlderPassRecord
  extends
    Partial<Omit<Read<OlderPassHead>, 'carPassDetailList'>>,
    Partial<Record<`${Level}Approve${'OperationStatus' | 'Opinion'}`, string>> {
  applyDetailId: Code
  createTime: string
  applyDetailList: OlderPassRow[]
}

export interface PassList {
  /** The number of pages, despite the field's name. */
  pageIndex: number
  /** 0 for users who apply. Approvers have their level: 1 处理人员, 2 副处长, 3 处长. */
  userType: Code
  currentUserGroupId: Code
  dataList: OlderPassRow[]
}

export interface OlderSelectableVehicle {
  carId: Code
  carNo: string
  carGroupName: string
  carModelName: string
  carModelId: Code
  carVin: string
  carBrand: string
  /** 1 for a vehicle without a displacement. */
  carLen?: Code
  carDisplacement?: string
  /** Path of the photo of the vehicle licence (行驶证), which is required for a pass. */
  carDlicensePic: string
}

export interface PassLogEntry {
  OperationStatus: string
  CreateTime: string
  OperationRemark: string
  CreateUserName: string
  ApplyOpinion: string
}
