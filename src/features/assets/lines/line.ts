import type { Business } from '@/features/applications/business'
import { type Form, letterFault } from '@/features/applications/form'
import type { Picking } from '@/features/applications/picking'
import { progressTexts, stageTexts } from '@/features/applications/stages'
import type { Fault } from '@/kit/asking/faults'
import { constant } from '@/kit/constant'
import { dateText } from '@/kit/publicFun'
import type { Lines } from '@/kit/showing/lines'
import { type Code, isSame } from '@/outside/backend'
import { persistent } from '@/outside/storage'
import type { AssetLine } from './records'

/** The vehicle that is replaced or disposed of, as a row of a form. */
export interface OldVehicle {
  did?: Code
  carId: Code
  carNo: string
  carUnitId: Code
  carUnitName: string
  modelName?: string
  comsolidversion?: string
  assetCardNum?: string
  vin?: string
  engineid?: string
  initalldate?: string
  initalldateShort?: string
  driverMiles?: Code
  newEnergyFlagValue?: string
  /** Vehicle use: `oldCarNature` in a purchase, `vehicleUse` in a disposal. */
  oldCarNature?: string
  vehicleUse?: string
  /** Checked only in a disposal. No screen shows the price. */
  carPrice?: Code
}

export const noOldVehicle = (): OldVehicle => ({ carId: '', carNo: '', carUnitId: '', carUnitName: '' })

const day = (time?: string) => dateText(time, 'YYYY-MM-DD')

export const oldVehiclePicking: Picking<OldVehicle> = {
  plate: 'carNo',
  fields: (vehicle) => ({
    carId: vehicle.carId,
    carNo: vehicle.carNo,
    carUnitId: vehicle.unitId,
    carUnitName: vehicle.unitName,
    modelName: vehicle.modelName,
    comsolidversion: vehicle.comsolidversion,
    assetCardNum: vehicle.assetCardNum,
    vin: vehicle.vin,
    engineid: vehicle.engineid,
    initalldate: vehicle.initalldate,
    initalldateShort: day(vehicle.initalldate),
    driverMiles: vehicle.driverMiles,
    newEnergyFlagValue: isSame(vehicle.newEnergyFlag, 0) ? '否' : '是',
    oldCarNature: vehicle.vehicleUse,
    vehicleUse: vehicle.vehicleUse,
  }),
}

export const oldVehicleOf = (line: AssetLine): OldVehicle => ({
  did: line.did,
  carId: line.carId ?? '',
  carNo: line.oldcarno ?? '',
  carUnitId: line.carUnitId ?? '',
  carUnitName: line.carUnitName ?? '',
  modelName: line.cartype,
  comsolidversion: line.carbrand,
  assetCardNum: line.assetCardNumber,
  vin: line.carvin,
  engineid: line.engineNumber,
  initalldate: line.purchaseTime,
  initalldateShort: day(line.purchaseTime),
  driverMiles: line.carcurmileage,
  // 0 means "是" here, but "否" in the vehicle's own record.
  newEnergyFlagValue: isSame(line.isnewenergy, 0) ? '是' : '否',
  oldCarNature: line.oldCarNature,
  vehicleUse: line.carusing,
  carPrice: line.carprice,
})

export const oldVehicleFacts = (vehicle: OldVehicle): Lines => [
  ['品牌型号', vehicle.comsolidversion],
  ['车辆类型', vehicle.modelName],
  ['注册日期', vehicle.initalldateShort],
  ['行驶里程', vehicle.driverMiles],
  ['车辆识别代码', vehicle.vin],
  ['发动机号', vehicle.engineid],
]

export const lineBusiness: Pick<Business<AssetLine>, 'standing' | 'keepsReturned' | 'searchesPicked'> = {
  keepsReturned: true,
  searchesPicked: true,
  standing: ({ did, bizid, taskId, processInstanceId, flowstatus, endsttaus, applyuser }) => ({
    id: did,
    applicant: applyuser,
    number: bizid,
    task: { taskId, processInstanceId },
    stage: stageTexts[flowstatus],
    progress: progressTexts[endsttaus],
  }),
}

/** Checks all fields but those of the vehicles. `noRows` is the message for a form without vehicles. */
export function headFault(form: Form<unknown>, noRows: string): Fault | undefined {
  if (!form.orgName) return ['请输入申请单位！', '申请单位']
  if (!form.contact) return ['请输入联系人！', '联系人']
  if (!form.phone) return ['请输入联系手机号！', '联系人手机号']
  if (!constant.mobileReg.test(form.phone)) return ['请输入正确的联系手机号！', '联系人手机号']
  return form.vehicles.length ? letterFault(form) : [noRows]
}

/** Older records contain "选择/更改车辆" instead of a plate. */
export const oldVehicleFault = ({ carId, carNo }: OldVehicle): Fault | undefined =>
  !carId || carNo === '选择/更改车辆' ? ['请选择车辆！', '原车牌号'] : undefined

export const lineFilingTexts = { done: '提交成功！', refused: '提交失败！', failed: '数据接口异常！' }

/** The current user, with the roles that matter for the buttons of a line. */
export interface Viewer {
  userId: string
  isHandler: boolean
  isAdministrator: boolean
}

export const viewer = (): Viewer => ({
  userId: persistent.read('userId'),
  isHandler: persistent.read('userrole').includes('业务处理人员'),
  isAdministrator: persistent.read('userrole').includes('省级管理员'),
})

/** Maps the button of each step after the approval to its screen. */
export const followUpScreens = {
  上传处置方案: 'carPurchaseQueryUploadToDo',
  确认处置方案: 'carPurchaseQueryConfirmToDo',
  上传提货单: 'carPurchaseQueryUploadGetThing',
} as const
export type FollowUp = keyof typeof followUpScreens

export interface LineBusiness extends Business<AssetLine> {
  /** Returns the lines that the detail screen shows about the vehicle. */
  vehicle: (line: AssetLine) => { lead: Lines; lines: Lines }
  /** Returns the next step after the approval, if `viewer` can take it. */
  followUp: (line: AssetLine, viewer: Viewer) => FollowUp | false | undefined
}
