/*
 * Sends the requests for number plates: lists, details, registration, correction and decisions.
 * Most go through `ask`, and the functions translate the names used in the pages to the field
 * names of the server. Marks, models and leaders are read separately and turned into pairs of text
 * and value. For a registration, `registerPlate` combines the vehicle, the user from `readHandler`
 * and the form.
 */
import type { Choice } from '@/kit/reading/dictionary'
import { asPage } from '@/kit/reading/pagedList'
import { type Code, get, mapBody } from '@/outside/backend'
import { dataOrNoError } from '@/outside/success'
import { ask, readLog, uploadAt } from '../api'
import type {
  CarModel,
  Handler,
  Mark,
  OlderPlateRow,
  OlderPlateVehicle,
  OtherLeader,
  PlateDecision,
  PlateLogEntry,
  PlatePage,
  PlateRequest,
  SelectablePlate,
} from './records'

/**
 * Unlike the list of passes, these responses contain a total, which is passed on as the second
 * entry.
 */
const pageOf = <Row>(page: string, fields: Parameters<typeof ask>[1]) =>
  asPage(ask<PlatePage<Row>>(page, fields), ({ dataList, totalCount, pageIndex }) => [
    dataList,
    totalCount,
    pageIndex,
  ])

type Filter = Record<'number' | 'orgId' | 'vin' | 'brand' | 'status' | 'startTime' | 'endTime', string>

/** Lists requests whose plates are registered or wait for their registration. */
export const listRegistrations = (filter: Filter, PageIndex: number, PageSize: number) =>
  pageOf<OlderPlateRow>('CarNo/GetCarNoApplyDetailList.aspx', {
    SearchDetailId: filter.number,
    SearchGroupId: filter.orgId,
    SearchCarVin: filter.vin,
    SearchCarBrand: filter.brand,
    SearchHandleStatus: filter.status,
    StartTime: filter.startTime,
    EndTime: filter.endTime,
    IsHandlePage: true,
    PageIndex,
    PageSize,
  })

/**
 * Asks for one page at a time, whereas `listSelectableVehicles` for passes gets all vehicles at
 * once.
 */
export const listSelectablePlates = (CarNo: string, PageIndex: number, PageSize: number) =>
  pageOf<SelectablePlate>('CarNo/GetCarList.aspx', { PageIndex, PageSize, CarNo })

/** The response has no result code. It is a success if it contains a vehicle. */
export const readPlateRequest = (detailId?: Code) =>
  ask<PlateRequest>('CarNo/GetCarNoApplyById.aspx', { detailId }, (body) =>
    Boolean((body as Partial<PlateRequest> | null)?.ApplyDetailList?.length),
  )

export const readPlateLog = (detailId?: Code) =>
  readLog<PlateLogEntry>('CarNo/GetCarNoLogList.aspx', { detailId })

/** Returns the current user, who registers the plate. */
export const readHandler = () => ask<Handler>('CarNo/GetUserInfo.aspx')

/**
 * A response without `dataList` gives an empty list of choices instead of an error. The values
 * become strings, even if the server sends numbers.
 */
export const readMarks = () =>
  mapBody(
    ask<{ dataList?: Mark[] }>('CarManage/GetCarAttributeOptions.aspx', { dictid: 'C4' }),
    ({ dataList = [] }) =>
      dataList.map(({ DESCRIPTION, DICTVALUE }): Choice => ({ text: DESCRIPTION, value: String(DICTVALUE) })),
  )

/**
 * Goes through `get` instead of `ask`, with a success check of its own. As with the marks, a
 * response without `data` gives no choices, and an id such as 12 becomes '12'.
 */
export const readModels = () =>
  mapBody(
    get<{ data?: CarModel[] }>('/CarManage/QueryCarModel', { success: dataOrNoError }),
    ({ data = [] }) =>
      data.map(({ MODEL_ID, MODEL_NAME }): Choice => ({ text: MODEL_NAME, value: String(MODEL_ID) })),
  )

