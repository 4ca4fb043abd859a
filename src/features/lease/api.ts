import type { LegacyOrder } from '@/features/vehicle-use/orderEdit'
import { isOfKind, type Trip } from '@/features/vehicle-use/trip'
import { asPage, type FormPage, type Listed } from '@/kit/reading/pagedList'
import { type Query, withoutEmpty } from '@/outside/address'
import { get, mapBody, post, postForm, put } from '@/outside/backend'
import { bodyPresent, code0or200, dataGiven, recordPresent, status200 } from '@/outside/success'

export const isLeased = (trip?: Trip) => isOfKind(trip, 'lease')

/** Turns a trip into a lease. `flag` is "1" if `carmodel` lists single cars, "2" for types and numbers. */
export const normalToLease = (request: object, flag: string) =>
  put('/api/normalToLease', request, { query: { flag }, success: bodyPresent })

export const cancelOrder = (bizid: string, comments: string) =>
  post('/api/cancelOrder', undefined, { query: { bizid, comments }, success: code0or200 })

/** A leasing company, with the numbers of all its cars and of those free in the requested period. */
export interface Offer {
  orgId: string
  companyName: string
  /** The names of the vehicle types. */
  carModel: string
  totalRecordNum: number
  freeRecordNum: number
}

export const listOffers = (wanted: Query, page: number, size: number) =>
  asPage(
    get<Listed<Offer>>('/api/getLeasingCarInfo', {
      query: { ...wanted, flag: 0, page: page + 1, size },
    }),
  )

export interface Company {
  id: string
  orgId: string
  parentId: string
  parentName: string
  companyName: string
}

/** The response may be empty if no company matches. */
export const findCompanies = (companyName: string) =>
  mapBody(
    get<Company[] | ''>('/api/getTalLeasingsbyName', { query: { companyName }, success: status200 }),
    (found) => found || [],
  )

/** A leasing company in the format of the older interface. */
export interface CompanyRecord {
  companyname: string
  /** 统一社会信用代码 */
  code: string
  ApplicantName: string
  ApplicantPhone: string
  sort: string
  companyaddress: string
}

export interface CompanyRow extends Partial<Omit<CompanyRecord, 'code' | 'sort'>> {
  Bizid: string
  /** The organisation that the company belongs to. */
  GroupName: string
  CreateDate: string
}

/** Loads an order with leased cars from the older interface. */
export const readLeasedOrder = (bizid: string) =>
  postForm<LegacyOrder>('CarApply/LoadCarApplyForDetail.aspx', { bizid }, recordPresent)

/** Uses the endpoint for insurances, which also lists companies but requires a plate and a period. */
export const listCompanies = (
  filter: Record<'GroupName' | 'companyname', string>,
  page: number,
  size: number,
) => {
  const day = '2020-10-26'
  const asked = {
    CarNo: '',
    BeginTime: day,
    EndTime: day,
    ApprovalSearch: true,
    PageIndex: page,
    PageSize: size,
  }
  return asPage(
    postForm<FormPage<CompanyRow>>(
      'InsurceManager/QueryInsuranceApplyList.aspx',
      { ...asked, ...withoutEmpty(filter) },
      recordPresent,
    ),
    // The response contains no total. A page that isn't full is the last one.
    ({ dataList = [] }) => [dataList, undefined, page + (dataList.length < size ? 1 : 2)],
  )
}

/** Uses `recordPresent`, because `code` is a field of the company and not a result code. */
export const readCompany = (bizid: string) =>
  postForm<CompanyRecord>('InsurceManager/QueryInsuranceApplyByID.aspx', { bizid }, recordPresent)

export const addCompany = (company: CompanyRecord) => postForm('LeaseManager/AddCompany.aspx', { ...company })

type Said = string | number | null

/** The bill of one leased car. The app shows the amounts as the server sends them. */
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
  /** Stars; empty until the bill is settled. */
  score?: Said
  /** The unit's objection to the bill. */
  confirmRemark?: string | null
  /** True while the leasing company has to correct the bill. */
  awaitsCorrection?: boolean
}

/** True if the server returns disputed bills to the company. Such servers also send links to bills. */
export const givesBack = ({ awaitsCorrection }: Bill) => awaitsCorrection !== undefined

export const isSettled = ({ score }: Bill) => (score ?? '') !== ''

export const readBill = (carSendId: string) =>
  mapBody(
    get<{ data: Bill }>('/api/getConfirmOrderBySendId', { query: { carSendId }, success: dataGiven }),
    ({ data }) => data,
  )

/** `flag` "0" accepts the bill, "1" disputes it. */
export const confirmOrder = (answer: Record<'carSendId' | 'confirmMark' | 'score' | 'flag', string>) =>
  post('/api/confirmOrder', answer, { success: bodyPresent })
