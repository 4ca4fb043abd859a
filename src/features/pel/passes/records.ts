import type { Code } from '@/outside/backend'

export const pelApplyType = { new: '0', change: '1' } as const

/** Fields for the people responsible for an application, each with its label and maximum length. */
export const headEntries = {
  CHARGELEADER: ['分管领导:', 13],
  LIAISONMAN: ['联系人:', 13],
  LIAISONPHONE: ['联系人手机号:', 11],
  ADMINISTRAYTOR: ['行政负责人:', 13],
  ADMINISTRAYTORDUTY: ['行政负责人职务:', 13],
  ADMINISTRAYTORPHONE: ['行政负责人手机号:', 11],
  POSTCODE: ['邮编:', 11],
  CARMANAGE: ['车管负责人:', 13],
  CARMANAGEDUTY: ['车管负责人职务:', 13],
  CARMANAGEPHONE: ['车管负责人手机号:', 11],
  FAX: ['传真:', 11],
} as const
export type HeadEntry = keyof typeof headEntries

/** Fields for each vehicle of an application, with their labels and maximum lengths. */
export const carEntries = {
  CARNO: ['车牌号：', 8],
  CAROWNER: ['车辆所有人：', 10],
  CARUSER: ['使用人及职务：', 15],
  BRAND: ['品牌型号：', 10],
  CARTYPE: ['车辆类型：', 8],
} as const
export type CarEntry = keyof typeof carEntries

export interface PelPassHead extends Record<HeadEntry, string> {
  APPLYTYPE: string
  APPLYREASON: string
  /** The paths of the uploaded application letter and claim form. */
  FILE: string
  FILETABLE: string
}

export interface PassCar extends Record<CarEntry, string> {
  /** The code of the engine displacement. */
  DISCHARGE: string
  /** Only for a change: the number, the plate and the id of the existing pass. */
  CORRCARD?: string
  CARNOCHANGE?: string
  OLDAPPLYID?: Code
}

export interface PelPassApplication extends PelPassHead {
  GROUPNAME: string
  USERID: Code
  areaCode: string
  LIST: PassCar[]
}

/** One vehicle of an application, with the fields of the application. Only the `ID` is always present. */
export interface PelPassRecord extends Partial<PelPassHead>, Partial<PassCar> {
  ID: Code
  GROUPNAME?: string
  APPLYDATE?: Code
  APPLYLEVEL?: Code
  /** `STATE` is the current stage of the approval, `LCSTATE` the status of the whole application. */
  STATE?: Code
  LCSTATE?: Code
}

/** The `STATE` in which a handler confirms the pass and enters its number. */
export const confirmation = '8'

/** A pass that has been issued for a vehicle. */
export interface IssuedPass {
  ID: Code
  CORRCARD: string
  CARNO: string
  GROUPNAME: string
  CARTYPE: string
}

export interface PassOpinion {
  APPLYCARID: Code
  APPROVALLEVEL: Code
  APPROVALLEVELSTR?: string
  RESULT: Code
  RESULTSTR: string
  OPINION?: string
  APPROVALDATESTR?: string
}
