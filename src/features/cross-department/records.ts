import type { Code } from '@/outside/backend'

/** What is entered when a car is back. Numbers stay texts, as they were typed. */
export interface LentCarReturn {
  /** When it set out. */
  reportDate?: string | null
  mile?: Code | null
  passPrice?: Code | null
  parkingPrice?: Code | null
  oilPrice?: Code | null
  otherPrice?: Code | null
}

/** A car that a unit lends, with its driver. */
export interface DispatchedCar extends LentCarReturn {
  /** Until the car is stored, that of its demand. */
  id: Code
  applyGroupId?: Code
  carType?: string
  /** The unit that sends it. */
  groupName?: string
  carNo: string
  driver: string
  phone: string
  carNum?: Code
  /** 0 while it has to be returned, or rated; 1 when that is done. */
  state?: Code | null
  /** Stars. */
  evaluation?: number | null
  /** 0 while stars can be given, 1 once they were; without either the car is still out. */
  evaluationState?: Code | null
}

export const isBack = ({ state }: DispatchedCar) => Number(state) === 1
export const isRated = ({ evaluation }: DispatchedCar) => Number(evaluation) > 0

/** How many of the cars of one type a unit lends. */
export interface Share {
  id: Code
  groupName: string
  carNum: Code
  state?: Code
  carList?: DispatchedCar[]
}

/** How many cars of one type are needed. */
export interface Demand {
  id: Code
  applyId: Code
  carType: string
  carNum: Code
  groupList: Share[]
}

interface Particulars {
  /** The unit that asks. */
  groupName: string
  applyMan: string
  onsiteMan: string
  onsitePhone: string
  fromPlace: string
  toPlace: string
  /** Instants. */
  startDate: Code
  applyDate: Code
  state: Code
}

/** A request in a list. */
export interface RequestRow extends Particulars {
  id: string
  applyManPhone: string
  /** "1" to the unit that asks, "0" to one that lends. */
  isApply: '0' | '1'
}

/** A request by its number. */
export interface CrossRequest extends Particulars {
  applyPhone: string
  applyReason: string
  typeList: Demand[]
}

/** A unit that can be asked for cars. */
export interface City {
  AREANAME: string
  AREACODE: string
}

/** A share as it is filed: the code travels as the name, and the name as the key. */
interface AskedShare {
  groupName: string
  carNum: number
  groupId: string
}

export interface AskedType {
  carType: string
  carNum: string
  groupList: AskedShare[]
}

/** What a unit sends to ask for cars. */
export interface Filing {
  applyManPhone: string
  applyReason: string
  carTypeList: AskedType[]
  fromPlace: string
  onsiteMan: string
  onsitePhone: string
  /** To the minute. */
  startDate: string
  toPlace: string
}
