import { post } from '@/outside/backend'
import { code0or200 } from '@/outside/success'

/** The kind `carUseModel` of a trip with leased cars. */
export const leaseKind = 3

export const cancelOrder = (bizid: string, comments: string) =>
  post('/api/cancelOrder', undefined, { query: { bizid, comments }, success: code0or200 })

/** A leasing company with its cars for a period. */
export interface Offer {
  orgId: string
  companyName: string
  /** The types of these cars, as text. */
  carModel: string
  totalRecordNum: number
  freeRecordNum: number
}

export interface Company {
  id: string
  orgId: string
  parentId: string
  parentName: string
  companyName: string
}

type Said = string | number | null

/** The bill of one leased car, shown as it comes. */
export interface Bill {
  bizId: string
  carSendId: string
  startPlace?: string
  toPlace?: string
  preUseTime?: string
  preReturnTime?: string
  orgName?: string
  usePerson?: string
  contactPerson?: string
  userNum?: Said
  carModel?: string
  companyName?: string
  remark?: string
  outCarTime?: string
  backCourtTime?: string
  serviceMile?: Said
  etcCharge?: Said
  parkingCharge?: Said
  mealCharge?: Said
  hotelCharge?: Said
  otherCharge?: Said
  serviceCharge?: Said
  totalCost?: Said
  /** Stars; empty until the bill is confirmed. */
  score?: Said
  confirmRemark?: string | null
}
