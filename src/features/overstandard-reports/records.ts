import type { PurchaseRequest, PurchaseRow } from '@/features/establishment/purchase/records'

/** A purchase beyond the standard, as the older interface returns it. All values are strings. */
export interface Report {
  BizID: string
  GroupName: string
  /** Name of the contact. One of the lists uses `LinkMan` instead. */
  ContactPerson?: string
  LinkMan?: string
  ContactPhone: string
  CreateTime: string
  CarTotal?: string
  Vehicle?: string
  PersonNum?: string
  Matter?: string
  Cause?: string
  /** Paths of the pictures, with a leading "../". The `_Img` fields contain the same paths without it. */
  Img_Application?: string
  Certificate?: string
  Img_Application_Img?: string
  Certificate_Img?: string
  /** "0": no decision yet; "-1": approved; "-2": rejected; others: in progress. */
  FollowStatus: string
  /** "0" unless the request was revoked. */
  IsDel: string
}

/** A row of the approval list. */
export interface WaitingReport extends Report {
  statusDes: string
  /** What the user can do: "1" approve or reject; "2" confirm; "4" take back a decision. */
  Otype: string
  /** "3": the user can send the request to other leaders. "5": the user sees their comments. */
  UserType: string
}

/** A row of the query list. The flags are "1" for yes. */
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
  /** "1" for the default option. */
  Selected: string
}

/** An approval step, as the approval screen shows it. */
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

/** An entry in the history of a request. */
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

/** True if the user is a leader who still has to comment on the request. */
export const awaitsOpinion = ({ IsDel, IsSpecialLeader }: FoundReport) =>
  IsDel === '0' && IsSpecialLeader === '1'

const followTexts: Record<string, string> = { 0: '未受理', '-1': '已经通过', '-2': '未通过' }
export const getFollowText = ({ IsDel, FollowStatus }: Report) =>
  IsDel === '0' ? (followTexts[FollowStatus] ?? '已受理') : '已撤销'
