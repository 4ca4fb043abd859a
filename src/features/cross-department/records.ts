import type { Code } from '@/outside/backend'

/** The data entered at the return of a car. Numbers may be strings, as the user typed them. */
export interface LentCarReturn {
  /** The time of departure. */
  reportDate?: string | null
  mile?: Code | null
  passPrice?: Code | null
  parkingPrice?: Code | null
  oilPrice?: Code | null
  otherPrice?: Code | null
}

/** A car that a unit lends, with its driver. */
export interface DispatchedCar extends LentCarReturn {
  /** Until the server has stored the car, the id of the requested vehicle type (`Demand`). */
  id: Code
  applyGroupId?: Code
  carType?: string
  /** The unit that lends the car. */
  groupName?: string
  carNo: string
  driver: string
  phone: string
  carNum?: Code
  /** 1 after the return of the car or, in the rating view, after its rating. 0 before that. */
  state?: Code | null
  /** Stars. */
  evaluation?: number | null
  /** 0 for an unrated car, 1 for a rated one. Empty until the car is back. */
  evaluationState?: Code | null
}

export const isBack = ({ state }: DispatchedCar) => Number(state) === 1
export const isRated = ({ evaluation }: DispatchedCar) => Number(evaluation) > 0

/** The number of cars of one type that a unit lends. */
export interface Share {
  id: Code
  groupName: string
  carNum: Code
  state?: Code
  carList?: DispatchedCar[]
}

/** The requested number of cars of one type. `groupList` divides them among the lending units. */
export interface Demand {
  id: Code
  applyId: Code
  carType: string
  carNum: Code
  groupList: Share[]
}

interface Particulars {
  /** The requesting unit. */
  groupName: string
  applyMan: string
  onsiteMan: string
  onsitePhone: string
  fromPlace: string
  toPlace: string
  /** Milliseconds or ISO strings. */
  startDate: Code
  applyDate: Code
  state: Code
}

/** A request in a list. */
export interface RequestRow extends Particulars {
  id: string
  applyManPhone: string
  /** "1" if the user's unit requests the cars, "0" if it lends them. */
  isApply: '0' | '1'
}

/** A request with all its details. */
export interface CrossRequest extends Particulars {
  applyPhone: string
  applyReason: string
  typeList: Demand[]
}

/** A unit that can lend cars. */
export interface City {
  AREANAME: string
  AREACODE: string
}

/** A share in a new request. The server expects the unit's code in `groupName` and its name in `groupId`. */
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

/** A new request for cars. */
export interface Filing {
  applyManPhone: string
  applyReason: string
  carTypeList: AskedType[]
  fromPlace: string
  onsiteMan: string
  onsitePhone: string
  /** In the format "YYYY-MM-DD HH:mm". */
  startDate: string
  toPlace: string
}
