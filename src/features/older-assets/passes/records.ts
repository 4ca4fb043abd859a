import type { Code } from '@/outside/backend'

/** What is read has the names of what is sent, with a small letter first. */
export type Read<Sent> = { [Name in keyof Sent & string as Uncapitalize<Name>]: Sent[Name] }

/** The server wants them in this order. */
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
  /** The user and their post. */
  CarUserAndJob: string
  /** The brand's name, not an id. */
  BrandId: string
  CarModelId: Code
  Displacement: string
  /** Only shown. */
  CarModelName?: string
}

/** Where a vehicle stands, by the number of levels that have passed it. */
export const passStages = ['待处理人员审批', '待副处审批', '待处长审批', '待确认', '已确认']

/** One vehicle of an application, which goes its way by itself. */
export interface OlderPassRow extends Omit<Read<OlderPassVehicle>, 'brandId'> {
  applyDetailId: Code
  groupId: Code
  carBrand: string
  /** The place of its stage. */
  flowStatus: Code
  /** 0 while it waits there for the next one. */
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
  /** The number of pages. */
  pageIndex: number
  /** 0 in a unit that applies; 1 the handler, 2 the deputy, 3 the head of the office. */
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
  /** Without it, no pass can be asked for. */
  carDlicensePic: string
}

export interface PassLogEntry {
  OperationStatus: string
  CreateTime: string
  OperationRemark: string
  CreateUserName: string
  ApplyOpinion: string
}
