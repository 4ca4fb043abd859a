/*
 * Reads, files and decides requests for purchases beyond the standard through form posts to the
 * older interface. `ask` serves the endpoints under `Excessive/`, while `listOf` takes a complete
 * path and unwraps the rows of a reply. Requests to file or change a report get their field names
 * from `written`. The two paged lists share `list`, which builds the filter fields and turns
 * numeric codes into strings before the rows reach the screens.
 */
import { readImportantLeaders } from '@/features/applications/api'
import type { defaultPurchaseFilter } from '@/features/establishment/purchase/purchase'
import type { PurchaseRequest } from '@/features/establishment/purchase/records'
import { megabyte } from '@/kit/asking/uploads'
import { asPage } from '@/kit/reading/pagedList'
import { pictureAt, uploadPhotoTo } from '@/kit/showing/photos'
import type { Query } from '@/outside/address'
import { mapBody, postForm } from '@/outside/backend'
import type { Success } from '@/outside/success'
import {
  type ApprovalRecord,
  type Defaults,
  type FoundReport,
  type Nature,
  type Operation,
  type Report,
  type Review,
  type StatusOption,
  type WaitingReport,
} from './records'

/**
 * `operation` is relative to `Excessive/`. Endpoints in other folders go through `listOf` or
 * `postForm` with their full path.
 */
const ask = <Body>(operation: string, fields: Query, success?: Success) =>
  postForm<Body>(`Excessive/${operation}`, fields, success)

/** Converts numbers to strings, so that codes can be compared with string literals. */
const inTexts = <Row extends object>(row: Row) =>
  Object.fromEntries(
    Object.entries(row).map(([name, value]) => [name, typeof value === 'number' ? String(value) : value]),
  ) as Row

/** Accepts any response with a body. A list with an error code is then empty and shows no message. */
const anyCode = Boolean

/**
 * Unlike in `ask`, `page` is the complete path. A reply without `dataList` gives an empty array,
 * so callers can loop over the body without a check. The rows keep their numbers, because
 * `inTexts` is not applied here.
 */
const listOf = <Row>(page: string, fields: Query, success?: Success) =>
  mapBody(postForm<{ dataList?: Row[] }>(page, fields, success), ({ dataList }) => dataList ?? [])

/** Upload, download and size limit for pictures of the older interface. */
export const reportPictures = {
  upload: uploadPhotoTo('../Content/files/Photo/'),
  download: pictureAt,
  limit: megabyte,
}

/** Converts a request to the field names of the older interface. */
const written = (form: PurchaseRequest) => ({
  ContactPerson: form.contactPerson,
  ContactPhone: form.contactPhone,
  CarTotal: form.carTotalCount,
  VehicleNum: form.carEstablishmentCount,
  PersonnelCompilationNum: form.personEstablishmentCount,
  Matters: form.detail,
  Cause: form.applyReason,
  Application_letter_Url: form.applicationLetterUrl,
  Certificate_Url: form.evidenceUrl,
})
export const fileReport = (form: PurchaseRequest) =>
  ask('Excessive_Apply.aspx', { GroupName: form.orgName, ...written(form) })
/**
 * `written` contains no `GroupName`, so the name of the unit is sent only if the caller passes
 * `unit`. Spreading an undefined `unit` adds nothing.
 */
export const changeReport = (BizID: string, form: PurchaseRequest, unit?: { GroupName: string }) =>
  ask('Exssive_Edit', { BizID, ...unit, ...written(form) })
/**
 * This address differs from the one in `deleteReport` only by the underscore. Tidying the spelling
 * of either would call the other operation.
 */
export const revokeReport = (bizID: string) => ask('Exssive_Delete.aspx', { bizID })
export const deleteReport = (bizID: string) => ask('ExssiveDelete.aspx', { bizID })
export const reviewReport = (BizID: string, Comment: string) =>
  ask('ImportLeader_LookUp.aspx', { BizID, Comment, Status: '1' })
export const decideOnReport = (fields: Query) => ask('ApprovalOperation.aspx', fields)

/**
 * The key is sent exactly as the caller spells it, `bizID` or `BizID`.
 */
export const readReport = (id: { bizID: string } | { BizID: string }) =>
  ask<Report>('Excssive_ApplyInfo.aspx', id)

export const readDefaults = () => ask<Defaults>('GetUserInfo.aspx', { bizID: '' }, anyCode)

/**
 * Requests a single page of 10 entries; no further page is ever requested.
 */
export const readOperations = (bizID: string) =>
  listOf<Operation>('Excessive/QueryTask_ExcessiveApply.aspx', { bizID, PageIndex: 0, PageSize: 10 }, anyCode)
export const readApprovals = (bizID: string) =>
  listOf<ApprovalRecord>('Excessive/Query_ApproveRecord.aspx', { bizID })
export const readReviews = (BizID: string) =>
  listOf<Review>('Excessive/QueryReview_Leader.aspx', { BizID }, anyCode)
export const readReportLeaders = () => readImportantLeaders('ApplyRepair/GetimportantLeader')
export const readNatures = () =>
  listOf<Nature>('GroupManage/getDepartmenttype.aspx', { PageIndex: 0, PageSize: 50 })
/**
 * This reply is a bare array and not an object with `dataList`, so `listOf` does not fit and the
 * success check is `Array.isArray`. After `inTexts`, a numeric `Val` such as 0 is "0", as
 * `StatusOption` declares.
 */
export const readStatuses = () =>
  mapBody(
    postForm<StatusOption[]>('ApplyRepair/GetStatusSelection', { PageIndex: 0, PageSize: 50 }, Array.isArray),
    (options) => options.map(inTexts),
  )

type Filter = typeof defaultPurchaseFilter & { status: string }

function list<Row extends object>(
  operation: string,
  filter: Filter,
  PageIndex: number,
  PageSize: number,
  more?: Query,
) {
  // Cutting at 10 characters drops the time: "2030-05-01 08:30" becomes "2030-05-01", and an empty
  // date stays empty.
  const fields = {
    BizID: filter.id.trim(),
    GroupID: filter.orgId,
    ...more,
    ApplyStatus: filter.status,
    StartTime: filter.startTime.slice(0, 10),
    EndTime: filter.endTime.slice(0, 10),
    PageIndex,
    PageSize,
  }
  // `inTexts` matters for checks such as `awaitsOpinion`, which compares strictly: an `IsDel` of 0
  // would not equal "0". If `dataList` is missing, `asPage` gets undefined for the rows and not an
  // empty array.
  return asPage(
    ask<{ dataList?: Row[]; pages?: number }>(operation, fields, anyCode),
    ({ dataList, pages }) => [dataList?.map(inTexts), undefined, pages],
  )
}
export const listWaitingReports = (filter: Filter, page: number, size: number) =>
  list<WaitingReport>('QueryList_ExssiveApply.aspx', filter, page, size)
/**
 * Takes the same filter as the waiting list plus the nature of the unit, which is sent as
 * `GroupType`.
 */
export const listReports = (filter: Filter & { nature: string }, page: number, size: number) =>
  list<FoundReport>('QueryList_ExssiveSelect.aspx', filter, page, size, { GroupType: filter.nature })