/**
 * The response is a bare array without a result code, so being an array is what counts as success.
 * An empty array is a success too, and gives no choices.
 */
export const readOtherLeaders = () =>
  mapBody(ask<OtherLeader[]>('CarNo/GetOtherLeaderList.aspx', {}, Array.isArray), (leaders) =>
    leaders.map(({ UserID: value, RealName: text }) => ({ text, value })),
  )

/**
 * The new plate, its colour, the mark and the papers come from the form. The vehicle's other data
 * is sent along as it is in `vehicle`, and the handler's phone number comes from the form, not
 * from `Handler`.
 */
export const registerPlate = (
  vehicle: OlderPlateVehicle,
  { UserId, RealName }: Handler,
  form: Record<'plate' | 'colour' | 'mark' | 'phone' | 'invoice' | 'body' | 'licence', string>,
) =>
  ask('CarNo/CarNoApplyHandle.aspx', {
    ApplyDetailId: vehicle.ApplyDetailId,
    HandlerId: UserId,
    HandlerName: RealName,
    HandlertTel: form.phone,
    NewCarNo: form.plate,
    NewCarNoColor: form.colour,
    CarVin: vehicle.CarVin,
    BrandId: vehicle.BrandId,
    CarModelId: vehicle.CarModelId,
    Displacement: vehicle.Displacement,
    CarIdentification: form.mark,
    OldCarId: vehicle.OldCarId,
    PurchaseInvoiceOriginal: form.invoice,
    CarPhoto: form.body,
    DrivingLicenseOriginal: form.licence,
  })

/**
 * The id comes from the row of the list, and the values come from `vehicle`. All fields are sent,
 * not just the changed ones, so `vehicle` has to be complete.
 */
export const correctPlate = ({ applyDetailId }: OlderPlateRow, vehicle: OlderPlateVehicle) =>
  ask('CarNo/UpdateCarNoDetail.aspx', {
    ApplyDetailId: applyDetailId,
    OldCarId: vehicle.OldCarId,
    OldCarNo: vehicle.OldCarNo,
    OldCarNoColor: vehicle.OldCarNoColor,
    CarVin: vehicle.CarVin,
    BrandId: vehicle.BrandId,
    CarModelId: vehicle.CarModelId,
    Displacement: vehicle.Displacement,
    PurchaseInvoiceOriginal: vehicle.PurchaseInvoiceOriginal,
    PurchaseInvoiceCopy: vehicle.PurchaseInvoiceCopy,
    DrivingLicenseCopy: vehicle.DrivingLicenseCopy,
  })

/** Identifies a request, and the status in which the user has seen it. */
const idAndStatus = (row?: OlderPlateRow) => ({
  ApplyDetailId: row?.applyDetailId,
  FlowStatus: row?.flowStatus,
  OperationStatus: row?.operationStatus,
})
/**
 * Without a row, the three fields are `undefined` but the request is still sent, so callers need a
 * row first. The same holds for `deletePlate`.
 */
export const revokePlate = (row?: OlderPlateRow) => ask('CarNo/CarNoApplyRevoke.aspx', idAndStatus(row))
export const deletePlate = (row?: OlderPlateRow) => ask('CarNo/DeleteCarNoDetail.aspx', idAndStatus(row))

/**
 * The whole list travels as JSON in the single field `dataJson`, so one response covers all
 * decisions.
 */
export const decidePlates = (decisions: PlateDecision[]) =>
  ask('CarNo/CarNoBatchApproval.aspx', { dataJson: JSON.stringify(decisions) })

export const uploadPlatePaper = uploadAt('CarNo/UploadImgFile')
/**
 * The path in the response lacks its folder: `a.jpg` becomes `../Content/files/Photo/a.jpg`.
 * `uploadPlatePaper` uses the path unchanged.
 */
export const uploadPlatePhoto = uploadAt('CarNo/UploadCarImgFile', '../Content/files/Photo/')
