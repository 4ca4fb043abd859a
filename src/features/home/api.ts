import { asPage, type Listed } from '@/kit/reading/pagedList'
import { get, mapBody, post, type Reply } from '@/outside/backend'
import { persistent } from '@/outside/storage'
import {
  anyReply,
  code0,
  code200,
  dataGiven,
  dataOrCode,
  dataWithAnyCode,
  recordPresent,
  status200,
} from '@/outside/success'
import { type DocumentRecord, documentRow, type News, type NoticeRecord, noticeRow } from './news'
import type { TodoCounts } from './todo'

const userId = () => persistent.read('userId')

export const fetchCounts = () => get<TodoCounts>('/api/todoTask', { success: recordPresent })

/** A drive of an official car for which no order exists. */
export interface NoOrderUse {
  carNo: string
  start: string
  end: string
  orgName: string
  bizid?: string
}

export interface NoOrderCheck {
  msg: string
  data?: { hasNoSupplementCar?: boolean; noSupplementCarVOS?: NoOrderUse[] }
}
export const checkNoOrderUses = () =>
  mapBody(
    get<NoOrderCheck>(`/api/checkTalNotificationSupplement/${encodeURIComponent(userId())}`, {
      success: Boolean,
    }),
    // Any code but 0 means that there are no drives without an order.
    (body) => (code0(body, 200) ? body : { msg: body.msg }),
  )

export const checkBaseInformation = () =>
  get<{ msg: string; data?: { isComplete?: boolean } }>(
    `/api/checkTalNotificationBaseInfo/${encodeURIComponent(userId())}`,
    { success: code0 },
  )

/** An object with one member, whose key is the count. */
type KeyedCount = Record<string, unknown>
export interface MapSummary {
  alarmCount?: number | string
  installCount?: KeyedCount | null
  onlineCount?: KeyedCount | null
  stoponlineCount?: KeyedCount | null
  offlineCount?: KeyedCount | null
  noinstallCount?: KeyedCount | null
}
const hasCount = (count: unknown) =>
  typeof count === 'object' ? Object.keys(count ?? {}).length > 0 : count !== undefined

/** Merges the latest summary into the previous one. A count that is missing in the latest one stays. */
export const mergeSummary = (latest: MapSummary, previous: MapSummary = {}): MapSummary => ({
  ...latest,
  ...previous,
  ...Object.fromEntries(Object.entries(latest).filter(([, count]) => hasCount(count))),
})

/** Returns a dash, not 0, if the server has sent no count. */
export function countOf(count?: KeyedCount | number | string | null) {
  if (count === undefined || count === null) return '–'
  return (typeof count === 'object' ? Object.keys(count).pop() : Math.trunc(Number(count))) || 0
}

export const fetchMapSummary = (edition: '' | '4lease' = '') =>
  post<MapSummary>(`/api/getMapDetailInfo${edition}`, { userid: userId() }, { success: recordPresent })

/** Operating figures by name. `flag` is "<" or ">" if a figure is below or above the province's. */
export type Figures = Record<string, { flag: string; value: number }>
export const fetchStatistics = () =>
  post<{ data: Figures }>('/api/GetCarStatisticsCalcu', undefined, { success: dataGiven })

export interface MonthlyCost {
  month: number | string
  monthAmount: number | string
}
export const fetchCosts = (type: string) =>
  mapBody(
    post<{ data?: MonthlyCost[] }>(
      '/api/carCostSummary',
      { orgId: persistent.read('groupid'), type },
      { success: dataOrCode },
    ),
    ({ data = [] }) => data,
  )

/** Today's numbers of vehicles and drivers, by state. */
export interface UseToday {
  items?: ({ categoryName: string; usingCount: number; remainCount: number } | null)[]
  driverCount?: number
  businessTripDriverCount?: number
  leisureCount?: number
  leaveDriverCount?: number
}
export const fetchUseToday = () =>
  get<{ data?: UseToday }>('/api/useCarSummary/query', { query: { orgId: persistent.read('groupid') } })

export interface VehicleState {
  carNo: string
  carStatus: string
  carModelId: string
  orgName: string
  vin: string
  position: string
  lastSpeed: number | null
  lastTime: string
}
export const listVehicles = (carNo: string, page: number, pageSize: number) =>
  asPage(
    get<{ data?: { carList: VehicleState[]; totalSize: number } }>('/api/getCarList', {
      query: { carNo, pageNum: page + 1, pageSize },
      success: code0,
    }),
    ({ data }) => [data?.carList, data?.totalSize],
  )

/** The menu id of a function that the user has added to the home. */
export interface QuickFunction {
  id: number | string
}
export const fetchQuickFunctions = () =>
  mapBody(
    get<QuickFunction[] | ''>('/api/menuquick/queryMenuQuicks', {
      success: (body, status) => (!body || Array.isArray(body)) && status200(body, status),
    }),
    // The response is empty if the user hasn't chosen any functions.
    (chosen) => chosen || [],
  )
export const saveQuickFunctions = (menuIds: (number | string)[]) =>
  post(
    '/api/menuquick/addMenuQuick',
    menuIds.map((menuId) => ({ menuId })),
    { success: code200 },
  )

const newestFirst = 'createdon,desc'
const failure = { ok: false, refused: false } as const

/** Converts the rows of a list response to `News`. */
const shown = <Row>(asked: Promise<Reply<Listed<Row>>>, show: (row: Row) => News) =>
  mapBody(asPage(asked), ({ rows, ...page }) => ({ ...page, rows: rows?.map(show) }))

/** Lists published notices (`type` 1) or service guides (`type` 2). */
export const listNotices = (type: number | string, page: number, size: number) =>
  shown(
    get<Listed<NoticeRecord>>('/api/talNotificationsByCriteria', {
      query: { 'deleteflag.equals': 0, page, size, sort: newestFirst, 'type.equals': type },
    }),
    noticeRow,
  )
export const listDocuments = (page: number, size: number) =>
  shown(
    get<Listed<DocumentRecord>>('/api/getTalDocumentsbyTitle?', {
      query: { page, size },
    }),
    documentRow,
  )
const newestDocuments = () =>
  shown(
    get<Listed<DocumentRecord>>('/api/talDocumentsByCriteria', {
      query: { page: 0, size: 4, sort: newestFirst },
    }),
    documentRow,
  )

/** Returns the four newest notices, then the four newest documents. */
export async function fetchNews(): Promise<Reply<News[]>> {
  const notices = await listNotices(1, 0, 4)
  const documents = notices.ok ? await newestDocuments() : notices
  if (!notices.ok || !documents.ok) return failure
  return { ok: true, body: [...(notices.body.rows ?? []), ...(documents.body.rows ?? [])] }
}

export const markRead = (notificationId: string | number) =>
  post('/api/insertRead', { notificationId, userId: userId() }, { success: anyReply })

/** Reads whether a trip must be assigned to a fleet before the trip gets a car. */
export const fetchFleetSetting = () =>
  get<{ data?: { sValue: string | number }[] }>('/api/talSettingssByCriteria', {
    query: {
      'moduleName.contains': '是否需要车队分派',
      page: 0,
      size: 10,
      sort: newestFirst,
      'deleteflag.equals': 0,
    },
    success: dataWithAnyCode,
  })
