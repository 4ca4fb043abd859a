/*
 * Sends the requests for vehicle passes: listing, applying, correcting, deleting and the approval
 * steps. Most go through `ask`, and the functions translate the names used in the pages to the
 * field names of the server. Files are uploaded by requests of their own. Once an application is
 * filed, the requests address one vehicle of it by its `applyDetailId`.
 */
import { withoutZeros } from '@/kit/asking/period'
import { asPage } from '@/kit/reading/pagedList'
import type { Query } from '@/outside/address'
import { type Code, mapBody, postForm } from '@/outside/backend'
import { dataOrNoError, status200 } from '@/outside/success'
import { ask, readLog, uploadAt } from '../api'
import type {
  OlderPassHead,
  OlderPassRecord,
  OlderPassRow,
  OlderSelectableVehicle,
  PassList,
  PassLogEntry,
} from './records'

type Filter = Record<'number' | 'carNo' | 'startTime' | 'endTime' | 'orgId' | 'status', string>

/** Calls `heard` with each response, which also contains the type of the user. */
export const listPasses = (
  filter: Filter,
  PageIndex: number,
  PageSize: number,
  asked: Query | undefined,
  heard: (list: PassList) => void,
) =>
  asPage(
    ask<PassList>('CarPass/GetCarPassApplyList.aspx', {
      SearchCarNo: filter.carNo,
      SearchDetailId: filter.number,
      SearchViewStatus: filter.status,
      SearchGroupId: filter.orgId,
      StartTime: withoutZeros(filter.startTime),
      EndTime: withoutZeros(filter.endTime),
      PageIndex,
      PageSize,
      ...asked,
    }),
    (list) => {
      // Runs for every page that is loaded, before its rows are passed on.
      heard(list)
      // The response has no total, so the second entry stays `undefined`. The third is the number
      // of pages, which the server sends as `pageIndex`.
      return [list.dataList, undefined, list.pageIndex]
    },
  )

/** Returns the `userType` of a `PassList` without loading a list. */
export const readPassUserType = () =>
  mapBody(postForm<{ UserType?: Code }>('CarPass/GetApplyUserInfo.aspx', {}), ({ UserType }) => UserType)

/** The response contains all vehicles, so there is only one page. */
export const listSelectableVehicles = (CarNo: string) =>
  asPage(
    ask<{ dataList: OlderSelectableVehicle[] }>('CarPass/GetCarList.aspx', { CarNo }),
    ({ dataList }) => [dataList, undefined, 1],
  )

export const uploadLicence = uploadAt('CarPass/UploadCarDlicensePicFile')
/**
 * Assigns an uploaded photo to a vehicle. `uploadLicence` alone doesn't tell the server which
 * vehicle the photo belongs to.
 */
export const recordLicence = ({ carId }: OlderSelectableVehicle, DlicensePicPath: string) =>
  ask('CarPass/UpdateCarDlicensePic.aspx', { CarId: carId, DlicensePicPath })

export const uploadPassPaper = uploadAt('CarPass/UploadFile')

export const fileOlderPasses = (head: OlderPassHead) => {
  // `JSON.stringify` leaves out properties that are `undefined`, so the model's name isn't sent.
  // The vehicles are copied, so the form keeps the name.
  const CarPassDetailList = head.CarPassDetailList.map((vehicle) => ({ ...vehicle, CarModelName: undefined }))
  // Overwriting `CarPassDetailList` after the spread keeps its place among the fields, so the JSON
  // has the field order of `head`, which the server expects.
  return ask('CarPass/AddCarPassApply', { dataJson: JSON.stringify({ ...head, CarPassDetailList }) })
}

/**
 * The id names one vehicle, but the response is the whole application, which can contain several.
 * The caller has to pick the row with this id.
 */
export const readPass = (ApplyDetailId?: Code) =>
  ask<{ data: OlderPassRecord }>('CarPass/GetCarPassApplyById', { ApplyDetailId }, dataOrNoError)

export const readPassLog = (ApplyDetailId?: Code) =>
  readLog<PassLogEntry>('CarPass/GetCarDetailLogList.aspx', { ApplyDetailId })

/**
 * `BrandId` takes the brand's name, as in a new application. The call also passes a success check
 * of its own, `status200`.
 */
export const correctPass = (row: OlderPassRow) =>
  ask(
    'CarPass/UpdateCarDetail.aspx',
    {
      ApplyDetailId: row.applyDetailId,
      CarId: row.carId,
      CarNo: row.carNo,
      CarOwner: row.carOwner,
      CarUserAndJob: row.carUserAndJob,
      BrandId: row.carBrand,
      CarModelId: row.carModelId,
      Displacement: row.displacement,
    },
    status200,
  )

export const deletePass = ({ applyDetailId }: OlderPassRow) =>
  ask('CarPass/DeleteCarDetailWithSoftDel.aspx', { ApplyDetailId: applyDetailId })

/** Sends the status that the user has seen, so that the server can refuse an outdated step. */
export const movePass = (
  step: 'Revoke' | 'Approve' | 'Comfirm',
  { applyDetailId, flowStatus, operationStatus }: OlderPassRow,
  decision: { IsAgreed?: string; Applyopinion?: string } = {},
) =>
  ask(`CarPass/CarPassApply${step}.aspx`, {
    ApplyDetailId: applyDetailId,
    FlowStatus: flowStatus,
    OperationStatus: operationStatus,
    ...decision,
  })
