import type { Fault } from '@/kit/asking/faults'
import { constant } from '@/kit/constant'
import { type Code, isSame } from '@/outside/backend'
import type { OlderPlateRow, OlderPlateVehicle, PlateRequest } from './records'

interface Viewer {
  userId?: Code
  /** 1 处理人员, 2 副处长, 3 处长, 4 副局长, 5 局长. */
  userType?: Code
  isSuperAdmin?: Code | boolean
}

/** Returns which buttons the viewer gets. The server checks the rights again. */
export function plateOffers({ userId, userType, isSuperAdmin }: Viewer, row?: OlderPlateRow) {
  const isOwn = Boolean(userId) && isSame(row?.createUserId, userId!)
  const isCorrected = Number(row?.viewStatus) < 0
  const waits = row !== undefined && Number(row.operationStatus) === 0
  const level = Number(userType)
  const revoke =
    waits && level >= 1 && level <= 5 && Number(row.flowStatus) === level
      ? '撤回'
      : waits && isOwn && Number(row.flowStatus) === 0 && !isCorrected
        ? '撤销'
        : undefined
  return {
    revoke,
    correct: isOwn && isCorrected,
    remove: row !== undefined && [true, 'true', '1', 1].includes(isSuperAdmin ?? ''),
  }
}

/** Head of a request. The user can't send a correction while one of these values is empty. */
export const plateHead = (request: Partial<PlateRequest>): [label: string, value: string | undefined][] => [
  ['申请单位', request.GroupName],
  ['申请事由', request.ApplyRemark],
  ['联系人', request.ContactName],
  ['联系电话', request.ContactTel],
  ['申请时间', request.ApplyDetailList?.[0].CreateTime],
]

/** Required pictures: the licence of a vehicle that had a plate, or the invoices of a new vehicle. */
const papersOf = ({ OldCarNo }: OlderPlateVehicle) =>
  OldCarNo
    ? ([['行驶证复印件', 'DrivingLicenseCopy']] as const)
    : ([
        ['购置发票原件', 'PurchaseInvoiceOriginal'],
        ['购置发票复印件', 'PurchaseInvoiceCopy'],
      ] as const)

export function olderPlateFault(vehicle: OlderPlateVehicle): Fault | undefined {
  const row = (text: string, label: string): Fault => [`车辆信息表中，第1行的${text}`, label]
  if (!constant.VinReg.test(vehicle.CarVin))
    return row('车架号不能为空且为长度17位的只能包含字母和数字！', '车架号：')
  if (/\.\d{2}/.test(vehicle.Displacement)) return row('排气量最多只能输入一位小数！', '排气量：')
  const [name] = papersOf(vehicle).find(([, path]) => !vehicle[path]) ?? []
  return name && [`请上传车辆信息表中，第1行的${name}图片！`, name]
}
