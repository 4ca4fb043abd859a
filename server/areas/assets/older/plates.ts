import type {
  Handler,
  Mark,
  OlderPlateRow,
  OlderPlateVehicle,
  OtherLeader,
  PlateDecision,
  PlateLogEntry,
  PlatePage,
  PlateRequest,
  Registration,
  SelectablePlate,
} from '../../../../src/features/older-assets/plates/records.ts'
import { decide, decideAll, discard, takeBack } from '../../../core/approvals.ts'
import { codeTable } from '../../../core/codeTable.ts'
import { dictionary, labelOf } from '../../../core/dictionaries.ts'
import { requireUploaded, store } from '../../../core/files.ts'
import { organisation } from '../../../core/organisation.ts'
import type { Platform } from '../../../core/platform.ts'
import { includes, page, type Query } from '../../../core/queries.ts'
import type { WithTables } from '../../../core/records.ts'
import { Refusal } from '../../../core/refusal.ts'
import { everybody, inRole, staff, whoMaySee, withPermission } from '../../../core/rights.ts'
import { hasRole, type User } from '../../../core/users.ts'
import { tasks } from '../../../core/workflow.ts'
import { card, findVehicles } from '../../fleet/index.ts'
import { vehicles } from '../../fleet/vehicles.ts'
import * as shared from '../applications.ts'
import { stage } from '../codes.ts'
import { type Plate, plates, plating, vehicleForPlate } from '../plates.ts'
import { leaders } from '../readings.ts'
import { decisionsSince, levelOf, levels, pathsOf, requireCurrentTask, standing, stepsOf } from './flow.ts'

const marks = ['公务用车统一标识', '执法执勤标识', '不喷涂标识']

/** The colour codes of this interface differ from those of the dictionary `plateColours`. */
const plateColours: Record<string, string> = codeTable({
  1: '蓝色',
  2: '黄色',
  3: '黑色',
  4: '白色',
  5: '绿色',
  6: '黄绿',
  7: '农黄',
  9: '其他',
})

const bare = (colour: string) => colour.replace(/[色牌]$/, '')
const codeOfColour = (name: string) =>
  Object.keys(plateColours).find((code) => bare(plateColours[code]) === bare(name)) ?? '9'

