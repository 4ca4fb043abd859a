import type { PurchaseRequest, PurchaseRow } from '@/features/establishment/purchase/records'

/** A purchase beyond the standard in the words of the older interface; everything is a text. */
export interface Report {
  BizID: string
  GroupName: string
  /** One of the lists calls the contact otherwise. */
  ContactPerson?: string
  LinkMan?: string
  ContactPhone: string
  CreateTime: string
  CarTotal?: string
  Vehicle?: string
  PersonNum?: string
  Matter?: string
  Cause?: string
  /** Stored pictures, and the same as the form reads them. */
  Img_Application?: string
  Certificate?: string
  Img_Application_Img?: string
  Certificate_Img?: string
  /** "0": nobody has decided yet. "-1" passed, "-2" did not. */
  FollowStatus: string
  /** "0": it stands. */
  IsDel: string
}

/** One that waits for the user. */
export interface WaitingReport extends Report {
  statusDes: string
  /** "1": to be approved or rejected; "2": to be confirmed; "4": may be taken back. */
  Otype: string
  /** "3": may send it to other leaders; "5": sees what those think of it. */
  UserType: string
}

/** What the user may do about one; "1" is yes. */
export interface FoundReport extends Report {
  IsSpecialLeader: string
  ApplyUser: string
  isSuperAdmin: string
}

export interface Defaults {
  GroupName: string
  UserName: string
  MobilePhone: string
  UnitRealCarNum: string
  UnitCarNum: string
  UnitPersonNum: string
}

export interface StatusOption {
  Txt: string
  Val: string
  /** "1": searched for at first. */
  Selected: string
}

/** A step as its approvers see it. */
export interface ApprovalRecord {
  UserType: string
  ApprovalTime: string
  RealName: string
  Result: string
  Comments?: string
}

export interface Review {
  RealName: string
  Comments?: string
}

/** A step as its history tells it. */
export interface Operation {
  UserName: string
  DeptName: string
  Comments?: string
  Des: string
  CreateDate: string
}

export interface Nature {
  DICTVALUE: string
  DESCRIPTION: string
}

export const requestOfReport = (
  report: Report,
): PurchaseRequest & Pick<PurchaseRow, 'id' | 'createTime'> => ({
  id: report.BizID,
  createTime: report.CreateTime,
  orgId: '',
  orgName: report.GroupName,
  contactPerson: report.ContactPerson ?? report.LinkMan ?? '',
  contactPhone: report.ContactPhone,
  carTotalCount: report.CarTotal ?? '',
  carEstablishmentCount: report.Vehicle ?? '',
  personEstablishmentCount: report.PersonNum ?? '',
  detail: report.Matter ?? '',
  applyReason: report.Cause ?? '',
  applicationLetterUrl: report.Img_Application ?? '',
  evidenceUrl: report.Certificate ?? '',
})

/** The user was sent it to read, and has not said yet what they think of it. */
export const awaitsOpinion = ({ IsDel, IsSpecialLeader }: FoundReport) =>
  IsDel === '0' && IsSpecialLeader === '1'

const followTexts: Record<string, string> = { 0: '未受理', '-1': '已经通过', '-2': '未通过' }
export const getFollowText = ({ IsDel, FollowStatus }: Report) =>
  IsDel === '0' ? (followTexts[FollowStatus] ?? '已受理') : '已撤销'
