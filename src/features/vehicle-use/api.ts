import { asPage, type Listed } from '@/kit/reading/pagedList'
import { withoutEmpty } from '@/outside/address'
import { get, mapBody, post, postForm, prepare } from '@/outside/backend'
import { persistent } from '@/outside/storage'
import {
  anyReply,
  bodyPresent,
  code0,
  code200,
  dataOrCode,
  dataOrNoError,
  recordPresent,
} from '@/outside/success'
import { type Guarantee, type SentCar, statusCodes, type Trip, type TripStatus, tripStatus } from './trip'

/** A row of the approval list: a trip with its current task. */
export interface ApprovalRow extends Trip {
  taskId: string
  processInstanceId: string
  nodeName: string
}

interface ApprovalFilter {
  orgId: string
  bizid: string
  userName: string
  startTime: string
  endTime: string
  /** Not a vehicle type: "1" selects trips that wait for the user, "2" trips that the user has handled. */
  vehicleType: string
}

export const listTripsForApproval = (filter: ApprovalFilter, page: number, size: number) =>
  asPage(
    get<Listed<ApprovalRow>>('/api/useCarApplyList', {
      query: { page, size, ...filter },
      success: dataOrCode,
    }),
  )

/** Loads the trip of a process if it has one of `statuses`. A response without a trip counts as a refusal. */
export const readByProcess = (processInstanceId: string, statuses: TripStatus[]) =>
  mapBody(
    get<{ data: Trip }>(
      `/api/getCarApplyByInstanceId/${encodeURIComponent(processInstanceId)}/${statusCodes(...statuses)}`,
      {
        success: (body, status) =>
          code0(body, status) && Boolean((body as { data?: Partial<Trip> | null }).data?.bizid),
        keepsNulls: true,
      },
    ),
    ({ data }) => data,
  )

const tripAt = (bizid: string) => `/api/talOrviCarApplys/${encodeURIComponent(bizid)}`

export const readTrip = (bizid: string) =>
  get<Trip>(tripAt(bizid), { success: recordPresent, keepsNulls: true })

/** What a search for trips can filter by. The server ignores other names, and so finds too many trips. */
export type TripSearch = Partial<
  Record<
    | 'bizid'
    | 'isapproval'
    | 'carUseModel'
    | 'orgId'
    | 'orgName'
    | 'unitName'
    | 'fleetid'
    | 'userName'
    | 'contactName'
    | 'companyName'
    | 'assignTeam'
    | 'carNo'
    | 'driverName'
    | 'useStartTime'
    | 'useEndTime'
    | 'startTime'
    | 'endTime',
    string | number
  >
>

/** Searches trips. Empty filter values are not sent. */
export const findTrips = (
  members: TripSearch & { page?: number; size: number; isOtherApplyDisplay?: number },
) =>
  asPage(
    get<Listed<Trip>>('/api/nomalUseCarApplyList', { query: withoutEmpty(members), success: dataOrCode }),
  )

/** Loads a page of trips. The request for the first page contains no page number. */
export const listTrips = (filter: TripSearch, page: number, size: number) =>
  findTrips({ ...filter, page: page || undefined, size })

/** Loads the cars sent for a trip. The response may be empty if there are none. */
export const listSentCars = (bizid: string) =>
  mapBody(
    get<{ data?: SentCar[] }>('/api/talOrviCarSendsListByBizId', {
      query: { bizid },
      success: dataOrNoError,
    }),
    ({ data }) => data ?? [],
  )

/** Uses the list of drivers, because a single driver's record would also contain ID and licence numbers. */
export const findDriverPhones = (driverName: string, fleetid = '') =>
  mapBody(
    get<{ data?: { driverList?: { driverId: string; phonNum: string }[] } }>('/api/getDriversList', {
      query: { fleetid, driverName, pageNum: 1, pageSize: 10 },
    }),
    ({ data }) => data?.driverList ?? [],
  )

/** Stores when the passenger got in (`startTime`) or when the trip ended (`endTime`). */
export const confirmUseTime = (bizId: string, times: { startTime?: string; endTime?: string }) =>
  get('/api/confirmUseTime', { query: { bizId, ...times }, success: bodyPresent })

