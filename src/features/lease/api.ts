import type { LegacyOrder } from '@/features/vehicle-use/orderEdit'
import { isOfKind, type Trip } from '@/features/vehicle-use/trip'
import { asPage, type FormPage, type Listed } from '@/kit/reading/pagedList'
import { filled, type Query } from '@/outside/address'
import { get, partOf, post, postForm, put } from '@/outside/backend'
import { bodyPresent, code0or200, dataGiven, recordPresent, status200 } from '@/outside/success'

export const isLeased = (trip?: Trip) => isOfKind(trip, 'lease')

/** Makes a lease of a trip that stands; `flag` says in which form its cars are named. */
export const normalToLease = (request: object, flag: string) =>
  put('/api/normalToLease', request, { query: { flag }, success: bodyPresent })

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

/** Where none is found there may be no body. */
export const findCompanies = (companyName: string) =>
  partOf(
    get<Company[] | ''>('/api/getTalLeasingsbyName', { query: { companyName }, success: status200 }),
    (found) => found || [],
  )

/** A leasing company as it is kept, in the older interface. */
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
  /** To whom the company belongs. */
  GroupName: string
  CreateDate: string
}

/** The request behind the costs of a lease. */
export const readLeasedOrder = (bizid: string) =>
  postForm<LegacyOrder>('CarApply/LoadCarApplyForDetail.aspx', { bizid }, status200)

/** Companies lie among the pages of insurances, whose list wants a plate and days whatever is looked for. */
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
      { ...asked, ...filled(filter) },
      recordPresent,
    ),
    // Only a page that is not full tells that it is the last.
    ({ dataList = [] }) => [dataList, undefined, page + (dataList.length < size ? 1 : 2)],
  )
}

/** Its own `code` is no answer's. */
export const readCompany = (bizid: string) =>
  postForm<CompanyRecord>('InsurceManager/QueryInsuranceApplyByID.aspx', { bizid }, recordPresent)

export const addCompany = (company: CompanyRecord) => postForm('LeaseManager/AddCompany.aspx', { ...company })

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
  /** Stars; empty until the bill is settled. */
  score?: Said
  /** What the unit says against the bill. */
  confirmRemark?: string | null
  /** Its company has to correct it before anything else can happen. */
  awaitsCorrection?: boolean
}

/** Only a server that tells of corrections gives a disputed return back, and sends links to bills. */
export const givesBack = ({ awaitsCorrection }: Bill) => awaitsCorrection !== undefined

export const isSettled = ({ score }: Bill) => (score ?? '') !== ''

export const readBill = (carSendId: string) =>
  partOf(
    get<{ data: Bill }>('/api/getConfirmOrderBySendId', { query: { carSendId }, success: dataGiven }),
    ({ data }) => data,
  )

/** `flag` "0" agrees with the bill, "1" does not. */
export const confirmOrder = (answer: Record<'carSendId' | 'confirmMark' | 'score' | 'flag', string>) =>
  post('/api/confirmOrder', answer, { success: bodyPresent })
