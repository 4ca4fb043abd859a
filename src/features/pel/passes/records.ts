import type { Code } from '@/outside/backend'

export const pelApplyType = { new: '0', change: '1' } as const

/** Who answers for an application: what each entry is called, and how long it may be. */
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

/** The same for each of its vehicles. */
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
  /** The stored letter of application and claim form. */
  FILE: string
  FILETABLE: string
}

export interface PassCar extends Record<CarEntry, string> {
  /** The code of its displacement. */
  DISCHARGE: string
  /** Of a change: the number and the plate of the pass as it is, and its id. */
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

/** One vehicle of an application, with the head of it; anything but its id may be missing. */
export interface PelPassRecord extends Partial<PelPassHead>, Partial<PassCar> {
  ID: Code
  GROUPNAME?: string
  APPLYDATE?: Code
  APPLYLEVEL?: Code
  /** The stage at which it waits, and how the application stands as a whole. */
  STATE?: Code
  LCSTATE?: Code
}

/** The stage at which the handler gives the pass its number. */
export const confirmation = '8'

/** A pass that a vehicle has. */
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