export const cancelTrip = (bizid: string) =>
  post('/api/returnApply', undefined, { query: { bizid }, success: code200 })

/** Fields that every request for a trip contains. */
type Filing = Required<
  Pick<
    Trip,
    | 'orgName'
    | 'contactsname'
    | 'contactsmobile'
    | 'preusetime'
    | 'prereturntime'
    | 'startplace'
    | 'toplace'
    | 'usereason'
    | 'applymark'
  >
>
type Travelling = Filing & Required<Pick<Trip, 'username' | 'usermobile' | 'usernum' | 'useTime'>>

/** Only leases send `carUseModel`, `assignTeam` and `companyName`. */
type TripFiling = Travelling &
  Required<Pick<Trip, 'annexUrl' | 'annexName'>> &
  Partial<Pick<Trip, 'carmodel' | 'carUseModel' | 'assignTeam' | 'companyName'>>
type UrgentFiling = Travelling & Required<Pick<Trip, 'orgId'>>
type OtherUseFiling = Filing &
  Required<Pick<Trip, 'orgId' | 'carNo' | 'driverName' | 'driverId' | 'driverPhone'>>

/** Trims the names of people. `isPassenger` compares them with the user's name. */
const trimmed = (form: object) =>
  Object.fromEntries(
    Object.entries(form).map(([field, value]) => [
      field,
      /^(username|contactsname)$/.test(field) && typeof value === 'string' ? value.trim() : value,
    ]),
  )

export const fileTrip = (form: TripFiling) => post('/api/createTalOrviCarApplys', trimmed(form))
export const fileUrgent = (form: UrgentFiling) => post('/api/urgentApply', trimmed(form))
export const fileOtherUse = (form: OtherUseFiling) =>
  post('/api/startOtherUserApply', trimmed(form), { success: anyReply })

const decisionTo = (path: string) => (record: Trip) => ({
  ...prepare('PUT', path, trimmed(record), 'anyReply'),
  reading: prepare('GET', tripAt(record.bizid), undefined, 'recordPresent'),
  members: ['isapproval', 'carUseModel'],
  isCorrection: record.isapproval === tripStatus.filed,
})
export const tripUpdate = decisionTo('/api/talOrviCarApplys')
export const otherTripUpdate = decisionTo('/api/talOrviOtherCarApplys')

/** Passes a trip to the outside provider or to the unit's own car. */
export const handOver = (record: Trip, carUseModel: Guarantee) =>
  post('/api/systemCar2other', { ...record, carUseModel }, { success: bodyPresent })

/** A frequent contact of the user, with the usual start and destination. */
export interface UsualContact {
  contactName: string
  contactMobile: string
  startPlace?: string
  endPlace?: string
}

export const listUsualContacts = () =>
  asPage(
    get<Listed<UsualContact>>('/api/getUserContactlist', {
      query: { userId: persistent.read('userId'), userName: '' },
    }),
  )

export interface Colleague {
  name: string
  mobile?: string | null
}

export const findColleagues = (filter: { orgId: string; username: string }, page: number, size: number) =>
  asPage(
    get<Listed<Colleague>>('/api/system/findVornUserByParms', {
      query: { ...filter, orgType: '', roleId: '', departmentName: '', page: page + 1, size },
    }),
  )

export interface LinkUser {
  REALNAME: string
  USERPHONE: string
}

/** Requests all rows up to the end of the page, because the server always starts at the first row. */
export const listLinkUsers = (groupId: string, page: number, size: number) =>
  asPage(
    postForm<{ dataList?: LinkUser[]; totalRecordNum?: number }>(
      'UserManage/QueryLinkUserList.aspx',
      {
        'model.UserName': '',
        'model.GroupId': groupId,
        'model.PageIndex': 0,
        'model.PageSize': (page + 1) * size,
      },
      dataOrNoError,
    ),
    ({ dataList, totalRecordNum }) => [dataList?.slice(page * size), totalRecordNum],
  )