/** The older interface to the plate applications of `../plates.ts`. */
export function serveOlderPlates(platform: Platform) {
  const { postForm } = platform
  platform.post('/CarNo/UploadImgFile', staff, (call) => ({
    msg: '1',
    path: store(platform, call).path,
  }))
  // Returns the path without its folder, because the client adds a folder to it.
  platform.post('/CarNo/UploadCarImgFile', staff, (call) => ({
    msg: '1',
    path: store(platform, call).path.replace('/files/', ''),
  }))

  postForm('CarNo/GetUserInfo.aspx', everybody, ({ user }): Handler => ({
    UserId: user.userId,
    RealName: user.name,
    UserPhone: user.mobile,
  }))
  postForm('CarManage/GetCarAttributeOptions.aspx', everybody, () => ({
    dataList: marks.map((DESCRIPTION, index): Mark => ({ DICTVALUE: String(index + 1), DESCRIPTION })),
  }))
  platform.post('/CarNo/GetOtherLeaderList.aspx', staff, ({ user }) =>
    leaders(platform, user).map(({ NAME, user_id }): OtherLeader => ({ UserID: user_id, RealName: NAME })),
  )

  postForm('CarNo/GetCarNoApplyDetailList.aspx', withPermission(plating.functions.query), ({ body, user }) =>
    list(platform, user, body),
  )
  postForm('CarNo/GetCarNoApplyById.aspx', whoMaySee(plates, 'detailId'), (_, plate) =>
    read(shared.entry(platform, plate)),
  )
  postForm('CarNo/GetCarNoLogList.aspx', whoMaySee(plates, 'detailId'), (_, plate) => ({
    dataList: stepsOf(platform, plate).map(({ by, comment = '', node, line, endTime }): PlateLogEntry => ({
      CreateUserName: by.name,
      GroupName: organisation(platform, by.orgId).orgName,
      ApprovelRemark: comment,
      OperationRemark: line ? `${node}：${line}` : node,
      CreateTime: endTime!,
    })),
  }))
  postForm(
    'CarNo/GetCarList.aspx',
    withPermission(plating.functions.apply),
    ({ body, user }): PlatePage<SelectablePlate> => {
      const found = findVehicles(platform, user, { orgId: user.unitId, carNo: body.CarNo })
      return {
        ...pagesOf(found, body),
        dataList: page(found, body.PageIndex, body.PageSize).map((vehicle) => {
          const { carId, carNo, platecolorStr, orgName, tcarModelIdStr, tCarModelId, ...more } = card(
            platform,
            vehicle,
          )
          return {
            carId,
            carNo,
            carNoColor: codeOfColour(platecolorStr),
            carNoColorName: plateColours[codeOfColour(platecolorStr)],
            carGroupName: orgName,
            carModelId: tCarModelId,
            carModelName: tcarModelIdStr,
            carVin: more.vin,
            carBrand: more.comsolidversion,
            carDisplacement: more.carowner,
          }
        }),
      }
    },
  )

  postForm('CarNo/CarNoApplyHandle.aspx', whoMaySee(plates, 'ApplyDetailId'), ({ body, user }) =>
    register(platform, user, body),
  )
  postForm('CarNo/UpdateCarNoDetail.aspx', whoMaySee(plates, 'ApplyDetailId'), ({ body, user }, former) => {
    const sent = {
      oldcarid: body.OldCarId,
      oriInvoiceUrl: body.PurchaseInvoiceOriginal,
      copy0fInvoiceUrl: body.PurchaseInvoiceCopy,
      dlicensePicUrl: body.DrivingLicenseCopy,
    }
    shared.applyAgain(platform, user, plating, former, {}, () =>
      vehicleForPlate(platform, user, sent, former),
    )
    return {}
  })
  postForm('CarNo/CarNoApplyRevoke.aspx', whoMaySee(plates, 'ApplyDetailId'), ({ body, user }, plate) => {
    const entry = shared.entry(platform, plate)
    requireCurrentTask(platform, plate, body.FlowStatus, standsAt(platform, user, entry).flowStatus)
    const isOwn = entry.applicantId === user.userId
    if (isOwn) shared.withdraw(platform, user, plate)
    else takeBack(platform, user, plate)
    return {}
  })
  postForm('CarNo/DeleteCarNoDetail.aspx', inRole('省级管理员'), ({ body, user }) => {
    const deleted = plates(platform).get(body.ApplyDetailId)
    if (isHandled(deleted)) throw new Refusal('车牌已登记，申请不能删除', 409)
    discard(platform, user, deleted)
    return {}
  })
  postForm('CarNo/CarNoBatchApproval.aspx', withPermission(plating.functions.approve), ({ body, user }) => {
    const decisions: PlateDecision[] = JSON.parse(body.dataJson || '[]')
    return decideAll(
      platform,
      decisions,
      ({ ApplyDetailId }) => plates(platform).find(ApplyDetailId)?.vehicle.oldcarno || ApplyDetailId,
      (decision) => decideOn(platform, user, decision),
    )
  })
}

function decideOn(
  platform: Platform,
  user: User,
  { ApplyDetailId, FlowStatus, ApplyOpinion, IsAgreed, OtherLeaderIdList = [] }: PlateDecision,
) {
  const plate = plates(platform).get(ApplyDetailId)
  const { taskId, handlers } = requireCurrentTask(
    platform,
    plate,
    FlowStatus,
    standsAt(platform, user, shared.entry(platform, plate)).flowStatus,
  )
  if (plate.stage === stage.confirmation) throw new Refusal('该申请待办理上牌')
  // Province administrators may decide at every level.
  if (hasRole(user, '省级管理员')) tasks(platform).change(taskId, { handlers: [...handlers, user.userId] })
  decide(platform, user, plate, { taskId, lineKey: IsAgreed ? '通过' : '退回', comment: ApplyOpinion })
  shared.sendToLeaders(platform, plate, OtherLeaderIdList)
}

/** Confirms the application, and stores the new plate and the photos with the vehicle. */
function register(platform: Platform, user: User, sent: Query) {
  const plate = plates(platform).get(sent.ApplyDetailId)
  const { taskId } = shared.confirmationOf(platform, user, plate)
  const { NewCarNo, CarPhoto, DrivingLicenseOriginal, HandlertTel } = sent
  if (!NewCarNo || !CarPhoto || !DrivingLicenseOriginal) throw new Refusal('请填写车牌号并上传照片')
  const holder = vehicles(platform)
    .by('carNo', NewCarNo)
    .find(({ carId }) => carId !== plate.carId)
  if (holder) throw new Refusal('该车牌号已被其他车辆使用')
  const colour = dictionary('plateColours').find(
    ({ dicDisplay }) => codeOfColour(dicDisplay) === sent.NewCarNoColor,
  )
  const pictures = {
    carPic: requireUploaded(platform, CarPhoto),
    dlicensePic: requireUploaded(platform, DrivingLicenseOriginal),
  }
  const registration: Registration = {
    NewCarNo,
    CarPhoto,
    DrivingLicenseOriginal,
    HandlertTel,
    HandlerId: user.userId,
    HandlerName: user.name,
    NewCarNoColorName: plateColours[sent.NewCarNoColor],
    CarIdentificationName: marks[Number(sent.CarIdentification) - 1],
  }
  const papers = { ...plate.pictures, oriInvoiceUrl: sent.PurchaseInvoiceOriginal }
  const changes = { registration, pictures: papers }
  decide(platform, user, plate, { taskId, lineKey: '通过', comment: '办理上牌' }, changes)
  vehicles(platform).change(plate.carId, {
    ...pictures,
    ...(colour && { platecolor: String(colour.dicValue) }),
  })
  return {}
}

const pagesOf = (found: unknown[], { PageSize }: Query) => ({
  totalCount: found.length,
  pageIndex: Math.ceil(found.length / (Number(PageSize) || 10)),
})

const isHandled = ({ stage: at }: shared.Item) => at === stage.approved

/**
 * Adds two levels to `standing`: `flowStatus` is 4 after a province administrator's first decision, and 5
 * after the next ones. These levels apply only until another approver decides.
 */
function standsAt(platform: WithTables, user: User, plate: shared.Entry<Plate>) {
  const stands = standing(user, plate)
  if (isHandled(plate)) return { ...stands, operationStatus: 3 }
  const decisions = decisionsSince(stepsOf(platform, plate), plating.approval.start)
  const byBureau = decisions.filter(({ by }) => !levelOf(by))
  const isLast = byBureau.length > 0 && byBureau.at(-1) === decisions.at(-1)
  return isLast ? { ...stands, flowStatus: Math.min(levels.length + byBureau.length, 5) } : stands
}

/** With `IsHandlePage`, the list contains only plates that are registered or ready for registration. */
function list(platform: WithTables, user: User, body: Query): PlatePage<OlderPlateRow> {
  const found = shared
    .find(platform, user, plating, 'all', body, {
      SearchDetailId: ({ id }, text) => includes(id, text),
      SearchGroupId: shared.filedIn(platform),
      SearchCarVin: ({ vehicle }, text) => includes(vehicle.carvin, text),
      SearchCarBrand: ({ vehicle }, text) => includes(vehicle.brandid, text),
      SearchHandleStatus: (plate, code) => isHandled(plate) === (code === '1'),
      StartTime: shared.filedSince,
      EndTime: shared.filedUntil,
    })
    .filter((plate) => body.IsHandlePage !== 'true' || isHandled(plate) || plate.stage === stage.confirmation)
  return {
    ...pagesOf(found, body),
    dataList: page(found, body.PageIndex, body.PageSize).map((plate) => {
      const { vehicle } = plate
      return {
        applyDetailId: plate.id,
        groupName: plate.orgName,
        carVin: vehicle.carvin,
        carBrand: vehicle.brandid,
        carModelName: labelOf('vehicleTypes', vehicle.carModel),
        carDisplacement: vehicle.displacement,
        oldCarNo: vehicle.oldcarno,
        oldCarNoColorName: plateColours[codeOfColour(vehicle.oldcarnocolor)],
        contactName: plate.contact,
        contactTel: plate.phone,
        createTime: plate.filed,
        isHandled: Number(isHandled(plate)),
        isHandledName: isHandled(plate) ? '已反馈' : '未反馈',
        createUserId: plate.applicantId,
        viewStatus: plate.stage === stage.returned ? -1 : 0,
        ...standsAt(platform, user, plate),
      }
    }),
  }
}

function read(plate: shared.Entry<Plate>): PlateRequest {
  const { vehicle, pictures, registration } = plate
  const colour = codeOfColour(vehicle.oldcarnocolor)
  const own: OlderPlateVehicle = {
    ApplyDetailId: plate.id,
    CreateTime: plate.filed,
    GroupId: plate.orgId,
    GroupName: plate.orgName,
    OldCarId: plate.carId,
    OldCarNo: vehicle.oldcarno,
    OldCarNoColor: colour,
    OldCarNoColorName: plateColours[colour],
    CarVin: vehicle.carvin,
    BrandId: vehicle.brandid,
    CarModelId: vehicle.carModel ?? '',
    CarModelName: labelOf('vehicleTypes', vehicle.carModel),
    Displacement: vehicle.displacement,
    PurchaseInvoiceOriginal: pictures.oriInvoiceUrl,
    PurchaseInvoiceCopy: pictures.copy0fInvoiceUrl,
    DrivingLicenseCopy: pictures.dlicensePicUrl,
    NewCarNo: plate.newPlate,
    ...registration,
  }
  return {
    GroupName: plate.orgName,
    ContactName: plate.contact,
    ContactTel: plate.phone,
    // Default for applications from the newer form, which has no reason field.
    ApplyRemark: plate.remark || plating.name,
    ApplyLetterFile: pathsOf(plate.letters),
    ApplyDetailList: [own],
  }
}
